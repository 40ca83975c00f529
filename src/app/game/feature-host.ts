/*
 * Merges what the features contribute into shared tables, and calls their hooks and greetings. The
 * game creates the host early and hands its still empty lists to the play field and others;
 * `install` later fills those same objects in place, so their holders see the result. Hooks and
 * greetings run behind a failure guard, whereas a name claimed twice or a command without a
 * provider throws.
 */
import type { DeviceScreens } from "../../render/device-screen";
import type { DevicePopup } from "../../render/draw-device";
import { createFailureLog } from "../../shared/failure-log";
import { singleFlight } from "../../shared/flight";
import type { Logger } from "../../shared/logger";
import type { Layer } from "../device/layers";
import { type Commands, type Feature, type FeatureHooks, GREETINGS, LAYERS, STEPS } from "../feature";
import type { FrameStep } from "../loop/frame-loop";
import type { Prompts } from "./prompts";

export type FeatureHost = ReturnType<typeof createFeatureHost>;

type Table =
  "screens" | "statusPages" | "layers" | "steps" | "greetings" | "menuEntries" | "settingsRows" | "commands";
type HookName = keyof FeatureHooks;

/**
 * Collects what the features add. Its lists and tables exist from the start and are filled by `install`, so a feature
 * may hold on to them, and to any command, while it is being created.
 */
export function createFeatureHost(logger: Logger) {
  const failures = createFailureLog(logger);
  const features: Feature[] = [];
  const screens: DeviceScreens = {};
  const statusPages: NonNullable<Feature["statusPages"]> = {};
  const popups: DevicePopup[] = [];
  const layers: Layer[] = [];
  const steps: Record<string, FrameStep> = {};
  const menuEntries: NonNullable<Feature["menuEntries"]> = {};
  const settingsRows: NonNullable<Feature["settingsRows"]> = {};
  // Replaced by `install` rather than filled, which works because the object itself is never
  // handed out. The same goes for `provided`.
  let greetings: NonNullable<Feature["greetings"]> = {};
  let isGreeting = false;
  let provided: Partial<Commands> = {};

  // Collects one table from all installed features. A name found twice stops the install, where a
  // plain merge would let the later feature win unnoticed.
  function merge<Name extends Table>(table: Name): NonNullable<Feature[Name]> {
    const merged: Record<string, unknown> = {};
    for (const [name, value] of features.flatMap((feature) => Object.entries(feature[table] ?? {}))) {
      if (name in merged) throw new Error(`Two features claim ${table}.${name}`);
      merged[name] = value;
    }
    return merged as NonNullable<Feature[Name]>;
  }

  function callHook(feature: Feature, name: HookName, args: unknown[]): unknown {
    const hook = feature[name];
    return hook && failures.guard(`Feature hook ${name}`, () => Reflect.apply(hook, feature, args));
  }

  // Reading a command gives a wrapper even when nobody provides it, and the provider is looked up
  // at each call. A missing command therefore shows only when called, and testing whether a
  // command exists proves nothing.
  const commands = new Proxy({} as Commands, {
    get:
      (_, name: keyof Commands) =>
      (...args: unknown[]) => {
        const command = provided[name];
        if (!command) throw new Error(`No feature provides the command ${name}`);
        return Reflect.apply(command, provided, args);
      },
  });

  return {
    screens,
    statusPages,
    popups,
    layers,
    steps,
    menuEntries,
    settingsRows,
    commands,

    // Call it once with all features: `popups` and `layers` are appended from the full list, so a
    // second call would add the earlier ones again.
    install(created: readonly Feature[]): void {
      features.push(...created);
      Object.assign(screens, merge("screens"));
      Object.assign(statusPages, merge("statusPages"));
      Object.assign(menuEntries, merge("menuEntries"));
      Object.assign(settingsRows, merge("settingsRows"));
      popups.push(...features.flatMap((feature) => feature.popups ?? []));
      greetings = merge("greetings");
      provided = merge("commands");
      const layersByName = merge("layers");
      layers.push(...LAYERS.flatMap((name) => layersByName[name] ?? []));
      const stepsByName = merge("steps");
      // Object keys like these keep the order in which they are added, so this loop sets the order
      // of the steps.
      for (const name of STEPS) {
        const step = stepsByName[name];
        if (step) steps[name] = step;
      }
    },

    /** Calls a hook of every feature. One that fails is logged and stops no other. */
    emit<Name extends HookName>(name: Name, ...args: Parameters<FeatureHooks[Name]>): void {
      for (const feature of features) callHook(feature, name, args);
    },

    /** Like `emit`, but waits for each feature before calling the next. */
    async emitInTurn<Name extends HookName>(name: Name, ...args: Parameters<FeatureHooks[Name]>) {
      for (const feature of features) await callHook(feature, name, args);
    },

    /** Shows the greetings, each after the one before it has closed. */
    greet: singleFlight(async (prompts?: Pick<Prompts, "whenFree">) => {
      // Stays true through the waits between greetings. `whenFree` must therefore not wait for
      // this flag, or the first greeting would never open.
      isGreeting = true;
      for (const name of GREETINGS) {
        await prompts?.whenFree();
        await failures.guard(`Greeting ${name}`, () => greetings[name]?.());
      }
      isGreeting = false;
    }),
    isGreeting: () => isGreeting,
  };
}
