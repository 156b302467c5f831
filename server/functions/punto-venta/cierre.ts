import { enCentavos, formatCop, sumarPesos } from "#domain/dinero";
import { type CierreDeTurno, registroDeCierre } from "#domain/punto-venta/arqueo";
import type { ControlCaja } from "#domain/punto-venta/caja";
import type { EntregaEfectivoCierre, MovimientoCaja } from "#domain/punto-venta/turno";
import { corregirBase, type Turno } from "#domain/punto-venta/turnoAbierto";
import type { MovimientoTesoreria } from "#domain/tesoreria/registros";
import { instanteEnBogota } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { personalCon, retirarAvisos } from "../../steps/notificar";
import type { Call } from "../function";
import { exigirPermiso } from "./accion";
import {
  ADMINISTRAR,
  anotarEnCaja,
  type CajaGuardada,
  confirmar,
  guardarCaja,
  guardarTurno,
  leerRegistro,
} from "./caja";
import { cuentaFueraDeCajones } from "./cuentas";
import { ajustesDeArqueo, alContrario, anotarTraslados, exigirCuentasDeAjuste } from "./diferencias";

/** What a shift's close is made of, for whoever closes one, reviews it or puts it right. */

export type Conteo = Omit<CierreDeTurno, "closedAt" | "closedByNombre" | "revisionCierre">;

/** How a count is entered: now and by whoever does it, where `conteo` doesn't say otherwise. */
type ConteoCerrado = Conteo & Partial<Pick<CierreDeTurno, "closedAt" | "closedByNombre" | "revisionCierre">>;

/** Ends the till's shift: the next one may be opened. */
export async function confirmarCierre(call: Call, caja: CajaGuardada, turno: Turno, conteo: ConteoCerrado) {
  const { sesion, movimiento, registro } = asentarCierre(call, caja, turno, conteo);
  await retirarAvisos(call, caja.id);
  const { entrega } = conteo;
  const cerrada = await guardarCaja(call, {
    ...caja,
    sesionActual: null,
    cierrePendiente: null,
    ultimoCierre: registro,
    basePendiente: entrega ? entrega.baseConservada : null,
    relevoPendiente:
      entrega?.paraRelevo === true
        ? {
            sesionId: turno.id,
            entregadoPorId: turno.usuarioId,
            entregadoPorNombre: turno.usuarioNombre ?? "",
          }
        : null,
  });
  return confirmar(call, { caja: cerrada, sesion, movimiento });
}

/** Ends a shift with its count, in the till's history and in the books. The till itself stays as it is. */
export function asentarCierre(
  call: Call,
  caja: CajaGuardada,
  { cierrePendiente: _pendiente, ...turno }: Turno,
  conteo: ConteoCerrado,
) {
  const { controlCaja: control } = turno;
  const { entrega, contado } = conteo;
  const registro = registroDeCierre(turno, {
    closedAt: instanteEnBogota(call.now),
    closedByNombre: call.actor.nombre,
    ...conteo,
  });
  const sesion: Turno = { ...turno, ...registro, estado: "CERRADA", revision: turno.revision + 1 };
  guardarTurno(call, sesion);
  const movimiento = anotarEnCaja(call, caja, {
    ...registro,
    tipo: "CIERRE",
    sesionId: turno.id,
    usuarioId: turno.usuarioId,
    importe: contado,
  });
  anotarTraslados(call, movimiento, [
    {
      cuentaDebe: entrega?.cuentaDestino ?? "",
      cuentaHaber: caja.cuentaEfectivo,
      importe: entrega?.importe ?? 0,
    },
    ...ajustesDeArqueo(caja, control, conteo),
  ]);
  return { sesion, movimiento, registro };
}

/** Marks a close as one that no longer counts. Answers what it had entered in the books, which has to be taken back. */
export async function anularCierre(call: Call, { id }: MovimientoCaja): Promise<MovimientoTesoreria[]> {
  const asientos = await call.query({
    collection: "tesoreria_movimientos",
    filters: [{ field: "documentoId", operator: "==", value: id }],
  });
  call.update("pos_movimientos", id, { anulado: true });
  return asientos.map(({ data }) => data);
}

