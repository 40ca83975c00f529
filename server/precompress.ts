import { readdir, readFile, rename, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import { brotliCompress, constants, gzip } from "node:zlib";

const COMPRESSIBLE = /\.(?:css|html|js|json|svg|ttf|wav)$/;

const ENCODERS = {
  ".br": (data: Buffer) => promisify(brotliCompress)(data),
  ".gz": (data: Buffer) => promisify(gzip)(data, { level: constants.Z_BEST_COMPRESSION }),
};

/** Build step: writes a brotli and a gzip copy next to each compressible file, for `pageRoutes` to serve. */
export async function precompress(folder: string): Promise<void> {
  const names = await readdir(folder, { recursive: true });
  await Promise.all(
    names.filter((name) => COMPRESSIBLE.test(name)).map((name) => compressFile(join(folder, name))),
  );
}

async function compressFile(path: string): Promise<void> {
  const data = await readFile(path);
  for (const [extension, encode] of Object.entries(ENCODERS)) {
    const encoded = await encode(data);
    if (encoded.length >= data.length) continue;
    // Written through a rename, as a running server may send the file meanwhile, and browsers keep it for a year.
    const target = path + extension;
    await writeFile(`${target}.new`, encoded);
    await rename(`${target}.new`, target);
  }
}
