import { textOrNull } from "./stored-values";

const ENTITIES: Readonly<Record<string, string>> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&#39;",
};

/** Makes any value safe as text or quoted attribute of markup; a missing one is empty. */
export function escapeHtml(value: unknown): string {
  return (textOrNull(value) ?? "").replace(/[&<>"']/g, (character) => ENTITIES[character] ?? character);
}

/** Finished markup, which other markup takes in as it is. */
export class Markup {
  constructor(private readonly text: string) {}

  toString(): string {
    return this.text;
  }
}

type Insertion = Markup | string | number | null | undefined | readonly Insertion[];

/** Writes markup: whatever is put into the template is escaped, except markup and lists of it. */
export function html(texts: TemplateStringsArray, ...insertions: readonly Insertion[]): Markup {
  return new Markup(String.raw({ raw: texts }, ...insertions.map(insert)));
}

function insert(value: Insertion): string {
  if (Array.isArray(value)) return value.map(insert).join("");
  return value instanceof Markup ? String(value) : escapeHtml(value);
}
