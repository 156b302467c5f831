/*
 * Asks for the summary of one client and period, and hands the answer down to the figures, the age
 * bands and the dashboard. The summary can be there before the dashboard is, so the first two show
 * their amounts while a notice explains that the day has no history or is still being prepared.
 * All sections open details through the same function, which stores the selection here; a cut-off
 * before today marks everything below as historical.
 */
import { useState } from "react";
import type { ResumenCartera } from "#domain/cartera/consultas";
import { diaEscrito } from "#domain/tiempo";
import { mensajeErrorOperacion } from "../../services/cartera/errores";
import { Falla } from "../../ui/lists/Falla";
import { BotonAccion } from "../../ui/toolbar";
import { useMesa } from "../mesa";
import { Antiguedad } from "./Antiguedad";
import { CarteraDashboard } from "./CarteraDashboard";
import { DetalleCartera } from "./DetalleCartera";
import { type AbrirDetalle, Metricas, type SeleccionDetalle } from "./Metricas";
import styles from "./panel.module.css";
import type { PeriodoResumen } from "./periodo";
import { useResumen } from "./useResumen";

/** How the debts stand on a day, and the rows behind each figure. */
export function Resumen({ periodo }: { periodo: PeriodoResumen }) {
  const { clienteId } = useMesa().lugar;
  const { desde, hasta, corte, hoy, elegir } = periodo;
  const pregunta = { clienteId, desde, hasta, corte };
  const { data, loading, error, retry } = useResumen(pregunta);
  // Stays set when the period changes. The panel's key is the text of the selection and the
  // question, so a new object with equal content keeps the panel, while another cut-off mounts it
  // again from its first page.
  const [detalle, setDetalle] = useState<SeleccionDetalle | null>(null);
  // Callers that give no range, such as the pending total, get every instalment.
  const abrir: AbrirDetalle = (titulo, tipo, rango = "TODAS") => setDetalle({ titulo, tipo, rango });
  const dashboard = data?.dashboard;
  const resumen: ResumenCartera | undefined = data?.resumen;
  // Being undefined in the other states, this keeps the sections that need a complete dashboard
  // from rendering.
  const listo = dashboard?.estado === "LISTO" ? dashboard : undefined;

  return (
    <>
      {error !== undefined && (
        <Falla texto={mensajeErrorOperacion(error)} boton="Reintentar consulta" alReintentar={retry} />
      )}
      {dashboard?.estado === "SIN_HISTORICO" && (
        <div className={styles.aviso} role="status">
          <p>
            No existe un corte verificable para esta fecha. El historial está disponible desde{" "}
            {diaEscrito(dashboard.historiaDesde) || "la activación del seguimiento"}.
          </p>
          <BotonAccion onClick={() => elegir({ corte: "" })}>Volver a hoy</BotonAccion>
        </div>
      )}
      {dashboard?.estado === "PREPARANDO" && (
        <p className={styles.aviso} role="status">
          Preparando el corte solicitado · {dashboard.revisados} movimientos verificados.
        </p>
      )}
      <Metricas resumen={resumen} dashboard={listo} cargando={loading && !data} alAbrir={abrir} />
      <Antiguedad resumen={resumen} periodo={periodo} alAbrir={abrir} />
      {resumen && listo && (
        <CarteraDashboard dashboard={listo} clienteId={clienteId} historico={corte < hoy} onDetalle={abrir} />
      )}
      {detalle && (
        <DetalleCartera
          key={JSON.stringify([detalle, pregunta])}
          seleccion={detalle}
          pregunta={pregunta}
          historico={corte < hoy}
          alCerrar={() => setDetalle(null)}
        />
      )}
    </>
  );
}
