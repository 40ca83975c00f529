/** Long enough for a slow phone network. */
const MAX_ANSWER_MS = 3000;

export interface StartRequestsDeps {
  fetch: typeof fetch;
  /** Whether everything that the game needs to start is on the device. */
  canStartOffline(): boolean;
}

/**
 * Sends the page's requests. On a connection that does not answer, a start from the device waits for the first request
 * only: until `endStart`, all others then fail at once, as they do without a connection.
 */
export function createStartRequests({ fetch, canStartOffline }: StartRequestsDeps) {
  let isStarting = true;
  let giveUp = () => {};
  let hasGivenUp = false;
  const noAnswer = new Promise<never>((_, reject) => {
    giveUp = () => {
      hasGivenUp = true;
      reject(new TypeError("The game server does not answer"));
    };
  });
  noAnswer.catch(() => {});

  const send: typeof fetch = async (...request) => {
    if (!isStarting || !canStartOffline()) return fetch(...request);
    if (hasGivenUp) return noAnswer;
    const timer = setTimeout(giveUp, MAX_ANSWER_MS);
    try {
      return await Promise.race([noAnswer, fetch(...request)]);
    } finally {
      clearTimeout(timer);
    }
  };

  return {
    send,
    endStart(): void {
      isStarting = false;
    },
  };
}
