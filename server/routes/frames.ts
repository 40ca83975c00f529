/*
 * Lets a player read, buy and select frames and backdrops, and claim the right to present an
 * unlock. The work is done by `frames`; these routes check the input and pass the account id
 * along. Two routers share that one service.
 */
import { Hono } from "hono";
import * as v from "valibot";
import type { StyleKind } from "../../src/data/built-in/frames";
import type { Frames } from "../frames/frames";
import { NoBody, type PlayerHandlers } from "../requests";
import { Name } from "../schemas";

export interface FramesDeps extends PlayerHandlers {
  frames: Frames;
}

const FrameChoice = v.object({ frameId: Name });
const BackdropChoice = v.object({
  backdropId: Name,
  backdropDarkness: v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(80)),
});

export function frameRoutes({ frames, query, command }: FramesDeps): Hono {
  // Builds one purchase handler per style kind, so both routes differ only in `kind`. The id comes
  // from the path, and an absent one becomes an empty string. The two paths cannot clash, as the
  // backdrop one has an extra segment.
  const purchase = (kind: StyleKind) =>
    command(NoBody, ({ accountId, path }) => frames.purchase(accountId, kind, path.param("id") ?? ""));
  return new Hono()
    .get(
      "/",
      query(({ accountId }) => frames.read(accountId)),
    )
    .post(
      "/reconcile",
      command(NoBody, ({ accountId }) => frames.reconcile(accountId)),
    )
    .patch(
      "/selection",
      command(FrameChoice, ({ accountId, body }) => frames.selectFrame(accountId, body.frameId)),
    )
    .patch(
      "/backdrop-selection",
      command(BackdropChoice, ({ accountId, body: { backdropId, backdropDarkness } }) =>
        frames.selectBackdrop(accountId, backdropId, backdropDarkness),
      ),
    )
    .post("/:id/purchase", purchase("frame"))
    .post("/backdrops/:id/purchase", purchase("backdrop"));
}

const Claim = v.object({ key: Name });
/**
 * A bundle holds 1 to 20 keys, so an empty list is refused.
 */
const BundleClaim = v.object({ keys: v.pipe(v.array(Name), v.minLength(1), v.maxLength(20)) });

/** Ensures that each unlock is presented on one device only. */
export function presentationRoutes({ frames, command }: FramesDeps): Hono {
  return new Hono()
    .post(
      "/claim",
      command(Claim, ({ accountId, body }) => ({ claimed: frames.claimPresentation(accountId, body.key) })),
    )
    .post(
      "/claim-bundle",
      command(BundleClaim, ({ accountId, body }) => {
        // `map` claims every key even after one succeeds. With `some`, the keys after the first
        // success would stay unclaimed and could be presented again elsewhere.
        const claims = body.keys.map((key) => frames.claimPresentation(accountId, key));
        // One new key is enough: results of false, true, false give `claimed: true`, and only a
        // bundle without any new key gives false.
        return { claimed: claims.includes(true) };
      }),
    );
}
