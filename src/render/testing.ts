import type { VPet } from "../core/vpet";
import { CanvasRenderer, type RendererOptions } from "./canvas-renderer";
import type { DeviceScreens } from "./device-screen";
import { closeMenuOnOutsideTap, handleMenuHit, hitTestScreen } from "./menu-actions";
import type { Picture } from "./pictures/assets";

export interface RendererStage {
  renderer: CanvasRenderer;
  /** What was drawn, in order: pictures by their file, one canvas on another as "screen". */
  drawn: string[];
}

/** A renderer without a browser: it has every picture at once, and its canvases only note which are drawn. */
export function testRenderer(options?: RendererOptions): RendererStage {
  const drawn: string[] = [];
  const blackPixel = { width: 1, height: 1, data: [0, 0, 0, 255] };
  const makeCanvas = () => {
    const canvas = { width: 0, height: 0, dataset: {}, parentElement: null };
    const known: Record<string | symbol, unknown> = {
      canvas,
      drawImage: ({ file = "screen" }: { file?: string }) => drawn.push(file),
      getImageData: () => blackPixel,
    };
    // Whatever else is called answers the context, which may also be a gradient.
    const context: object = new Proxy(
      {},
      { get: (_, name) => known[name] ?? (() => context), set: () => true },
    );
    return Object.assign(canvas, { getContext: () => context }) as unknown as HTMLCanvasElement;
  };
  const pictureAt = (url: string) =>
    ({ file: url.replace(/^.*\//, ""), width: 16, height: 16 }) as unknown as Picture;

  globalThis.document = { createElement: makeCanvas } as unknown as Document;
  const renderer = new CanvasRenderer(makeCanvas(), makeCanvas(), options);
  Object.assign(renderer.assets, { pictureAt, loadFresh: async (path: string) => pictureAt(path) });
  drawn.length = 0;
  return { renderer, drawn };
}

/** A finger on a device of 96 × 96 pixels with these screens. */
export function testFinger(screens: DeviceScreens, renderer: CanvasRenderer) {
  const size = { width: 96, height: 96 };
  const hitAt = (pet: VPet, x: number, y: number) => hitTestScreen(screens, { x, y, ...size }, pet, renderer);
  return {
    /** The control under it. */
    hitAt,
    /** Does what the input layer does with a tap. */
    tap(pet: VPet, x: number, y: number) {
      const hit = hitAt(pet, x, y);
      const result = hit
        ? handleMenuHit(screens, hit, pet, renderer)
        : closeMenuOnOutsideTap(screens, { x, y, ...size }, pet, renderer);
      return { hit, ...result };
    },
  };
}
