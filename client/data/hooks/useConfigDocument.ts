import { useEffect, useRef, useState } from "react";
import type { Fields } from "#domain/documents";
import { BackendError } from "../../backend";
import { askAgain, isRefusal } from "../../base/refusal";
import { backendDb, waitForAuthReady } from "../backendSession";

/** A listener that the server has ended for a reason of its own is opened again after so long. */
export const LISTEN_AGAIN_MS = 30_000;

/**
 * One field of a settings document, or what `select` makes of the document; the default where it is missing or of
 * another kind.
 */
export function useConfigDocument<Content extends object>(
  path: string,
  field: string,
  defaultValue: Content,
  select?: ((data: Fields) => Content | null | undefined) | null,
  enabled = true,
  listen = true,
): { data: Content; loading: boolean; answered: boolean } {
  const [data, setData] = useState(defaultValue);
  const [loading, setLoading] = useState(true);
  /** The server has spoken: what is shown isn't a stand-in for what can't be read now. */
  const [answered, setAnswered] = useState(false);
  // Defaults are often written in place: a new object must not listen anew.
  const rules = useRef({ defaultValue, select });
  rules.current = { defaultValue, select };

  useEffect(() => {
    if (!enabled) return;
    let open = true;
    let shown = false;
    let stop: () => void = () => undefined;
    const [collection = "", id = ""] = path.split("/");

    const show = (document: Fields | null, isAnswer = true) => {
      if (!open) return;
      setAnswered(isAnswer);
      shown = true;
      const { defaultValue: fallback, select: choose } = rules.current;
      const found: unknown = document && (choose ? choose(document) : document[field]);
      setData(isLike(found, fallback) ? found : fallback);
      setLoading(false);
    };
    const fail = (error: unknown) => {
      if (isOffline(error)) console.warn(`[Docstore] offline fallback in ${path}.`);
      else console.error(`[Docstore] ${listen ? "onSnapshot" : "getDoc"} error in ${path}:`, error);
      if (!open) return;
      // What was read stays, unless it may no longer be read.
      if (!shown || isRefusal(error)) show(null, isRefusal(error));
      stop();
      stop = askAgain(error, LISTEN_AGAIN_MS, start);
    };
    const start = () => {
      read().catch(fail);
    };
    const read = async () => {
      await waitForAuthReady();
      if (!open) return;
      if (listen) stop = backendDb.listenDocument(collection, id, (snapshot) => show(snapshot.data), fail);
      else show(await backendDb.get(collection, id));
    };
    setLoading(true);
    start();
    return () => {
      open = false;
      stop();
    };
  }, [path, field, enabled, listen]);

  return { data, loading: enabled && loading, answered: enabled && answered && !loading };
}

/** Settings are lists or maps. Where the default is a list, so must be what takes its place. */
function isLike<Content extends object>(found: unknown, fallback: Content): found is Content {
  return typeof found === "object" && found !== null && (Array.isArray(found) || !Array.isArray(fallback));
}

function isOffline(error: unknown): boolean {
  if (error instanceof BackendError && error.code === "unavailable") return true;
  return error instanceof Error && error.message.includes("offline");
}
