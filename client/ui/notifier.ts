import { type MessageCatalog, messageCatalog } from "./messages";

export type AlertType = "success" | "error" | "warning" | "info" | "default";

/** What the one dialog of the application shows. A confirmation may come without anything to run. */
export type DialogContent =
  | { kind: "alert"; type: AlertType; message: string; about?: string }
  | {
      kind: "confirm";
      type: AlertType;
      message: string;
      title: string;
      onConfirm?: (() => void) | undefined;
    };

/** The mounted dialog, as the notifier reaches it. A type that it doesn't know shows as "default". */
export interface AlertDialogHandle {
  show(message: string, type?: string): void;
  confirm(message: string, onConfirm?: () => void, type?: string, title?: string): void;
  /** Shows an alert, or adds it to what is open and has to be read first. `about`: what it is about, by name. */
  add?(message: string, type: string, about: string): void;
  /** Takes a success off the screen; anything else has to be read. */
  dismissSuccess?(): void;
  /** Takes this alert off the screen, if it is the one that shows. */
  dismiss?(message: string): void;
  /** Gives what is open the answer that changes nothing; null while nothing is. */
  mildAnswer?(): (() => void) | null;
}

/** Empty while no dialog is mounted; whatever is reported then is lost. */
export const alertDialogRef: { current: AlertDialogHandle | null } = { current: null };

const SUCCESS_INTERVAL_MS = 1000;
export const PRESS_INTERVAL_MS = 260;

let activeMessages: MessageCatalog = messageCatalog;
let lastSuccessAt = 0;

/** The built-in texts, read-only. */
export function getDefaultMessages(): MessageCatalog {
  return messageCatalog;
}

/** Replaces all earlier overrides. They are written by hand in a master, so what is no text is passed over. */
export function setMessageOverrides(overrides: Readonly<Record<string, unknown>> = {}): void {
  const texts = Object.entries(overrides).filter((entry): entry is [string, string] => {
    return typeof entry[1] === "string";
  });
  activeMessages = { ...messageCatalog, ...Object.fromEntries(texts) };
}

/** The text of a key with its arguments filled in; a key without a text is shown as its own words. */
export function formatMessage(key: string, args: readonly unknown[] = []): string {
  const stored = Object.hasOwn(activeMessages, key) ? activeMessages[key] : "";
  if (!stored) return key.replaceAll("_", " ");
  const text = key === "VENDEDOR_PRODUCTO_AGREGADO" ? stored.replace(/^\s*✓\s*/, "") : stored;
  return text.replace(/\{(\d+)\}/g, (placeholder, index) => {
    const value = args[Number(index)];
    return value === undefined || value === null ? placeholder : String(value);
  });
}

/** Several saves in a row report one success: within a second the later ones stay silent. */
export function showSuccess(key: string, args: readonly unknown[] = []): void {
  const now = Date.now();
  if (isWithin(now - lastSuccessAt, SUCCESS_INTERVAL_MS)) return;
  const dialog = alertDialogRef.current;
  if (!dialog) return;
  lastSuccessAt = now;
  dialog.show(formatMessage(key, args), "success");
}

/** For a hand that is already at the next thing, such as a scanner's: the good news has been seen. */
export function dismissSuccess(): void {
  alertDialogRef.current?.dismissSuccess?.();
}

/** For a step back while a notice or a question lies over everything; null while none does. */
export function mildAnswer(): (() => void) | null {
  return alertDialogRef.current?.mildAnswer?.() ?? null;
}

/** Says what is being waited for. It goes with the answer, which ends the wait. */
export function showWait(message: string): () => void {
  showWarning(message);
  return () => alertDialogRef.current?.dismiss?.(message);
}

export function showError(key: string, args: readonly unknown[] = []): void {
  alertDialogRef.current?.show(formatMessage(key, args), "error");
}

