import type { ResultadoPuntoVenta } from "#domain/punto-venta/funciones";
import { withLimits } from "../../base/waiting";
import { buildReceiptWithCopies, printHtmlDocument } from "../../impresion";
import { buildCashClosingReportHtml } from "../../impresion/arqueo";
import { leavesOutcomeOpen, newClientRequestId, sendKept } from "../../services";
import { showError, showSuccess, showWarning } from "../../ui/notifier";
import { ventaEnviada } from "../cobro/ventaParaEnviar";
import { consultarComprobantePos } from "../datos/estadoCaja";
import type { PedidoConId, SolicitudPendiente } from "../datos/fuente";
import { textoErrorPos } from "../datos/llamar";
import {
  consultarResultadoPos,
  enviarOperacionPos,
  esNegativaFinal,
  OTRA_PENDIENTE,
  pendientePos,
} from "../datos/operaciones";
import { cargarEstadoCaja } from "./carga";
import { cajaElegida, configuracionDe } from "./estado";
import type { DatosPos, EntornoPos, Mostrador } from "./mostrador";

const SIN_RESPUESTA =
  "No se pudo confirmar la respuesta. Consulta o reintenta la misma operación antes de continuar.";

/** The money has changed hands long ago, and lies in the drawer for nothing. */
const VENTA_SIN_REGISTRAR =
  "La venta no quedó registrada y sigue en pantalla. Si el cliente ya pagó y se fue, aparta su dinero y avisa a un supervisor: cuando lo resuelva, cóbrala aquí con ese dinero.";

type SinMarco<Solicitud> = Solicitud extends { requestId: string }
  ? Omit<Solicitud, "cajaId" | "requestId"> & { cajaId?: string }
  : never;

/** An action with its own fields; the register is the chosen one, unless they name another. */
export type OperacionDeCaja = SinMarco<SolicitudPendiente>;

/** Sends an operation. Nothing on the screen changes before the server has confirmed it. */
export async function ejecutarOperacionCaja(pos: EntornoPos, operacion: OperacionDeCaja): Promise<void> {
  const { pendiente, cajaId } = pos.mostrador.estado();
  if (pendiente) return;
  const solicitud = { cajaId, ...operacion, requestId: newClientRequestId() } as SolicitudPendiente;
  pos.mostrador.hechasAqui.add(solicitud.requestId);
  await enviarSolicitud(pos, solicitud);
}

/** The same request once more: if it had arrived, the server answers what it did then. */
export async function reintentarOperacion(pos: EntornoPos): Promise<void> {
  const { pendiente } = pos.mostrador.estado();
  if (pendiente) await enviarSolicitud(pos, pendiente);
}

async function enviarSolicitud(pos: EntornoPos, solicitud: SolicitudPendiente): Promise<void> {
  const { mostrador } = pos;
  if (mostrador.enVuelo) return;
  if (!mostrador.estado().enLinea) {
    showWarning("Conéctate a internet para operar la caja.");
    return;
  }
  await enVuelo(mostrador, async () => {
    const eraPendiente = mostrador.estado().pendiente !== null;
    let enviada = false;
    try {
      const resultado = await sendKept({
        request: solicitud,
        keeper: pendientePos,
        send(guardada) {
          enviada = true;
          mostrador.despachar({ tipo: "pendienteCambiada", pendiente: guardada });
          return enviarOperacionPos(guardada);
        },
        isFinal: esNegativaFinal,
        busyText: OTRA_PENDIENTE,
      });
      await procesarResultadoOperacion(pos, solicitud, resultado);
    } catch (error) {
      if (!enviada) await mostrarPendienteAjena(mostrador);
      else if (!esNegativaFinal(error, eraPendiente)) return showError(SIN_RESPUESTA);
      else {
        mostrador.despachar({ tipo: "pendienteCambiada", pendiente: null });
        reponerVenta(mostrador, solicitud);
        // Somebody else may have opened, closed or changed the register since it was loaded. The sale stays.
        void cargarEstadoCaja(mostrador);
        if (eraPendiente && solicitud.accion === "VENDER") {
          return showError(`${textoErrorPos(error)} ${VENTA_SIN_REGISTRAR}`);
        }
      }
      showError(textoErrorPos(error));
    }
  });
}

