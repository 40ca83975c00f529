const ABSOLUTE_ADDRESS = /^(?:https?|data|blob):/i;

/** An address that stands for itself, wherever the game's own files lie. */
export function isAbsoluteAddress(path: string): boolean {
  return ABSOLUTE_ADDRESS.test(path);
}

/** The path without query and fragment, with its escaped characters read. */
export function decodeAssetPath(path: string): string {
  const plain = withoutQuery(path);
  try {
    return decodeURIComponent(plain);
  } catch {
    return plain;
  }
}

/** The file's own name: "x/Foo (1).png?v=2" gives "Foo (1)". */
export function fileStem(path: string): string {
  const file = withoutQuery(path).replace(/^.*\//s, "");
  return file.replace(/\.[^.]+$/, "");
}

function withoutQuery(path: string): string {
  return path.replace(/[?#].*$/s, "");
}

export function withoutLeadingSlashes(path: string): string {
  return path.replace(/^\/+/, "");
}
