import { type ContentFiles, writeFiles } from "./files";
import { steps } from "./steps";

export interface ContentBuild {
  /** The project's folder. */
  root: string;
  log(line: string): void;
}

/** Draws and compiles all content. A step that fails leaves the files of the last good build. */
export async function buildContent({ root, log }: ContentBuild): Promise<void> {
  const files: ContentFiles = new Map();
  for (const { name, run } of steps) {
    const [start, before] = [performance.now(), files.size];
    await run(files);
    log(`  ${name}: ${files.size - before} files, ${Math.round(performance.now() - start)} ms`);
  }
  writeFiles(root, files);
}
