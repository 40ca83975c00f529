/*
 * Drives the toast through real clicks in a DOM: a second `show` reports false, either button
 * takes the toast off the page, and only the apply button calls `onApply`.
 */
import { expect, test, vi } from "vitest";
import { createTranslator } from "../../data/built-in/translator";
import { createUpdateToast } from "./update-toast";

test("the toast shows once, can be dismissed, and can be shown again", () => {
  const onApply = vi.fn();
  const toast = createUpdateToast({ translate: createTranslator("de"), onApply });
  const press = (name: string) => document.querySelector<HTMLElement>(`.update-toast-${name}`)!.click();
  const isVisible = () => document.querySelector(".update-toast") !== null;
  expect([toast.show(), toast.show()]).toEqual([true, false]);
  // `textContent` joins the labels of both buttons with nothing between them.
  expect(document.querySelector(".update-toast")?.textContent).toBe(
    "Update bereit — zum Anwenden tippenSpäter",
  );
  press("dismiss");
  expect([isVisible(), onApply.mock.calls.length]).toEqual([false, 0]);
  toast.show();
  press("apply");
  expect([isVisible(), onApply.mock.calls.length]).toEqual([false, 1]);
});
