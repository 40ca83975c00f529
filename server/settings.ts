import { join } from "node:path";
import { readServiceSettings, type ServiceSettings } from "./service-settings";

export interface ReleaseSettings {
  folder: string;
  /** An operator's releases are offered even if they differ from the server's own build. */
  isOperatorFolder: boolean;
  keyFile: string;
}

export interface PushSettings {
  /** The push services that subscriptions may name; none turns push off. */
  hosts: readonly string[];
  /** Where a push service can reach the operator. */
  contact: string;
}

const BROWSER_PUSH_HOSTS = "fcm.googleapis.com,push.services.mozilla.com,push.apple.com,notify.windows.com";

/** Read from environment variables, which the README lists. */
export interface Settings extends ServiceSettings {
  /** 0 picks a free port. */
  port: number;
  /** The address to listen on: localhost by default, or "0.0.0.0" to serve the local network. */
  host: string;
  /** The folder that holds the players' data. */
  dataFolder: string;
  /** Caps the wait for an evolution; useful for trying the game out. */
  maxWaitSeconds: number;
  releases: ReleaseSettings;
  push: PushSettings;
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
  const dataFolder = env["ZELVO_DATA"] || ".data";
  const releases = {
    folder: env["ZELVO_RELEASES"] || join(dataFolder, "releases"),
    isOperatorFolder: Boolean(env["ZELVO_RELEASES"]),
    keyFile: env["ZELVO_RELEASE_KEY"] || join(dataFolder, "release-key.pem"),
  };
  const push = readPushSettings(env["ZELVO_PUSH_HOSTS"], env["ZELVO_URL"]);
  return { port, host, dataFolder, maxWaitSeconds, releases, push, ...readServiceSettings(env, host) };
}

function readPushSettings(hostList: string | undefined, publicUrl: string | undefined): PushSettings {
  const hosts = (hostList || BROWSER_PUSH_HOSTS).toLowerCase().split(/[\s,]+/);
  return {
    hosts: hosts.filter((host) => host !== "" && host !== "none"),
    contact: publicUrl?.startsWith("https://") ? publicUrl : "mailto:push@zelvo.invalid",
  };
}
