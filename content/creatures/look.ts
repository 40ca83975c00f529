import type { RampName } from "../drawing/ramps";

/** What a species looks like: names of stamps, of an eye style and of three ramps. Empty means no such part. */
export interface CreatureLook {
  readonly torso: string;
  readonly head: string;
  readonly legs: string;
  readonly tail: string;
  /** The signature part on the head. */
  readonly top: string;
  readonly back: string;
  /** A back part behind the body. */
  readonly far: string;
  readonly arm: string;
  /** The arm behind the body. */
  readonly arm2: string;
  readonly mark: string;
  readonly eye: string;
  readonly ramps: readonly [RampName, RampName, RampName];
}
