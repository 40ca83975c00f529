import type { ReleaseMessage, ReleaseReply } from "../format/messages";

export type MessageTarget = Pick<ServiceWorker, "postMessage">;

/** How an exchange with the worker ended. Callers word their own failures. */
export type Exchange =
  | { outcome: "reply"; reply: ReleaseReply | null }
  | { outcome: "timeout" | "undecodable" }
  | { outcome: "failed"; error: unknown };

/** Sends one request over a fresh channel and waits for the reply. Never rejects. */
export function exchangeWithWorker(
  worker: MessageTarget,
  message: ReleaseMessage,
  timeoutMs: number,
): Promise<Exchange> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    const timer = setTimeout(() => settle({ outcome: "timeout" }), timeoutMs);
    function settle(exchange: Exchange): void {
      clearTimeout(timer);
      port1.close();
      port2.close();
      resolve(exchange);
    }
    port1.onmessage = ({ data }) => settle({ outcome: "reply", reply: data || null });
    port1.onmessageerror = () => settle({ outcome: "undecodable" });
    try {
      worker.postMessage(message, [port2]);
    } catch (error) {
      settle({ outcome: "failed", error });
    }
  });
}

const RELEASE_REPLY_TIMEOUT_MS = 120_000;

/** Like `exchangeWithWorker`, with every failure turned into a reply. */
export async function sendReleaseMessage(
  worker: MessageTarget,
  message: ReleaseMessage,
  timeoutMs = RELEASE_REPLY_TIMEOUT_MS,
): Promise<ReleaseReply> {
  const exchange = await exchangeWithWorker(worker, message, timeoutMs);
  if (exchange.outcome === "reply") return exchange.reply ?? { ok: false, status: "empty-reply" };
  return {
    ok: false,
    status: exchange.outcome === "timeout" ? "release-check-timeout" : "release-check-failed",
  };
}
