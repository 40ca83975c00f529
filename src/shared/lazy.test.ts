/*
 * Checks that `lazy` forgets failures but keeps successes.
 */
import { expect, it, vi } from "vitest";
import { lazy } from "./lazy";

it("retries a failed load and caches a successful one", async () => {
  const load = vi.fn().mockRejectedValueOnce(new Error("offline")).mockResolvedValue("module");
  const get = lazy(load);
  await expect(get()).rejects.toThrow("offline");
  expect(await Promise.all([get(), get()])).toEqual(["module", "module"]);
  await get();
  // One failed load, plus one shared by both parallel calls and the later one.
  expect(load).toHaveBeenCalledTimes(2);
});
