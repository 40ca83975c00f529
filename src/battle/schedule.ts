/*
 * Turns battle events, which may overlap, into a sequence for display. Events are sorted and
 * grouped into exchanges, each joining the outcomes of one moment to the actions that caused them.
 * A cursor then walks through exchanges and items in battle order, and each exchange moves it to
 * its own end plus a gap. The battle's original time survives in authoritativeAtMs, while atMs
 * becomes the display time. The result is sorted again, because events are appended by exchange
 * and not by time.
 */
import type {
  BattleActionEvent,
  BattleCancelEvent,
  BattleCollisionEvent,
  BattleDamageEvent,
  BattleItemEvent,
  BattleMissEvent,
  BattleSide,
  BattleTimelineEvent,
  PresentationEvent,
} from "../data/battle";
import { roundHalfUp } from "../shared/numbers";
import { BATTLE_TIMING } from "./timing";

/** The outcomes that land at one moment, with the moves that caused them. */
interface Exchange {
  /**
   * Tells an exchange apart from an item when both are in one list.
   */
  readonly type: "exchange";
  readonly atMs: number;
  readonly actions: readonly BattleActionEvent[];
  readonly outcomes: readonly (BattleDamageEvent | BattleMissEvent)[];
  readonly collision: BattleCollisionEvent | undefined;
  readonly cancelled: readonly BattleCancelEvent[];
}

/**
 * Order of events shown at the same moment: causes come before their effects. Damage and miss
 * share a rank, so their ids decide.
 */
const TYPE_RANK: Record<PresentationEvent["type"], number> = {
  action: 0,
  collision: 1,
  "action-cancelled": 2,
  damage: 3,
  miss: 3,
  item: 4,
  "battle-end": 5,
};

/** Retimes a battle's events for display, so that exchanges play one after another at full length. */
export function scheduleBattleTimeline(
  timeline: readonly BattleTimelineEvent[],
): readonly PresentationEvent[] {
  // toSorted makes a copy, so the caller's timeline keeps its order.
  const events = timeline.toSorted((a, b) => a.atMs - b.atMs);
  const items = events.filter((event) => event.type === "item");
  const scheduled: PresentationEvent[] = [];
  let cursor: number = BATTLE_TIMING.openingMs;

  // An item used as an exchange lands is shown after it.
  const units: (Exchange | BattleItemEvent)[] = [...groupBattleExchanges(events), ...items];
  // The sort is stable and exchanges were put in first, so they stay ahead of items with the same
  // time.
  for (const unit of units.sort((a, b) => a.atMs - b.atMs)) {
    if (unit.type === "item") {
      // An item leaves the cursor where it is, so the next exchange starts at the same moment.
      scheduled.push(present(unit, cursor, cursor));
    } else {
      cursor = presentExchange(unit, cursor, scheduled) + BATTLE_TIMING.gapMs;
    }
  }

  const end = events.find((event) => event.type === "battle-end");
  if (end) scheduled.push(present(end, cursor, cursor + BATTLE_TIMING.resultLeadMs));

  // Needed even within one exchange: damage is appended before the collision, but at equal times
  // the collision must come first.
  scheduled.sort((a, b) => a.atMs - b.atMs || TYPE_RANK[a.type] - TYPE_RANK[b.type] || a.id - b.id);
  // Only the copies made by present are frozen, not the caller's events.
  return Object.freeze(scheduled.map((event) => Object.freeze(event)));
}

/**
 * Visits each distinct time in ascending order and looks back for the launches behind what landed
 * then. Actions that no outcome or collision claims don't reach the schedule.
 */
