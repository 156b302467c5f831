import type { PageMessage } from "./messages";

/** Asks a worker for its version. The empty text when there is no worker or it doesn't answer in time. */
export function readWorkerVersion(
  worker: ServiceWorker | null | undefined,
  timeoutMs = 5000,
): Promise<string> {
  return new Promise((resolve) => {
    if (!worker) {
      resolve("");
      return;
    }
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
