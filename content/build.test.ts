/*
 * Exercises writeFiles on a real temporary folder and writeGraphicsManifest on an in-memory map.
 * Both take their input from filesOf, which goes through addFile, so names are relative to
 * public/. The shared root is a new folder for every test and is deleted with its contents
 * afterwards.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, statSync, utimesSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, describe, expect, it } from "vitest";
import { addFile, type ContentFiles, writeFiles } from "./files";
import { writeGraphicsManifest } from "./manifest";

let root = "";
beforeEach(() => {
  root = mkdtempSync(join(tmpdir(), "zelvo-content-"));
});
afterEach(() => rmSync(root, { recursive: true }));

function filesOf(entries: Record<string, string>): ContentFiles {
  const files: ContentFiles = new Map();
  for (const [name, text] of Object.entries(entries)) addFile(files, `public/${name}`, text);
  return files;
}

describe("writeFiles", () => {
  it("removes stale files and does not touch unchanged ones", () => {
    writeFiles(root, filesOf({ "assets/a.png": "a", "assets/old/b.png": "b" }));
    const kept = join(root, "public/assets/a.png");
    // Sets the modified time to 1 second after the epoch, which reads back as 1000 ms below.
    // Rewriting the file, even with equal bytes, would replace it with the current time.
    utimesSync(kept, 1, 1);
    writeFiles(root, filesOf({ "assets/a.png": "a", "assets/c.png": "c" }));
    expect(statSync(kept).mtimeMs).toBe(1000);
    expect(existsSync(join(root, "public/assets/old/b.png"))).toBe(false);
    expect(readFileSync(join(root, "public/assets/c.png"), "utf8")).toBe("c");
  });

  it("throws if two steps write the same file", () => {
    // The clash has to surface in addFile, before anything reaches the disk, and the message has
    // to name the path.
    expect(() => addFile(filesOf({ "a.png": "a" }), "public/a.png", "b")).toThrow("public/a.png");
  });
});

describe("writeGraphicsManifest", () => {
  it("lists images and sounds in sorted order, in full and with short versions only", () => {
    // Only two of the four entries may be listed: a.json is neither image nor sound, and
    // favicon.png lies outside assets/. The wav comes last here but first in the result, which
    // proves the sorting.
    const files = filesOf({
      "assets/b.png": "abc",
      "assets/a.json": "x",
      "favicon.png": "x",
      "assets/a/b.wav": "",
    });
    writeGraphicsManifest(files);
    const read = (name: string) => JSON.parse(String(files.get(`public/assets/${name}`)));
    const empty = "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855";
    const abc = "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad";
    expect(read("runtime-graphics.json")).toEqual({
      schemaVersion: 1,
      files: ["assets/a/b.wav", "assets/b.png"],
      versions: { "assets/a/b.wav": empty, "assets/b.png": abc },
      integrity: {
        "assets/a/b.wav": { sha256: empty, sizeBytes: 0 },
        "assets/b.png": { sha256: abc, sizeBytes: 3 },
      },
      totalFiles: 2,
      totalBytes: 3,
    });
    // The compact versions are the first six digits of the full hashes.
    expect(read("runtime-graphics.compact.json")).toEqual({
      versions: { "assets/a/b.wav": "e3b0c4", "assets/b.png": "ba7816" },
    });
  });
});
