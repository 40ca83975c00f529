/** Also true under a path prefix. */
export function isDevScenePath(path: string): boolean {
  return /(?:^|\/)dev\/+hobrenn\/*$/.test(path);
}
