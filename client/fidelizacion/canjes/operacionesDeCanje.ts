/*
 * Redeems rewards, cancels coupons and settles reviews of returns for the loyalty view. A
 * redemption takes the pending request or builds a new one, makes sure there is signal, keeps and
 * sends it, and then reloads before the coupon goes to the invoice. `pendiente` in the view
 * follows what the device keeps, so a lost answer is asked for again under the same id. The
 * session is compared around the sending, because somebody else may sign in while it runs.
 */
import { nombreALaVista } from "#domain/clientes/cliente";
import { backendDb } from "../../data";
import {
  isFinalRefusal,
  leavesOutcomeOpen,
  newClientRequestId,
  sendKept,
  sessionScope,
} from "../../services";
import {
  cancelarCanjeFidelizacion,
  canjearRecompensaFidelizacion,
  resolverDevolucionFidelizacion,
} from "../../services/fidelizacion";
import { showSuccess } from "../../ui/notifier";
import type { Seleccion, VistaFidelizacion } from "../programas/vista";
import { guardaDeCanje, leerCanjePendiente, type SolicitudCanje } from "./canjePendiente";

export const CANJE_SIN_CONFIRMAR =
  "Hay un canje pendiente de confirmación. Verifica su resultado para evitar descontar los puntos otra vez.";

const SIN_SENAL = "Sin señal no se pueden usar los puntos.";

/** What touches points and coupons. Each is an operation of the view: one at a time, and its failure is told. */
export function operacionesDeCanje(vista: VistaFidelizacion) {
  const { props, clienteId, fijo, pendiente, cambiar, sigue, ejecutarOperacionFidelizacion } = vista;
  const { onSeleccionarCupon } = props;

  /** Redeems a reward, or asks again for the redemption whose answer was lost. */
  const confirmarCanje = (seleccion: Seleccion | null = vista.seleccion) =>
    ejecutarOperacionFidelizacion(async () => {
      // The pending request goes before any new selection: its points may already be gone, and a
      // fresh id would take them a second time.
      const solicitud = pendiente ?? nuevaSolicitud(vista, seleccion);
      if (!solicitud) return;
      if (fijo && solicitud.clienteId !== clienteId) {
        const quien = solicitud.clienteNombre && `: ${solicitud.clienteNombre}`;
        throw new Error(`Este canje corresponde a otro cliente${quien}. Revísalo desde Fidelización.`);
      }
      const paraFactura = fijo && onSeleccionarCupon !== undefined;
      // Without signal it would be kept, and spend the points later, when nobody thinks of it any more.
      if (!pendiente && !(await haySenal(solicitud))) {
        throw new Error(paraFactura ? `${SIN_SENAL} El pedido puede seguir sin la recompensa.` : SIN_SENAL);
      }
      const codigo = await enviar(solicitud);
      // The session changed, so the view is left as it is.
      if (codigo === null) return;

      const recompensa = recompensaDe(solicitud, seleccion);
      cambiar({
        pendiente: null,
        seleccion: null,
        codigo,
        clienteDelCodigo: solicitud.clienteId,
        ...(recompensa && { ultimoCanje: { codigo, recompensa: structuredClone(recompensa) } }),
      });
      if (!paraFactura) showSuccess("Canje confirmado. El cupón está disponible para este cliente.");
      await vista.recargarFidelizacion();
      // `sigue` is asked after the reload has been awaited. If it says no, the coupon isn't put on
      // the invoice, but the redemption stands.
      if (paraFactura && sigue()) await onSeleccionarCupon(codigo, solicitud.clienteId);
    });

  /** The coupon's code; null when somebody else has signed in meanwhile: then the request waits for its owner. */
  async function enviar(solicitud: SolicitudCanje): Promise<string | null> {
    // Fixed before sending, so the request is kept under the user who made it even if the session
    // changes on the way.
    const sesion = sessionScope();
    const esSuya = () => sesion === sessionScope();
    const { programaId, recompensaId, requestId } = solicitud;
    try {
      const { codigo } = await sendKept({
        request: solicitud,
        keeper: guardaDeCanje(sesion),
        send() {
          cambiar({ pendiente: solicitud });
          return canjearRecompensaFidelizacion(solicitud.clienteId, programaId, recompensaId, requestId);
        },
        // A refusal that arrives in somebody else's session doesn't count as final.
        isFinal: (fallo) => esSuya() && isFinalRefusal("canjearRecompensaFidelizacion", fallo),
        async apply() {
          if (!esSuya()) throw new Error("La sesión cambió.");
        },
        busyText: CANJE_SIN_CONFIRMAR,
      });
      return codigo;
    } catch (fallo) {
      if (!esSuya()) return null;
      // The device decides what is still open: null after a final refusal, the request itself
      // after a lost answer, which the view then offers to verify.
      cambiar({ pendiente: leerCanjePendiente(sesion) });
      throw fallo;
    }
  }

  function recompensaDe({ programaId, recompensaId }: SolicitudCanje, seleccion: Seleccion | null) {
    if (seleccion?.programa.id === programaId && seleccion.recompensa.id === recompensaId) {
      return seleccion.recompensa;
    }
    // A request verified on a later visit has no matching selection. Undefined when the programme
    // no longer lists the reward; then the code is shown without `ultimoCanje`.
    const programa = vista.programas.find(({ id }) => id === programaId);
    return programa?.recompensas.find(({ id }) => id === recompensaId);
  }

  const anularCanje = (codigo: string) =>
    ejecutarOperacionFidelizacion(async () => {
      await cancelarCanjeFidelizacion(codigo);
      if (!sigue()) return;
      showSuccess("Canje anulado; se restituyeron los puntos que siguen vigentes.");
      await vista.recargarFidelizacion();
    });

  const confirmarRevision = () =>
    ejecutarOperacionFidelizacion(async () => {
      if (!vista.revision) return;
      await resolverDevolucionFidelizacion({ ...vista.revision, clienteId });
      if (!sigue()) return;
      cambiar({ revision: null });
      showSuccess("Revisión registrada con su historial.");
      await vista.recargarFidelizacion();
    });

  return { confirmarCanje, anularCanje, confirmarRevision };
}

/** Asks the server itself: a phone that has signal but no data says that it is online. */
async function haySenal({ programaId }: SolicitudCanje): Promise<boolean> {
  try {
    await backendDb.get("fidelizacion_programas", programaId, { once: true });
    return true;
  } catch (fallo) {
    // "unavailable" means no signal. An error that settles the matter, such as a refusal, proves
    // that the server was reached and counts as signal.
    return !leavesOutcomeOpen(fallo);
  }
}

function nuevaSolicitud(
  { clienteId, cliente }: VistaFidelizacion,
  seleccion: Seleccion | null,
): SolicitudCanje | null {
  // Null makes `confirmarCanje` end without a word.
  if (!seleccion || clienteId === "") return null;
  const { programa, recompensa } = seleccion;
  return {
    clienteId,
    clienteNombre: nombreALaVista(cliente, ""),
    programaId: programa.id,
    recompensaId: recompensa.id,
    requestId: newClientRequestId(),
  };
}
