/*
 * Collects sounds and event audio commands on the pet until they are drained. Draining hands over
 * the current array and installs a new one, so later additions do not reach the caller's list.
 */
import type { SoundFields } from "../../data/pet-fields";
import type { EventAudioCommand } from "../../data/scenes";
import { isRecord } from "../../shared/records";

/** The pet only queues sounds; the frame loop drains the queue and plays them. */
export function queueSound(pet: SoundFields, id: string): void {
  if (!id) return;
  pet.soundQueue.push(id);
  pet.soundToPlay = id;
}

export function drainSoundQueue(pet: SoundFields): string[] {
  const sounds = pet.soundQueue;
  // Catches a sound that was set directly, without `queueSound`.
  if (pet.soundToPlay && !sounds.includes(pet.soundToPlay)) sounds.push(pet.soundToPlay);
  pet.soundQueue = [];
  pet.soundToPlay = null;
  return sounds;
}

export function queueEventAudio(pet: SoundFields, record: EventAudioCommand): void {
  if (isRecord(record)) pet.eventAudioQueue.push({ ...record });
}

export function drainEventAudioQueue(pet: SoundFields): EventAudioCommand[] {
  const records = pet.eventAudioQueue;
  pet.eventAudioQueue = [];
  return records;
}
