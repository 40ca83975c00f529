import { Hono } from "hono";
import { bodyLimit } from "hono/body-limit";
import { GAMEPLAY_API_VERSION, GAMEPLAY_CAPABILITIES } from "../src/data/gameplay-contract";
import { CodedError } from "../src/shared/errors";
import { pageRoutes } from "./page";
import { answerFailure } from "./requests";
import { type ContentDeps, contentRoutes } from "./routes/content";
import { visitRoutes } from "./routes/visits";

const LARGEST_BODY = 2 * 1024 * 1024;

const API_HEADERS = {
  "X-Zelvo-Gameplay-Api-Version": String(GAMEPLAY_API_VERSION),
  "X-Zelvo-Gameplay-Capabilities": GAMEPLAY_CAPABILITIES.join(","),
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
      for (const [name, value] of Object.entries(API_HEADERS)) c.header(name, value);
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
