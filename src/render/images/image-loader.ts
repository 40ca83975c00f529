import { lazy } from "../../shared/lazy";
import type { LoadedImage } from "./assets";

/** Rejects if the image fails to load. */
export type ImageLoader = (path: string) => Promise<LoadedImage>;

/** Loads each image once. A failed load is retried by the next call. */
export function cachedImageLoader(load: ImageLoader): ImageLoader {
  const images = new Map<string, () => Promise<LoadedImage>>();
  return (path) => {
    const image = images.get(path) ?? lazy(() => load(path));
    images.set(path, image);
    return image();
  };
}
