/** One entry of an authored timeline; `type` determines which fields apply. */
export interface SceneCommand {
  type: string;
  /** Seconds from the start of the scene; if absent, follows the previous command. */
  at?: number;
  actorId?: string;
  id?: string;
  seconds?: number;
  duration?: number;
  asset?: string;
  background?: string | null;
  clearActors?: boolean;
  seamless?: boolean;
  x?: number;
  y?: number;
  fromX?: number;
  toX?: number;
  fromY?: number;
  toY?: number;
  faceX?: number;
  flipX?: boolean;
  frame?: number;
  frames?: number[];
  frameInterval?: number;
  name?: string;
  speaker?: string;
  text?: string;
  fallbackText?: string;
  delay?: number;
  charactersPerSecond?: number;
  waitForInput?: boolean;
  value?: unknown;
  volume?: number;
  loop?: boolean;
  [field: string]: unknown;
}

export interface SceneBalloon {
  emotion?: string | number;
  delay?: number;
  duration?: number;
  side?: "left" | "right";
  placement?: string;
  anchor?: string;
  drawSize?: number;
}

export interface SceneActor {
  id: string;
  /** "pet": the pet's own sprite; "encounter": the encounter's species. */
  source?: string;
  asset?: string;
  rosterId?: string;
  format?: string;
  frame?: number;
  frames?: number[];
  frameCount?: number;
  frameInterval?: number;
  x?: number;
  y?: number;
  fromX?: number;
  toX?: number;
  fromY?: number;
  toY?: number;
  motionDelay?: number;
  motionDuration?: number;
  action?: string;
  jumpHeight?: number;
  layer?: number;
  drawSize?: number;
  drawWidth?: number;
  drawHeight?: number;
  faceX?: number;
  flipX?: boolean;
  flipY?: boolean;
  glitch?: boolean;
  balloon?: SceneBalloon;
  [field: string]: unknown;
}

export interface SceneDialogue {
  speaker?: string;
  text?: string;
  fallbackText?: string;
  delay?: number;
  charactersPerSecond?: number;
}

export interface EventAudioCommand {
  kind: "bgm" | "ambient" | "se" | "stop";
  name?: string | null;
  volume?: number;
  loop?: boolean;
  channel?: string;
}

export interface SceneBeat {
  at: number;
  actors?: SceneActor[];
  background?: string | null;
  seamless?: boolean;
  dialogue?: SceneDialogue;
  waitForInput?: boolean;
  blackout?: boolean;
  fadeSeconds?: number;
  cut?: boolean;
  flash?: { color?: string; alpha?: number; duration?: number };
  shake?: { strength?: number; duration?: number };
  glitch?: { strength?: number; color?: string };
  weather?: { kind?: string; type?: string; count?: number; color?: string; alpha?: number };
  audio?: EventAudioCommand[];
  sound?: string;
}

/** An effect of finishing a scene; other fields depend on `type`. */
export interface SceneOutcome {
  type: string;
  [field: string]: unknown;
}

/** A scene, authored as a timeline or compiled to beats; times in seconds, positions in buffer pixels. */
export interface EventScene {
  id?: string;
  background?: string | null;
  duration?: number;
  fadeSeconds?: number;
  fadeOut?: boolean;
  cancelable?: boolean;
  tailSeconds?: number;
  timeline?: SceneCommand[];
  beats?: SceneBeat[];
  outcomes?: SceneOutcome[];
  [field: string]: unknown;
}
