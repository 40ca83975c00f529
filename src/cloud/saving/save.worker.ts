import { type SaveWorkerRequest, sendSave } from "./save-messages";

/** Serializes and sends large save records off the main thread. */
addEventListener("message", async ({ data }: MessageEvent<SaveWorkerRequest>) => {
  postMessage(await sendSave(data, fetch));
});
