/*
 * Checks that the point of sale's stored totals agree with the records they come from. One
 * relation recomputes shifts from their movements and sales, one compares registers and treasury
 * entries with shifts, and one recomputes goals and offer uses from what clients kept. Each loads
 * its collections through the books it is given, writes nothing and returns one sentence per
 * mismatch, so an empty list means agreement.
 */
import { sumarPesos } from "#domain/dinero";
import { sinDevueltas, unidadesDevueltas } from "#domain/fidelizacion/devoluciones";
import { agruparPor, sumarPor } from "#domain/kpi/sumas";
import { aNumero } from "#domain/numero";
import { haVuelto, volvioTodo } from "#domain/pedidos/devoluciones";
import { esEstadoAnulado } from "#domain/pedidos/estados";
import { diferenciasDeArqueo } from "#domain/punto-venta/arqueo";
import { avanceQueQueda } from "#domain/punto-venta/avance";
import { MEDIOS_DE_PAGO, type MedioPagoPos } from "#domain/punto-venta/medios";
import { importesDePago } from "#domain/punto-venta/pago";
import type { MovimientoCaja, TipoMovimientoCaja } from "#domain/punto-venta/turno";
import { efectivoEnCaja } from "#domain/punto-venta/turnoAbierto";
import { iguales, type Relacion } from "./libros";

/** What a shift adds up is what its history tells, and every sale and return stands in a history. */
export const turnos: Relacion = async (libros) => {
  const movimientos = await libros.todos("pos_movimientos");
  const pedidos = await libros.porId("pedidos");
  const rotas: string[] = [];
  const porTurno = new Map<string, MovimientoCaja[]>();
  for (const movimiento of movimientos) {
    const suyos = porTurno.get(movimiento.sesionId) ?? [];
    porTurno.set(movimiento.sesionId, [...suyos, movimiento]);
  }
  // Missing cash is credited to the shift that made the sale, not to the one that booked its
  // return. If shift A sold and shift B took back with 5,000 absent, A must show 5,000 as cleared
  // up.
  const aclarado = sumarPor(
    movimientos.filter(({ efectivoAusente }) => efectivoAusente),
    ({ pedidoId = "" }) => pedidos.get(pedidoId)?.puntoVenta?.sesionId ?? "",
    ({ efectivoAusente = 0 }) => efectivoAusente,
  );
  for (const turno of await libros.todos("pos_sesiones")) {
    const suyos = porTurno.get(turno.id) ?? [];
    const de = (tipo: TipoMovimientoCaja) => suyos.filter((movimiento) => movimiento.tipo === tipo);
    const suma = (tipo: TipoMovimientoCaja) => sumarPesos(de(tipo).map(({ importe }) => importe ?? 0));
    // The split by means of payment is taken from the order's own payment, as the movement is only
    // used to find it. A movement whose order is gone or has no point of sale data adds 0.
    const pagos = (tipo: TipoMovimientoCaja, medio: MedioPagoPos) =>
      sumarPesos(
        de(tipo).map(({ pedidoId = "" }) => {
          const venta = pedidos.get(pedidoId)?.puntoVenta;
          return venta ? importesDePago(venta.pago)[medio] : 0;
        }),
      );
    // A review can annul a close, and then the shift may be closed again. Two closes less one
    // annulled leave 1 for a closed shift; one close that was annulled leaves 0 for an open one.
    const anulados = de("REVISION_CIERRE").filter(({ cierreAnulado }) => cierreAnulado);
    const cuentas: [que: string, anotado: number, segunHistorial: number][] = [
      ["base", turno.base, suma("APERTURA")],
      ["ingresos", turno.ingresos, suma("INGRESO")],
      ["retiros", turno.retiros, suma("RETIRO")],
      ["total de ventas", turno.totalVentas, suma("VENTA")],
      ["ventas", turno.ventas, de("VENTA").length],
      ["devoluciones", turno.totalDevoluciones, suma("DEVOLUCION")],
      ["cierres", turno.estado === "CERRADA" ? 1 : 0, de("CIERRE").length - anulados.length],
    ];
    const noEntro = sumarPesos(de("DEVOLUCION").map(({ efectivoAusente = 0 }) => efectivoAusente));
    for (const { medio, nombre, devoluciones } of MEDIOS_DE_PAGO) {
      // Only cash can be absent from the drawer, so only that row is reduced: returning a cash
      // sale of 20,000 with 5,000 absent must be noted as 15,000.
      const pagado = sumarPesos([pagos("DEVOLUCION", medio), medio === "efectivo" ? -noEntro : 0]);
      cuentas.push([`ventas: ${nombre}`, turno[medio], pagos("VENTA", medio)]);
      cuentas.push([`devoluciones: ${nombre}`, turno[devoluciones], pagado]);
    }
    cuentas.push(["faltante aclarado", turno.faltanteAclarado ?? 0, aclarado.get(turno.id) ?? 0]);
    // A shortage is a negative difference. With -8,000 up to 8,000 may be cleared up; with a
    // surplus or no difference the limit is 0.
    if ((turno.faltanteAclarado ?? 0) > Math.max(0, -(turno.diferencia ?? 0))) {
      rotas.push(`En el turno ${turno.id} se aclaró más efectivo del que faltaba.`);
    }
    for (const [que, anotado, segunHistorial] of cuentas) {
      if (iguales(anotado, segunHistorial)) continue;
      rotas.push(`El turno ${turno.id} anota ${anotado} de ${que}, su historial ${segunHistorial}.`);
    }
    // Who counts blind hands out what he sees, also when more lies there than was booked.
    if (efectivoEnCaja(turno) < 0 && !turno.controlCaja.arqueoCiego)
      rotas.push(`En el turno ${turno.id} falta más efectivo del que había.`);
  }
  const enHistorial = (tipo: TipoMovimientoCaja) =>
    new Set(movimientos.filter((uno) => uno.tipo === tipo).map(({ pedidoId }) => pedidoId));
  const [vendidos, devueltos] = [enHistorial("VENTA"), enHistorial("DEVOLUCION")];
  for (const { id, estado, puntoVenta } of pedidos.values()) {
    if (!puntoVenta) continue;
    // Each register sale needs its sale movement, and a return movement exactly when its state is
    // a voided one. A return without voiding is as wrong as voiding without a return.
    if (vendidos.has(id) && devueltos.has(id) === esEstadoAnulado(estado)) continue;
    rotas.push(`La venta ${id} (${estado}) no está en el historial de su caja como debe.`);
  }
  return rotas;
};

