/*
 * Drives the operator's site through a test server that is started before each test and closed
 * after it. Tests put files in that server's data folder with `write` and then ask for them over
 * HTTP or the page client, so no test sees another's files.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { afterEach, beforeEach, expect, it } from "vitest";
import { RELEASE_NOTES_KEY } from "../../src/data/news";
import { errorResponse } from "../requests";
import { siteApiRoutes } from "../routes/site";
import { testServer } from "../testing";

let server: ReturnType<typeof testServer>;
beforeEach(() => {
  // The field guide's source page stands in for the built one.
  server = testServer({ pageFolder: "." });
});
afterEach(() => server.close());

/**
 * Makes the parent folders first, so a test can name a nested path at once.
 */
function write(path: string, text: string): void {
  const file = join(server.dataFolder(), path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, text);
}

it("lists and serves the operator's pages, and nothing else of the data folder", async () => {
  expect(await server.page().getSite()).toEqual({ paths: ["/field-guide/"] });
  write("site/faq/index.html", "Questions");
  write("site/downloads/zelvo.apk", "App");
  write("site/notes.txt", "Private");
  write("secret.txt", "Private");
  expect(await server.page().getSite()).toEqual({
    paths: ["/downloads/zelvo.apk", "/field-guide/", "/faq/"],
  });
  expect(await (await server.request("/faq/")).text()).toBe("Questions");
  expect(await (await server.request("/downloads/zelvo.apk")).text()).toBe("App");
  // Decoded, the last path climbs from site/faq to secret.txt in the data folder. That file
  // exists, so the 404 is a refusal and not a miss.
  for (const path of ["/notes.txt", "/wiki/", "/faq/..%2f..%2fsecret.txt"]) {
    expect((await server.request(path)).status, path).toBe(404);
  }
});

it("opens the roster marketplace only once the operator has a page for it", async () => {
  const isOpen = async () => (await server.page().getContentAvailability()).features?.customRosterMarketplace;
  expect(await isOpen()).toBe(false);
  write("site/custom-rosters.html", "Order here");
  expect(await isOpen()).toBe(true);
  expect(await (await server.request("/custom-rosters.html")).text()).toBe("Order here");
});

it("reads the announcements on request, without faulty entries and unsafe images", async () => {
  const read = async () => (await server.page().getActiveGameAnnouncements()).announcements;
  write("announcements.json", "[{");
  expect(await read()).toEqual([]);
  // Only the first two may stay. Browsers read a backslash in a web address as a slash, so the
  // last one leads to another host just as `//` does.
  const images = [
    "/images/a.png",
    "https://a.example/a.png",
    "http://a.example/",
    "//a.example/",
    "/\\a.example/",
  ];
  // The index becomes a numeric id, so 0 shows that a falsy id is kept, as the text "0".
  const entries = images.map((imageUrl, id) => ({ id, imageUrl }));
  write("announcements.json", JSON.stringify([{ title: "No id" }, null, ...entries]));
  // A refused image costs an entry only its `imageUrl`, while a missing id drops the whole entry.
  expect(await read()).toEqual(
    images.map((url, id) => ({ id: `${id}`, imageUrl: id < 2 ? url : undefined })),
  );
});

it.each([
  [false, 200],
  [true, 404],
])("answers the scene preview's probe (public: %s) with %d", async (isPublic, status) => {
  const routes = siteApiRoutes({ dataFolder: "", pageFolder: "", isPublic }).onError(errorResponse);
  expect((await routes.request("/dev/scenes/hobrenn")).status).toBe(status);
});

it("shows a new account no release notes", async () => {
  const client = await server.player("ana");
  expect(await client.claimPresentation(RELEASE_NOTES_KEY)).toEqual({ claimed: false });
});
