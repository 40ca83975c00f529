/** Read from environment variables, which the README lists. */
export interface Settings {
  /** 0 picks a free port. */
  port: number;
  /** The address to listen on: localhost by default, or "0.0.0.0" to serve the local network. */
  host: string;
  /** The folder that holds the players' data. */
  dataFolder: string;
  /** Caps the wait for an evolution; useful for trying the game out. */
  maxWaitSeconds: number;
}

export function readSettings(env: Readonly<Record<string, string | undefined>>): Settings {
  const port = Number(env["ZELVO_PORT"] || 4180);
  if (!Number.isInteger(port) || port < 0 || port > 65535) {
    throw new Error(`ZELVO_PORT must be a number from 0 to 65535, not "${env["ZELVO_PORT"]}"`);
  }
  const maxWaitSeconds = Number(env["ZELVO_LONGEST_WAIT"] || Number.POSITIVE_INFINITY);
  if (!(maxWaitSeconds >= 0)) {
    throw new Error(`ZELVO_LONGEST_WAIT must be a number of seconds, not "${env["ZELVO_LONGEST_WAIT"]}"`);
  }
  const host = env["ZELVO_HOST"] || "127.0.0.1";
  return { port, host, dataFolder: env["ZELVO_DATA"] || ".data", maxWaitSeconds };
}
