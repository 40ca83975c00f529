/*
 * Keeps one record per account with the frames and backdrops it owns and has selected. Selecting,
 * earning and buying all start from `read`, which fills gaps from the defaults and replaces a
 * selection the account does not own. Earned and bought styles both pass through `grant`, so a
 * frame brings its backdrop either way. What has been announced is kept apart, as keys in the
 * presentations table, and is compared with the owned ids when the account is reconciled.
 */
import type { RosterCatalogue } from "../../src/core/catalogue/current-catalogue";
import { selectableRosterFrames } from "../../src/core/catalogue/roster-frames";
import {
  BACKDROP_CATALOG,
  backdropIdsForFrames,
  COMMON_STYLE_ID,
  DEFAULT_FRAME_ACCOUNT,
  FRAME_BITS_COST,
  FRAME_CATALOG,
  type FrameAccount,
  type FrameUnlockSource,
  findBackdrop,
  findFrame,
  presentationKey,
  type StyleKind,
  updateFrameAccount,
} from "../../src/data/built-in/frames";
import { CodedError } from "../../src/shared/errors";
import { claimPresentation } from "../accounts/presentations";
import { accountRecords } from "../data/account-records";
import type { Database } from "../data/database";
import type { Economies } from "../economy/economies";
import { conflict } from "../errors";
import type { Pets } from "../pets/pets";
import { isSourceMet } from "./unlocks";

export interface FramesDeps {
  database: Database;
  pets: Pick<Pets, "listWithoutKeepsakes">;
  economies: Pick<Economies, "read" | "write">;
  catalogue: Pick<RosterCatalogue, "rosters" | "questAdventures">;
}

export type Frames = ReturnType<typeof createFrames>;

/**
 * Ties each kind to its list in the account and its catalog lookup, so that the functions below
 * can serve both kinds with one body.
 */
const KINDS = {
  frame: { owned: "unlockedFrameIds", find: findFrame },
  backdrop: { owned: "unlockedBackdropIds", find: findBackdrop },
} as const;

