import { RESTAURACION } from "#domain/configuracion/restauracion";
import { DIA_MS } from "#domain/tiempo";
import { onNetworkReturn } from "../../base/network";
import { backendDb, serverNow } from "../backendSession";
import { knownRestoration, noteRestoration } from "./restoration";

/**
 * A page can sleep for weeks in a closed laptop. The server deletes old change events, so whoever follows them from
 * before may have missed some: after a week his copy has to be compared as a whole.
 */
const ABSENCE_MS = 7 * DIA_MS;
const LOOK_EVERY_MS = 3_600_000;

const listeners = new Set<() => void>();
let awakeAt = Date.now();
let stopLooking: (() => void) | null = null;

/** Tells when following changes is no longer enough: after a long absence, and when the server was restored. */
export function onDoubtfulCopies(listener: () => void): () => void {
  listeners.add(listener);
  stopLooking ??= startLooking();
  return () => {
    listeners.delete(listener);
    if (listeners.size > 0) return;
    stopLooking?.();
    stopLooking = null;
  };
}

function startLooking(): () => void {
  awakeAt = Date.now();
  const timer = setInterval(look, LOOK_EVERY_MS);
  const forget = onNetworkReturn(look);
  // Each window's own: another one may hear of it first, but what is open in this one is as doubtful.
  let known = knownRestoration();
  const stopHearing = backendDb.listenDocument(...RESTAURACION, ({ data }) => {
    const moment = data?.momento;
    if (typeof moment !== "number" || moment === known) return;
    known = moment;
    noteRestoration(moment, serverNow());
    tell();
  });
  return () => {
    clearInterval(timer);
    forget();
    stopHearing();
  };
}

function look(): void {
  const absence = Date.now() - awakeAt;
  awakeAt = Date.now();
  if (absence > ABSENCE_MS) tell();
}

function tell(): void {
  for (const listener of [...listeners]) listener();
}
