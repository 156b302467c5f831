export interface DeviceStorages {
  local: Storage;
  session: Storage;
}

/** The key-value stores of the device; null when either is missing or refused: nothing is kept then. */
export function deviceStorages(): DeviceStorages | null {
  try {
    const { localStorage, sessionStorage } = globalThis;
    return localStorage && sessionStorage ? { local: localStorage, session: sessionStorage } : null;
  } catch {
    return null; // Some browsers throw where cookies are blocked.
  }
}

/** Parsed JSON; undefined for what is absent or no JSON. */
export function parseJson(text: string | null): unknown {
  if (text === null || text === "") return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