/** A register has one open shift or none, its own; and the treasury has moved what its history tells. */
export const cajones: Relacion = async (libros) => {
  const rotas: string[] = [];
  const sesiones = await libros.todos("pos_sesiones");
  for (const { id, sesionActual = null, cierrePendiente = null } of await libros.todos("pos_cajas")) {
    // Whatever isn't closed counts as open, whichever other state it is in.
    const abiertos = sesiones.filter(({ cajaId, estado }) => cajaId === id && estado !== "CERRADA");
    const [abierto] = abiertos;
    // Missing values become null on both sides, so a register without a shift agrees with having
    // none open. A second open shift is wrong even if the register names the first.
    if (abiertos.length > 1 || (abierto?.id ?? null) !== sesionActual) {
      rotas.push(`La caja ${id} dice que su turno es ${sesionActual}, y abiertos hay ${abiertos.length}.`);
    }
    // The pending review is held twice, on the register and on its open shift, and both must carry
    // the same request id. Without an open shift the register may not wait for any.
    if ((abierto?.cierrePendiente?.solicitudId ?? null) !== (cierrePendiente?.solicitudId ?? null)) {
      rotas.push(`La caja ${id} y su turno no esperan la misma revisión.`);
    }
  }
  const contabilizan = new Set(
    sesiones.filter(({ controlCaja }) => controlCaja.contabilizarDiferencias).map(({ id }) => id),
  );
  const asientosPos = (await libros.todos("tesoreria_movimientos")).filter(({ origen }) => origen === "POS");
  const asentado = sumarPor(
    asientosPos,
    ({ documentoId }) => documentoId,
    ({ importe }) => importe,
  );
  const movimientos = await libros.porId("pos_movimientos");
  const ajustesDe = new Map(
    sesiones.map(({ id, controlCaja }) => [id, [controlCaja.cuentaFaltante, controlCaja.cuentaSobrante]]),
  );
  // Opening entries need a sign, because the base can be above or below what had been kept.
  // Crediting one of the shift's two difference accounts means that money came in; any other
  // credit account means that it went out.
  const porLaBase = sumarPor(
    asientosPos.filter(({ documentoId }) => movimientos.get(documentoId)?.tipo === "APERTURA"),
    ({ sesionId }) => sesionId,
    ({ sesionId, cuentaHaber, importe }) =>
      ajustesDe.get(sesionId)?.includes(cuentaHaber) ? importe : -importe,
  );
  // A base of 100,000 over 80,000 kept must have entered 20,000. Without a kept amount the base
  // stands in for it and nothing is due, nor is it for shifts that don't book differences.
  for (const { id, base, baseConservada = base } of sesiones) {
    const debido = contabilizan.has(id) ? sumarPesos([base, -baseConservada]) : 0;
    const anotado = porLaBase.get(id) ?? 0;
    if (!iguales(anotado, debido))
      rotas.push(`Por la base del turno ${id} entraron ${anotado}, no ${debido}.`);
  }
  for (const movimiento of movimientos.values()) {
    const { id, tipo, sesionId, cierreAnulado = "" } = movimiento;
    const asientos = asentado.get(id) ?? 0;
    // Taken out before openings are skipped: whatever is left at the end belongs to no movement,
    // and openings would otherwise be reported there.
    asentado.delete(id);
    // Openings were compared by shift above, with their sign; the sums here have none.
    if (tipo === "APERTURA") continue;
    // Whoever has a close counted anew takes back what it had entered.
    const asentable = movimientos.get(cierreAnulado) ?? movimiento;
    const debidos = importeAsentable(asentable, contabilizan.has(sesionId));
    if (!iguales(asientos, debidos)) {
      rotas.push(`Por el movimiento ${id} (${tipo}) se asentaron ${asientos}, no ${debidos}.`);
    }
  }
  return [...rotas, ...[...asentado.keys()].map((id) => `Hay asientos de la caja por ${id}, que no existe.`)];
};

