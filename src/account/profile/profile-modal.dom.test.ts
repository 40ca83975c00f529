import { afterEach, expect, test, vi } from "vitest";
import type { TamerProfile } from "../../data/tamer-profile";
import { tamerCardFileName } from "./card-export";
import { tamerCardMotion } from "./card-motion";
import { createTamerProfileModal } from "./profile-modal";

const text = (name: string) => document.getElementById(`tamer-profile-${name}`)?.textContent;
/**
 * Ann's id is the text "12" while the viewer's is the number 12, so the ownership test passes only
 * if ids are compared as numbers.
 */
const profileOf = (username: string, partners: TamerProfile["partners"] = []) => ({
  user: { id: username === "Ann" ? "12" : 13, username },
  partners,
});

afterEach(() => void vi.unstubAllGlobals());

function setUp() {
  document.body.replaceChildren();
  history.replaceState(null, "", "/?from=home");
  // This DOM has no canvas to paint on.
  vi.stubGlobal("requestAnimationFrame", () => 0);
  // Holds the resolver of each request by name. Opening the same name again replaces the earlier
  // one.
  const responders = new Map<string, (response: { profile?: TamerProfile }) => void>();
  const card = createTamerProfileModal({
    host: document.body,
    cloudClient: {
      getTamerAvatarCatalog: async () => ({}),
      getTamerProfile: (name) => new Promise((resolve) => responders.set(name, resolve)),
    },
    paintTamerAvatar: async () => true,
    loadImage: () => Promise.reject(new Error("offline")),
    getViewer: () => ({ id: 12, username: "Ann" }),
    openEditor: async () => {},
    playSound() {},
    location,
    history,
    logger: { warn() {}, error() {} },
  });
  /** Opens a card, and returns the function that delivers its profile. */
  function open(name: string) {
    // The card requests the profile before its first await, so the resolver is registered by the
    // time the returned function runs. Awaiting the result waits until that load has been shown or
    // dropped.
    const opened = card.open(name);
    return (profile?: TamerProfile) => {
      responders.get(name)?.(profile ? { profile } : {});
      return opened;
    };
  }
  return { card, open };
}

test("a slow response for an earlier name does not replace the current card", async () => {
  const { card, open } = setUp();
  const deliverAnn = open("ann");
  // Bob's is load 2 and the latest, so Ann's answer to load 1, which arrives after it, has to be
  // dropped.
  await open("bob")(profileOf("Bob"));
  await deliverAnn(profileOf("Ann"));
  expect([text("username"), location.pathname]).toEqual(["BOB", "/tamers/bob"]);
  // Bob's card was opened from Ann's address, yet closing leads back to the page before the first
  // card.
  card.close();
  expect(location.pathname + location.search).toBe("/?from=home");
});

test("only the viewer's own card opens the editor, and a failed load empties the card", async () => {
  const { open } = setUp();
  const isEditable = () => !document.querySelector("#tamer-profile-avatar-action[disabled]");
  await open("Bob")(profileOf("Bob"));
  expect(isEditable()).toBe(false);
  await open("Ann")(profileOf("Ann"));
  expect([isEditable(), text("partner-list")]).toEqual([true, "No Ombrix are resting in Storage."]);
  // A response without a profile counts as a failed load. Ann's data stays on the card during the
  // reload, so this also checks that it is removed afterwards.
  await open("Ann")();
  expect([isEditable(), text("username"), text("partner-list")]).toEqual([false, "TAMER NOT FOUND", ""]);
});

// The id "common" is found neither as a frame nor as a backdrop, which leads to the tiled default.
// The other id is a known backdrop.
test.each([
  ["common", "236px 236px"],
  ["bazok-v1-day", "cover"],
])("the backdrop %s is sized %s", async (selectedBackdropId, size) => {
  const user = { id: 13, username: "Bob", selectedFrameId: "common", selectedBackdropId };
  await setUp().open("Bob")({ user, partners: [] });
  const { style } = document.getElementById("tamer-profile-dialog")!;
  expect(style.getPropertyValue("--tamer-card-backdrop-size")).toBe(size);
});

test("names are shown as text", async () => {
  // Inserted as markup, this name would close an attribute and create an img element.
  const name = '"><img src=x onerror=alert(1)>';
  const partner = { name, rosterId: name, asset: "", stage: 0 };
  // The active partner appears in the nameplate, and the plain one, at stage 0 without an
  // attribute, in the storage list.
  const active = { ...partner, stage: 3, attribute: "Vaccine", isActive: true };
  await setUp().open(name)(profileOf(name, [partner, active]));
  expect(document.querySelector("img")).toBeNull();
  expect([text("username"), text("active-meta")]).toEqual([name.toUpperCase(), "STAGE 3 // VACCINE"]);
  expect(text("partner-list")).toContain(name.toUpperCase());
  expect(text("partner-list")).toContain("OMBRI-EGG // FREE");
});

test("the actors follow a fixed schedule, side by side or alone", () => {
  expect(tamerCardMotion(0, true)).toMatchObject({
    tamer: { animation: "idle", facesRight: true, box: { x: 46, y: 64 } },
    partner: { animation: "STANDING", facesRight: false, box: { x: 82, y: 64 } },
  });
  // The partner is 2400 - 1900 = 500 ms into its second slot. These poses come from the hash, so a
  // new seed, another factor or a reordered animation list can change them.
  expect(tamerCardMotion(2400, true)).toMatchObject({
    tamer: { animation: "walk", facesRight: true },
    partner: { animation: "REFUSE", facesRight: true, animationElapsed: 500 },
  });
  expect(tamerCardMotion(0, false)).toMatchObject({ tamer: { box: { x: 64 } }, partner: null });
});

// The second name shrinks to a lone hyphen, which is trimmed away, so the fallback name is used.
test.each([
  ["Ébano 99", "tamer-card-ebano-99.png"],
  ["../", "tamer-card-tamer.png"],
])("the card of %s is saved as %s", (name, file) => {
  expect(tamerCardFileName(name)).toBe(file);
});
