/*
 * Holds the state of the credit balance form and sends its requests: new balances, corrections and
 * voids. All of them pass through one function, which checks the request, sends it so that it
 * stays kept until its outcome is known, and then tidies up the form. A request still pending for
 * the client takes the place of what is typed, both on screen and when saving, while the typed
 * values wait underneath. Success clears the form and updates the local client; failure depends on
 * whether the refusal is final.
 */
import { useEffect, useState } from "react";
import { esMotivoSaldoFavor, MOTIVOS_SALDO_FAVOR } from "#domain/cartera/motivosSaldoFavor";
import { aMilisegundos } from "#domain/tiempo";
import {
  corregirSaldoFavorCliente,
  isFinalRefusal,
  mirror,
  newClientRequestId,
  registrarSaldoFavorCliente,
  sendKept,
} from "../../services";
import {
  leerSaldoFavorPendiente,
  type SolicitudSaldoFavor,
  saldoFavorPendiente,
} from "../../services/cartera/solicitudes";
import { showWarning } from "../../ui/notifier";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { useMesa } from "../mesa";
import { usePendiente } from "../usePendiente";
import type { MovimientoMostrado } from "./MovimientosSaldo";

interface Escrito {
  anticipo: number;
  motivoTipo: string;
  explicacion: string;
}

/**
 * A shared object on purpose of identity: the form counts as untouched while `escrito` is the very
 * object held in `inicial`.
 */
const VACIO: Escrito = { anticipo: 0, motivoTipo: "", explicacion: "" };
const EXITO_MS = 4000;

/**
 * The form of a client's credit balance: what is typed, and what became of it once it was sent. A request whose answer
 * was lost stays in the form until the server has said what it did with it.
 */