/** The page may have been closed since the sale was sent: refused now, it would be nowhere, and its customer has left. */
function reponerVenta({ estado, despachar }: Mostrador, solicitud: SolicitudPendiente): void {
  const { lineas, ofertas } = estado().venta;
  if (solicitud.accion !== "VENDER" || lineas.length > 0 || ofertas.length > 0) return;
  despachar({ tipo: "ventaRecuperada", venta: ventaEnviada(solicitud) });
}

/** Another tab of the same cashier may have left an operation open since this one was opened. */
async function mostrarPendienteAjena(mostrador: Mostrador): Promise<void> {
  const pendiente = await pendientePos.read();
  if (pendiente) mostrador.despachar({ tipo: "pendienteCambiada", pendiente });
}

/** Finds out what became of the operation whose answer was lost. */
export async function verificarOperacionPendiente(pos: EntornoPos): Promise<void> {
  const { mostrador } = pos;
  const { pendiente } = mostrador.estado();
  if (!pendiente || mostrador.enVuelo) return;
  await enVuelo(mostrador, async () => {
    try {
      const resultado = await consultarResultadoPos(pendiente.requestId);
      if (!resultado) {
        showWarning(
          "Todavía no hay una confirmación del servidor. Reintenta la misma operación para completarla.",
        );
        return;
      }
      await pendientePos.forget(pendiente);
      await procesarResultadoOperacion(pos, pendiente, resultado);
    } catch (error) {
      showError(textoErrorPos(error));
    }
  });
}

async function enVuelo(mostrador: Mostrador, tarea: () => Promise<void>): Promise<void> {
  mostrador.enVuelo = true;
  mostrador.despachar({ tipo: "envioIniciado" });
  try {
    await tarea();
  } finally {
    mostrador.enVuelo = false;
    mostrador.despachar({ tipo: "envioTerminado" });
  }
}

/** What a confirmed operation changes on the screen. */
async function procesarResultadoOperacion(
  pos: EntornoPos,
  solicitud: SolicitudPendiente,
  resultado: ResultadoPuntoVenta,
): Promise<void> {
  const { mostrador, datos } = pos;
  const { despachar } = mostrador;
  if (resultado.conteoRechazado) {
    // What was counted stays in the dialog, to be counted again.
    despachar({ tipo: "pendienteCambiada", pendiente: null });
    showError(resultado.conteoRechazado);
    void cargarEstadoCaja(mostrador);
    return;
  }
  despachar({ tipo: "operacionConfirmada" });
  if (resultado.numeraciones) datos.onNumeracionesActualizadas?.(resultado.numeraciones);
  const esVenta = solicitud.accion === "VENDER";
  if (esVenta && mostrador.hechasAqui.has(solicitud.requestId)) despachar({ tipo: "ventaConfirmada" });
  if (solicitud.accion === "DEVOLVER") despachar({ tipo: "comprobanteMostrado", comprobante: null });
  // At once: when its receipt is there, the next sale may be under way, and its cash be typed.
  showSuccess(textoDeExito(solicitud, resultado));
  if (esVenta) await mostrarComprobante(pos, resultado);
  imprimirCierre(resultado);
  if (resultado.cajaId) despachar({ tipo: "cajaElegida", cajaId: resultado.cajaId });
  // The next customer needn't wait for it.
  void cargarEstadoCaja(mostrador);
}

function textoDeExito({ accion }: SolicitudPendiente, resultado: ResultadoPuntoVenta): string {
  if (accion === "VENDER") {
    return `Venta confirmada · ${resultado.numeroFactura || resultado.pedidoId || ""}`;
  }
  if (accion === "DEVOLVER") return "Devolución total registrada e inventario reintegrado.";
  if (resultado.requiereAprobacion) {
    return "Conteo registrado. El turno espera la revisión de otro supervisor.";
  }
  switch (accion) {
    case "RESOLVER_CIERRE":
      return resultado.cierreAprobado
        ? "Cierre aprobado y caja cerrada."
        : "Revisión registrada. El cajero puede realizar un nuevo conteo.";
    case "CANCELAR_RELEVO":
      return "Relevo cancelado. La base conservada permanece registrada.";
    case "CERRAR":
      return "Caja cerrada y arqueo registrado.";
    default:
      return "Operación de caja confirmada.";
  }
}

