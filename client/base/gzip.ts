/** Unpacks what is gzip and passes on what is not: files are stored either way, and their first two bytes tell. */
export async function unpackGzip(bytes: ArrayBuffer): Promise<ArrayBuffer> {
  const [first, second] = new Uint8Array(bytes, 0, Math.min(2, bytes.byteLength));
  if (first !== 0x1f || second !== 0x8b) return bytes;
  if (typeof DecompressionStream === "undefined") {
    throw new Error("Este navegador no puede descomprimir la instantánea histórica.");
  }
  const unpacked = new Blob([bytes]).stream().pipeThrough(new DecompressionStream("gzip"));
  return new Response(unpacked).arrayBuffer();
}