export function useFormularioSaldo(clienteId: string, alRechazarCorreccion: () => void) {
  // Running state and runner come from the shared desk, so work started elsewhere on it also shows
  // here as busy.
  const { ocupado, ejecutar } = useMesa();
  const [pendiente, releer] = usePendiente(() => leerSaldoFavorPendiente(clienteId));
  const [inicial, setInicial] = useState(VACIO);
  const [escrito, setEscrito] = useState(VACIO);
  const [editando, setEditando] = useState<MovimientoMostrado | null>(null);
  const [error, setError] = useState("");
  const [exito, setExito] = useTextoPasajero();
  // `cambiar` makes a new object each time, so typing a value and then restoring it still counts
  // as unsaved.
  const dejar = useUnsavedWork(escrito !== inicial && escrito);
  const cambiar = (cambios: Partial<Escrito>) => setEscrito({ ...escrito, ...cambios });

  // The same object goes into both states; two equal copies would make a fresh form look changed.
  function empezar(con: Escrito, movimiento: MovimientoMostrado | null) {
    setInicial(con);
    setEscrito(con);
    setEditando(movimiento);
    setError("");
  }
  const empezarDeNuevo = () => empezar(VACIO, null);

  function registrarSaldoFavor(solicitud: SolicitudSaldoFavor) {
    // Edits count as new here as well; only voids and retries of a pending request don't.
    const esNueva = pendiente === null && solicitud.accion !== "ANULAR";
    /**
     * What was sent is no longer typed. A void leaves alone what is typed for another amount, and so does the answer to
     * what had been left open, maybe in another window.
     */
    const soltarFormulario = () => {
      // `pendiente` is the value from when the sending began. It is null for a first attempt, even
      // if that attempt has become the pending one since.
      if (pendiente) return;
      if (solicitud.accion !== "ANULAR" || solicitud.movimientoId === editando?.id) empezarDeNuevo();
    };
    // Amounts are whole and positive: 50,000 passes, 0 and 15,400.5 don't. This holds for voids
    // and retries too.
    if (!(Number.isSafeInteger(solicitud.anticipo) && solicitud.anticipo > 0 && solicitud.motivo)) {
      return setError("Completa Anticipo y selecciona un motivo.");
    }
    // The type of reason is checked only on what was just typed. Voids and retries repeat a reason
    // recorded before.
    if (esNueva && !esMotivoSaldoFavor(solicitud)) {
      return setError("Completa Anticipo y selecciona un motivo.");
    }
    setError("");
    setExito("");
    return ejecutar({
      // The request is kept under the client's own keeper, and only success or a final refusal
      // settles it; any other failure leaves it to be retried with the same requestId.
      hacer: () =>
        sendKept({
          request: solicitud,
          keeper: saldoFavorPendiente(clienteId),
          send: enviar,
          isFinal: (fallo) => isFinalRefusal("registrarSaldoFavorCliente", fallo),
          busyText: "Hay un registro pendiente de confirmar. Reintenta para consultar su resultado.",
        }),
      alLograr: ({ clienteActualizado, repetido = false }) => {
        releer();
        soltarFormulario();
        setExito(textoDeExito(solicitud, repetido));
        // The balance is already saved on the server at this point, so a failure to update the
        // local copy only warns and doesn't turn the success into an error.
        const { id, updatedAt } = clienteActualizado;
        // The newer balance makes the history read itself anew.
        mirror("clientes", id, clienteActualizado, { versionMillis: aMilisegundos(updatedAt) }).catch(() =>
          showWarning("El saldo se guardó. Su resumen se actualizará al sincronizar."),
        );
      },
      alFallar: (fallo) => {
        releer();
        const final = isFinalRefusal("registrarSaldoFavorCliente", fallo);
        // Read from the keeper itself, because `pendiente` still has the value from before the
        // sending. The ids are compared since another request may be the one kept.
        const conservada = leerSaldoFavorPendiente(clienteId)?.requestId === solicitud.requestId;
        if (conservada) soltarFormulario();
        // A refused edit or void has nothing left to correct in the form; the movements are read
        // anew, as the one shown may have changed.
        if (final && solicitud.accion) {
          soltarFormulario();
          alRechazarCorreccion();
        }
        // A refused retry of a new balance goes back into the fields to be corrected, unless
        // something else has been typed meanwhile.
        if (final && !solicitud.accion && pendiente && escrito === inicial) {
          const { anticipo, motivoTipo, explicacion } = solicitud;
          setEscrito({ anticipo, motivoTipo, explicacion });
        }
        const texto = fallo instanceof Error ? fallo.message : "No se confirmó el registro.";
        // Only an open outcome invites a retry: "Sin conexión." becomes "Sin conexión. Reintenta
        // para comprobarlo sin duplicarlo."
        setError(final ? texto : `${texto} Reintenta para comprobarlo sin duplicarlo.`);
      },
    });
  }

  // Each call makes a new requestId, so it must serve only for a new request and never for a
  // retry. Without an edit, spreading null adds nothing.
  const deFormulario = (): SolicitudSaldoFavor => ({
    clienteId,
    anticipo: escrito.anticipo,
    motivoTipo: escrito.motivoTipo,
    motivo: MOTIVOS_SALDO_FAVOR.find(({ id }) => id === escrito.motivoTipo)?.nombre ?? "",
    explicacion: escrito.explicacion.trim(),
    documentoOrigen: "",
    requestId: newClientRequestId(),
    ...(editando && { accion: "EDITAR", movimientoId: editando.id, version: editando.version }),
  });
  // Built from the movement and not from the fields, so a void can be sent while something else is
  // being typed. The version tells the server which state of the movement was seen.
  const anulacionDe = (movimiento: MovimientoMostrado): SolicitudSaldoFavor => {
    const {
      id: movimientoId,
      version,
      anticipo,
      motivo,
      motivoTipo,
      explicacion,
      documentoOrigen,
    } = movimiento;
    return {
      clienteId,
      anticipo,
      motivo,
      motivoTipo,
      explicacion,
      documentoOrigen,
      requestId: newClientRequestId(),
      accion: "ANULAR",
      movimientoId,
      version,
    };
  };

  return {
    escrito: pendiente ?? escrito,
    cambiar,
    pendiente,
    ocupado,
    /** The movement that is being corrected; empty for a new one. */
    editando: editando?.id ?? "",
    error,
    exito,
    dejarDeEditar: () => dejar(empezarDeNuevo),
    // The pending request goes before the typed one, which has to wait until the former is
    // settled.
    guardar: () => registrarSaldoFavor(pendiente ?? deFormulario()),
    anular: (movimiento: MovimientoMostrado) => registrarSaldoFavor(anulacionDe(movimiento)),
    // The new edit starts inside `dejar`, which guards what was typed before; replacing the fields
    // directly would lose it unasked.
    editar: (movimiento: MovimientoMostrado) =>
      dejar(() => {
        const { anticipo, motivoTipo, explicacion } = movimiento;
        empezar({ anticipo, motivoTipo, explicacion }, movimiento);
        setExito("");
      }),
  };
}

/**
 * The correction fields are taken off first, so a plain registration goes out without them.
 */
function enviar(solicitud: SolicitudSaldoFavor) {
  const { accion, movimientoId = "", version = 0, ...saldo } = solicitud;
  return accion
    ? corregirSaldoFavorCliente({ ...saldo, accion, movimientoId, version })
    : registrarSaldoFavorCliente(saldo);
}

/**
 * Whether it was a repeat is told only for a new balance, where a duplicate would be money counted
 * twice.
 */
function textoDeExito({ accion }: SolicitudSaldoFavor, repetido: boolean): string {
  if (accion === "ANULAR") return "Saldo a favor anulado.";
  if (accion === "EDITAR") return "Saldo a favor actualizado.";
  return repetido ? "El saldo ya estaba registrado; no se duplicó." : "Saldo a favor registrado.";
}

/** A text that goes by itself. */
function useTextoPasajero(): [texto: string, mostrar: (texto: string) => void] {
  // The text is wrapped in an object so that showing the same words again is a change of state and
  // restarts the wait.
  const [mostrado, setMostrado] = useState({ texto: "" });
  useEffect(() => {
    // Without this stop the empty text would set a timer of its own, and renew it every four
    // seconds.
    if (mostrado.texto === "") return;
    const espera = setTimeout(() => setMostrado({ texto: "" }), EXITO_MS);
    // A newer text, or unmounting, cancels the earlier timer, which would otherwise wipe the new
    // text too soon.
    return () => clearTimeout(espera);
  }, [mostrado]);
  return [mostrado.texto, (texto) => setMostrado({ texto })];
}
