import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    include: ["{src,server,content}/**/*.test.ts"],
    // The rosters are read once a worker and not once a file, which takes most of the time.
    isolate: false,
  },
});
