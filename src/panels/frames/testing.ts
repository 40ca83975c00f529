/*
 * Builds a real createFrames on top of mocks, so that tests run the actual account and picker
 * logic without a server or a canvas. Each mocked request answers with just the fields it changes,
 * which createFrames merges into its account. The resulting frame config ends up in a local
 * variable that tests read back. Pickers made by pick share that same account and server.
 */
import { vi } from "vitest";
import type { FrameAccountResponse } from "../../cloud/client/responses";
import { memoryStorage } from "../../cloud/testing";
import type { StyleKind } from "../../data/built-in/frames";
import type { RosterRecord } from "../../data/rosters";
import { rosterFrameConfig } from "../../render/device-frame";
import { createFramePicker } from "./frame-picker";
import { createFrames } from "./frames";

type Response = Promise<FrameAccountResponse>;

/** The frames of a new account, with a server that accepts everything. */
export function testFrames({
  roster = null as RosterRecord | null,
  storage = memoryStorage(),
  bits = 5000,
} = {}) {
  let shown = rosterFrameConfig();
  const logger = { warn: vi.fn(), error: vi.fn() };
  const cloudClient = {
    // Signed out, refresh would return before sending anything.
    isAuthenticated: () => true,
    getFrames: vi.fn(async (): Response => ({})),
    reconcileFrames: vi.fn(async (): Response => ({})),
    selectFrame: vi.fn(async (selectedFrameId: string): Response => ({ selectedFrameId })),
    selectBackdrop: vi.fn(
      async (selectedBackdropId: string, backdropDarkness = 0): Response => ({
        selectedBackdropId,
        backdropDarkness,
      }),
    ),
    purchaseFrame: vi.fn(async (id: string): Response => ({ unlockedFrameIds: [id], purchased: true })),
    purchaseBackdrop: vi.fn(async (id: string): Response => ({ unlockedBackdropIds: [id], purchased: true })),
  };
  const onUnlocked = vi.fn();
  const frames = createFrames({
    cloudClient,
    renderer: {
      assets: { getPublicAssetPath: (path: string) => path, loadAsset: async () => null } as never,
      activeRosterSettings: roster,
      setSelectedFrame(frame) {
        // A null frame keeps the last config, so shown() has a value at all times.
        shown = frame ?? shown;
        return shown;
      },
    },
    storage,
    // Without rosters, only catalogue frames can be owned.
    listRosters: () => [],
    // The balance given to the wallet therefore stays the same after a purchase.
    applyEconomy() {},
    onUnlocked,
    // Applies the change directly, with no fade to wait for.
    fade: (apply) => apply(),
    render() {},
    logger,
  });

  function pick(kind: StyleKind, focusId?: string) {
    // The same mocks go to the picker and back to the test, which can then check whether it closed
    // or reported an unsaved frame.
    const events = { onChange: vi.fn(), onClose: vi.fn(), onFrameNotSaved: vi.fn() };
    const wallet = { bits: () => bits, isSignedIn: cloudClient.isAuthenticated };
    return {
      ...events,
      ...createFramePicker({ ...events, kind, focusId, frames, wallet, playSound() {}, logger }),
    };
  }

  // shown is a function because the variable is reassigned on each draw; returning its value would
  // freeze the first config.
  return { frames, cloudClient, onUnlocked, logger, pick, shown: () => shown };
}
