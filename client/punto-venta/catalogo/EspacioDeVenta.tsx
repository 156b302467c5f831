/*
 * Lays out the selling screen and, on a narrow one, adds the navigation between its two panels.
 * Catalogue and sale are both mounted at any width; panelMovil from the state is put on the
 * container as a data attribute, and the choice between them is left to the style sheet. Switching
 * panels therefore doesn't unmount either, and what they keep in local state survives.
 */
import { ShoppingCart } from "lucide-react";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import { MenuTexto } from "../../ui/toolbar";
import { useViewportBelow } from "../../ui/viewport";
import { useMostrador, usePos } from "../caja/mostrador";
import { Catalogo } from "./Catalogo";
import styles from "./catalogo.module.css";
import { VentaActual } from "./VentaActual";
import { useVentaValorada } from "./VentaContext";

/** Catalogue and sale side by side; on a phone one of them. */
export function EspacioDeVenta() {
  const panel = useMostrador(({ venta }) => venta.panelMovil);
  // The same limit as in ClienteDeVenta; change both together, or the short client line and this
  // navigation appear at different widths.
  const estrecha = useViewportBelow(769);
  return (
    <div className={styles.espacio} data-panel-movil={panel}>
      {estrecha && <NavegacionMovil />}
      <Catalogo />
      <VentaActual />
    </div>
  );
}

function NavegacionMovil() {
  const { despachar } = usePos().mostrador;
  const panel = useMostrador(({ venta }) => venta.panelMovil);
  // Counts lines, not units: one product with quantity 5 shows as 1.
  const lineas = useMostrador(({ venta }) => venta.lineas.length);
  // Taken from the valued sale, so the button shows the same total that the valuation yields
  // instead of adding up the lines again.
  const total = formatoDineroPos(useVentaValorada().total);
  return (
    <div className={styles.navegacion}>
      <MenuTexto
        etiquetaAccesible="Panel de venta en móvil"
        valorActivo={panel}
        opciones={[
          { id: "CATALOGO", etiqueta: "Catálogo" },
          { id: "VENTA", etiqueta: "Venta", contador: lineas },
        ]}
        alSeleccionar={(id) =>
          despachar({ tipo: "panelElegido", panel: id === "VENTA" ? "VENTA" : "CATALOGO" })
        }
      />
      <button
        type="button"
        className={styles.irAVenta}
        data-control-size="custom"
        aria-label={`Ver venta: ${total}`}
        onClick={() => despachar({ tipo: "panelElegido", panel: "VENTA" })}
      >
        <ShoppingCart size={16} aria-hidden />
        {total}
      </button>
    </div>
  );
}