export function showWarning(key: string, args: readonly unknown[] = []): void {
  alertDialogRef.current?.show(formatMessage(key, args), "warning");
}

/**
 * For whoever goes on without looking at the screen, such as a hand with a scanner: what is open stays, and says this as
 * well. With more than one to read, each says what it is about.
 */
export function addWarning(key: string, about = "", type: "warning" | "error" = "warning"): void {
  add(key, about, type);
}

/** For what has come right by itself, while its person is at something else: that stays open, too. */
export function addSuccess(key: string): void {
  add(key, "", "success");
}

function add(key: string, about: string, type: AlertType): void {
  const dialog = alertDialogRef.current;
  const message = formatMessage(key);
  if (dialog?.add) dialog.add(message, type, about);
  else dialog?.show(message, type);
}

/** `onConfirm` runs after the user pressed "Confirmar", and never without a dialog to ask in. */
export function showConfirm(
  key: string,
  onConfirm?: () => void,
  args: readonly unknown[] = [],
  title = "",
): void {
  alertDialogRef.current?.confirm(formatMessage(key, args), onConfirm, "warning", title);
}

/** Failures often end in the server's status, such as " [500]", which tells the user nothing. */
export function stripStatusTag(text: string, type: AlertType): string {
  if (type !== "error" && type !== "warning") return text;
  return text.replace(/(?:\s+\[(?:0|[1-5]\d{2})\])+\s*$/, "");
}

type AlertContent = Extract<DialogContent, { kind: "alert" }>;

/** What the dialog says once a further alert has come while it was open. What it says already it doesn't say again. */
export function withAdded(shown: DialogContent | null, added: AlertContent): DialogContent {
  if (!shown || shown.type === "success") return added;
  const [own, further] = [shown.kind === "alert" ? named(shown) : shown.message, named(added)];
  if (`${BETWEEN}${own}${BETWEEN}`.includes(`${BETWEEN}${further}${BETWEEN}`)) return shown;
  const message = `${own}${BETWEEN}${further}`;
  if (shown.kind === "confirm") return { ...shown, message };
  return { ...shown, message, about: "", type: added.type === "error" ? "error" : shown.type };
}

/** What the dialog says once something is asked while it was open: nobody has read yet what went wrong before. */
export function withQuestion(
  shown: DialogContent | null,
  question: Extract<DialogContent, { kind: "confirm" }>,
): DialogContent {
  if (shown?.kind !== "alert" || shown.type === "success") return question;
  return { ...question, message: `${named(shown)}${BETWEEN}${question.message}` };
}

const BETWEEN = "\n\n";

function named({ about, message }: { about?: string; message: string }): string {
  return about ? `${about}: ${message}` : message;
}

export function titleOf(content: DialogContent): string {
  if (content.kind === "confirm") {
    if (content.title) return content.title;
    if (content.type === "warning") return "¿Seguro?";
  }
  return DEFAULT_TITLES[content.type];
}

export function alertTypeOf(type: string): AlertType {
  return ALERT_TYPES.find((known) => known === type) ?? "default";
}

const ALERT_TYPES: readonly AlertType[] = ["success", "error", "warning", "info"];

const DEFAULT_TITLES: Record<AlertType, string> = {
  success: "¡Listo!",
  error: "Oops!",
  warning: "Atención",
  info: "Info",
  default: "Info",
};

/**
 * Lets one press through and refuses the next ones for a moment, so that a double tap neither confirms
 * twice nor answers the dialog that has just taken the place of the first.
 */
export function createPressGuard(): (now: number) => boolean {
  let lastPressAt = 0;
  return (now) => {
    if (isWithin(now - lastPressAt, PRESS_INTERVAL_MS)) return false;
    lastPressAt = now;
    return true;
  };
}

/** A clock that was set back gives a negative span, which must not silence anything until it has caught up. */
function isWithin(elapsed: number, interval: number): boolean {
  return elapsed >= 0 && elapsed < interval;
}
