import type { EventAudioCommand } from "../../data/scenes";
import { errorMessage } from "../../shared/errors";
import { singleFlightByKey } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import { clamp } from "../../shared/numbers";
import { assetUrl } from "../images/asset-paths";
import type { SoundOutput, Voice } from "./web-audio";

/** Plays effects by id, and the music and ambience of story scenes on separate channels. */
export interface SoundPlayer {
  /** 0 to 1. Applies only to sounds started afterwards. */
  volume: number;
  readonly muted: boolean;
  /** Muting stops all sounds at once. Unmuting does not resume them. */
  setMuted(muted: boolean): void;
  /** Call on the player's first click; nothing plays before that. */
  unlockAudio(): void;
  /** Restarts the effect if it is already playing. */
  playSound(id: string): void;
  playEventAudio(command: EventAudioCommand): void;
  /** Preloads an effect. Resolves to whether it loaded. */
  loadSound(id: string): Promise<boolean>;
}

const LOAD_TIMEOUT_MS = 3000;
/** The gain at full volume. */
const FULL_VOLUME = 0.3;

export function createSoundPlayer<Sound>(output: SoundOutput<Sound>, logger: Logger): SoundPlayer {
  const sounds = new Map<string, Sound>();
  const effects = new Map<string, Voice>();
  const channels = new Map<string, Voice>();
  /** The latest command per channel. A load that finishes for an older command does not play. */
  const requests = new Map<string, EventAudioCommand>();
  let isUnlocked = false;
  let muted = false;

  const load = singleFlightByKey(async (id: string): Promise<Sound | null> => {
    const known = sounds.get(id);
    if (known) return known;
    const url = soundAssetUrl(id);
    try {
      const sound = await output.load(url, AbortSignal.timeout(LOAD_TIMEOUT_MS));
      sounds.set(id, sound);
      return sound;
    } catch (error) {
      logger.warn(`Failed to load sound: ${url} (${errorMessage(error)})`);
      return null;
    }
  });

  const start = (voices: Map<string, Voice>, name: string, sound: Sound, level: number, loop: boolean) => {
    voices.get(name)?.stop();
    const volume = clamp(player.volume, 0, 1) * FULL_VOLUME * clamp(level, 0, 1);
    voices.set(name, output.play(sound, { volume, loop }));
  };

  const stop = (voices: Map<string, Voice>, name?: string) => {
    for (const [key, voice] of voices) {
      if (name !== undefined && key !== name) continue;
      voice.stop();
      voices.delete(key);
    }
  };

  const stopChannels = (channel = "all") => {
    if (channel === "all") requests.clear();
    else requests.delete(channel);
    stop(channels, channel === "all" ? undefined : channel);
  };

  const player: SoundPlayer = {
    volume: 0.25,
    get muted() {
      return muted;
    },
    setMuted(value) {
      muted = value;
      if (!muted) return;
      stop(effects);
      stopChannels();
    },
    unlockAudio() {
      isUnlocked = true;
      output.unlock();
    },
    async playSound(id) {
      if (!isUnlocked || muted) return;
      const sound = sounds.get(id) ?? (await load(id));
      if (sound && !muted) start(effects, id, sound, 1, false);
    },
    async playEventAudio(command) {
      const { kind = "se", name, loop = true, volume = 1, channel } = command;
      if (kind === "stop") return stopChannels(channel);
      if (!name) return;
      if (kind === "se") return player.playSound(name);
      if (!isUnlocked || muted) return;
      requests.set(kind, command);
      const sound = await load(name);
      if (sound && requests.get(kind) === command) start(channels, kind, sound, volume, loop);
    },
    loadSound: async (id) => (await load(id)) !== null,
  };
  return player;
}

/** Strips unsafe characters, so that an id cannot escape the sound folder. */
export function soundAssetUrl(id: string): string {
  return assetUrl(`assets/Sounds/${id.replace(/[^\w-]/g, "")}.wav`);
}
