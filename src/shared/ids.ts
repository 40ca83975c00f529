declare const crypto: { randomUUID?(): string; getRandomValues(bytes: Uint8Array): Uint8Array };

/** A random UUID (version 4); `randomUUID` itself is missing on pages opened over plain HTTP. */
export function createUuid(): string {
  if (crypto.randomUUID) return crypto.randomUUID();
  const bytes = [...crypto.getRandomValues(new Uint8Array(16))];
  const hex = bytes.map((byte) => byte.toString(16).padStart(2, "0")).join("");
  const variant = ((Number.parseInt(hex.charAt(16), 16) & 3) | 8).toString(16);
  return [
    hex.slice(0, 8),
    hex.slice(8, 12),
    `4${hex.slice(13, 16)}`,
    variant + hex.slice(17, 20),
    hex.slice(20),
  ].join("-");
}

type Id = string | number | null | undefined;

/** Compares ids as text. A missing id equals nothing. */
export function isSameId(one: Id, other: Id): boolean {
  return one !== null && one !== undefined && String(one) === String(other);
}
