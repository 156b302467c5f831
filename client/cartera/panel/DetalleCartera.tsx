/*
 * Shows, in a side panel, the rows that make up one figure, read page by page from the service.
 * The question of the summary and the chosen figure go into the request together, so the rows keep
 * to the same client, period and cut-off. The type of the figure then decides the columns, the
 * amount in each row and where its button leads. Resumen owns the selection and mounts the panel
 * anew for another one; closing it is left to alCerrar.
 */
import type { FilaDetalle, TipoDetalleCartera } from "#domain/cartera/consultas";
import { nombreALaVista } from "#domain/clientes/cliente";
import { formatCopCentavos } from "#domain/dinero";
import { aMilisegundos, diaEnBogota, diaEscrito } from "#domain/tiempo";
import { consultarDetalleDashboardCartera } from "../../services";
import { mensajeErrorOperacion } from "../../services/cartera/errores";
import type { PreguntaResumen } from "../../services/cartera/resumenes";
import { SidePanelDialog } from "../../ui/frames/SidePanelDialog";
import { Falla } from "../../ui/lists/Falla";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { Vacia } from "../../ui/lists/Vacia";
import { VerMas } from "../../ui/lists/VerMas";
import { BotonAccion } from "../../ui/toolbar";
import { useLecturaPaginada } from "../../ui/useLecturaPaginada";
import { useRevisionCartera } from "../consultas";
import { useMesa } from "../mesa";
import type { SeleccionDetalle } from "./Metricas";
import styles from "./panel.module.css";

/** The rows behind a figure, and the way from each to its invoice or client. */
export function DetalleCartera({
  seleccion,
  pregunta,
  historico,
  alCerrar,
}: {
  seleccion: SeleccionDetalle;
  pregunta: PreguntaResumen;
  historico: boolean;
  alCerrar: () => void;
}) {
  const { cliente, ir } = useMesa();
  const { titulo, tipo } = seleccion;
  // The key is the same for every figure, so it does not tell one list from another. That rests on
  // Resumen, whose React key changes with the selection or the question and so starts a fresh
  // list.
  const lista = useLecturaPaginada<FilaDetalle>({
    key: "detalle",
    revision: useRevisionCartera(),
    // Every page repeats the same question and selection, and only the cursor differs; siguiente
    // of one page is what leads to the next.
    ask: async (cursor) => {
      const pagina = await consultarDetalleDashboardCartera({ ...pregunta, ...seleccion, cursor });
      return { filas: pagina.filas, siguiente: pagina.siguiente };
    },
    idDe: ({ id }) => id,
  });
  const { filas, loading, error } = lista;
  const deClientes = tipo === "CLIENTES";
  // From an earlier day the button announces the current invoice, as the destination carries no
  // cut-off.
  const deFactura = historico ? "Ver factura actual" : "Ver factura";

  const columnas: Columna<FilaDetalle>[] = [
    ...columnasDe(tipo),
    {
      titulo: "Acción",
      acciones: true,
      // A row may come without an order; the default then puts an empty string in the destination
      // instead of undefined.
      celda: ({ clienteId, pedidoId = "" }) => (
        <>
          <BotonAccion
            onClick={() => {
              // The panel is closed first, whether or not ir goes anywhere, so it does not stay
              // open over the next view.
              alCerrar();
              const destino = deClientes
                ? ({ vista: "CLIENTES", clienteId } as const)
                : ({ vista: "FACTURAS", clienteId, pedidoId } as const);
              ir({ tipo: "destino", destino });
            }}
          >
            {deClientes ? "Ver cliente" : deFactura}
          </BotonAccion>
        </>
      ),
    },
  ];

  return (
    <SidePanelDialog
      title={titulo}
      className="qv-credit-panel"
      caption={
        <span className={styles.pieDeTitulo}>
          Corte {diaEscrito(pregunta.corte)} · {cliente ? nombreALaVista(cliente) : "Todos los clientes"}
        </span>
      }
      onClose={alCerrar}
    >
      <div className={`pareto-side-content ${styles.detalle}`}>
        {error !== undefined && <Falla texto={mensajeErrorOperacion(error)} alReintentar={lista.retry} />}
        {loading && !filas && <Vacia>Consultando detalle…</Vacia>}
        {filas?.length === 0 && <Vacia>No hay movimientos para esta consulta.</Vacia>}
        {filas && filas.length > 0 && <Tabla etiqueta={titulo} columnas={columnas} filas={filas} />}
        <VerMas texto="Ver más" lista={lista} />
      </div>
    </SidePanelDialog>
  );
}

/**
 * Gives the columns for a type of figure; the caller adds the action column after them. Clients
 * show their credit and have no invoice, so they return early. The other types share one layout,
 * in which payments have a date and the rest a due date.
 */
function columnasDe(tipo: TipoDetalleCartera): Columna<FilaDetalle>[] {
  const cliente: Columna<FilaDetalle> = {
    titulo: "Cliente",
    principal: true,
    celda: ({ clienteNombre }) => clienteNombre,
  };
  if (tipo === "CLIENTES") {
    return [
      cliente,
      { titulo: "Cupo", derecha: true, celda: ({ cupo = 0 }) => formatCopCentavos(cupo) },
      {
        titulo: "Comprometido",
        derecha: true,
        celda: ({ comprometido = 0 }) => formatCopCentavos(comprometido),
      },
    ];
  }
  return [
    {
      titulo: "Factura / recibo",
      sola: true,
      // Falls back from invoice number to order to the row's own id, so the cell is not left
      // blank. For invoice F-12 and instalment 3 it reads "F-12 · cuota 3" under CUOTAS and plain
      // "F-12" under the other types.
      celda: ({ id, facturaNum, pedidoId, numero }) =>
        `${facturaNum || pedidoId || id}${tipo === "CUOTAS" ? ` · cuota ${numero}` : ""}`,
    },
    cliente,
    tipo === "ABONOS"
      ? {
          titulo: "Fecha",
          sola: true,
          // A payment carries a moment and not a day. It is turned into the day in Bogotá, five
          // hours behind UTC, so one made at 03:00 UTC on 1 February belongs to 31 January.
          celda: ({ createdAt }) => diaEscrito(diaEnBogota(aMilisegundos(createdAt))),
        }
      : {
          titulo: "Vencimiento",
          // A missing due date becomes an empty string, and when that yields no text the cell says
          // that the term runs from delivery.
          celda: ({ vencimiento }) => diaEscrito(vencimiento ?? "") || "Desde la entrega",
        },
    { titulo: "Importe", importe: true, celda: (fila) => formatCopCentavos(importeDe(tipo, fila)) },
  ];
}

/**
 * Each type keeps its amount in a different field, and a missing one counts as zero. The ??
 * matters for the balance: a saldo of 0 is a real answer and stays 0, where || would move on to
 * saldoPendiente.
 */
function importeDe(tipo: TipoDetalleCartera, fila: FilaDetalle): number {
  if (tipo === "RESERVAS") return fila.comprometido ?? 0;
  if (tipo === "ABONOS") return fila.importe ?? 0;
  return fila.saldo ?? fila.saldoPendiente ?? 0;
}
