/*
 * Sends a finished HTML document to the printing the platform offers: the native wrapper's
 * service, an iOS print job, or the dialog of a nearly invisible frame. The boolean answers at
 * once, while the native call and the frame's dialog go on afterwards and report failures through
 * onError. In the frame, the document is written first, its assets are awaited, and only then does
 * the dialog open. One removal handle serves the end of printing, the deadline and the failure
 * path.
 */
import { isIosDevice } from "../../base/iosDevice";
import { isNativeWrapper } from "../../ui/platform";
import { createIosPrintJob } from "./iosPrintJob";
import { waitForPrintAssets } from "./printAssets";
import { AFTER_PRINTING_MS, AT_THE_LATEST_MS, addPrintFrame, onceLater, writeDocument } from "./printFrame";

export interface PrintOptions {
  /** Hears of what goes wrong once printing has begun. */
  onError?: () => void;
}

/** Prints a whole document wherever the application runs. False: it could not begin. */
export function printHtmlDocument(html: string, options: PrintOptions = {}): boolean {
  // The wrapper is asked about before iOS, so an iOS device inside it takes the native route.
  if (isNativeWrapper()) return printNatively(html, options);
  if (isIosDevice()) return createIosPrintJob(html)?.print(options) ?? false;
  return printInFrame(html, options);
}

function printNatively(html: string, { onError }: PrintOptions): boolean {
  const print = async () => {
    // Looked up inside the async function, so a missing service becomes a rejection: the caller
    // already holds true and hears of it through onError.
    const service = window.TalvoNative?.NativePrint;
    if (!service) throw new Error("This version of the application can't print.");
    await service.print({ html, jobName: jobNameOf(html) });
  };
  print().catch((error: unknown) => {
    console.error("[Impresion] No fue posible abrir el servicio nativo:", error);
    onError?.();
  });
  return true;
}

function jobNameOf(html: string): string {
  const { title } = new DOMParser().parseFromString(html, "text/html");
  // Parsing decodes entities, so a title may still hold tags as text: "&lt;b&gt;Nota&lt;/b&gt;"
  // arrives as "<b>Nota</b>" and leaves as "Nota".
  return title.replace(/<[^>]*>/g, "").trim() || "Documento Talvo One";
}

function printInFrame(html: string, { onError }: PrintOptions): boolean {
  const frame = addPrintFrame("Vista previa de impresión", {
    left: "0",
    width: "1px",
    height: "1px",
    opacity: "0",
  });
  if (!frame) return false;
  const removal = onceLater(frame.remove);
  const fail = (text: string, error: unknown) => {
    console.error(text, error);
    removal.now();
    onError?.();
  };
  try {
    writeDocument(frame.document, html);
    frame.window.addEventListener("afterprint", () => removal.after(AFTER_PRINTING_MS), { once: true });
  } catch (error) {
    // A failure here is told twice, through onError and through the false that follows.
    fail("[Impresion] No fue posible preparar el documento:", error);
    return false;
  }
  openDialog(frame.window, () => removal.after(AT_THE_LATEST_MS)).catch((error: unknown) =>
    fail("[Impresion] No fue posible abrir la vista previa:", error),
  );
  return true;
}

async function openDialog(frame: Window, onOpen: () => void): Promise<void> {
  if (frame.closed) return;
  await waitForPrintAssets(frame);
  // The frame may have been removed during the wait, so it is checked again.
  if (frame.closed) return;
  // The second frame begins when the first has been laid out.
  await nextFrame(frame);
  await nextFrame(frame);
  const before = document.activeElement;
  frame.focus();
  // Comes before print(), which can hold up the script until the dialog closes.
  onOpen();
  frame.print();
  // Left in the frame, the focus would swallow what is scanned next.
  window.focus();
  if (document.activeElement instanceof HTMLIFrameElement) document.activeElement.blur();
  if (before instanceof HTMLElement) before.focus({ preventScroll: true });
}

function nextFrame(frame: Window): Promise<number> {
  return new Promise((resolve) => frame.requestAnimationFrame(resolve));
}
