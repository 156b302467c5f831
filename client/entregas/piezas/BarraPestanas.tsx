/*
 * Draws the bar of tabs and sends the chosen one to the panel. The active tab is read from the
 * panel's state, so a change dispatched elsewhere, as by the button on an empty card, marks the
 * right tab too. Outside a delivery the change first goes through leave, which looks after unsaved
 * work.
 */
import { ChartNoAxesColumn, House, type LucideIcon, Package, Trophy, User } from "lucide-react";
import { useKeyboardUp } from "../../ui/keyboardUp";
import { leave } from "../../ui/unsavedWork";
import type { Pestana } from "../panel/estado";
import { useEstadoPanel, usePanel } from "../panel/PanelContext";
import styles from "./piezas.module.css";

/**
 * The order here is the order on the screen.
 */
const PESTANAS: readonly { pestana: Pestana; nombre: string; Icono: LucideIcon }[] = [
  { pestana: "INICIO", nombre: "Inicio", Icono: House },
  { pestana: "ENTREGA", nombre: "Entrega", Icono: Package },
  { pestana: "AVANCE", nombre: "Avance", Icono: ChartNoAxesColumn },
  { pestana: "CLIENTE", nombre: "Cliente", Icono: User },
  { pestana: "INCENTIVOS", nombre: "Incentivos", Icono: Trophy },
];

export function BarraPestanas() {
  const { panel } = usePanel();
  const activa = useEstadoPanel((estado) => estado.pestanaActiva);
  const enLaPuerta = useEstadoPanel((estado) => estado.vistaPanel !== "MANIFIESTO_VIEW");

  function elegir(pestana: Pestana) {
    // Wrapped in a function so that leave can decide when it runs.
    const ir = () => panel.despachar({ tipo: "pestanaElegida", pestana });
    // A look at the route is part of a delivery, and asks nothing. A client's form does.
    if (enLaPuerta) ir();
    else leave(ir);
  }

  // It would lie over the field that is typed in.
  const tecleando = useKeyboardUp();
  // For the other tabs aria-current is undefined, which leaves the attribute out.
  return (
    <nav className={styles.pestanas} aria-label="Secciones" hidden={tecleando}>
      {PESTANAS.map(({ pestana, nombre, Icono }) => (
        <button
          key={pestana}
          type="button"
          className={styles.pestana}
          data-control-size="standard"
          aria-current={pestana === activa ? "page" : undefined}
          onClick={() => elegir(pestana)}
        >
          <Icono aria-hidden="true" />
          {nombre}
        </button>
      ))}
    </nav>
  );
}
