import { isIosDevice } from "../../base/iosDevice";
import { isNativeWrapper } from "../../ui/platform";
import { AFTER_PRINTING_MS, AT_THE_LATEST_MS, addPrintFrame, onceLater, writeDocument } from "./printFrame";
import type { PrintOptions } from "./printHtmlDocument";

/**
 * Printing on iPhones and iPads. Safari prints a frame that was made ready before; Chrome there prints only the page
 * itself, so that the document becomes the one thing that shows on its paper.
 */

export interface IosPrintJob {
  print: (options?: PrintOptions) => boolean;
  /** Gives the job up if it never printed. */
  dispose: () => void;
}

/** By the text of the document: printing it again finds it ready. */
const jobs = new Map<string, IosPrintJob>();

/** Chrome: the job whose document stands on the page's paper. */
let active: { job: IosPrintJob; cleanUp: () => void } | null = null;
let containers = 0;

export function createIosPrintJob(html: string): IosPrintJob | null {
  if (!isIosDevice() || isNativeWrapper()) return null;
  const ready = jobs.get(html);
  if (ready) return ready;
  const frame = addPrintFrame("Factura", { left: "-10000px", width: "816px", height: "1056px" });
  if (!frame) return null;

  let onPage: PageCopy | null = null;
  let started = false;
  const title = titleKeeper();
  const cleanUp = onceLater(() => {
    if (active?.job === job) active = null;
    title.restore();
    onPage?.remove();
    frame.remove();
    if (jobs.get(html) === job) jobs.delete(html);
  });
  const isChrome = navigator.userAgent.includes("CriOS/");

  const job: IosPrintJob = {
    print({ onError } = {}) {
      if (cleanUp.isDone() || frame.window.closed) return false;
      cleanUp.cancel();
      try {
        if (isChrome) {
          if (active?.job !== job) active?.cleanUp();
          title.restore();
          if (!onPage?.isThere()) throw new Error("Documento de impresión no disponible");
          onPage.show();
          active = { job, cleanUp: cleanUp.now };
        }
        started = true;
        title.replace(frame.document.title);
        // A document that still loads may take longer than the wait.
        if (!isChrome && isLoaded(frame.document)) cleanUp.after(AT_THE_LATEST_MS);
        frame.window.print();
        return true;
      } catch (error) {
        cleanUp.now();
        console.error("[Impresion] No fue posible abrir el diálogo de la factura en iPhone:", error);
        onError?.();
        return false;
      }
    },
    dispose() {
      if (!started) cleanUp.now();
    },
  };

  try {
    const prepared = withoutScripts(html);
    if (isChrome) onPage = copyOntoPage(prepared);
    writeDocument(frame.document, `<!doctype html>${prepared.documentElement.outerHTML}`);
    frame.window.addEventListener("afterprint", () => {
      title.restore();
      if (!isChrome) cleanUp.after(AFTER_PRINTING_MS);
    });
  } catch (error) {
    cleanUp.now();
    console.error("[Impresion] No fue posible preparar la factura en iPhone:", error);
    return null;
  }
  jobs.set(html, job);
  return job;
}

function isLoaded(target: Document): boolean {
  return target.readyState === "complete" && Array.from(target.images).every(({ complete }) => complete);
}

/** The document with nothing in it that runs, and with addresses that lead where the page's do. */
function withoutScripts(html: string): Document {
  const prepared = new DOMParser().parseFromString(html, "text/html");
  if (!prepared.head.querySelector("base")) {
    const base = prepared.createElement("base");
    base.href = document.baseURI;
    prepared.head.prepend(base);
  }
  for (const script of prepared.querySelectorAll("script")) script.remove();
  for (const element of prepared.querySelectorAll("*")) {
    for (const name of element.getAttributeNames()) {
      if (/^on/i.test(name)) element.removeAttribute(name);
    }
  }
  return prepared;
}

interface PageCopy {
  isThere: () => boolean;
  /** From now on the page's paper shows this and nothing else. */
  show: () => void;
  remove: () => void;
}

function copyOntoPage(prepared: Document): PageCopy {
  containers += 1;
  const container = document.createElement("div");
  container.id = `talvo-chrome-print-job-${containers}`;
  container.setAttribute("aria-hidden", "true");
  Object.assign(container.style, {
    position: "fixed",
    left: "-10000px",
    top: "0",
    visibility: "hidden",
    pointerEvents: "none",
  });
  container.innerHTML = prepared.body.innerHTML;
  const style = document.createElement("style");
  style.media = "not all";
  const own = Array.from(prepared.querySelectorAll("style"), ({ textContent }) => textContent).join("\n");
  style.textContent = paperRules(`#${container.id}`, own);
  document.head.append(style);
  document.body.append(container);
  return {
    isThere: () => container.isConnected && style.isConnected,
    show: () => {
      style.media = "print";
    },
    remove() {
      container.remove();
      style.remove();
    },
  };
}

/** Takes the application's look off the document without outweighing a single rule of the document's own. */
function paperRules(container: string, own: string): string {
  return `
    html, body {
      display: block !important; position: static !important; width: auto !important; height: auto !important;
      min-height: 0 !important; margin: 0 !important; padding: 0 !important; overflow: visible !important;
      background: white !important; color: black !important; transform: none !important;
    }
    body > :not(${container}) { display: none !important; }
    :where(${container}, ${container} *) { all: revert; }
    ${own.replace(/\bbody\b/g, container)}
    ${container} {
      display: block !important; position: static !important; visibility: visible !important;
      height: auto !important; background: white !important; color: black !important;
    }`;
}

/** Print jobs take the name of the page. */
function titleKeeper() {
  let saved: string | null = null;
  let shown = "";
  return {
    replace(title: string) {
      saved ??= document.title;
      if (title === "") return;
      shown = title;
      document.title = title;
    },
    restore() {
      // The application may have moved on and named its page anew.
      if (saved !== null && document.title === shown) document.title = saved;
      saved = null;
    },
  };
}
