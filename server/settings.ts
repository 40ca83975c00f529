/** What the surroundings may change; the README lists the variables. */
export interface Settings {
  /** 0 lets the system choose a free one. */
  port: number;
  /** The address to listen on: this machine only, or "0.0.0.0" for others in the same network too. */
  host: string;
  /** The folder that holds the players' data. */
  dataFolder: string;
  /** No creature waits longer for its evolution; for trying the game out. */
  longestWaitSeconds: number;
}

export function readSettings(env: Readonly<Record<string, string | undefined>>): Settings {
  const port = Number(env["ZELVO_PORT"] || 4180);
  if (!Number.isInteger(port) || port < 0 || port > 65535) {
    throw new Error(`ZELVO_PORT must be a number from 0 to 65535, not "${env["ZELVO_PORT"]}"`);
  }
  const longestWaitSeconds = Number(env["ZELVO_LONGEST_WAIT"] || Number.POSITIVE_INFINITY);
  if (!(longestWaitSeconds >= 0)) {
    throw new Error(`ZELVO_LONGEST_WAIT must be a number of seconds, not "${env["ZELVO_LONGEST_WAIT"]}"`);
  }
  const host = env["ZELVO_HOST"] || "127.0.0.1";
  return { port, host, dataFolder: env["ZELVO_DATA"] || ".data", longestWaitSeconds };
}
