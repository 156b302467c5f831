import type { ReactNode } from "react";
import styles from "./lists.module.css";

/** In place of a list: that it is empty, is being read, or couldn't be. */
export function Vacia({ children }: { children: ReactNode }) {
  return (
    <p role="status" className={styles.vacia}>
      {children}
    </p>
  );
}
