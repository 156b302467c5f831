import type { PageMessage } from "./messages";

/** A download of a new version that has brought nothing for so long won't end. */
export const DOWNLOAD_STALL_MS = 180_000;

/** A worker never changes its version. */
const known = new WeakMap<ServiceWorker, string>();

/**
 * The version of a worker; the empty text when there is none or it doesn't answer in time. Each is asked once: a
 * question that reaches the worker before while it gives way to the next one starts it again, and the update stands still.
 */
export async function readWorkerVersion(
  worker: ServiceWorker | null | undefined,
  timeoutMs = 5000,
): Promise<string> {
  if (!worker) return "";
  const version = known.get(worker) ?? (await ask(worker, timeoutMs));
  if (version) known.set(worker, version);
  return version;
}

function ask(worker: ServiceWorker, timeoutMs: number): Promise<string> {
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve(""), timeoutMs);
    const answered = (version: unknown) => {
      clearTimeout(timer);
      resolve(typeof version === "string" ? version : "");
    };
    try {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = ({ data }) => {
        port1.close();
        answered(data?.version);
      };
      send(worker, { type: "GET_VERSION" }, [port2]);
    } catch {
      answered("");
    }
  });
}

export function send(worker: ServiceWorker, message: PageMessage, ports: Transferable[] = []): void {
  worker.postMessage(message, ports);
}
