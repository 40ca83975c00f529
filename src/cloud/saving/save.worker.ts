import { type SaveWorkerRequest, sendSave } from "./save-messages";

/** Writes and sends the large save records, so that the game never stops for them. */
addEventListener("message", async ({ data }: MessageEvent<SaveWorkerRequest>) => {
  postMessage(await sendSave(data, fetch));
});
