import type { Answer, Operation, Operations } from "#domain/protocol";
import { delayUntilReturn } from "../base/network";
import { growingDelay } from "../base/waiting";
import type { ServerClock } from "./clock";
import { BackendError, isUnanswered, tooLate, unreachable } from "./failure";

export interface RequestOptions {
  /** For one attempt. */
  timeoutMs?: number;
  /** Ask again for so long while there is no answer. Only for what may reach the server twice. */
  persistMs?: number;
}

export type SendRequest = <Name extends Operation>(
  operation: Name,
  body: Operations[Name]["request"],
  options?: RequestOptions,
) => Promise<Operations[Name]["result"]>;

interface Attempt extends RequestInit {
  timeoutMs: number;
  signal?: AbortSignal;
}

const ATTEMPT_MS = 30_000;
const RETRY_DELAY = { first: 250, max: 5000 };

/** Requests and answers over HTTP. Every answer also sets the clock. */
export class Wire {
  constructor(
    /** Origin, prefix and project. */
    private readonly address: string,
    private readonly clock: ServerClock,
  ) {}

  async request<Name extends Operation>(
    operation: Name,
    body: Operations[Name]["request"],
    token: string | null,
    { timeoutMs = ATTEMPT_MS, persistMs = 0 }: RequestOptions = {},
  ): Promise<Operations[Name]["result"]> {
    const attempt = {
      method: "POST",
      headers: { "content-type": "application/json", ...authorization(token) },
      body: JSON.stringify(body),
      timeoutMs,
    };
    const startedAt = performance.now();
    for (let failures = 0; ; failures += 1) {
      try {
        return await this.answer<Operations[Name]["result"]>(operation, attempt);
      } catch (error) {
        if (persistMs === 0 || !isUnanswered(error)) throw error;
        if (performance.now() - startedAt >= persistMs) throw unreachable(error);
        await delayUntilReturn(growingDelay(failures, RETRY_DELAY));
      }
    }
  }

  /** The whole address of a path on the server. */
  resolve(path: string): string {
    return new URL(path, this.address).href;
  }

  /** Sends once and gives the result of the answer. */
  answer<Result>(path: string, attempt: Attempt): Promise<Result> {
    const sentAt = performance.now();
    return this.exchange(path, attempt, async (response) => {
      const answer = await readAnswer<Result>(response);
      this.clock.heard(answer.time, performance.now() - sentAt);
      if ("error" in answer) throw new BackendError(answer.error.code, answer.error.message);
      return answer.result;
    });
  }

  /**
   * Sends once. `read` takes the body within the same time limit: a connection can die after its headers. Whenever it
   * says that the body is coming, the time begins anew.
   */
  async exchange<Result>(
    path: string,
    { timeoutMs, signal, ...init }: Attempt,
    read: (response: Response, alive: () => void) => Promise<Result>,
  ): Promise<Result> {
    const controller = new AbortController();
    const cancel = () => controller.abort();
    let timer = setTimeout(cancel, timeoutMs);
    const alive = () => {
      clearTimeout(timer);
      timer = setTimeout(cancel, timeoutMs);
    };
    signal?.addEventListener("abort", cancel);
    if (signal?.aborted) cancel();
    try {
      return await read(
        await fetch(`${this.address}/${path}`, { ...init, cache: "no-store", signal: controller.signal }),
        alive,
      );
    } catch (error) {
      if (error instanceof BackendError) throw error;
      signal?.throwIfAborted();
      throw controller.signal.aborted ? tooLate() : unreachable(error);
    } finally {
      clearTimeout(timer);
      signal?.removeEventListener("abort", cancel);
    }
  }
}

export function authorization(token: string | null): Record<string, string> {
  return token === null ? {} : { authorization: `Bearer ${token}` };
}

/** What is not an answer of ours comes from a gateway or a server that is going down. */
async function readAnswer<Result>(response: Response): Promise<Answer<Result>> {
  const answer: Answer<Result> = await response.json();
  if (typeof answer?.time !== "number") throw unreachable();
  return answer;
}
