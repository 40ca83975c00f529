/*
 * Checks which files addHomes puts into a map of contents, and that repeated drawing gives
 * identical bytes. Each run starts from a fresh map, so no earlier result can be reused.
 */
import { describe, expect, it } from "vitest";
import type { RosterRecord } from "../../../src/data/rosters";
import { addFile, type ContentFiles } from "../../files";
import { addHomes } from "./homes";

/**
 * The banner and day fields name the same file, night points outside this roster's folder, and
 * dusk is left out.
 */
const roster = {
  id: "new-line",
  assetsPath: "assets/rosters/new-line/",
  banner: "background.png",
  settings: {
    backgrounds: {
      day: "background.png",
      night: "rosters/bazok-v1/background-night.png",
      training: "yard.png",
    },
    frame: { asset: "Frame/frame.png", background: "Frame/background.jpg" },
  },
  ombrixData: [],
} as unknown as RosterRecord;

describe("addHomes", () => {
  it("draws a roster's images, skipping existing files and those of other rosters", () => {
    const files: ContentFiles = new Map();
    addFile(files, "public/assets/rosters/new-line/yard.png", "by hand");
    addHomes(files, [roster]);
    // The shared background appears once and the borrowed night image not at all.
    expect([...files.keys()].sort()).toEqual([
      "public/assets/rosters/new-line/Frame/background.jpg",
      "public/assets/rosters/new-line/Frame/frame.png",
      "public/assets/rosters/new-line/background.png",
      "public/assets/rosters/new-line/yard.png",
    ]);
    expect(files.get("public/assets/rosters/new-line/yard.png")?.toString()).toBe("by hand");
  });

  it("gives a roster the same home in every build", () => {
    const builds = [0, 1].map(() => {
      const files: ContentFiles = new Map();
      addHomes(files, [roster]);
      return files.get("public/assets/rosters/new-line/background.png");
    });
    // A missing first image yields undefined, so two absent files cannot pass as equal.
    expect(builds[0]?.equals(builds[1] ?? Buffer.alloc(0))).toBe(true);
  });
});
