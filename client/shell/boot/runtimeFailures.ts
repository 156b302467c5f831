import { Alarm } from "../alarm";
import {
  errorMessageOf,
  isModuleLoadFailure,
  isRecoverableRuntimeFailure,
  RUNTIME_UPDATE_FALLBACK_MS,
} from "../failures";
import { revealRecovery } from "./recovery";

/**
 * Failures that no view can catch, because they happen outside of drawing. Only two kinds end the session; for a missing
 * module it is asked first whether a newer version explains it. Views show their own in their place, and stay in reach.
 */
export function followRuntimeFailures(): void {
  for (const event of ["error", "unhandledrejection"]) {
    window.addEventListener(event, handleRecoverableRuntimeFailure, true);
  }
  window.addEventListener("talvo:runtime-update-available", () => fallback.clear());
  window.addEventListener("talvo:runtime-update-unavailable", () => {
    // Asked by a view instead, the answer is that view's to show.
    if (fallback.isSet) endRequest();
  });
}

function handleRecoverableRuntimeFailure(event: Event): void {
  const message = getRuntimeFailureMessage(event);
  const isMissingModule = isModuleLoadFailure(message);
  if (!isMissingModule && !isRecoverableRuntimeFailure(message)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  if (isMissingModule) requestRuntimeUpdate(message);
  else beginFatalRuntimeRecovery(message);
}

function getRuntimeFailureMessage(event: Event): string {
  const { reason, error, message }: { reason?: unknown; error?: unknown; message?: unknown } =
    event as object;
  const failure = reason ?? error ?? message;
  const own: unknown =
    typeof failure === "object" && failure !== null && "message" in failure ? failure.message : "";
  return own ? String(own) : errorMessageOf(failure);
}

const fallback = new Alarm();
let pendingMessage = "";

/** The update coordinator answers; where there is none, time does. */
function requestRuntimeUpdate(message: string): void {
  const detail = { message: String(message ?? ""), detectedAt: Date.now() };
  pendingMessage = detail.message;
  window.__TALVO_RUNTIME_UPDATE_REQUEST__ = detail;
  // First: the answer may come before this returns.
  fallback.set(RUNTIME_UPDATE_FALLBACK_MS, endRequest);
  window.dispatchEvent(new CustomEvent("talvo:runtime-update-needed", { detail }));
}

function endRequest(): void {
  fallback.clear();
  beginFatalRuntimeRecovery(pendingMessage);
}

/** The application stays beneath with its forms: only the person reloads it. */
export function beginFatalRuntimeRecovery(failureMessage: string): void {
  window.showSplash?.();
  revealRecovery({ message: textFor(failureMessage), action: "Intentar nuevamente" });
}

function textFor(failureMessage: string): string {
  if (isModuleLoadFailure(failureMessage)) {
    return "Un archivo de la actualización no pudo cargarse. Tus datos no se eliminaron. Intenta nuevamente. · Código: MODULO-NO-DISPONIBLE";
  }
  if (isRecoverableRuntimeFailure(failureMessage)) {
    return "La conexión local de datos se interrumpió durante la actualización. Tus datos no se eliminaron. Intenta nuevamente. · Código: DATOS-INTERRUMPIDOS";
  }
  return "La aplicación no pudo continuar. Tus datos no se eliminaron. Intenta nuevamente. · Código: EJECUCION-INTERRUMPIDA";
}
