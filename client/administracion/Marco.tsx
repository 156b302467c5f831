import type { ReactNode } from "react";
import { AdminViewHeader } from "../ui/frames/AdminViewHeader";
import { ModuleIcon } from "../ui/icons/ModuleIcon";
import { type ModuleKey, moduleColor } from "../ui/icons/moduleColors";
import styles from "./oficina.module.css";

/** What a plain screen of the office looks like: who it is, what leads through it, and its list or form. */
export function Marco({
  modulo,
  titulo,
  subtitulo,
  acciones,
  busqueda,
  pestanas,
  children,
}: {
  /** Whose icon and colour it has. */
  modulo: ModuleKey;
  titulo: string;
  subtitulo: string;
  acciones?: ReactNode;
  busqueda?: ReactNode;
  pestanas?: ReactNode;
  children: ReactNode;
}) {
  const color = moduleColor(modulo);
  return (
    <div className={styles.pantalla}>
      <AdminViewHeader
        mobileActionsBelow
        title={titulo}
        subtitle={subtitulo}
        icon={<ModuleIcon name={modulo} />}
        {...(color && { color })}
        actions={acciones}
      />
      {(busqueda || pestanas) && (
        <div className={styles.controles}>
          {busqueda && <div className={styles.busqueda}>{busqueda}</div>}
          {pestanas}
        </div>
      )}
      {children}
    </div>
  );
}
