import type { VPet } from "../core/vpet";
import { CanvasRenderer, type RendererOptions } from "./canvas-renderer";
import type { DeviceScreens } from "./device-screen";
import type { LoadedImage } from "./images/assets";
import { closeMenuOnOutsideTap, handleMenuHit, hitTestScreen } from "./menu-actions";

export interface RendererStage {
  renderer: CanvasRenderer;
  /** The draw calls in order: images by file name, canvas copies as "screen". */
  drawn: string[];
  /** The `fillRect` calls in order, as "colour x,y,w,h". */
  filled: string[];
}

/** A renderer without a browser. Every image loads instantly and the canvases only record what is drawn. */
export function testRenderer(options?: RendererOptions): RendererStage {
  const drawn: string[] = [];
  const filled: string[] = [];
  const blackPixel = { width: 1, height: 1, data: new Uint8ClampedArray([0, 0, 0, 255]) };
  const makeCanvas = () => {
    const canvas = { width: 0, height: 0, dataset: {}, parentElement: null };
    const known: Record<string | symbol, unknown> = {
      canvas,
      drawImage: ({ file = "screen" }: { file?: string }) => drawn.push(file),
      fillRect: (...rect: number[]) => {
        const style = known["fillStyle"];
        filled.push(`${typeof style === "string" ? style : "gradient"} ${rect}`);
      },
      getImageData: () => blackPixel,
    };
    // Any other method returns the context itself, which doubles as a gradient.
    const context: object = new Proxy(
      {},
      {
        get: (_, name) => known[name] ?? (() => context),
        set: (_, name, value) => Reflect.set(known, name, value),
      },
    );
    return Object.assign(canvas, { getContext: () => context }) as unknown as HTMLCanvasElement;
  };
  const imageAt = (url: string) =>
    ({ file: url.replace(/^.*\//, ""), width: 16, height: 16 }) as unknown as LoadedImage;

  globalThis.document = { createElement: makeCanvas } as unknown as Document;
  const renderer = new CanvasRenderer(makeCanvas(), makeCanvas(), options);
  Object.assign(renderer.assets, { imageAt, loadFresh: async (path: string) => imageAt(path) });
  drawn.length = 0;
  filled.length = 0;
  return { renderer, drawn, filled };
}

/** Simulates taps on a 96 × 96 device with these screens. */
export function testTapper(screens: DeviceScreens, renderer: CanvasRenderer) {
  const size = { width: 96, height: 96 };
  const hitAt = (pet: VPet, x: number, y: number) => hitTestScreen(screens, { x, y, ...size }, pet, renderer);
  return {
    hitAt,
    /** Handles a tap as the input layer does. */
    tap(pet: VPet, x: number, y: number) {
      const hit = hitAt(pet, x, y);
      const result = hit
        ? handleMenuHit(screens, hit, pet, renderer)
        : closeMenuOnOutsideTap(screens, { x, y, ...size }, pet, renderer);
      return { hit, ...result };
    },
  };
}
