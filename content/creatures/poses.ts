/**
 * Describes sprite poses as plain data, with no drawing code. Every entry of POSES starts from
 * STILL, which supplies the offsets and frame numbers, then overrides some of them and adds its
 * own eyes and mouth. The keys of POSES become the PoseName type, so renaming or removing a pose
 * fails type checking wherever the old name is used.
 */
export type Expression = "open" | "joy" | "mad" | "shut" | "hurt" | "ill";
export type MouthShape = "shut" | "smile" | "open" | "snarl" | "frown" | "sickopen";

export interface Pose {
  /** Offset in pixels, right and down. */
  readonly body: readonly [number, number];
  /** Added to the body's offset. */
  readonly head: readonly [number, number];
  /** 0 apart, 1 together, 2 standing, 3 lying. */
  readonly legs: number;
  /** 0 down, 1 raised, 2 forward. */
  readonly arm: number;
  /** Tail, wing and torso have a second frame each. */
  readonly tail: number;
  readonly wing: number;
  readonly torso: number;
  readonly eyes: Expression;
  readonly mouth: MouthShape;
  readonly lying?: boolean;
  /** Vertical offset of the sweat drop; omit it for no drop. */
  readonly sweat?: number;
}

/**
 * Has no eyes or mouth, so the check on POSES rejects a pose that omits either.
 */
const STILL = { body: [0, 0], head: [0, 0], legs: 2, arm: 0, tail: 0, wing: 0, torso: 0 } as const;

/**
 * Offsets add up: windUp moves the body by (1, 1) and the head by a further (1, -1), so the head
 * ends at (2, 0). `satisfies` keeps the literal keys, which a Record annotation would widen to
 * string.
 */
export const POSES = {
  step: { ...STILL, body: [0, 1], legs: 0, eyes: "open", mouth: "shut" },
  stride: { ...STILL, legs: 1, tail: 1, torso: 1, eyes: "open", mouth: "shut" },
  cheer: { ...STILL, arm: 1, tail: 1, wing: 1, torso: 1, eyes: "open", mouth: "smile" },
  angry: { ...STILL, body: [0, 1], head: [-1, 0], legs: 0, tail: 1, eyes: "mad", mouth: "snarl" },
  brace: { ...STILL, body: [1, 1], eyes: "mad", mouth: "shut" },
  push: { ...STILL, body: [-1, 0], legs: 0, arm: 2, eyes: "shut", mouth: "snarl" },
  windUp: { ...STILL, body: [1, 1], head: [1, -1], arm: 1, wing: 1, torso: 1, eyes: "mad", mouth: "shut" },
  strike: { ...STILL, body: [-1, 0], head: [-1, 0], legs: 0, arm: 2, tail: 1, eyes: "mad", mouth: "open" },
  bite: { ...STILL, head: [-1, 0], eyes: "open", mouth: "open" },
  chew: { ...STILL, head: [0, 1], tail: 1, eyes: "joy", mouth: "shut" },
  refuse: { ...STILL, body: [0, 1], head: [1, 1], eyes: "hurt", mouth: "frown" },
  breatheOut: { ...STILL, head: [0, 1], legs: 3, eyes: "shut", mouth: "shut", lying: true },
  breatheIn: { ...STILL, legs: 3, tail: 1, eyes: "shut", mouth: "shut", lying: true },
  sick: { ...STILL, body: [0, 1], head: [0, 1], eyes: "ill", mouth: "frown", sweat: 0 },
  gasp: { ...STILL, body: [0, 1], head: [-1, 1], tail: 1, eyes: "ill", mouth: "sickopen", sweat: 1 },
} as const satisfies Record<string, Pose>;

export type PoseName = keyof typeof POSES;
