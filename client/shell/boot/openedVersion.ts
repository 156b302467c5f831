import { clearTransaction, readStoredTransaction } from "../updateTransaction";

const VERSION_KEY = "app_version";
const MAX_CONFIRMATION_AGE_MS = 120_000;

/** Older versions reloaded with these parameters; a saved address may still carry them. */
export function cleanLegacyReloadParameters(): void {
  try {
    const address = new URL(location.href);
    const legacy = ["_appv", "_app_retry"].filter((name) => address.searchParams.has(name));
    if (legacy.length === 0) return;
    for (const name of legacy) address.searchParams.delete(name);
    history.replaceState(history.state, "", address.pathname + address.search + address.hash);
  } catch (error) {
    console.warn("[App] No fue posible limpiar parámetros antiguos de actualización:", error);
  }
}

/** Notes the version that is open now. When it is the one an update was to bring, that update is done. */
export function confirmOpenedVersion(version: string): void {
  try {
    const previous = localStorage.getItem(VERSION_KEY);
    if (previous === version) return;
    console.info("[App] Nueva versión abierta:", version);
    if (previous && isConfirmedBy(previous, version)) clearTransaction();
    localStorage.setItem(VERSION_KEY, version);
  } catch {
    // The browser refuses its storage: the version is then new at every start, which costs one line in the console.
  }
}

function isConfirmedBy(previous: string, version: string): boolean {
  const transaction = readStoredTransaction();
  return (
    transaction !== null &&
    transaction.stage === "activation-requested" &&
    transaction.sourceVersion === previous &&
    transaction.targetVersion === version &&
    Date.now() - transaction.startedAt <= MAX_CONFIRMATION_AGE_MS
  );
}
