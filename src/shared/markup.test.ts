/*
 * Checks escaping, alone and through the `html` tag.
 */
import { expect, it } from "vitest";
import { escapeHtml, html } from "./markup";

it.each([
  [null, ""],
  [undefined, ""],
  [0, "0"],
  ["&amp;", "&amp;amp;"],
  [`<b a="1" b='2'>`, "&lt;b a=&quot;1&quot; b=&#39;2&#39;&gt;"],
])("escapes %j", (value, escaped) => {
  expect(escapeHtml(value)).toBe(escaped);
});

// Each name is escaped once, in its own row; the finished rows are joined unchanged, and null adds
// nothing.
it("escapes interpolated values but not nested markup", () => {
  const rows = ["<Ann>", "Bo"].map((name) => html`<li title="${name}">${name}</li>`);
  expect(String(html`<ul>${rows}</ul>${null}`)).toBe(
    '<ul><li title="&lt;Ann&gt;">&lt;Ann&gt;</li><li title="Bo">Bo</li></ul>',
  );
});
