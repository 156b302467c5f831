import type { ReactNode } from "react";
import styles from "./forms.module.css";

/** Why something isn't as it should be, such as a form that couldn't be saved, and the way to try again. */
export function Aviso({ children }: { children: ReactNode }) {
  return (
    <div role="alert" className={styles.aviso}>
      {children}
    </div>
  );
}
