import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    include: ["{src,server,content}/**/*.test.ts"],
    // With isolation, most of the run time goes into reloading the same modules for every file.
    pool: "threads",
    isolate: false,
    // Tests that play whole quests against the server take several seconds on a busy machine.
    testTimeout: 60_000,
    hookTimeout: 60_000,
  },
});
