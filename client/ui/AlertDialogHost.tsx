import { CircleCheck, CircleX, Info, type LucideIcon, TriangleAlert } from "lucide-react";
import { type MouseEvent, type ReactNode, useEffect, useEffectEvent, useId, useRef, useState } from "react";
import { createPortal, flushSync } from "react-dom";
import styles from "./AlertDialogHost.module.css";
import { coverPlace, guardDoubleTaps } from "./doubleTap";
import { trapTab } from "./focusTrap";
import {
  type AlertType,
  alertDialogRef,
  alertTypeOf,
  createPressGuard,
  type DialogContent,
  PRESS_INTERVAL_MS,
  stripStatusTag,
  titleOf,
  withAdded,
  withQuestion,
} from "./notifier";
import { placeOfFocus } from "./returnedFocus";

const ALERT_TYPE_STYLES: Record<AlertType, { background: string | undefined; Icon: LucideIcon }> = {
  success: { background: styles.success, Icon: CircleCheck },
  error: { background: styles.error, Icon: CircleX },
  warning: { background: styles.warning, Icon: TriangleAlert },
  info: { background: styles.info, Icon: Info },
  default: { background: styles.default, Icon: Info },
};

/** The one alert and confirm dialog. The root mounts it once; everybody else speaks through the notifier. */
export function AlertDialogHost(): ReactNode {
  const [content, setContent] = useState<DialogContent | null>(null);
  const [mayPress] = useState(createPressGuard);
  const [resting, rest] = useRest(PRESS_INTERVAL_MS);

  function answer(action?: () => void): void {
    if (!mayPress(Date.now())) return;
    rest();
    setContent(null);
    action?.();
  }
  const mildAnswer = useEffectEvent(() => content && (() => answer()));

  // Of the whole page: what lies under an answered question is only one of the things that they would press.
  useEffect(guardDoubleTaps, []);

  useEffect(() => {
    let lastPress: PointerEvent | undefined;
    const notePress = (press: PointerEvent) => {
      lastPress = press;
    };
    window.addEventListener("pointerdown", notePress, { capture: true, passive: true });
    alertDialogRef.current = {
      show(message, wantedType = "error") {
        const type = alertTypeOf(wantedType);
        const next = { kind: "alert" as const, type, message: stripStatusTag(message, type) };
        // Two answers may come at once, as when the network returns: neither must hide a failure that nobody has read.
        setContent((shown) => (shown?.kind === "alert" ? withAdded(shown, next) : next));
      },
      add(message, wantedType, about) {
        const type = alertTypeOf(wantedType);
        const added = { kind: "alert" as const, type, message: stripStatusTag(message, type), about };
        setContent((shown) => withAdded(shown, added));
      },
      confirm(message, onConfirm, wantedType = "warning", title = "") {
        const type = alertTypeOf(wantedType);
        // The second tap on the button that asks must not answer a question nobody has read.
        if (lastPress) coverPlace(lastPress);
        const question = {
          kind: "confirm" as const,
          type,
          message: stripStatusTag(message, type),
          title,
          onConfirm,
        };
        setContent((shown) => withQuestion(shown, question));
      },
      // At once: the key that is being pressed belongs to the field beneath.
      dismissSuccess: () =>
        flushSync(() => setContent((shown) => (shown?.type === "success" ? null : shown))),
      dismiss: (message) =>
        setContent((shown) => (shown?.kind === "alert" && shown.message === message ? null : shown)),
      mildAnswer: () => mildAnswer(),
    };
    return () => {
      alertDialogRef.current = null;
      window.removeEventListener("pointerdown", notePress, { capture: true });
    };
  }, []);

  if (!content) return null;

  /** The press must not reach the screen that contains the dialog, whether or not it counts. */
  const onPress = (action?: () => void) => (event: MouseEvent) => {
    event.stopPropagation();
    answer(action);
  };

  return createPortal(
    <AlertDialog content={content}>
      {content.kind === "alert" ? (
        <button
          type="button"
          className={`${styles.buttonV2} ${styles.buttonV2Primary}`}
          data-control-size="standard"
          aria-disabled={resting}
          onClick={onPress()}
        >
          Entendido
        </button>
      ) : (
        <>
          <button
            type="button"
            className={`${styles.buttonV2} ${styles.buttonV2Secondary}`}
            data-control-size="standard"
            aria-disabled={resting}
            onClick={onPress()}
          >
            Cancelar
          </button>
          <button
            type="button"
            className={`${styles.buttonV2} ${styles.buttonV2Primary}`}
            data-control-size="standard"
            aria-disabled={resting}
            onClick={onPress(content.onConfirm)}
          >
            Confirmar
          </button>
        </>
      )}
    </AlertDialog>,
    document.body,
  );
}

/** After a press, while the next one doesn't count: whoever doesn't press by hand can see that he has to wait. */
function useRest(milliseconds: number): [resting: boolean, rest: () => void] {
  const [restingSince, rest] = useState(0);
  useEffect(() => {
    if (!restingSince) return;
    const timer = setTimeout(() => rest(0), milliseconds);
    return () => clearTimeout(timer);
  }, [restingSince, milliseconds]);
  return [restingSince > 0, () => rest(performance.now())];
}

function AlertDialog({ content, children }: { content: DialogContent; children: ReactNode }) {
  const card = useRef<HTMLDivElement>(null);
  const text = useRef<HTMLDivElement>(null);
  const titleId = useId();
  const messageId = useId();
  const { background, Icon } = ALERT_TYPE_STYLES[content.type];

  useEffect(() => {
    const opener = placeOfFocus();
    return () => {
      if (opener instanceof HTMLElement && opener.isConnected) opener.focus({ preventScroll: true });
    };
  }, []);
  // The card takes the focus, not a button: the Enter that ends a scanned barcode must answer nothing. Nor may the one
  // that answered a question answer the next, which nobody has read.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each question anew
  useEffect(() => {
    card.current?.focus({ preventScroll: true });
    text.current?.scrollTo(0, 0);
  }, [content]);

  // Caught before every other listener: Escape closes neither this dialog nor the panel underneath.
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (event.key === "Tab" && card.current) trapTab(event, card.current);
    if (event.key === "Escape") event.preventDefault();
    if (event.key === "Tab" || event.key === "Escape") event.stopImmediatePropagation();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    window.addEventListener("keydown", listener, { capture: true });
    return () => window.removeEventListener("keydown", listener, { capture: true });
  }, []);

  return (
    <div className={`${styles.backdrop} ${styles["fade-in"]}`}>
      <div
        ref={card}
        className={`${styles.container} ${styles["pop-in"]} ${background}`}
        role="alertdialog"
        aria-modal="true"
        aria-labelledby={titleId}
        aria-describedby={messageId}
        tabIndex={-1}
      >
        <span className={styles.iconWrapper} aria-hidden="true">
          <Icon className={styles.icon} />
        </span>
        <div ref={text} className={styles.content} aria-live="assertive">
          <h2 id={titleId} className={styles.title}>
            {titleOf(content)}
          </h2>
          <p id={messageId} className={styles.message}>
            {content.message}
          </p>
        </div>
        <div className={styles.actions}>{children}</div>
      </div>
    </div>
  );
}
