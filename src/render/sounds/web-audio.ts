/** A sound that is being heard. */
export interface Voice {
  stop(): void;
}

/** Where sounds go; the player's first click opens it. */
export interface SoundOutput<Sound> {
  /** Rejects when the sound cannot be had. */
  load(url: string, signal: AbortSignal): Promise<Sound>;
  unlock(): void;
  play(sound: Sound, options: { volume: number; loop: boolean }): Voice;
}

const DECODING_RATE = 22_050;

export function webAudio(): SoundOutput<AudioBuffer> {
  let context: AudioContext | undefined;
  return {
    async load(url, signal) {
      const answer = await fetch(url, { signal });
      if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
      // Decoding needs no permission of the player; a real context before the first click would be refused.
      return new OfflineAudioContext(1, 1, DECODING_RATE).decodeAudioData(await answer.arrayBuffer());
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
