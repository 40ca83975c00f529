/*
 * Checks that a guest's cut-off JSON is read as an empty list with one warning, and that a roster
 * never stored is empty without any.
 */
import { expect, test, vi } from "vitest";
import { memoryStorage } from "../cloud/testing";
import { guestAlbumBackup } from "./album-backup";

test("a damaged backup is logged and read as empty", () => {
  const logger = { warn: vi.fn(), error: vi.fn() };
  const backup = guestAlbumBackup(memoryStorage({ kebbro_album_meadow: '["Brin' }), logger);
  expect([backup.read("meadow"), backup.read("shore")]).toEqual([[], []]);
  expect(logger.warn).toHaveBeenCalledExactlyOnceWith(
    "Failed to load album backup:",
    expect.any(SyntaxError),
  );
});
