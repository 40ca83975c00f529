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

/** What lands at one moment, with the moves that led to it. */
interface Exchange {
  readonly type: "exchange";
  readonly atMs: number;
  readonly actions: readonly BattleActionEvent[];
  readonly outcomes: readonly (BattleDamageEvent | BattleMissEvent)[];
  readonly collision: BattleCollisionEvent | undefined;
  readonly cancelled: readonly BattleCancelEvent[];
}

const TYPE_RANK: Record<PresentationEvent["type"], number> = {
  action: 0,
  collision: 1,
  "action-cancelled": 2,
  damage: 3,
  miss: 3,
  item: 4,
  "battle-end": 5,
};

/** Puts a battle's events at the times the screen shows them: one exchange after the other, each at full length. */
export function scheduleBattleTimeline(
  timeline: readonly BattleTimelineEvent[],
): readonly PresentationEvent[] {
  const events = timeline.toSorted((one, other) => one.atMs - other.atMs);
  const items = events.filter((event) => event.type === "item");
  const shown: PresentationEvent[] = [];
  let cursor: number = BATTLE_TIMING.openingMs;

  // An item used as an exchange lands is shown after it.
  const units: (Exchange | BattleItemEvent)[] = [...exchangesOf(events), ...items];
  for (const unit of units.sort((one, other) => one.atMs - other.atMs)) {
    if (unit.type === "item") {
      shown.push(present(unit, cursor, cursor));
    } else {
      cursor = presentExchange(unit, cursor, shown) + BATTLE_TIMING.gapMs;
    }
  }

  const end = events.find((event) => event.type === "battle-end");
  if (end) shown.push(present(end, cursor, cursor + BATTLE_TIMING.resultLeadMs));

  shown.sort(
    (one, other) => one.atMs - other.atMs || TYPE_RANK[one.type] - TYPE_RANK[other.type] || one.id - other.id,
  );
  return Object.freeze(shown.map((event) => Object.freeze(event)));
}

function exchangesOf(events: readonly BattleTimelineEvent[]): Exchange[] {
  const launched = events.filter((event) => event.type === "action");
  const landed = new Set<BattleActionEvent>();
  const exchanges: Exchange[] = [];

  for (const atMs of new Set(events.map((event) => event.atMs))) {
    const group = events.filter((event) => event.atMs === atMs);
    const collision = group.find((event) => event.type === "collision");
    const outcomes = group.filter((event) => event.type === "damage" || event.type === "miss");
    const cancelled = collision ? group.filter((event) => event.type === "action-cancelled") : [];

    const sides: BattleSide[] = collision ? ["attacker", "defender"] : outcomes.map(({ side }) => side);
    const actions = [...new Set(sides)].flatMap((side) => {
      const outcome = outcomes.find((event) => event.side === side);
      const isIts = (action: BattleActionEvent) =>
        action.side === side && action.atMs <= atMs && (!outcome || action.move === outcome.move);
      return launched.findLast((action) => isIts(action) && !landed.has(action)) ?? [];
    });
    if (actions.length === 0) continue;
    for (const action of actions) landed.add(action);
    exchanges.push({ type: "exchange", atMs, actions, outcomes, collision, cancelled });
  }
  return exchanges;
}

/** Shows one exchange from `startAt` on and answers when it is over. */
function presentExchange(exchange: Exchange, startAt: number, shown: PresentationEvent[]): number {
  const { actions, outcomes, collision, cancelled } = exchange;
  const hasShot = actions.some((action) => action.moveKind === "projectile");
  const onlyShots = actions.every((action) => action.moveKind === "projectile");
  const missExit = hasShot && outcomes.some((event) => event.type === "miss");

  const specials = actions.filter((action) => action.special).length;
  const motionStartsAt = startAt + specials * BATTLE_TIMING.specialPreparationMs;
  const approach = Math.max(...actions.map(approachMs));
  const travel =
    collision && onlyShots ? roundHalfUp(approach * BATTLE_TIMING.collidingShotsMultiplier) : approach;
  const arrivesAt = motionStartsAt + travel;
  const impactAt = arrivesAt + (missExit ? BATTLE_TIMING.projectileMissExitMs : 0);
  const endsAt = impactAt + (collision?.large ? BATTLE_TIMING.collisionStruggleMs : BATTLE_TIMING.settleMs);

  for (const action of actions) {
    shown.push({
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
    const goesThrough = outcome.type === "damage" && outcome.collision === "physical-through";
    const delay = goesThrough ? BATTLE_TIMING.simpleCollisionHoldMs : 0;
    shown.push(present(outcome, arrivesAt + delay, endsAt));
  }
  if (collision) shown.push(present(collision, impactAt, endsAt));
  for (const event of cancelled) shown.push(present(event, impactAt, endsAt));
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
  return { ...event, atMs, authoritativeAtMs: event.atMs, presentationEndAt };
}
