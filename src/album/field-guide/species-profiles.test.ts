/*
 * Tests the lookup of species profiles, the choice of a description and the cache. A fake service
 * answers by path and records each request, so the tests can check both the outcome and the order
 * or number of requests.
 */
import { expect, test, vi } from "vitest";
import { createProfileCache, fetchSpeciesProfile, profileDescription } from "./species-profiles";

/** Responds with a status or a body by path, and with 404 otherwise. */
function service(responses: Record<string, number | object>) {
  const asked: string[] = [];
  const fetch = async (url: string) => {
    const path = url.replace("/api/v1/ombrix", "");
    asked.push(path);
    const response = responses[path] ?? 404;
    return typeof response === "number" ? new Response(null, { status: response }) : Response.json(response);
  };
  return { asked, lookUp: () => fetchSpeciesProfile("IronKovo", fetch) };
}

test("tries both spellings, then searches and prefers the result with the same name", async () => {
  // The wanted result comes last, after one with another name and a null entry, so simply taking
  // the first result would fail.
  const content = [{ id: 1, name: "Iron Kovo X" }, null, { id: 3, name: "iron-kovo" }];
  const { asked, lookUp } = service({
    "/IronKovo": 400,
    "?name=IronKovo&pageSize=10": 500,
    "?name=Iron+Kovo&pageSize=10": { content },
    "/3": { id: 3 },
  });
  expect(await lookUp()).toEqual({ id: 3 });
  expect(asked.slice(0, 2)).toEqual(["/IronKovo", "/Iron%20Kovo"]);
});

// A status of 500 stops the lookup after one request. In the second case both spellings get 404
// and both searches find nothing usable, which makes 4 requests.
test.each([
  [{ "/IronKovo": 500 }, "Ombri-API returned HTTP 500.", 1],
  [{ "?name=IronKovo&pageSize=10": { content: "none" } }, "No Ombri-API profile found for IronKovo.", 4],
])("fails for %j", async (responses, message, requests) => {
  const { asked, lookUp } = service(responses);
  await expect(lookUp()).rejects.toThrow(message);
  expect(asked).toHaveLength(requests);
});

test("prefers an English description to one from the reference book", () => {
  // The French entry comes first and is from the reference book, so language has to outrank both
  // origin and position.
  const descriptions = [
    { origin: "reference_book", language: "fr", description: "book" },
    { origin: "card", language: "en_us", description: "english" },
  ];
  expect([profileDescription({ descriptions }), profileDescription({})]).toEqual(["english", ""]);
});

test("a name is looked up once, whatever its case and even if that fails", async () => {
  const fetchProfile = vi.fn().mockRejectedValue(new Error("offline"));
  const request = createProfileCache(fetchProfile);
  expect(request("Kovo").status).toBe("loading");
  // Polling with another spelling of the case also shows that repeated requests, before and after
  // the failure, start no second lookup.
  await vi.waitFor(() => expect(request("KOVO").status).toBe("error"));
  expect(fetchProfile).toHaveBeenCalledOnce();
});
