import { defineConfig } from "vitest/config";

// Pets sleep by the clock on the wall, so the machine's zone would decide which tests pass.
process.env["TZ"] = "UTC";
// `npm test` inherits "production" from its build, and there tests with a page cannot load Node.js's own modules.
process.env["NODE_ENV"] = "test";

const DOM_TESTS = "src/**/*.dom.test.ts";

export default defineConfig({
  test: {
    pool: "threads",
    // Tests that play whole quests against the server take several seconds on a busy machine.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    projects: [
      {
        extends: true,
        test: {
          name: "node",
          include: ["{src,server,content}/**/*.test.ts"],
          exclude: [DOM_TESTS],
          // With isolation, most of the run time goes into reloading the same modules for every file.
          isolate: false,
        },
      },
      {
        extends: true,
        // Isolated, so that each file gets a document of its own.
        test: { name: "dom", include: [DOM_TESTS], environment: "happy-dom", benchmark: { include: [] } },
      },
    ],
  },
});
