/** SHA-256 digests as 64 lower-case hexadecimal digits. Browsers offer them on secure pages only. */

const HUELLA = /^[0-9a-f]{64}$/;

export function isHuella(value: unknown): value is string {
  return typeof value === "string" && HUELLA.test(value);
}

export async function sha256Hex(bytes: BufferSource): Promise<string> {
  const digest = new Uint8Array(await crypto.subtle.digest("SHA-256", bytes));
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, "0")).join("");
}

function sha256HexOfText(text: string): Promise<string> {
  return sha256Hex(new TextEncoder().encode(text));
}

export function sha256HexOfJson(value: unknown): Promise<string> {
  return sha256HexOfText(JSON.stringify(value));
}

/** The digest over several digests, joined as bytes in their order. */
export function combinedChunkChecksum(digests: readonly string[]): Promise<string> {
  const bytes = new Uint8Array(digests.length * 32);
  digests.forEach((digest, index) => {
    for (let at = 0; at < 32; at++) {
      bytes[index * 32 + at] = Number.parseInt(digest.slice(at * 2, at * 2 + 2), 16);
    }
  });
  return sha256Hex(bytes);
}
