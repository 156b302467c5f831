import {
  type MouseEvent,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useId,
  useRef,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { keepTabInside } from "../floating/keepTabInside";
import { useBackSteps } from "../floating/useBackCloses";
import { pressWasForPanel } from "../floating/useDismissal";
import { joinClasses } from "../joinClasses";
import { keyboardFocus } from "../keyboardFocus";
import { LAYERS } from "../layers";
import { useLeaveDialog } from "../unsavedWork";
import { useViewportBelow } from "../viewport";
import styles from "./AdminModal.module.css";

export interface AdminModalProps {
  open: boolean;
  /** Called by a click beside the surface and by the close button. While saving, the caller ignores it. */
  onClose: () => void;
  /** Without a title there is neither a header nor a close button. */
  title?: ReactNode;
  /** Names a dialog without a title to who doesn't see it. */
  label?: string;
  subtitle?: ReactNode;
  headerActions?: ReactNode;
  maxWidth?: string;
  maxHeight?: string;
  children?: ReactNode;
  footer?: ReactNode;
  zIndex?: number;
  noPadding?: boolean;
  /** On phones the dialog rises from the bottom edge. */
  useSheetMobile?: boolean;
  variant?: "default" | "minimal";
  contentClassName?: string;
  /** One background for surface, header, body and footer. */
  surfaceColor?: string;
}

const COMPACT_WIDTHS = ["400px", "450px", "500px"];

/** A dialog over the whole page. What it holds, and whether it is open, belongs to the caller. */
export function AdminModal(props: AdminModalProps): ReactNode {
  return props.open && createPortal(<OpenModal {...props} />, document.body);
}

function OpenModal(props: AdminModalProps) {
  const phone = useViewportBelow(769);
  const leaveDialog = useLeaveDialog();
  const keys = useKeysInside();
  const guarded = { ...props, keys, onClose: () => leaveDialog(props.onClose) };
  useBackSteps(1, guarded.onClose);
  // For as long as it is open: another frame would begin anew what is entered in it, when the phone is turned.
  const [asSheet] = useState(phone && props.useSheetMobile);
  return asSheet ? <SheetFrame {...guarded} /> : <DialogFrame {...guarded} phone={phone} />;
}

interface FrameProps extends AdminModalProps {
  keys: ReturnType<typeof useKeysInside>;
}

/**
 * Whoever opens the dialog by keyboard goes on in it, and then where he was: behind it lie buttons that he can't see.
 * A pointer leaves the focus alone.
 */
function useKeysInside() {
  const surface = useRef<HTMLDivElement>(null);
  const [opener] = useState(keyboardFocus);
  useEffect(() => {
    const dialog = surface.current;
    if (!opener || !dialog) return;
    if (!dialog.contains(document.activeElement)) {
      const field = dialog.querySelector<HTMLElement>(":is(input, select, textarea):not(:disabled)");
      (field ?? dialog).focus({ preventScroll: true });
    }
    return () => {
      if (opener.isConnected) opener.focus({ preventScroll: true });
    };
  }, [opener]);
  return { ref: surface, ...(opener && { tabIndex: -1, onKeyDown: keepTabInside }) };
}

function DialogFrame({
  onClose,
  title,
  label,
  subtitle,
  headerActions,
  maxWidth = "600px",
  maxHeight,
  children,
  footer,
  zIndex = LAYERS.modal,
  noPadding = false,
  variant = "default",
  contentClassName,
  surfaceColor,
  phone,
  keys,
}: FrameProps & { phone: boolean }) {
  const titleId = useId();
  const beside = usePressBeside(onClose);
  return (
    <div
      className={joinClasses(styles.backdrop, phone && styles.phone, variant === "minimal" && styles.minimal)}
      style={{ zIndex }}
      {...beside}
    >
      <div
        {...keys}
        className={styles.surface}
        role="dialog"
        aria-labelledby={title ? titleId : undefined}
        aria-label={title ? undefined : label}
        style={{ "--modal-width": maxWidth, "--modal-height": maxHeight, "--modal-surface": surfaceColor }}
      >
        {title && (
          <div className={styles.header}>
            <div className={styles.heading}>
              <h3 id={titleId} className={styles.title}>
                {title}
              </h3>
              {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
            </div>
            {headerActions}
            <button
              type="button"
              className={styles.close}
              data-control-size="compact"
              aria-label="Cerrar"
              onClick={onClose}
            >
              ✕
            </button>
          </div>
        )}
        <div
          className={joinClasses(
            styles.body,
            footer ? styles.aboveFooter : undefined,
            noPadding && styles.noPadding,
            contentClassName,
          )}
        >
          {children}
        </div>
        {footer && (
          <div className={joinClasses(styles.footer, variant === "minimal" && "admin-modal-footer-minimal")}>
            {footer}
          </div>
        )}
      </div>
    </div>
  );
}

/** The bottom sheet is drawn by the page's own modal classes, which other sheets share. */
function SheetFrame({
  onClose,
  title,
  label,
  subtitle,
  headerActions,
  maxWidth,
  children,
  footer,
  zIndex = LAYERS.modal,
  noPadding = false,
  variant,
  contentClassName,
  keys,
}: FrameProps) {
  const titleId = useId();
  const beside = usePressBeside(onClose);
  const compact = maxWidth !== undefined && COMPACT_WIDTHS.includes(maxWidth);
  return (
    <div className="modal-overlay modal-overlay-sheet-mobile" style={{ zIndex }} {...beside}>
      <div
        {...keys}
        className={joinClasses("modal", compact && "modal-compact", "modal-sheet-mobile")}
        role="dialog"
        aria-labelledby={title ? titleId : undefined}
        aria-label={title ? undefined : label}
      >
        {title && (
          <div className="modal-header-new">
            <div>
              <h3 id={titleId} className="modal-title-text">
                {title}
              </h3>
              {subtitle && <p className="modal-subtitle">{subtitle}</p>}
            </div>
            {headerActions}
            <button
              type="button"
              className="modal-sheet-close"
              data-control-size="custom"
              data-thumb-room
              aria-label="Cerrar"
              onClick={onClose}
            >
              ✕
            </button>
          </div>
        )}
        <div
          className={joinClasses("modal-content-new", contentClassName)}
          style={noPadding ? { padding: 0 } : undefined}
        >
          {children}
        </div>
        {footer && (
          <div
            className={joinClasses(
              "modal-footer-new modal-sheet-footer",
              variant === "minimal" && "admin-modal-footer-minimal",
            )}
          >
            {footer}
          </div>
        )}
      </div>
    </div>
  );
}

/**
 * A press beside the surface closes the dialog; one that began on it, as when text is selected, doesn't. No click leaves
 * the dialog: the row or card that opened it must not take it for one of its own.
 */
function usePressBeside(onClose: () => void) {
  const beganInside = useRef(false);
  return {
    onPointerDown: ({ target, currentTarget }: PointerEvent) => {
      beganInside.current = target !== currentTarget;
    },
    onClick: (event: MouseEvent) => {
      event.stopPropagation();
      if (event.target === event.currentTarget && !beganInside.current && !pressWasForPanel()) onClose();
    },
  };
}
