/*
 * Joins the loaded data, the transient state and the user's permissions into the one object that
 * the sections read and act through. Data and transient state hang on the same key of session,
 * role and client, so a change of any of them starts both anew.
 */
import { useEffect, useRef } from "react";
import { aTexto } from "#domain/texto";
import { usePermissions } from "../../auth";
import { sessionScope } from "../../services";
import { useOperacion } from "../../services/useOperacion";
import { leerCanjePendiente } from "../canjes/canjePendiente";
import { mensajeErrorFidelizacion } from "../mensajeErrorFidelizacion";
import { claveDeVista, useDatosFidelizacion } from "./useDatosFidelizacion";
import { useEstadoDeClave } from "./useEstadoDeClave";
import type { FidelizacionClientesViewProps, Transitorio, VistaFidelizacion } from "./vista";

/** The state of a loyalty view that shows one client, or all of them. */
export function useFidelizacion(props: FidelizacionClientesViewProps, clienteId: string): VistaFidelizacion {
  const { clientes, clienteFijoId = "", aplicandoCupon = false, onOperacionChange } = props;
  const { has, roleId } = usePermissions();
  const sesion = sessionScope();
  const lugar = { sesion, roleId, clienteId };
  const clave = claveDeVista(lugar);
  // Holds the key on show now, where the closures below keep the key of their own render. On
  // unmounting it becomes "", which no key equals, since keys contain colons.
  const mostrada = useRef(clave);
  useEffect(() => {
    mostrada.current = clave;
    return () => {
      mostrada.current = "";
    };
  }, [clave]);

  const datosDeVista = useDatosFidelizacion(lugar, props.facturaParaCanje !== undefined);
  const { ocupado, ejecutar } = useOperacion(mensajeErrorFidelizacion, () => onOperacionChange?.(false));
  // The pending redemption is read again for each new key, so it outlasts a change of client while
  // drafts and selections don't.
  const [transitorio, cambiar] = useEstadoDeClave<Transitorio>(clave, () => ({
    borrador: null,
    guiaAbierta: false,
    enControl: null,
    revision: null,
    seleccion: null,
    codigo: "",
    clienteDelCodigo: "",
    ultimoCanje: null,
    pendiente: leerCanjePendiente(sesion),
  }));

  const fijo = clienteFijoId !== "";
  const cuentas = datosDeVista.datos?.cuentas ?? [];
  const cuentaDe = (programaId: string) => cuentas.find((cuenta) => cuenta.programaId === programaId);
  const programas = datosDeVista.datos?.programas ?? [];
  return {
    ...datosDeVista,
    ...transitorio,
    ocupada: ocupado || aplicandoCupon,
    // While a coupon is being applied the task is dropped silently, not queued. Otherwise the
    // owner hears true before the task starts.
    async ejecutarOperacionFidelizacion(tarea) {
      if (aplicandoCupon) return;
      await ejecutar({
        hacer() {
          onOperacionChange?.(true);
          return tarea();
        },
      });
    },
    props,
    clienteId,
    fijo,
    cuentas,
    cuentaDe,
    // Without a history the answer is false, not unknown.
    estaAnulado: (codigo) =>
      datosDeVista.historia?.movimientos.some(
        (movimiento) => movimiento.tipo === "ANULACION_CANJE" && movimiento.codigo === codigo,
      ) === true,
    cambiar,
    cliente: clientes.find(({ id, codigo }) => clienteId !== "" && aTexto(id || codigo) === clienteId),
    programas: fijo ? programas.filter(({ id }) => cuentaDe(id)) : programas,
    puedeGestionar: !fijo && has("fidelizacion:gestionar"),
    puedeCanjear: has("fidelizacion:canjear"),
    // A task begun for client A gets false once B is shown, or once the session has changed. It
    // has to be asked after each wait.
    sigue: () => mostrada.current === clave && sesion === sessionScope(),
  };
}
