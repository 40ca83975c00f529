import { spawn } from "node:child_process";
import { once } from "node:events";

export interface ServerProcess {
  url: string;
  /** While hanging, the server accepts connections but answers nothing. */
  setHanging(isHanging: boolean): void;
  stop(signal?: NodeJS.Signals): Promise<unknown>;
}

/** Starts the built server in a process of its own, on a free port unless the settings name one. */
export async function startServer(
  settings: Record<string, string>,
  main = "dist/server/main.js",
): Promise<ServerProcess> {
  const env = { ...process.env, ZELVO_PORT: "0", ...settings };
  const server = spawn(process.execPath, [main], { env, stdio: ["ignore", "pipe", "inherit"] });
  const exited = once(server, "exit");
  const url = await new Promise<string>((resolve, reject) => {
    server.stdout.on("data", (output) => {
      const address = /ready: (\S+)/.exec(String(output))?.[1];
      if (address) resolve(address);
    });
    void exited.then(() => reject(new Error("The server did not start.")));
  });
  return {
    url,
    setHanging: (isHanging) => void server.kill(isHanging ? "SIGSTOP" : "SIGCONT"),
    stop(signal) {
      server.kill(signal);
      return exited;
    },
  };
}
