import { VENTA_EN_CAMINO_MS } from "#domain/productos/preciosAnteriores";
import {
  arquear,
  type CierreDeTurno,
  diferenciasDeArqueo,
  faltanteSinAclarar,
  turnoSinCierre,
} from "#domain/punto-venta/arqueo";
import { MEDIOS_POR_BANCO, porMedio } from "#domain/punto-venta/medios";
import type { CuadresCierre, MovimientoCaja } from "#domain/punto-venta/turno";
import type { Turno } from "#domain/punto-venta/turnoAbierto";
import { aMilisegundos, instanteEnBogota } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { notificar, retirarAvisos } from "../../steps/notificar";
import type { Call } from "../function";
import { anotarEnCaja, type CajaGuardada, guardarCaja, guardarTurno, leerTurno } from "./caja";
import { anularCierre, asentarCierre, leerUltimoConteo, otrosSupervisores } from "./cierre";
import { alContrario, anotarTraslados, exigirCuentasDeAjuste } from "./diferencias";

/** The same money would be accounted for twice. */
const YA_ACLARADO =
  "Una venta devuelta ya aclaró el efectivo que faltaba en ese conteo: con este importe no habría faltado tanto.";

/**
 * A shift to which something belongs that is heard of when its drawer has been counted already. It made a difference in
 * that count, and entered in the next shift it would make the contrary one there.
 */
export interface TurnoContado {
  turno: Turno;
  /** Holds the same count against what should have been there after all. */
  cuadrar(completo: Turno): Promise<{ caja: CajaGuardada; sesion: Turno; movimiento?: MovimientoCaja }>;
}

/** What a shift's count turns out to have been. */
export type Recuento = Pick<CierreDeTurno, "contado" | "entrega" | "conteoCierre">;

/** That of a sale which was long on its way; null where its shift is open. `pagadaMs` is when its money came, by the page. */
export async function retomarTurnoContado(
  call: Call,
  caja: CajaGuardada,
  pagadaMs = call.now,
): Promise<TurnoContado | null> {
  const actual = await leerTurno(call, caja);
  const esDelActual = actual !== null && pagadaMs >= aMilisegundos(actual.openedAt);
  if (esDelActual && actual.estado === "ABIERTA") return null;
  if (pagadaMs < call.now - VENTA_EN_CAMINO_MS) return null;
  const conteo = await leerUltimoConteo(call, caja, esDelActual ? "SOLICITUD_CIERRE" : "CIERRE");
  if (!conteo) return null;
  const turno = esDelActual ? actual : await leerTurno(call, { ...caja, sesionActual: conteo.sesionId });
  if (turno?.usuarioId !== call.actor.userId || pagadaMs < aMilisegundos(turno.openedAt)) return null;
  if (pagadaMs > aMilisegundos(conteo.closedAt ?? conteo.fecha)) return null;
  if (esDelActual) return retomarEnRevision(call, caja, turno);
  const cerrado = await retomarCerrado(call, caja, {
    turno,
    cierre: conteo,
    motivo: "Llegó tarde una venta cobrada antes del cierre.",
  });
  return {
    turno,
    async cuadrar(completo) {
      const cuadrado = await cerrado.cuadrar(completo);
      await avisarFaltante(call, caja, cuadrado.sesion);
      return cuadrado;
    },
  };
}

/** Nobody looks again at a close that was in order: whoever sells today into a counted shift could keep the money. */
async function avisarFaltante(call: Call, { nombre }: CajaGuardada, turno: Turno): Promise<void> {
  const { id, usuarioNombre = "" } = turno;
  if (!faltaDinero(turno)) return;
  notificar(call, await otrosSupervisores(call), {
    titulo: "Falta dinero en un cierre",
    mensaje: `${nombre}: llegó una venta de un turno de ${usuarioNombre} que ya se contó, y el conteo no tiene su dinero. Míralo en el historial de la caja.`,
    tipo: "CIERRE_POR_REVISAR",
    refId: id,
  });
}

/** Whether more is missing in its count than the till allows, and nobody knows where it is. */
function faltaDinero(turno: Turno): boolean {
  const permitido = turno.controlCaja.diferenciaMaxima ?? 0;
  return diferenciasDeArqueo(turno).some(({ medio, diferencia }) => {
    const falta = medio.medio === "efectivo" ? faltanteSinAclarar(turno) : -diferencia;
    return falta > permitido;
  });
}

/** Once the money of a counted shift is accounted for, nobody has to look for it any more. */
export async function retirarFaltante(call: Call, turno: Turno): Promise<void> {
  if (!faltaDinero(turno)) await retirarAvisos(call, turno.id);
}

export function retomarEnRevision(call: Call, caja: CajaGuardada, turno: Turno): TurnoContado {
  return {
    turno,
    async cuadrar(completo) {
      const { cierrePendiente: pendiente } = completo;
      if (!pendiente) return { caja, sesion: completo };
      const arqueo = arquear(completo, pendiente.contado, verificado(pendiente.cuadres));
      const sesion = { ...completo, cierrePendiente: { ...pendiente, ...arqueo } };
      guardarTurno(call, sesion);
      return { caja, sesion };
    },
  };
}

/** Its close, the till's last one, is entered anew. Whoever sells there now notices nothing. */
export async function retomarCerrado(
  call: Call,
  caja: CajaGuardada,
  {
    turno,
    cierre,
    motivo,
    recuento,
  }: { turno: Turno; cierre: MovimientoCaja; motivo: string; recuento?: Recuento },
): Promise<TurnoContado> {
  const asentado = await anularCierre(call, cierre);
  const anulacion = anotarEnCaja(call, caja, {
    tipo: "REVISION_CIERRE",
    // What was missing and the new close are entered in the same moment, and the history has to show them after this.
    fecha: instanteEnBogota(call.now - 2),
    sesionId: turno.id,
    importe: cierre.importe ?? 0,
    cierreAnulado: cierre.id,
    motivo: recuento ? motivo : `El conteo es el mismo. ${motivo}`,
  });
  anotarTraslados(call, anulacion, alContrario(asentado));
  return {
    turno: turnoSinCierre(turno),
    async cuadrar(completo) {
      const { cuadres, observacion = "", closedAt = "", closedByNombre = "", faltanteAclarado = 0 } = turno;
      const { contado = 0, entrega, conteoCierre } = recuento ?? turno;
      const arqueo = arquear(completo, contado, verificado(cuadres));
      if (faltanteAclarado > Math.max(0, -arqueo.diferencia)) {
        throw new Refusal("failed-precondition", YA_ACLARADO);
      }
      if (recuento) await exigirCuentasDeAjuste(call, completo.controlCaja, arqueo);
      const { sesion, movimiento, registro } = asentarCierre(call, caja, completo, {
        ...arqueo,
        observacion,
        closedAt,
        closedByNombre,
        entrega,
        ...(conteoCierre && { conteoCierre }),
      });
      await retirarFaltante(call, sesion);
      return { caja: await guardarCaja(call, { ...caja, ultimoCierre: registro }), sesion, movimiento };
    },
  };
}

function verificado(cuadres: CuadresCierre | undefined) {
  return cuadres && porMedio(MEDIOS_POR_BANCO, "medio", ({ medio }) => cuadres[medio]?.contado ?? 0);
}
