// The part of the advert tag library that rewarded adverts use.

export interface AdSlot {
  addService(service: unknown): unknown;
}

export interface SlotEvent {
  slot: AdSlot;
  isEmpty?: boolean;
  /** On the ready event only. */
  makeRewardedVisible?(): unknown;
}

type SlotListener = (event: SlotEvent) => void;

export interface TagLibrary {
  apiReady?: boolean;
  cmd: { push(command: () => void): unknown };
  enums: { OutOfPageFormat: { REWARDED: unknown } };
  defineOutOfPageSlot(adUnitPath: string, format: unknown): AdSlot | null;
  pubads(): Record<
    "addEventListener" | "removeEventListener",
    (type: string, listener: SlotListener) => unknown
  >;
  setConfig?(config: object): unknown;
  enableServices(): unknown;
  display(slot: AdSlot): unknown;
  destroySlots(slots: AdSlot[]): unknown;
}

interface TagHost {
  googletag?: Pick<TagLibrary, "cmd" | "apiReady">;
  __zelvoGooglePublisherTagPromise?: Promise<TagLibrary>;
}

/** Loads the library once per page; a failed load is not retried. */
export function loadTagLibrary(scriptUrl: string): Promise<TagLibrary> {
  const host = window as TagHost;
  host.googletag ??= { cmd: [] };
  if (host.googletag.apiReady) return Promise.resolve(host.googletag as TagLibrary);
  host.__zelvoGooglePublisherTagPromise ??= new Promise((resolve, reject) => {
    const script = document.createElement("script");
    script.async = true;
    script.src = scriptUrl;
    script.dataset["googlePublisherTag"] = "rewarded";
    // A release's content policy admits outside scripts only by its nonce.
    script.nonce = [...document.scripts].find(({ nonce }) => nonce)?.nonce ?? "";
    script.onload = () => resolve(host.googletag as TagLibrary);
    script.onerror = () => reject(new Error("Google Publisher Tag failed to load"));
    document.head.append(script);
  });
  return host.__zelvoGooglePublisherTagPromise;
}

/** Requests one rewarded advert. Resolves to a function that destroys its slot and removes the listeners. */
export async function requestRewardedSlot(
  library: TagLibrary,
  adUnitPath: string,
  listeners: Readonly<Record<string, SlotListener>>,
): Promise<() => void> {
  await new Promise<void>((resolve) => library.cmd.push(resolve));
  const slot = library.defineOutOfPageSlot(adUnitPath, library.enums.OutOfPageFormat.REWARDED);
  if (!slot) throw new Error("Rewarded ads are not supported on this page");
  const service = library.pubads();
  const removers = Object.entries(listeners).map(([type, listen]) => {
    const listener: SlotListener = (event) => event.slot === slot && listen(event);
    service.addEventListener(type, listener);
    return () => service.removeEventListener(type, listener);
  });
  slot.addService(service);
  library.setConfig?.({ safeFrame: { forceSafeFrame: true } });
  library.enableServices();
  library.display(slot);
  return () => {
    for (const remove of removers) remove();
    library.destroySlots([slot]);
  };
}
