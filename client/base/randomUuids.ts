/**
 * Gives the page random UUIDs where its browser has none: they come only with a certificate, and a shop may reach a
 * server of its own without one. Forms that name their lines by them would not open there.
 */
export function provideRandomUuids(): void {
  // Typed as if it were always there.
  const page: { randomUUID?: Crypto["randomUUID"] } = crypto;
  page.randomUUID ??= randomUuid;
}

function randomUuid(): ReturnType<Crypto["randomUUID"]> {
  const bytes = crypto.getRandomValues(new Uint8Array(16));
  const hex = Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
  // Version 4 and its variant stand where they belong.
  const variant = "89ab"[(bytes[8] ?? 0) % 4];
  return `${hex.slice(0, 8)}-${hex.slice(8, 12)}-4${hex.slice(13, 16)}-${variant}${hex.slice(17, 20)}-${hex.slice(20)}`;
}
