/** Waiting: with a limit, with growing delays, and until somebody no longer wants the answer. */

/** What a cancelled operation fails with. Nobody reports it to the user: he has moved on. */
export function abortError(message: string): Error {
  const error = new Error(message);
  error.name = "AbortError";
  return error;
}

export function isAbortError(error: unknown): boolean {
  return error instanceof Error && error.name === "AbortError";
}

export function throwIfAborted(signal: AbortSignal | undefined, message: string): void {
  if (signal?.aborted) throw abortError(message);
}

export function delay(milliseconds: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, milliseconds));
}

/** The wait before the next attempt: doubles with each failure so far, up to `max`. */
export function growingDelay(failures: number, { first, max }: { first: number; max: number }): number {
  return Math.min(max, first * 2 ** Math.min(failures, 30));
}

export interface Limits {
  timeoutMs: number;
  onTimeout: () => Error;
  signal?: AbortSignal;
  onAbort?: () => Error;
}

/**
 * Passes the work's outcome on, unless the time runs out or the caller cancels first. The work itself goes on. Work that
 * is handed `alive` calls it whenever it has got further: the time then begins anew.
 */
export function withLimits<Result>(
  work: Promise<Result> | ((alive: () => void) => Promise<Result>),
  limits: Limits,
): Promise<Result> {
  const { timeoutMs, onTimeout, signal, onAbort = () => abortError("Operación cancelada.") } = limits;
  return new Promise<Result>((resolve, reject) => {
    const cancel = () => settle(() => reject(onAbort()));
    let settled = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const alive = () => {
      clearTimeout(timer);
      if (!settled) timer = setTimeout(() => settle(() => reject(onTimeout())), timeoutMs);
    };
    const settle = (report: () => void) => {
      settled = true;
      clearTimeout(timer);
      signal?.removeEventListener("abort", cancel);
      report();
    };
    signal?.addEventListener("abort", cancel);
    alive();
    (typeof work === "function" ? work(alive) : work).then(
      (result) => settle(() => resolve(result)),
      (error) => settle(() => reject(error)),
    );
    if (signal?.aborted) cancel();
  });
}
