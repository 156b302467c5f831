import { useEffect, useEffectEvent, useState } from "react";

const OPENED = "datepicker:open";

/** One date picker is open at a time: each announces its opening on the window and closes when another does. */
export function useOnlyOpenPicker(close: () => void): { pickerId: string; announceOpening: () => void } {
  const [pickerId] = useState(newPickerId);
  const heardOpening = useEffectEvent((event: Event) => {
    const opened = idOf(event);
    if (opened !== undefined && opened !== pickerId) close();
  });

  useEffect(() => {
    const listener = (event: Event) => heardOpening(event);
    window.addEventListener(OPENED, listener);
    return () => window.removeEventListener(OPENED, listener);
  }, []);

  return {
    pickerId,
    announceOpening: () => window.dispatchEvent(new CustomEvent(OPENED, { detail: { id: pickerId } })),
  };
}

function idOf(event: Event): unknown {
  if (!(event instanceof CustomEvent)) return undefined;
  const detail: unknown = event.detail;
  return typeof detail === "object" && detail !== null && "id" in detail ? detail.id : undefined;
}

/** Random UUIDs exist only on pages served over a secure connection. */
function newPickerId(): string {
  return `dp-${crypto.randomUUID?.() ?? Math.random().toString(36).slice(2)}`;
}
