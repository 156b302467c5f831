import { ArrowLeft } from "lucide-react";
import { Activity, type ReactNode, useRef, useState } from "react";
import { AdminViewHeader } from "../ui/frames/AdminViewHeader";
import { ModuleIcon } from "../ui/icons/ModuleIcon";
import { type ModuleKey, moduleColor } from "../ui/icons/moduleColors";
import { type Dato, Datos } from "../ui/lists/Datos";
import { BarraControles, BotonAccion } from "../ui/toolbar";
import { useScrollPlace } from "../ui/useScrollPlace";
import styles from "./oficina.module.css";

interface Props {
  /** Whose icon and colour it has. */
  modulo: ModuleKey;
  titulo: string;
  subtitulo: string;
  /** Takes its place on a phone. Only with one is there room for the main button beside the title. */
  subtituloCorto?: string;
  /** The main button, or what can be done with the one thing that the screen shows. */
  acciones?: ReactNode;
  /** Buttons that are needed now and then: they stand with the tabs. */
  otrasAcciones?: ReactNode;
  busqueda?: ReactNode;
  pestanas?: ReactNode;
  children: ReactNode;
}

/**
 * What a plain screen of the office looks like: who it is, what leads through it, and its list. A form takes the place of
 * all that for a while; then whoever goes through a long list goes on where he was.
 */
export function Marco({ formulario, ...lista }: Props & { formulario?: ReactNode }) {
  const [lugar] = useState({ scrolled: 0 });
  return (
    <>
      {formulario}
      <Activity mode={formulario ? "hidden" : "visible"}>
        <Lista {...lista} lugar={lugar} />
      </Activity>
    </>
  );
}

function Lista(props: Props & { lugar: { scrolled: number } }) {
  const { modulo, titulo, subtitulo, subtituloCorto, acciones, otrasAcciones, busqueda, pestanas, children } =
    props;
  const pantalla = useRef<HTMLDivElement>(null);
  useScrollPlace(pantalla, props.lugar);
  const color = moduleColor(modulo);
  return (
    <div ref={pantalla} className={styles.pantalla}>
      <AdminViewHeader
        title={titulo}
        subtitle={subtitulo}
        mobileSubtitle={subtituloCorto}
        mobileActionsBelow={!subtituloCorto}
        icon={<ModuleIcon name={modulo} />}
        {...(color && { color })}
        actions={acciones}
      />
      {(busqueda || pestanas || otrasAcciones) && (
        <div className={styles.controles}>
          {busqueda && <div className={styles.busqueda}>{busqueda}</div>}
          {(pestanas || otrasAcciones) && (
            <BarraControles className={styles.menus} menu={pestanas} acciones={otrasAcciones} />
          )}
        </div>
      )}
      {children}
    </div>
  );
}

/** The way back to where a screen was opened from. */
export function Volver({ a, alVolver }: { a: string; alVolver: () => void }) {
  return (
    <BotonAccion icono={<ArrowLeft size={15} />} onClick={alVolver}>
      {a}
    </BotonAccion>
  );
}

/** What there is to know of the one thing that a screen shows, over its list. */
export function Ficha(ficha: { etiqueta?: string; datos: readonly Dato[] }) {
  return <Datos {...ficha} className={styles.ficha} />;
}

/** The rows of a list that are marked, and what can be done with them. */
export function PedidosElegidos({ cuantos, children }: { cuantos: string; children: ReactNode }) {
  return (
    <section className={styles.marcados} aria-label="Pedidos marcados">
      <strong>{cuantos}</strong>
      {children}
    </section>
  );
}
