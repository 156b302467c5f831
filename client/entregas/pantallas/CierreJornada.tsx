/*
 * Shows the figures of a finished route and offers the button that ends the working day. The
 * figures come ready-made in a prop, while the panel tells who is looking and whether a closing is
 * already under way. Pressing the button hands the panel and the person to finalizarJornada.
 */
import { Check } from "lucide-react";
import type { EstadisticasJornada } from "#domain/entregas/jornada";
import { Datos } from "../../ui/lists/Datos";
import { importe } from "../importe";
import { finalizarJornada } from "../panel/jornada";
import { useEstadoPanel, usePanel } from "../panel/PanelContext";
import { Boton } from "../piezas/Boton";
import { Tarjeta } from "../piezas/Tarjeta";
import styles from "./cierre.module.css";

/** Every door was visited: the day in figures, and its end. */
export function CierreJornada({ estadisticas }: { estadisticas: EstadisticasJornada }) {
  const { panel, quien } = usePanel();
  // Shuts the button and changes its label while a closing runs, so a second tap can't start
  // another one from here.
  const cerrando = useEstadoPanel((estado) => estado.cerrandoJornada);
  // Only the money goes through importe; the counts are shown as plain numbers.
  const filas: readonly (readonly [nombre: string, valor: string | number])[] = [
    ["Total Pedidos:", estadisticas.total],
    ["Entregados:", estadisticas.entregadosTotal],
    ["Parciales:", estadisticas.entregadosParcial],
    ["Reenvíos:", estadisticas.reenvios],
    ["Anulados:", estadisticas.anulados],
    ["Recaudo Total:", importe(estadisticas.dineroRecaudado)],
  ];
  return (
    <Tarjeta className={styles.cierre}>
      <Check aria-hidden="true" />
      <h2>Ruta finalizada</h2>
      <p className={styles.felicitacion}>Has completado todas las entregas.</p>
      <Datos datos={filas} />
      {quien.puedeRegistrar && (
        <Boton variante="principal" disabled={cerrando} onClick={() => finalizarJornada(panel, quien)}>
          {cerrando ? "Cerrando..." : "Cerrar jornada"}
        </Boton>
      )}
    </Tarjeta>
  );
}
