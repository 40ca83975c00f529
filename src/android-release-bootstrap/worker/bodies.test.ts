/*
 * Checks the byte ranges and the size limit of the body helpers, without a worker or a network.
 */
import { expect, it } from "vitest";
import { readResponseBytesBounded, responseForRequestedByteRange } from "./bodies";

// Each row holds the Range header, then the expected status, Content-Range and body. Malformed or
// multiple ranges give the whole file.
it.each([
  ["bytes=-20", 206, "bytes 0-9/10", "0123456789"],
  ["bytes=-3", 206, "bytes 7-9/10", "789"],
  ["bytes=8-99", 206, "bytes 8-9/10", "89"],
  ["bytes=10-", 416, "bytes */10", ""],
  ["bytes=5-2", 200, null, "0123456789"],
  ["bytes=0-1,3-4", 200, null, "0123456789"],
  ["bytes=-0", 200, null, "0123456789"],
])("the range %s of ten bytes gives %i", async (Range, ...expected) => {
  const request = new Request("https://game.test/", { headers: { Range } });
  const response = await responseForRequestedByteRange(request, new Response("0123456789"));
  expect([response.status, response.headers.get("Content-Range"), await response.text()]).toEqual(expected);
});

it("stops reading an endless body, and ignores the declared length of an encoded one", async () => {
  // Each pull adds 8 bytes, so the 13th chunk makes 104 and breaks the limit of 100.
  const endless = new ReadableStream({ pull: (stream) => stream.enqueue(new Uint8Array(8)) });
  await expect(readResponseBytesBounded(new Response(endless), 100, "File")).rejects.toThrow(
    "File exceeded its size limit",
  );
  const headers = { "Content-Length": "999", "Content-Encoding": "gzip" };
  // Three bytes under a limit of 3 also show that the limit is inclusive.
  expect(await readResponseBytesBounded(new Response("abc", { headers }), 3)).toHaveLength(3);
});
