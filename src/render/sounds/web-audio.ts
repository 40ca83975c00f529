/** A playing sound. */
export interface Voice {
  stop(): void;
}

/** The audio backend. Call `unlock` on the player's first click. */
export interface SoundOutput<Sound> {
  /** Rejects if the sound fails to load. */
  load(url: string, signal: AbortSignal): Promise<Sound>;
  unlock(): void;
  play(sound: Sound, options: { volume: number; loop: boolean }): Voice;
}

const DECODING_RATE = 22_050;

export function webAudio(): SoundOutput<AudioBuffer> {
  let context: AudioContext | undefined;
  return {
    async load(url, signal) {
      const response = await fetch(url, { signal });
      if (!response.ok) throw new Error(`HTTP ${response.status}`);
      // An offline context can decode before the first user gesture, when a real one would be blocked.
      return new OfflineAudioContext(1, 1, DECODING_RATE).decodeAudioData(await response.arrayBuffer());
    },
    unlock() {
      context ??= new AudioContext();
    },
    play(sound, { volume, loop }) {
      if (!context) return { stop() {} };
      // A phone call or a locked screen suspends the context.
      if (context.state !== "running") void context.resume();
      const source = new AudioBufferSourceNode(context, { buffer: sound, loop });
      source.connect(new GainNode(context, { gain: volume })).connect(context.destination);
      source.start();
      return source;
    },
  };
}
