import { Hono } from "hono";
import { bodyLimit } from "hono/body-limit";
import { CodedError } from "../src/shared/errors";
import { pageRoutes } from "./page";
import { answerFailure } from "./requests";
import { type ContentDeps, contentRoutes } from "./routes/content";
import { visitRoutes } from "./routes/visits";

const LARGEST_BODY = 2 * 1024 * 1024;

/** The page starts only against a server that names this version and every one of these abilities. */
const CONTRACT_HEADERS = {
  "X-Zelvo-Gameplay-Api-Version": "1",
  "X-Zelvo-Gameplay-Capabilities": [
    "authoritative-event-battle-v1",
    "authoritative-ombrimemory-v1",
    "canonical-battle-skills-v1",
    "permanent-storage-kinvex-v1",
    "quest-battle-form-v1",
    "server-verified-storage-ombriquorl-v1",
    "strategic-battle-rhythm-v3",
  ].join(","),
  "Cache-Control": "no-store",
};

export interface AppDeps extends ContentDeps {
  /** The folder of the built game. */
  pageFolder: string;
}

/** The whole server as a function from request to answer; each topic of the interface is one file in routes/. */
export function createApp(deps: AppDeps): Hono {
  const api = new Hono()
    .use(async (c, next) => {
      await next();
      for (const [name, value] of Object.entries(CONTRACT_HEADERS)) c.header(name, value);
    })
    .use(
      bodyLimit({
        maxSize: LARGEST_BODY,
        onError: () => {
          throw new CodedError("The request is too large", { status: 413, code: "BODY_TOO_LARGE" });
        },
      }),
    )
    .route("/content", contentRoutes(deps))
    .route("/game-access", visitRoutes())
    .all("*", () => {
      throw new CodedError("The server does not know this request", { status: 404, code: "NOT_FOUND" });
    });
  return new Hono().onError(answerFailure).route("/api", api).route("/", pageRoutes(deps.pageFolder));
}