async function mostrarComprobante(
  { mostrador, datos }: EntornoPos,
  { pedidoId, repetido }: ResultadoPuntoVenta,
): Promise<void> {
  if (!pedidoId) return;
  const { automatica, copias } = configuracionDe(cajaElegida(mostrador.estado())).impresion;
  try {
    const comprobante = await consultarComprobantePos(pedidoId);
    mostrador.despachar({ tipo: "comprobanteMostrado", comprobante });
    if (!automatica || repetido) return;
    const recibo = reciboDe(comprobante, datos, copias);
    imprimir(recibo, () =>
      showWarning("La venta está confirmada. Reintenta la impresión desde el comprobante."),
    );
  } catch {
    showWarning("La venta quedó confirmada. Puedes recuperar su comprobante desde el historial.");
  }
}

function reciboDe(pedido: PedidoConId, datos: DatosPos, copias: number): string {
  const { clienteId = "", clienteNombre = "" } = pedido;
  const { appSettings: ajustes, formasDePago, clientes } = datos;
  const cliente = clientes.find(({ codigo }) => codigo === clienteId) ?? {
    nombre: clienteNombre,
    codigo: clienteId,
  };
  return buildReceiptWithCopies({ pedido, cliente, ajustes, formasDePago }, copias);
}

function imprimirCierre({ cambios, repetido }: ResultadoPuntoVenta): void {
  const sesion = cambios?.sesion;
  if (sesion?.estado !== "CERRADA" || !sesion.controlCaja?.imprimirCierre || repetido) return;
  if (printHtmlDocument(buildCashClosingReportHtml(sesion))) return;
  showWarning("El cierre está confirmado. Reimprime el informe desde el historial.");
}

/** Printing reports some failures twice, at once and by its callback; people hear of one. */
function imprimir(documento: string, alFallar: (empezo: boolean) => void): void {
  let empezo = false;
  const onError = () => {
    if (empezo) alFallar(true);
  };
  empezo = printHtmlDocument(documento, { onError });
  if (!empezo) alFallar(false);
}

/** So long the customer waits for paper that this device could print by itself. */
const PACIENCIA_MS = 4000;

/** A sale may have come back at another till since this one kept its receipt: then the paper has to say so. */
async function comprobanteActual(pedidoId: string): Promise<PedidoConId> {
  const onTimeout = () => new Error("El servidor no respondió a tiempo.");
  try {
    return await withLimits(consultarComprobantePos(pedidoId, true), { timeoutMs: PACIENCIA_MS, onTimeout });
  } catch (error) {
    if (!leavesOutcomeOpen(error)) throw error;
    return consultarComprobantePos(pedidoId);
  }
}

/** Prints a sale once more: that of the history, or without an id the one that is shown. */
export async function reimprimirComprobantePos(
  { mostrador, datos }: EntornoPos,
  has: (permiso: string) => boolean,
  pedidoId?: string,
): Promise<void> {
  if (!has("pos:reimprimir")) {
    showWarning("Tu perfil no permite reimprimir comprobantes.");
    return;
  }
  try {
    const elegido = pedidoId ?? mostrador.estado().comprobante?.id;
    if (!elegido) return;
    const comprobante = await comprobanteActual(elegido);
    mostrador.despachar({ tipo: "comprobanteMostrado", comprobante });
    const { copias } = configuracionDe(cajaElegida(mostrador.estado())).impresion;
    imprimir(reciboDe(comprobante, datos, copias), (empezo) =>
      showError(
        empezo
          ? "No fue posible abrir la impresión. La venta ya está registrada."
          : "No fue posible abrir la impresión. Reintenta desde el historial.",
      ),
    );
  } catch (error) {
    showError(textoErrorPos(error));
  }
}
