import { readdirSync, readFileSync } from "node:fs";

/** Reads a CSV file with a header row. Quoting is not supported, so cells cannot contain commas. */
export function readTable<Column extends string>(file: URL): Record<Column, string>[] {
  const [head = "", ...lines] = readFileSync(file, "utf8").trimEnd().split("\n");
  const columns = head.split(",") as Column[];
  return lines.map((line) => {
    const cells = line.split(",");
    return Object.fromEntries(columns.map((column, at) => [column, cells[at] ?? ""])) as Record<
      Column,
      string
    >;
  });
}

/** The files of a folder that have this extension, sorted by name. */
export function filesIn(folder: URL, extension: string): URL[] {
  return readdirSync(folder)
    .filter((name) => name.endsWith(extension))
    .sort()
    .map((name) => new URL(name, folder));
}

/** Reads every CSV file of a folder as one table. Each file has its own header row. */
export function readTables<Column extends string>(folder: URL): Record<Column, string>[] {
  return filesIn(folder, ".csv").flatMap((file) => readTable<Column>(file));
}