/**
 * Tells how much the treasury entries of a movement must add up to, unsigned like the sums it is
 * compared with. A close that hands over 50,000 with 3,000 short in one means of payment and 1,000
 * over in another gives 54,000, or 50,000 if the shift doesn't book differences. Types not listed
 * may have no entries at all.
 */
function importeAsentable(movimiento: MovimientoCaja, contabiliza: boolean): number {
  switch (movimiento.tipo) {
    case "VENTA":
    case "DEVOLUCION":
    case "INGRESO":
    case "RETIRO":
      return movimiento.importe ?? 0;
    case "CIERRE": {
      const diferencias = contabiliza ? diferenciasDeArqueo(movimiento) : [];
      const ajustes = diferencias.map(({ diferencia }) => Math.abs(diferencia));
      return sumarPesos([movimiento.entrega?.importe ?? 0, ...ajustes]);
    }
    default:
      return 0;
  }
}

/** Goals and the uses of offers are what the sales have left with clients, whoever has taken the rest back. */
export const objetivosDelMostrador: Relacion = async (libros) => {
  const pedidos = await libros.todos("pedidos");
  // Returns are orders of their own that point to the sale they came from.
  const devoluciones = agruparPor(pedidos.filter(haVuelto), ({ pedidoOrigenId = "" }) => pedidoOrigenId);
  const ventas = pedidos.flatMap((venta) => {
    const { id, estado, puntoVenta, items = [] } = venta;
    if (!puntoVenta || esEstadoAnulado(estado)) return [];
    const suyas = devoluciones.get(id) ?? [];
    const nadaQueda = volvioTodo(venta, suyas);
    // A sale that came back whole keeps no lines, so its goals are measured on nothing. The total
    // of 0 only fills the parameter, as just the lines are read from the result.
    const quedan = nadaQueda ? [] : sinDevueltas({ items, total: 0 }, unidadesDevueltas(suyas)).items;
    return [{ ...puntoVenta, quedan, nadaQueda }];
  });
  const avances = sumarPor(
    ventas.flatMap(({ avances = [], quedan }) =>
      avances.map((uno) => ({ id: uno.id, avance: avanceQueQueda(uno, quedan) })),
    ),
    ({ id }) => id,
    ({ avance }) => avance,
  );
  // An offer's use is given back only when the whole sale returns: of three sales with it, one
  // returned in part and one in full, two uses remain.
  const usos = sumarPor(
    ventas.flatMap((venta) => (venta.nadaQueda ? [] : (venta.usos ?? []))),
    ({ ofertaId }) => ofertaId,
    () => 1,
  );
  const rotas: string[] = [];
  for (const { id, avance } of await libros.todos("pos_metas_avance")) {
    if (iguales(aNumero(avance), avances.get(id) ?? 0)) continue;
    rotas.push(`La meta ${id} va en ${avance}, sus ventas suman ${avances.get(id) ?? 0}.`);
  }
  for (const { id, usos: anotados } of await libros.todos("pos_ofertas_usos")) {
    // Counters are compared only where their id is that of an offer; the others in this collection
    // are no totals over all sales.
    const esTotal = (await libros.ids("pos_ofertas")).has(id);
    if (!esTotal || aNumero(anotados) === (usos.get(id) ?? 0)) continue;
    rotas.push(`La oferta ${id} anota ${anotados} usos, y son ${usos.get(id) ?? 0}.`);
  }
  for (const { id, agotada, limite_uso: limites = [] } of await libros.todos("pos_ofertas")) {
    const limite = limites.find(({ criterio }) => criterio === "MAX_PEDIDOS")?.valor;
    const conPresupuesto = limites.some(({ criterio }) => criterio === "MAX_TOTAL_COPS");
    // With a money budget the offer can run out before its number of orders does, so only offers
    // limited by orders alone are judged.
    if (limite === undefined || conPresupuesto) continue;
    // With a limit of 50, the fiftieth use must mark the offer as used up and the forty-ninth must
    // not.
    const hechas = (usos.get(id) ?? 0) >= limite;
    if (hechas === (agotada === "SIEMPRE")) continue;
    rotas.push(`La oferta ${id} se ofrece, pero ya no se vende, o al contrario.`);
  }
  return rotas;
};
