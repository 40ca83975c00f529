const immutables = new WeakSet<object>();

/** Declares that an image, canvas or gradient never changes again, so that a frame that uses it can be skipped. */
export function markImmutable<Source extends object>(source: Source): Source {
  immutables.add(source);
  return source;
}

export function isImmutable(source: object): boolean {
  return immutables.has(source);
}
