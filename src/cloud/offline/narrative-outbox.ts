/*
 * Keeps a queue of story requests for one pet in the device's store, and checks each record
 * against a schema both when it is queued and when it is read back. A request is parsed, compared
 * with what is already stored, and written as a pending entry with the next sequence number. Later
 * calls count its attempts and settle it as acked or set-aside. The operations share one lock for
 * each user, device and pet, so that no read and write of one falls between those of another.
 * Nothing is deleted here, so a settled key stays taken.
 */
import * as v from "valibot";
import { CodedError } from "../../shared/errors";
import { chainByKey } from "../../shared/flight";
import type { OfflineIdentity, OfflineStore } from "./offline-store";

const NAMESPACE = "narrative-v1";
const MAX_PENDING = 256;
const MAX_CHOICES = 64;
const CANONICAL_ID = /^[A-Za-z0-9][A-Za-z0-9._:-]{0,127}$/;

/**
 * Trims before matching, so " area-1 " passes and comes out as "area-1". Callers must therefore
 * store and compare the parsed output, not their input.
 */
function canonicalId(field: string) {
  const message = `Invalid canonical ${field}`;
  return v.pipe(v.string(message), v.trim(), v.regex(CANONICAL_ID, message));
}

/** An object that must have its required fields and no unknown one. */
function only<Entries extends v.ObjectEntries>(kind: string, entries: Entries, notAnObject: string) {
  // Valibot gives no path if the value is not an object at all. An unknown key expects "never",
  // and a missing one expects its own name. A field that is present but wrong reports its own
  // message instead.
  return v.strictObject(entries, ({ expected, path }) => {
    const field = path?.at(-1)?.key;
    if (field === undefined) return notAnObject;
    return expected === "never" ? `Forbidden ${kind} field: ${field}` : `Narrative request requires ${field}`;
  });
}

const BAD_KEY = "Narrative Idempotency-Key is invalid";
/**
 * The first character and 7 to 159 more, so 8 to 160 characters in all.
 */
const Key = v.pipe(v.string(BAD_KEY), v.trim(), v.regex(/^[A-Za-z0-9][A-Za-z0-9._:-]{7,159}$/, BAD_KEY));

const Ids = only(
  "narrative ids",
  {
    rosterId: v.optional(canonicalId("rosterId")),
    adventureId: canonicalId("adventureId"),
    areaId: canonicalId("areaId"),
    encounterId: canonicalId("encounterId"),
    eventId: v.optional(canonicalId("eventId")),
    recordId: v.optional(canonicalId("recordId")),
  },
  "Narrative request requires canonical ids",
);

const Choice = only(
  "narrative choice",
  { choiceId: canonicalId("choiceId"), optionId: canonicalId("optionId") },
  "Narrative choice must be an object",
);

/**
 * An id whose first position is lower than its own is a repeat: for a, b, a it returns a, found at
 * index 2 with first position 0.
 */
const repeatedChoice = (choices: readonly { choiceId: string }[]) =>
  choices.map(({ choiceId }) => choiceId).find((id, index, ids) => ids.indexOf(id) < index);

const TOO_MANY_CHOICES = "Narrative choices must be an array with at most 64 entries";
const Choices = v.pipe(
  v.array(Choice, TOO_MANY_CHOICES),
  v.maxLength(MAX_CHOICES, TOO_MANY_CHOICES),
  v.check(
    (choices) => !repeatedChoice(choices),
    ({ input }) => `Duplicate narrative choice: ${repeatedChoice(input)}`,
  ),
);

/**
 * Choices default to an empty list, so leaving them out and sending none give the same payload,
 * which enqueue takes for the same request.
 */
const Request = only(
  "narrative request",
  { idempotencyKey: Key, ids: Ids, choices: v.optional(Choices, []) },
  "Narrative request must be an object",
);

const Time = v.pipe(v.string(), v.isoTimestamp());
const Count = v.pipe(v.number(), v.safeInteger(), v.minValue(0));

/**
 * The object is strict, so the four optional names at the end must be listed: a record with any
 * other extra field fails, and read skips it.
 */
const Entry = v.strictObject({
  schemaVersion: v.literal(1),
  entryId: Key,
  sequence: v.pipe(Count, v.minValue(1)),
  /** A "set-aside" entry will never be sent. */
  status: v.picklist(["pending", "acked", "set-aside"]),
  idempotencyKey: Key,
  payload: v.strictObject({ ids: Ids, choices: Choices }),
  createdAt: Time,
  attempts: v.optional(Count, 0),
  lastAttemptAt: v.nullish(Time, null),
  acknowledgedAt: v.nullish(Time, null),
  ...v.entriesFromList(["key", "accountKey", "scopeKey", "namespace"], v.optional(v.string())),
});

export type NarrativeRequest = v.InferInput<typeof Request>;
export type NarrativeOutboxEntry = v.InferOutput<typeof Entry>;

export interface NarrativeIdentity extends OfflineIdentity {
  petId: string;
}

export type NarrativeOutbox = ReturnType<typeof createOfflineNarrativeOutbox>;

