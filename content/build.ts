import { type ContentFiles, writeFiles } from "./files";
import { steps } from "./steps";

export interface ContentBuild {
  root: string;
  log(line: string): void;
}

/** Draws and compiles all content. If a step fails, the previous build's files are left untouched. */
export async function buildContent({ root, log }: ContentBuild): Promise<void> {
  const files: ContentFiles = new Map();
  for (const { name, run } of steps) {
    const [start, before] = [performance.now(), files.size];
    await run(files);
    log(`  ${name}: ${files.size - before} files, ${Math.round(performance.now() - start)} ms`);
  }
  writeFiles(root, files);
}
