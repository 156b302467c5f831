import { VENTA_EN_CAMINO_MS } from "#domain/productos/preciosAnteriores";
import { arquear, turnoSinCierre } from "#domain/punto-venta/arqueo";
import { MEDIOS_POR_BANCO, porMedio } from "#domain/punto-venta/medios";
import type { CuadresCierre, MovimientoCaja } from "#domain/punto-venta/turno";
import type { Turno } from "#domain/punto-venta/turnoAbierto";
import { aMilisegundos, instanteEnBogota } from "#domain/tiempo";
import type { Call } from "../function";
import { anotarEnCaja, type CajaGuardada, guardarCaja, guardarTurno, leerTurno } from "./caja";
import { asentarCierre } from "./cerrar";
import { alContrario, anotarTraslados } from "./diferencias";
import { anularCierre, leerUltimoConteo } from "./resolverCierre";

/**
 * The shift of a sale that arrives when its drawer has been counted already. The customer's money lay in it and was left
 * over there; were the goods sold in the next shift, it would be missing in that one.
 */
export interface TurnoContado {
  turno: Turno;
  /** Holds the same count against what should have been there with the sale. */
  cuadrar(conVenta: Turno): Promise<{ caja: CajaGuardada; sesion: Turno }>;
}

/** Null for a sale of the shift that is open now. `acordadaMs` is the moment that the page names. */
export async function retomarTurnoContado(
  call: Call,
  caja: CajaGuardada,
  acordadaMs = call.now,
): Promise<TurnoContado | null> {
  const actual = await leerTurno(call, caja);
  const esDelActual = actual !== null && acordadaMs >= aMilisegundos(actual.openedAt);
  if (esDelActual && actual.estado === "ABIERTA") return null;
  if (acordadaMs < call.now - VENTA_EN_CAMINO_MS) return null;
  const conteo = await leerUltimoConteo(call, caja, esDelActual ? "SOLICITUD_CIERRE" : "CIERRE");
  if (!conteo) return null;
  const turno = esDelActual ? actual : await leerTurno(call, { ...caja, sesionActual: conteo.sesionId });
  if (turno?.usuarioId !== call.actor.userId || acordadaMs < aMilisegundos(turno.openedAt)) return null;
  if (acordadaMs > aMilisegundos(conteo.closedAt ?? conteo.fecha)) return null;
  return esDelActual ? enRevision(call, caja, turno) : cerrado(call, caja, turno, conteo);
}

function enRevision(call: Call, caja: CajaGuardada, turno: Turno): TurnoContado {
  return {
    turno,
    async cuadrar(conVenta) {
      const { cierrePendiente: pendiente } = conVenta;
      if (!pendiente) return { caja, sesion: conVenta };
      const arqueo = arquear(conVenta, pendiente.contado, verificado(pendiente.cuadres));
      const sesion = { ...conVenta, cierrePendiente: { ...pendiente, ...arqueo } };
      guardarTurno(call, sesion);
      return { caja, sesion };
    },
  };
}

/** Its close is entered anew, as if the sale had come in time. Whoever sells at the till now notices nothing. */
async function cerrado(
  call: Call,
  caja: CajaGuardada,
  turno: Turno,
  cierre: MovimientoCaja,
): Promise<TurnoContado> {
  const asentado = await anularCierre(call, cierre);
  const anulacion = anotarEnCaja(call, caja, {
    tipo: "REVISION_CIERRE",
    // The sale and the new close are entered in the same moment, and the history has to show them after this.
    fecha: instanteEnBogota(call.now - 2),
    sesionId: turno.id,
    importe: cierre.importe ?? 0,
    cierreAnulado: cierre.id,
    motivo: "Llegó tarde una venta cobrada antes del cierre. El conteo es el mismo.",
  });
  anotarTraslados(call, anulacion, alContrario(asentado));
  return {
    turno: turnoSinCierre(turno),
    async cuadrar(conVenta) {
      const { contado = 0, cuadres, observacion = "", closedAt = "", closedByNombre = "" } = turno;
      const { entrega, conteoCierre } = turno;
      const { sesion, registro } = asentarCierre(call, caja, conVenta, {
        ...arquear(conVenta, contado, verificado(cuadres)),
        observacion,
        closedAt,
        closedByNombre,
        entrega,
        ...(conteoCierre && { conteoCierre }),
      });
      return { caja: await guardarCaja(call, { ...caja, ultimoCierre: registro }), sesion };
    },
  };
}

function verificado(cuadres: CuadresCierre | undefined) {
  return cuadres && porMedio(MEDIOS_POR_BANCO, "medio", ({ medio }) => cuadres[medio]?.contado ?? 0);
}
