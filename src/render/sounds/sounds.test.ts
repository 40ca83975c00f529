import { expect, it } from "vitest";
import { createSoundPlayer, soundAssetUrl } from "./sounds";

/** A loudspeaker that notes what is heard; sounds come when they are let. */
function stage() {
  const heard: string[] = [];
  const loads = new Map<string, { come(): void; fail(): void }>();
  const warned: unknown[] = [];
  const player = createSoundPlayer<string>(
    {
      load: (url) => {
        const name = url.replace(/^.*\/|\.wav$/g, "");
        return new Promise((resolve, reject) => {
          loads.set(name, { come: () => resolve(name), fail: () => reject(new Error("missing")) });
        });
      },
      unlock: () => {},
      play: (name, { volume, loop }) => {
        heard.push(`${name} ${volume.toFixed(4)}${loop ? " again and again" : ""}`);
        return { stop: () => heard.push(`no ${name}`) };
      },
    },
    { warn: (text) => warned.push(text), error: () => {} },
  );
  const come = async (name: string) => {
    loads.get(name)?.come();
    await new Promise((resolve) => setTimeout(resolve));
  };
  const fail = async (name: string) => {
    loads.get(name)?.fail();
    await new Promise((resolve) => setTimeout(resolve));
  };
  return { player, heard, warned, come, fail };
}

it("is silent before the first click and starts an effect over", async () => {
  const { player, heard, come } = stage();
  player.playSound("Happy");
  player.unlockAudio();
  player.playSound("Happy");
  await come("Happy");
  player.playSound("Happy");
  expect(heard).toEqual(["Happy 0.0750", "no Happy", "Happy 0.0750"]);
});

it("gives each channel one sound, with a volume of its own", async () => {
  const { player, heard, come } = stage();
  player.unlockAudio();
  player.playEventAudio({ kind: "bgm", name: "Town", volume: 0.5 });
  await come("Town");
  player.playEventAudio({ kind: "ambient", name: "Rain", loop: false });
  await come("Rain");
  player.playEventAudio({ kind: "bgm", name: "Cave" });
  await come("Cave");
  player.playEventAudio({ kind: "stop" });
  expect(heard).toEqual([
    "Town 0.0375 again and again",
    "Rain 0.0750",
    "no Town",
    "Cave 0.0750 again and again",
    "no Cave",
    "no Rain",
  ]);
});

it("starts only what a channel was last asked for", async () => {
  const { player, heard, come } = stage();
  player.unlockAudio();
  player.playEventAudio({ kind: "bgm", name: "Slow" });
  player.playEventAudio({ kind: "bgm", name: "Fast" });
  await come("Fast");
  await come("Slow");
  player.playEventAudio({ kind: "bgm", name: "Late" });
  player.playEventAudio({ kind: "stop", channel: "bgm" });
  await come("Late");
  expect(heard).toEqual(["Fast 0.0750 again and again", "no Fast"]);
});

it("ends everything when muted, also what is still coming", async () => {
  const { player, heard, come } = stage();
  player.unlockAudio();
  player.playSound("Happy");
  await come("Happy");
  player.playSound("Egg");
  player.playEventAudio({ kind: "bgm", name: "Town" });
  player.setMuted(true);
  await come("Egg");
  await come("Town");
  player.setMuted(false);
  expect(heard).toEqual(["Happy 0.0750", "no Happy"]);
});

it("warns of a sound that cannot be had and asks for it again the next time", async () => {
  const { player, heard, warned, come, fail } = stage();
  player.unlockAudio();
  player.playSound("Egg");
  await fail("Egg");
  player.playSound("Egg");
  await come("Egg");
  expect([warned.length, heard]).toEqual([1, ["Egg 0.0750"]]);
});

it("leads no id out of the sound folder", () => {
  expect(soundAssetUrl("../../Evil Sound")).toBe("/assets/Sounds/EvilSound.wav");
});
