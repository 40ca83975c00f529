import { textOrNull } from "./stored-values";

const ENTITIES: Readonly<Record<string, string>> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&#39;",
};

/** Escapes a value for HTML text or a quoted attribute; null and undefined become "". */
export function escapeHtml(value: unknown): string {
  return (textOrNull(value) ?? "").replace(/[&<>"']/g, (character) => ENTITIES[character] ?? character);
}

/** Trusted HTML, which `html` inserts without escaping. */
export class Markup {
  constructor(private readonly text: string) {}

  toString(): string {
    return this.text;
  }
}

type Insertion = Markup | string | number | null | undefined | readonly Insertion[];

/** Template tag that escapes every interpolated value except `Markup`; arrays are concatenated. */
export function html(strings: TemplateStringsArray, ...insertions: readonly Insertion[]): Markup {
  return new Markup(String.raw({ raw: strings }, ...insertions.map(insert)));
}

function insert(value: Insertion): string {
  if (Array.isArray(value)) return value.map(insert).join("");
  return value instanceof Markup ? String(value) : escapeHtml(value);
}
