/** After the dialog the browser may still read the page that it prints. */
export const AFTER_PRINTING_MS = 30_000;

/** Some browsers never say that the dialog was closed. */
export const AT_THE_LATEST_MS = 120_000;

export interface PrintFrame {
  window: Window;
  document: Document;
  remove: () => void;
}

/** A frame of its own for a document, beside the page and out of sight; null where the browser gives none. */
export function addPrintFrame(title: string, style: Partial<CSSStyleDeclaration>): PrintFrame | null {
  const frame = document.createElement("iframe");
  frame.title = title;
  frame.tabIndex = -1;
  frame.setAttribute("aria-hidden", "true");
  Object.assign(frame.style, { position: "fixed", top: "0", border: "0", pointerEvents: "none", ...style });
  document.body.append(frame);
  const { contentWindow, contentDocument } = frame;
  if (contentWindow && contentDocument) {
    return { window: contentWindow, document: contentDocument, remove: () => frame.remove() };
  }
  frame.remove();
  return null;
}

export function writeDocument(target: Document, html: string): void {
  target.open();
  target.write(html);
  target.close();
}

/** One thing that is done once, now or after a while; a later appointment takes the place of an earlier one. */
export function onceLater(task: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let done = false;
  const now = () => {
    clearTimeout(timer);
    if (done) return;
    done = true;
    task();
  };
  return {
    now,
    isDone: () => done,
    after(milliseconds: number) {
      clearTimeout(timer);
      if (!done) timer = setTimeout(now, milliseconds);
    },
    cancel: () => clearTimeout(timer),
  };
}
