import { readScopedJson, removeScopedItem, type ScopedStorageOptions, writeScopedJson } from "../data";

/**
 * A request that moves money, stock or points may have taken effect although its answer was lost. So it is kept on
 * the device before it leaves and sent again with the same id, until the server gives a final answer. One request is
 * kept at a time; another has to wait for it.
 */
export interface RequestKeeper<Request> {
  read(): Promise<Request | null>;
  /** Fails when the device can't keep it: then nothing is sent. */
  keep(request: Request): Promise<void>;
  forget(request: Request): Promise<void>;
}

export interface KeptCall<Request, Answer> {
  request: Request;
  keeper: RequestKeeper<Request>;
  send(request: Request): Promise<Answer>;
  /** Whether the server refused for good. `wasKept`: it was sent before, and may have been accepted then. */
  isFinal(failure: unknown, wasKept: boolean): boolean;
  /** What the answer changes on this device. The request is kept until that is done. */
  apply?(answer: Answer): Promise<void>;
  /** What to tell whoever starts another request meanwhile. */
  busyText: string;
}

export async function sendKept<Request extends { requestId: string }, Answer>({
  request,
  keeper,
  send,
  isFinal,
  apply,
  busyText,
}: KeptCall<Request, Answer>): Promise<Answer> {
  const kept = await keeper.read();
  if (kept && kept.requestId !== request.requestId) throw new Error(busyText);
  await keeper.keep(request);
  let answer: Answer;
  try {
    answer = await send(request);
  } catch (failure) {
    if (isFinal(failure, kept !== null)) await keeper.forget(request);
    throw failure;
  }
  await apply?.(answer);
  await keeper.forget(request);
  return answer;
}

/** Keeps requests under a key of the device's storage. `read` tells a request from whatever else may lie there. */
export function deviceKeeper<Request extends { requestId: string }>(
  key: string,
  options: ScopedStorageOptions,
  read: (stored: unknown) => Request | null,
  notKeptText: string,
): RequestKeeper<Request> {
  const stored = () => read(readScopedJson(key, options));
  return {
    read: async () => stored(),
    async keep(request) {
      writeScopedJson(key, request, options);
      // Storage that is full or refused says nothing by itself.
      if (stored()?.requestId !== request.requestId) throw new Error(notKeptText);
    },
    async forget(request) {
      if (stored()?.requestId === request.requestId) removeScopedItem(key, options);
    },
  };
}
