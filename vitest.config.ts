import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    include: ["{src,server,content}/**/*.test.ts"],
    // Most of the time would go into loading the same modules again for every file.
    pool: "threads",
    isolate: false,
  },
});