/** The story encounters that a pet has finished during Offline Play, kept in order until the server has them. */
export function createOfflineNarrativeOutbox({
  offlineStore,
  now,
}: {
  offlineStore: OfflineStore;
  now(): number;
}) {
  const withKeyLock = chainByKey();
  const timestamp = () => new Date(now()).toISOString();

  /** Invalid entries are ignored, and left as they are. */
  async function read(identity: NarrativeIdentity): Promise<NarrativeOutboxEntry[]> {
    assertIdentity(identity);
    const stored = await offlineStore.listScopedOutboxEntries(NAMESPACE, identity, identity.petId);
    return stored.flatMap((record) => {
      const { success, output } = v.safeParse(Entry, record);
      // enqueue writes the key as both ids, so an entry in which they differ is not accepted.
      return success && output.entryId === output.idempotencyKey ? [output] : [];
    });
  }

  const write = (identity: NarrativeIdentity, entry: NarrativeOutboxEntry) =>
    offlineStore.putScopedOutboxEntry(NAMESPACE, identity, identity.petId, entry);

  function withEntries<Result>(
    identity: NarrativeIdentity,
    work: (entries: NarrativeOutboxEntry[]) => Promise<Result>,
  ): Promise<Result> {
    const { userId, deviceId, petId } = identity;
    // JSON keeps the three ids apart, although they may contain colons themselves. Reading inside
    // the lock lets the work see what the previous operation wrote.
    return withKeyLock(JSON.stringify([userId, deviceId, petId]), async () => work(await read(identity)));
  }

  /** Builds an operation that changes the pending entry with a given key. */
  const updater =
    (change: (entry: NarrativeOutboxEntry) => Partial<NarrativeOutboxEntry>) =>
    (identity: NarrativeIdentity, key: string) =>
      withEntries(identity, async (entries) => {
        // A key that is unknown or already settled changes nothing and raises no error, so a
        // repeated acknowledge keeps the first acknowledgedAt.
        const entry = entries.filter(isPending).find(({ idempotencyKey }) => idempotencyKey === key);
        if (entry) await write(identity, { ...entry, ...change(entry) });
      });

  return {
    /** Returns false if the same request has been queued before. */
    async enqueue(identity: NarrativeIdentity, request: NarrativeRequest): Promise<boolean> {
      const { idempotencyKey, ...payload } = parseRequest(request);
      return withEntries(identity, async (entries) => {
        // Settled entries are searched too, so a request that the server already has is not queued
        // again.
        const known = entries.find((entry) => entry.idempotencyKey === idempotencyKey);
        // Parsing puts the fields of both payloads in schema order, so the caller's field order
        // does not matter. The order of the choices does.
        if (known && JSON.stringify(known.payload) === JSON.stringify(payload)) return false;
        if (known) {
          const code = "NARRATIVE_IDEMPOTENCY_CONFLICT";
          throw new CodedError("Idempotency-Key was already used for a different narrative request", {
            code,
          });
        }
        // Settled entries take up no room. A repeated request has been answered above, even if the
        // outbox is full.
        if (entries.filter(isPending).length >= MAX_PENDING) {
          const code = "NARRATIVE_OUTBOX_FULL";
          throw new CodedError("Narrative outbox is full. Reconnect before continuing the story.", { code });
        }
        // The sequence continues from the last entry, so the list must be in ascending order:
        // after 1, 2 and 5 comes 6, and an empty list gives 1.
        await write(identity, {
          schemaVersion: 1,
          entryId: idempotencyKey,
          sequence: 1 + (entries.at(-1)?.sequence ?? 0),
          status: "pending",
          idempotencyKey,
          payload,
          createdAt: timestamp(),
          attempts: 0,
          lastAttemptAt: null,
          acknowledgedAt: null,
        });
        return true;
      });
    },
    listPending: (identity: NarrativeIdentity) =>
      withEntries(identity, async (entries) => entries.filter(isPending)),
    markAttempt: updater(({ attempts }) => ({ attempts: attempts + 1, lastAttemptAt: timestamp() })),
    acknowledge: updater(() => ({ status: "acked", acknowledgedAt: timestamp() })),
    setAside: updater(() => ({ status: "set-aside" })),
  };
}

const isPending = ({ status }: NarrativeOutboxEntry) => status === "pending";

function assertIdentity(identity: NarrativeIdentity): void {
  for (const field of ["userId", "deviceId", "petId"] as const) {
    // A missing or null id becomes empty text, which the pattern refuses.
    if (CANONICAL_ID.test(identity[field]?.trim() ?? "")) continue;
    throw new CodedError(`Narrative outbox requires a valid ${field}`, {
      code: "BAD_NARRATIVE_OUTBOX_IDENTITY",
    });
  }
}

/** An empty id counts as absent. */
function parseRequest(request: NarrativeRequest): v.InferOutput<typeof Request> {
  // With rosterId "" the field is dropped and the request passes. With adventureId "" it fails as
  // a missing field, not as an invalid one.
  const ids = Object.fromEntries(Object.entries(request.ids).filter(([, id]) => id));
  const result = v.safeParse(Request, { ...request, ids });
  if (result.success) return result.output;
  throw new CodedError(result.issues[0].message, { code: "BAD_NARRATIVE_OUTBOX_PAYLOAD" });
}