/** The last close of a till, or the last count there that had to be reviewed or repeated. */
export async function leerUltimoConteo(
  call: Call,
  { id }: CajaGuardada,
  tipo: "CIERRE" | "SOLICITUD_CIERRE" = "CIERRE",
): Promise<MovimientoCaja | null> {
  const [ultimo] = await call.query({
    collection: "pos_movimientos",
    filters: [
      { field: "cajaId", operator: "==", value: id },
      { field: "tipo", operator: "==", value: tipo },
    ],
    orderBy: { field: "fecha", direction: "desc" },
    limit: 1,
  });
  return ultimo ? leerRegistro<MovimientoCaja>(ultimo.id, ultimo.data) : null;
}

/** The shift with the base that a supervisor says there was: a wrong one would make every true count wrong. */
export async function conBase(call: Call, caja: CajaGuardada, turno: Turno, base: number): Promise<Turno> {
  if (base === turno.base) return turno;
  exigirPermiso(call, ADMINISTRAR);
  const corregido = corregirBase(turno, base);
  const [apertura] = await call.query({
    collection: "pos_movimientos",
    filters: [{ field: "sesionId", operator: "==", value: turno.id }],
    orderBy: { field: "fecha", direction: "asc" },
    limit: 1,
  });
  if (apertura) call.update("pos_movimientos", apertura.id, { importeCorregido: base });
  const movimiento = anotarEnCaja(call, caja, {
    tipo: "APERTURA",
    ...(apertura && { corrige: apertura.id }),
    // The close is entered in the same moment, and the history has to show it after this.
    fecha: instanteEnBogota(call.now - 1),
    sesionId: turno.id,
    importe: sumarPesos([base, -turno.base]),
    motivo: `Base de ${formatCop(turno.base)} corregida a ${formatCop(base)}.`,
  });
  const { controlCaja: control, baseConservada } = turno;
  if (baseConservada === undefined) return corregido;
  // What was missing or left over at the opening stands in the books by the wrong base.
  const diferenciaCon = (abierta: number) => ({ diferencia: sumarPesos([abierta, -baseConservada]) });
  await exigirCuentasDeAjuste(call, control, diferenciaCon(base));
  anotarTraslados(call, movimiento, [
    ...alContrario(ajustesDeArqueo(caja, control, diferenciaCon(turno.base))),
    ...ajustesDeArqueo(caja, control, diferenciaCon(base)),
  ]);
  return corregido;
}

/** Where the cash goes that doesn't stay in the drawer. */
export async function prepararEntrega(
  call: Call,
  caja: CajaGuardada,
  control: ControlCaja,
  { contado, baseConservar, paraRelevo }: { contado: number; baseConservar: number; paraRelevo: boolean },
): Promise<EntregaEfectivoCierre | undefined> {
  if (!control.entregaCierre) {
    const enCaja = { baseConservada: contado, importe: 0, cuentaDestino: "", cuentaDestinoNombre: "" };
    return paraRelevo ? { ...enCaja, paraRelevo } : undefined;
  }
  if (enCentavos(baseConservar) > enCentavos(contado)) {
    throw new Refusal("failed-precondition", "La base no puede superar el efectivo contado.");
  }
  const importe = sumarPesos([contado, -baseConservar]);
  const cuenta = importe > 0 ? await exigirCuentaDeEntrega(call, caja, control.cuentaEntrega) : null;
  return {
    baseConservada: baseConservar,
    importe,
    paraRelevo,
    cuentaDestino: cuenta?.codigo ?? "",
    cuentaDestinoNombre: cuenta?.nombre ?? "",
  };
}

export async function exigirCuentaDeEntrega(call: Call, caja: CajaGuardada, codigo: string) {
  const cuenta = await cuentaFueraDeCajones(call, caja, codigo);
  if (cuenta) return cuenta;
  throw new Refusal("failed-precondition", "La cuenta de entrega de esta caja ya no está disponible.");
}

/** Who else may review a close. */
export function otrosSupervisores(call: Call): Promise<string[]> {
  return personalCon(call, [ADMINISTRAR], call.actor.userId);
}
