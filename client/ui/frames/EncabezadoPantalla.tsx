/*
 * Draws a screen's header: an identity block of icon, texts and status, with the actions beside
 * it. The block is built once and then wrapped either in a button, when `onActivate` is given, or
 * in a plain div. The actions stay outside that wrapper, so their buttons never end up inside
 * another button. It keeps no state; the look comes from class names picked by the props.
 */
import type { ReactNode } from "react";
import { joinClasses } from "../joinClasses";
import styles from "./EncabezadoPantalla.module.css";

interface Props {
  title: ReactNode;
  subtitle?: ReactNode;
  /** A small line above the title. */
  eyebrow?: ReactNode;
  status?: ReactNode;
  icon?: ReactNode;
  actions?: ReactNode;
  /** "content" lets the actions take the width they need, also on phones. */
  actionSizing?: "bounded" | "content";
  /**
   * "screen" adds no class, while the other values are themselves the class names looked up in the
   * stylesheet.
   */
  variant?: "screen" | "context" | "workflow";
  density?: "default" | "compact";
  /**
   * Each value is looked up as a class name, "neutral" among them.
   */
  tone?: "neutral" | "blue" | "violet" | "green" | "orange" | "red" | "pink" | "teal";
  headingLevel?: 1 | 2;
  /** Makes one button of the icon and the texts. */
  onActivate?: () => void;
  /**
   * Replaces the texts as the button's accessible name; without `onActivate` it has no effect.
   */
  activateLabel?: string;
}

/** The header of the screens that are used on the road. */
export function EncabezadoPantalla({
  title,
  subtitle,
  eyebrow,
  status,
  icon,
  actions,
  actionSizing = "bounded",
  variant = "screen",
  density = "default",
  tone = "neutral",
  headingLevel = 2,
  onActivate,
  activateLabel,
}: Props): ReactNode {
  const Heading = headingLevel === 1 ? "h1" : "h2";
  // Kept apart from its wrapper so that both forms show the same content.
  const identity = (
    <>
      {icon && (
        <span className={styles.icon} aria-hidden="true">
          {icon}
        </span>
      )}
      <span className={styles.copy}>
        {eyebrow && <span className={styles.eyebrow}>{eyebrow}</span>}
        <Heading className={styles.title}>{title}</Heading>
        {subtitle && <span className={styles.subtitle}>{subtitle}</span>}
        {status && <span className={styles.status}>{status}</span>}
      </span>
    </>
  );
  return (
    <header
      className={joinClasses(
        styles.header,
        variant !== "screen" && styles[variant],
        density === "compact" && styles.compact,
        styles[tone],
      )}
    >
      {onActivate ? (
        <button
          type="button"
          className={joinClasses(styles.identity, styles.identityButton)}
          data-control-size="standard"
          data-control-kind="icon"
          aria-label={activateLabel}
          onClick={onActivate}
        >
          {identity}
        </button>
      ) : (
        <div className={styles.identity}>{identity}</div>
      )}
      {actions && (
        <div className={joinClasses(styles.actions, actionSizing === "content" && styles.contentActions)}>
          {actions}
        </div>
      )}
    </header>
  );
}
