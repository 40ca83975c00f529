import { readFileSync } from "node:fs";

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
