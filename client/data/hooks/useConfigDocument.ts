import { useEffect, useRef, useState } from "react";
import type { Fields } from "#domain/documents";
import { BackendError } from "../../backend";
import { isRefusal } from "../../base/refusal";
import { backendDb } from "../backendSession";
import { keepListening } from "./keepListening";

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
    let shown = false;
    const [collection = "", id = ""] = path.split("/");
    const show = (document: Fields | null, isAnswer = true) => {
      setAnswered(isAnswer);
      shown = true;
      const { defaultValue: fallback, select: choose } = rules.current;
      const found: unknown = document && (choose ? choose(document) : document[field]);
      setData(isLike(found, fallback) ? found : fallback);
      setLoading(false);
    };
    setLoading(true);
    return keepListening(
      (fail) => backendDb.listenDocument(collection, id, (snapshot) => show(snapshot.data), fail),
      (error) => {
        if (isOffline(error)) console.warn(`[Docstore] offline fallback in ${path}.`);
        else console.error(`[Docstore] onSnapshot error in ${path}:`, error);
        // What was read stays, unless it may no longer be read.
        if (!shown || isRefusal(error)) show(null, isRefusal(error));
      },
    );
  }, [path, field, enabled]);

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
