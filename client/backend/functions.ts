import { decodeValue, type Json } from "#domain/documents";
import { recoded } from "./failure";
import type { BackendFunctions } from "./types";
import type { SendRequest } from "./wire";

const CALL_MS = 70_000;

/** Named functions are asked once: whether a lost answer may be asked for again is for the caller to know. */
export function createFunctions(request: SendRequest): BackendFunctions {
  return {
    async call(name, payload, { timeoutMs = CALL_MS } = {}) {
      try {
        const { value } = await request("call", { name, payload: toJson(payload) }, { timeoutMs });
        return decodeValue(value);
      } catch (error) {
        throw recoded(error, (code) => `functions/${code}`);
      }
    },
  };
}

/** As JSON writes it: absent members go, dates become ISO texts, timestamps keep their two fields. */
function toJson(payload: unknown): Json {
  return payload === undefined ? null : JSON.parse(JSON.stringify(payload));
}