/** The frames and backdrops that each account owns and has selected. */
export function createFrames({ database, pets, economies, catalogue }: FramesDeps) {
  // Records are partial: a field that a stored record lacks takes its default in `read`.
  const records = accountRecords<Partial<FrameAccount>>(database, "frames");

  // Frames have a third way to be owned: those that the roster catalogue offers for the unlocked
  // ids count too, though they are not in the account's own list. Backdrops have no such offer.
  function owns(account: FrameAccount, kind: StyleKind, id: string): boolean {
    if (id === COMMON_STYLE_ID || account[KINDS[kind].owned].includes(id)) return true;
    const offered =
      kind === "frame" ? selectableRosterFrames(catalogue.rosters, account.unlockedFrameIds) : [];
    return offered.some(({ frame }) => frame.id === id);
  }

  // An account without a record gets the defaults. A replaced selection is not written here; it
  // reaches the database with the next write of the account.
  function read(accountId: number): FrameAccount {
    const account = updateFrameAccount(DEFAULT_FRAME_ACCOUNT, records.read(accountId) ?? {});
    // Older records can hold a selection that was never checked.
    if (!owns(account, "frame", account.selectedFrameId)) account.selectedFrameId = COMMON_STYLE_ID;
    if (!owns(account, "backdrop", account.selectedBackdropId)) account.selectedBackdropId = COMMON_STYLE_ID;
    return account;
  }

  // `id` is what gets checked and `choice` is what gets stored, so a caller must put the same id
  // in both.
  function select(
    accountId: number,
    kind: StyleKind,
    id: string,
    choice: Partial<FrameAccount>,
  ): FrameAccount {
    const account = read(accountId);
    // An id that is in no catalog ends here too, as locked rather than not found.
    if (!owns(account, kind, id)) throw conflict("STYLE_LOCKED", `You have not unlocked this ${kind}`);
    const chosen = { ...account, ...choice };
    records.write(accountId, chosen);
    return chosen;
  }

  /** Adds to what the account owns; a frame brings its backdrop. Returns what was new. */
  function grant(accountId: number, frameIds: string[], backdropIds: string[]) {
    const account = read(accountId);
    const frames = without(frameIds, account.unlockedFrameIds);
    // Uses all of `frameIds`, not just the new ones, so a frame that is already owned still brings
    // a backdrop the account lacks.
    const backdrops = without(
      [...backdropIds, ...backdropIdsForFrames(frameIds)],
      account.unlockedBackdropIds,
    );
    // Reconciling again with nothing new leaves the record unwritten.
    if (frames.length + backdrops.length > 0) {
      account.unlockedFrameIds.push(...frames);
      account.unlockedBackdropIds.push(...backdrops);
      records.write(accountId, account);
    }
    return { frames, backdrops };
  }

  const claim = (accountId: number, key: string) => claimPresentation(database, accountId, key);

  // Lists owned ids without a claimed key. The defaults are left out, since every account starts
  // with them and there is nothing to announce.
  function unpresented(accountId: number, account: FrameAccount, kind: StyleKind): string[] {
    const { owned } = KINDS[kind];
    const keys = database.all<{ key: string }>(
      "SELECT key FROM presentations WHERE account_id = ?",
      accountId,
    );
    const presented = new Set(keys.map(({ key }) => key));
    return without(account[owned], DEFAULT_FRAME_ACCOUNT[owned]).filter(
      (id) => !presented.has(presentationKey(kind, id)),
    );
  }

  return {
    read,
    claimPresentation: claim,

    /** Grants everything that the account's pets have earned. It stays when the pet is released or reborn. */
    reconcile(accountId: number) {
      const states = pets.listWithoutKeepsakes(accountId).map(({ state }) => state);
      // One met source is enough. An item with an empty source list is not earned by any pet.
      const earned = (catalog: readonly { id: string; unlockSources: readonly FrameUnlockSource[] }[]) =>
        catalog
          .filter(({ unlockSources }) =>
            unlockSources.some((source) => isSourceMet(source, states, catalogue.questAdventures)),
          )
          .map(({ id }) => id);
      const granted = grant(accountId, earned(FRAME_CATALOG), earned(BACKDROP_CATALOG));
      // Read again after the grant, so that the reply includes the new ids.
      // `newlyUnlockedFrameIds` covers this call alone, while the unpresented lists repeat until
      // their keys are claimed.
      const account = read(accountId);
      return {
        ...account,
        newlyUnlockedFrameIds: granted.frames,
        unpresentedFrameIds: unpresented(accountId, account, "frame"),
        unpresentedBackdropIds: unpresented(accountId, account, "backdrop"),
      };
    },

    selectFrame: (accountId: number, selectedFrameId: string) =>
      select(accountId, "frame", selectedFrameId, { selectedFrameId }),

    selectBackdrop: (accountId: number, selectedBackdropId: string, backdropDarkness: number) =>
      select(accountId, "backdrop", selectedBackdropId, { selectedBackdropId, backdropDarkness }),

    /** Something that the account already owns costs nothing, so a repeated request is safe. */
    purchase(accountId: number, kind: StyleKind, wantedId: string) {
      const item = KINDS[kind].find(wantedId);
      if (!item) throw new CodedError(`There is no such ${kind}`, { status: 404, code: "STYLE_NOT_FOUND" });
      const economy = economies.read(accountId);
      // Comes before the sale and price checks, so an owner gets the unchanged balance even for a
      // style that is not for sale.
      if (owns(read(accountId), kind, item.id)) return { ...read(accountId), economy, purchased: false };
      if (!item.canPurchase) throw conflict("NOT_FOR_SALE", `This ${kind} is not for sale`);
      // A balance equal to the price is enough and leaves 0.
      if (economy.bits < FRAME_BITS_COST) throw conflict("NOT_ENOUGH_BITS", "Not enough Bits");

      const paid = economies.write(accountId, { ...economy, bits: economy.bits - FRAME_BITS_COST });
      const bought = kind === "frame" ? grant(accountId, [item.id], []) : grant(accountId, [], [item.id]);
      // The buyer has just seen it, so no device announces it.
      for (const id of bought.frames) claim(accountId, presentationKey("frame", id));
      // Includes the backdrop that came with a bought frame, which would otherwise be announced
      // later.
      for (const id of bought.backdrops) claim(accountId, presentationKey("backdrop", id));
      return { ...read(accountId), economy: paid, purchased: true };
    },
  };
}

/**
 * Also drops duplicates and keeps the first order: a, b, a without b gives a. `grant` needs this
 * because a backdrop can be both earned and brought by a frame.
 */
function without(ids: readonly string[], excluded: readonly string[]): string[] {
  return [...new Set(ids)].filter((id) => !excluded.includes(id));
}
