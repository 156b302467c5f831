import type { Caja } from "./caja";
import { MEDIOS_DE_PAGO } from "./medios";
import type { CuadresCierre, MovimientoCaja, RegistroCierre, SesionCaja } from "./turno";

/**
 * Where a cashier counts blind, nothing that he reads may tell what should be in the drawer. Hidden amounts are left
 * out: a zero would be believed.
 */
const OCULTOS = [
  ...MEDIOS_DE_PAGO.flatMap(({ medio, devoluciones }) => [medio, devoluciones]),
  "totalVentas",
  "totalDevoluciones",
  "esperado",
  "diferencia",
  "cuadres",
];

function sinOcultos<Registro extends object>(registro: Registro): Registro {
  const visible = { ...registro };
  for (const campo of OCULTOS) Reflect.deleteProperty(visible, campo);
  return visible;
}

/** Reports list the means of payment in one order, which a stored record doesn't keep. */
function ordenarCuadres<Registro extends { cuadres?: CuadresCierre }>(registro: Registro): Registro {
  const { cuadres } = registro;
  if (!cuadres) return registro;
  const ordenados = MEDIOS_DE_PAGO.flatMap(({ medio }) => (cuadres[medio] ? [[medio, cuadres[medio]]] : []));
  return { ...registro, cuadres: Object.fromEntries(ordenados) };
}

export function sesionPara(veTodo: boolean, sesion: SesionCaja): SesionCaja {
  const arqueoCiego = sesion.controlCaja?.arqueoCiego === true && !veTodo;
  const ver = <Registro extends { cuadres?: CuadresCierre }>(registro: Registro) =>
    arqueoCiego ? sinOcultos(registro) : ordenarCuadres(registro);
  const { cierrePendiente } = sesion;
  return { ...ver(sesion), arqueoCiego, ...(cierrePendiente && { cierrePendiente: ver(cierrePendiente) }) };
}

function cierrePara<Registro extends RegistroCierre>(veTodo: boolean, registro: Registro): Registro {
  if (registro.arqueoCiego !== true) return ordenarCuadres(registro);
  return veTodo ? { ...ordenarCuadres(registro), arqueoCiego: false } : sinOcultos(registro);
}

export function movimientoPara(veTodo: boolean, movimiento: MovimientoCaja): MovimientoCaja {
  return cierrePara(veTodo, movimiento);
}

export function cajaPara(veTodo: boolean, caja: Caja): Caja {
  return caja.ultimoCierre ? { ...caja, ultimoCierre: cierrePara(veTodo, caja.ultimoCierre) } : caja;
}