function groupBattleExchanges(events: readonly BattleTimelineEvent[]): Exchange[] {
  const launched = events.filter((event) => event.type === "action");
  // Keeps an action from being claimed by two exchanges when a side uses the same move repeatedly.
  const landed = new Set<BattleActionEvent>();
  const exchanges: Exchange[] = [];

  for (const atMs of new Set(events.map((event) => event.atMs))) {
    const group = events.filter((event) => event.atMs === atMs);
    const collision = group.find((event) => event.type === "collision");
    const outcomes = group.filter((event) => event.type === "damage" || event.type === "miss");
    const cancelled = collision ? group.filter((event) => event.type === "action-cancelled") : [];

    // A collision involves both sides even if only one has an outcome; the side without one then
    // matches its latest unclaimed action, whatever the move.
    const sides: BattleSide[] = collision ? ["attacker", "defender"] : outcomes.map(({ side }) => side);
    const actions = [...new Set(sides)].flatMap((side) => {
      const outcome = outcomes.find((event) => event.side === side);
      const matches = (action: BattleActionEvent) =>
        action.side === side && action.atMs <= atMs && (!outcome || action.move === outcome.move);
      return launched.findLast((action) => matches(action) && !landed.has(action)) ?? [];
    });
    // Skips moments at which nothing landed, such as a launch or an item. It also guarantees
    // presentExchange at least one action; with none, Math.max would give -Infinity.
    if (actions.length === 0) continue;
    for (const action of actions) landed.add(action);
    exchanges.push({ type: "exchange", atMs, actions, outcomes, collision, cancelled });
  }
  return exchanges;
}

/** Appends one exchange to `scheduled`, starting at `startAt`, and returns its end time. */
function presentExchange(exchange: Exchange, startAt: number, scheduled: PresentationEvent[]): number {
  const { actions, outcomes, collision, cancelled } = exchange;
  const hasShot = actions.some((action) => action.moveKind === "projectile");
  const onlyShots = actions.every((action) => action.moveKind === "projectile");
  const missExit = hasShot && outcomes.some((event) => event.type === "miss");

  const specials = actions.filter((action) => action.special).length;
  // Preparations are added up, so two specials delay the motion of both sides twice.
  const motionStartsAt = startAt + specials * BATTLE_TIMING.specialPreparationMs;
  // The slower move sets the pace, so both sides arrive together.
  const approach = Math.max(...actions.map(approachMs));
  const travel =
    collision && onlyShots
      ? roundHalfUp(approach * BATTLE_TIMING.collisionProjectileImpactMultiplier)
      : approach;
  const arrivesAt = motionStartsAt + travel;
  const impactAt = arrivesAt + (missExit ? BATTLE_TIMING.projectileMissExitMs : 0);
  // A large collision's struggle replaces the normal settling time and isn't added to it.
  const endsAt = impactAt + (collision?.large ? BATTLE_TIMING.collisionStruggleMs : BATTLE_TIMING.settleMs);

  for (const action of actions) {
    // The spread must come first, so that the display impactAt overrides the one from the battle.
    scheduled.push({
      ...present(action, startAt, endsAt),
      motionStartsAt,
      impactAt,
      collisionAt: collision ? impactAt : null,
      collisionHoldMs: holdMs(collision),
      missesScreen:
        action.moveKind === "projectile" &&
        outcomes.some((event) => event.type === "miss" && event.side === action.side),
    });
  }
  for (const outcome of outcomes) {
    // A physical attack that breaks through a collision lands its damage only after the hold.
    const goesThrough = outcome.type === "damage" && outcome.collision === "physical-through";
    const delay = goesThrough ? BATTLE_TIMING.simpleCollisionHoldMs : 0;
    // Uses arrivesAt, not impactAt, so a miss is shown as the shot passes and not once it has left
    // the screen.
    scheduled.push(present(outcome, arrivesAt + delay, endsAt));
  }
  if (collision) scheduled.push(present(collision, impactAt, endsAt));
  for (const event of cancelled) scheduled.push(present(event, impactAt, endsAt));
  return endsAt;
}

function approachMs({ special, moveKind }: BattleActionEvent): number {
  return BATTLE_TIMING.impactMs[special ? "special" : "normal"][moveKind];
}

function holdMs(collision: BattleCollisionEvent | undefined): number {
  if (!collision) return 0;
  return collision.large ? BATTLE_TIMING.largeCollisionHoldMs : BATTLE_TIMING.simpleCollisionHoldMs;
}

function present<Event extends BattleTimelineEvent>(event: Event, atMs: number, presentationEndAt: number) {
  // The new atMs must follow the spread to replace the battle's time, which is still read from the
  // untouched event.
  return { ...event, atMs, authoritativeAtMs: event.atMs, presentationEndAt };
}
