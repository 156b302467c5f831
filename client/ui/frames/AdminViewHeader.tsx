import type { ReactNode } from "react";
import { joinClasses } from "../joinClasses";
import styles from "./AdminViewHeader.module.css";

export interface AdminViewHeaderProps {
  title: ReactNode;
  subtitle?: ReactNode;
  /** Takes the subtitle's place on phones. */
  mobileSubtitle?: ReactNode;
  icon?: ReactNode;
  color?: string;
  actions?: ReactNode;
  controles?: ReactNode;
  /** For drop-downs that stick out of the strip of controls. */
  controlsOverflowVisible?: boolean;
  mobileControlsInline?: boolean;
  mobileActionsBelow?: boolean;
  /** "internal" is the smaller header of a section inside a view. */
  variant?: "page" | "internal";
  titleSize?: "default" | "compact";
  headingLevel?: 1 | 2;
  className?: string;
}

/** Gradients that areas of the business are known by; their tile takes a class. */
const GRADIENT_CLASSES = new Map([
  ["linear-gradient(135deg, #FF9A63 0%, #FF6B95 50%, #8553F4 100%)", styles.gradienteGastos],
  ["linear-gradient(135deg, #22C55E, #16A34A)", styles.gradienteCliente],
]);

/** The header of a module's view, or of a section inside it. */
export function AdminViewHeader({
  title,
  subtitle,
  mobileSubtitle,
  icon,
  color = "#2563EB",
  actions,
  controles,
  controlsOverflowVisible = false,
  mobileControlsInline = false,
  mobileActionsBelow = false,
  variant = "page",
  titleSize = "default",
  headingLevel = variant === "internal" ? 2 : 1,
  className,
}: AdminViewHeaderProps): ReactNode {
  const Heading = headingLevel === 2 ? "h2" : "h1";
  return (
    <div
      className={joinClasses(
        styles.header,
        className,
        titleSize === "compact" && styles.compactTitle,
        variant === "internal" && styles.internal,
        mobileControlsInline && styles.mobileControlsInline,
        mobileActionsBelow && styles.mobileActionsBelow,
      )}
      data-admin-view-header="true"
    >
      <div className={styles.identity}>
        <IconTile color={color}>{icon}</IconTile>
        <div className={styles.copy}>
          <Heading className={styles.title}>{title}</Heading>
          {subtitle && (
            <div className={styles.subtitle}>
              <span className={mobileSubtitle ? styles.desktopSubtitle : undefined}>{subtitle}</span>
              {mobileSubtitle && <span className={styles.mobileSubtitle}>{mobileSubtitle}</span>}
            </div>
          )}
        </div>
      </div>
      {actions && <div className={styles.actions}>{actions}</div>}
      {controles && (
        <div
          className={joinClasses(styles.controles, controlsOverflowVisible && styles.controlsOverflowVisible)}
        >
          {controles}
        </div>
      )}
    </div>
  );
}

/** A plain colour goes in as such: what is none, as a gradient, leaves the tile in its own blue. */
function IconTile({ color, children }: { color: string; children: ReactNode }) {
  const gradient = GRADIENT_CLASSES.get(color);
  return (
    <div
      className={joinClasses(styles.icon, gradient)}
      style={gradient ? undefined : { backgroundColor: color }}
      aria-hidden="true"
    >
      {children}
    </div>
  );
}
