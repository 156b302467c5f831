import { BackendError } from "../../backend";
import { unpackGzip } from "../../base/gzip";
import { abortError, delay, isAbortError, throwIfAborted, withLimits } from "../../base/waiting";
import { cloudStorage, requireAuthenticatedUser } from "../backendSession";
import { recordDataMetric } from "../metrics/dataMetrics";
import { pageClock } from "../metrics/startupMetrics";

const MAX_BYTES = 134_217_728;
const USER_TIMEOUT_MS = 12_000;
/** A new right takes a moment to reach every copy of the server. */
const WAITS_AFTER_REFUSAL = [250, 500, 1000];

const CANCELLED_LOAD = "La carga histórica fue cancelada.";

/** Work that must end in time, or when the caller cancels; `label` says in the message what it was. */
export function withinTime<Result>(
  work: (alive: () => void) => Promise<Result>,
  { label, timeoutMs, signal }: { label: string; timeoutMs: number; signal?: AbortSignal | undefined },
): Promise<Result> {
  throwIfAborted(signal, CANCELLED_LOAD);
  return withLimits(work, {
    timeoutMs,
    onTimeout: () => new Error(`${label} superó ${timeoutMs}ms.`),
    onAbort: () => abortError(`Se canceló ${label}.`),
    ...(signal ? { signal } : {}),
  });
}

/** A stored file as text, unpacked when it is gzip. `timeoutMs`: how long the network may bring nothing of it. */
export async function downloadStorageText(
  path: string,
  signal: AbortSignal | undefined,
  timeoutMs: number,
  maxBytes = MAX_BYTES,
): Promise<string> {
  for (const wait of [...WAITS_AFTER_REFUSAL, null]) {
    throwIfAborted(signal, CANCELLED_LOAD);
    const user = await requireAuthenticatedUser(USER_TIMEOUT_MS);
    const startedAt = pageClock();
    const metric = { source: "storage", operation: "download", domain: domainOf(path) };
    try {
      // A large file on a slow network takes long, and would never come if each attempt began anew.
      const download = (onProgress: () => void) =>
        cloudStorage.download(path, { maxBytes, onProgress, ...(signal ? { signal } : {}) });
      const bytes = await withinTime(download, { label: `la descarga de ${path}`, timeoutMs, signal });
      const text = new TextDecoder().decode(await unpackGzip(bytes));
      recordDataMetric({ ...metric, bytes: bytes.byteLength, durationMs: pageClock() - startedAt });
      return text;
    } catch (error) {
      recordDataMetric({ ...metric, status: "failed", durationMs: pageClock() - startedAt });
      const refused = error instanceof BackendError && error.code === "storage/unauthorized";
      if (!refused || wait === null || isAbortError(error)) throw error;
      await user.getToken(true);
      await delay(wait);
    }
  }
  throw new Error(`No fue posible descargar ${path}.`);
}

function domainOf(path: string): string {
  const segments = path.split("/");
  return segments[segments[1] === "default" ? 2 : 3] ?? "unknown";
}
