const RETRY_MS = 3000;

/**
 * Loads a module for drawing code, which never awaits. The returned function starts the import and returns
 * null until it has finished. A failed import is retried by a later call, but not in every frame.
 */
export function lazyDrawing<Module>(load: () => Promise<Module>): () => Module | null {
  let module: Module | null = null;
  let nextAttemptAt = 0;
  return () => {
    if (module || performance.now() < nextAttemptAt) return module;
    nextAttemptAt = Number.POSITIVE_INFINITY;
    load().then(
      (loaded) => {
        module = loaded;
      },
      (error) => {
        console.warn("Failed to load drawing code", error);
        nextAttemptAt = performance.now() + RETRY_MS;
      },
    );
    return null;
  };
}
