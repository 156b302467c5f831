/** An update that the user has asked for. It lives in the tab's storage and so outlasts the reload that it leads to. */
export interface UpdateTransaction {
  id: string;
  userInitiated: true;
  /** Epoch milliseconds. */
  startedAt: number;
  /** The version that is left. */
  sourceVersion: string;
  targetVersion: string;
  /** A browser that keeps its old version for a while must not be reloaded again and again. */
  reloadAttempts: number;
  stage: UpdateStage;
  updatedAt: number;
}

export type UpdateStage =
  | "downloading"
  | "downloading-newer-release"
  | "downloaded-newer-release"
  | "activation-deferred"
  | "activation-requested"
  | "reload-deferred"
  | "reloading";

const KEY = "talvo_update_transaction_v5";
const TRANSACTION_MAX_AGE_MS = 600_000;

/** What is stored, however old; null when it is no update or can't be read. */
export function readStoredTransaction(): UpdateTransaction | null {
  try {
    const stored: Partial<UpdateTransaction> | null = JSON.parse(
      unstored ?? sessionStorage.getItem(KEY) ?? "null",
    );
    if (stored?.userInitiated !== true) return null;
    const { id = "", startedAt = 0, sourceVersion = "", targetVersion = "", stage = "downloading" } = stored;
    const { reloadAttempts = 0, updatedAt = startedAt } = stored;
    if (!startedAt || !sourceVersion || !targetVersion || sourceVersion === targetVersion) return null;
    const reloads = Number.isFinite(reloadAttempts) && reloadAttempts > 0 ? reloadAttempts : 0;
    return {
      id,
      userInitiated: true,
      startedAt,
      sourceVersion,
      targetVersion,
      stage,
      updatedAt,
      reloadAttempts: reloads,
    };
  } catch {
    return null;
  }
}

/** The update under way. What is too old or unreadable is removed. */
export function readTransaction(): UpdateTransaction | null {
  const stored = readStoredTransaction();
  // Either way: the device's clock may have been ahead when it began.
  if (stored && Math.abs(Date.now() - stored.startedAt) <= TRANSACTION_MAX_AGE_MS) return stored;
  clearTransaction();
  return null;
}

interface Versions {
  source: string;
  target: string;
}

/** Goes on with the update under way, which keeps its target, or begins one. */
export function writeTransaction(
  stage: UpdateStage,
  { source, target }: Versions,
  change: Partial<UpdateTransaction> = {},
): void {
  const now = Date.now();
  const current = readTransaction() ?? {
    id: `${window.APP_VERSION}-${now}-${Math.random().toString(36).slice(2)}`,
    userInitiated: true,
    startedAt: now,
    sourceVersion: source,
    targetVersion: target,
    reloadAttempts: 0,
  };
  store(JSON.stringify({ ...current, ...change, stage, updatedAt: now }));
}

/** Something newer has been published since the update began. */
export function retargetTransaction(stage: UpdateStage, versions: Versions): void {
  const isSame = readTransaction()?.targetVersion === versions.target;
  writeTransaction(stage, versions, {
    targetVersion: versions.target,
    ...(!isSame && { reloadAttempts: 0 }),
  });
}

export function clearTransaction(): void {
  unstored = null;
  try {
    sessionStorage.removeItem(KEY);
  } catch {
    // Without a storage there is nothing to remove.
  }
}

/** Where the browser refuses its storage: then only the page after the reload doesn't tell that it is done. */
let unstored: string | null = null;

function store(transaction: string): void {
  try {
    sessionStorage.setItem(KEY, transaction);
  } catch {
    unstored = transaction;
  }
}
