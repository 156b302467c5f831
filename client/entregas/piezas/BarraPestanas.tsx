import { ChartNoAxesColumn, House, type LucideIcon, Package, Trophy, User } from "lucide-react";
import { leave } from "../../ui/unsavedWork";
import type { Pestana } from "../panel/estado";
import { useEstadoPanel, usePanel } from "../panel/PanelContext";
import styles from "./piezas.module.css";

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
  return (
    <nav className={styles.pestanas} aria-label="Secciones">
      {PESTANAS.map(({ pestana, nombre, Icono }) => (
        <button
          key={pestana}
          type="button"
          className={styles.pestana}
          data-control-size="standard"
          aria-current={pestana === activa ? "page" : undefined}
          onClick={() => leave(() => panel.despachar({ tipo: "pestanaElegida", pestana }))}
        >
          <Icono aria-hidden="true" />
          {nombre}
        </button>
      ))}
    </nav>
  );
}
