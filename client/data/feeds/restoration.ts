import { esRegistro } from "#domain/registro";
import { readScopedJson, writeScopedJson } from "../dispositivo/scopedStorage";

const KEY = "server_restoration_v1";

/**
 * A server that was restored from a backup has never heard of what devices have seen since that was taken. So no copy
 * is trusted that was confirmed before this device heard of it, also those that no screen has open now.
 */
export function heardOfRestorationAt(): number {
  return readRestoration()?.heardAt ?? 0;
}

/** The restoration that this device has heard of last. */
export function knownRestoration(): number | undefined {
  return readRestoration()?.moment;
}

export function noteRestoration(moment: number, heardAt: number): void {
  writeScopedJson(KEY, { moment, heardAt }, { scope: "runtime" });
}

function readRestoration(): { moment: number; heardAt: number } | null {
  const stored = readScopedJson(KEY, { scope: "runtime" });
  if (!esRegistro(stored)) return null;
  const { moment, heardAt } = stored;
  return typeof moment === "number" && typeof heardAt === "number" ? { moment, heardAt } : null;
}
