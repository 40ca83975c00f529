/*
 * Checks the sound player against a fake output, without real audio. The stage helper builds both
 * and returns a log of what played and stopped; the playback tests ask for sounds, end their loads
 * by hand in a chosen order and compare the log. They call unlockAudio because the player ignores
 * requests until then.
 */
import { expect, it } from "vitest";
import { settle } from "../../shared/testing";
import { createSoundPlayer, soundAssetUrl } from "./sounds";

/** A fake output that records playback. The test decides when each load finishes. */
function stage() {
  const played: string[] = [];
  // Keyed by sound name; loading a name again replaces its entry, which the retry test relies on.
  const loads = new Map<string, { finish(): void; fail(): void }>();
  const warned: unknown[] = [];
  const player = createSoundPlayer<string>(
    {
      load: (url) => {
        // Turns /assets/Sounds/Happy.wav into Happy; the g flag lets one call strip both ends.
        const name = url.replace(/^.*\/|\.wav$/g, "");
        return new Promise((resolve, reject) => {
          loads.set(name, { finish: () => resolve(name), fail: () => reject(new Error("missing")) });
        });
      },
      unlock: () => {},
      play: (name, { volume, loop }) => {
        // Four decimals hide floating-point noise in the volume: the default 0.25 times the full
        // gain of 0.3 gives 0.0750.
        played.push(`${name} ${volume.toFixed(4)}${loop ? " looping" : ""}`);
        return { stop: () => played.push(`no ${name}`) };
      },
    },
    { warn: (text) => warned.push(text), error: () => {} },
  );
  const finish = async (name: string) => {
    loads.get(name)?.finish();
    await settle();
  };
  const fail = async (name: string) => {
    loads.get(name)?.fail();
    await settle();
  };
  return { player, played, warned, finish, fail };
}

it("is silent before the first click and restarts a repeated effect", async () => {
  const { player, played, finish } = stage();
  // Leaves no trace, as a locked player neither loads nor queues the effect.
  player.playSound("Happy");
  player.unlockAudio();
  player.playSound("Happy");
  await finish("Happy");
  player.playSound("Happy");
  expect(played).toEqual(["Happy 0.0750", "no Happy", "Happy 0.0750"]);
});

it("plays one sound per channel, each at its own volume", async () => {
  const { player, played, finish } = stage();
  player.unlockAudio();
  player.playEventAudio({ kind: "bgm", name: "Town", volume: 0.5 });
  await finish("Town");
  player.playEventAudio({ kind: "ambient", name: "Rain", loop: false });
  await finish("Rain");
  player.playEventAudio({ kind: "bgm", name: "Cave" });
  await finish("Cave");
  // Names no channel, so both stop. Cave took over Town's place in the map and is therefore
  // stopped before Rain.
  player.playEventAudio({ kind: "stop" });
  expect(played).toEqual([
    "Town 0.0375 looping",
    "Rain 0.0750",
    "no Town",
    "Cave 0.0750 looping",
    "no Cave",
    "no Rain",
  ]);
});

it("starts only a channel's latest request", async () => {
  const { player, played, finish } = stage();
  player.unlockAudio();
  player.playEventAudio({ kind: "bgm", name: "Slow" });
  player.playEventAudio({ kind: "bgm", name: "Fast" });
  await finish("Fast");
  // Fast is now the channel's request, so the late arrival of Slow is dropped.
  await finish("Slow");
  player.playEventAudio({ kind: "bgm", name: "Late" });
  player.playEventAudio({ kind: "stop", channel: "bgm" });
  await finish("Late");
  expect(played).toEqual(["Fast 0.0750 looping", "no Fast"]);
});

it("stops everything when muted, including sounds still loading", async () => {
  const { player, played, finish } = stage();
  player.unlockAudio();
  player.playSound("Happy");
  await finish("Happy");
  player.playSound("Egg");
  player.playEventAudio({ kind: "bgm", name: "Town" });
  player.setMuted(true);
  // Both loads end while muted. Egg is dropped by the check after its load, Town because muting
  // cleared its request.
  await finish("Egg");
  await finish("Town");
  player.setMuted(false);
  expect(played).toEqual(["Happy 0.0750", "no Happy"]);
});

it("logs a sound that fails to load and retries it on the next play", async () => {
  const { player, played, warned, finish, fail } = stage();
  player.unlockAudio();
  player.playSound("Egg");
  await fail("Egg");
  // A failed load stores nothing, so this play starts a new one.
  player.playSound("Egg");
  await finish("Egg");
  expect([warned.length, played]).toEqual([1, ["Egg 0.0750"]]);
});

it("keeps ids inside the sound folder", () => {
  expect(soundAssetUrl("../../Evil Sound")).toBe("/assets/Sounds/EvilSound.wav");
});
