import { sinDevueltas, unidadesDevueltas } from "#domain/fidelizacion/devoluciones";
import { aNumero, redondearUnidades } from "#domain/numero";
import { volvioTodo } from "#domain/pedidos/devoluciones";
import type { Pedido } from "#domain/pedidos/pedido";
import { avanceQueQueda } from "#domain/punto-venta/avance";
import type { Caja } from "#domain/punto-venta/caja";
import type { PagoPuntoVenta, SesionCaja } from "#domain/punto-venta/turno";
import type { Call } from "../functions/function";
import { contarUsos } from "./usosDeOfertas";

type Avances = NonNullable<PagoPuntoVenta["avances"]>;

/**
 * Follows a sale of the counter of which the office takes something back, or doesn't after all: goals and offers count
 * what stays with the client. Answers what the sale notes from now on; undefined where nothing has changed.
 */
export async function seguirVentaDeCaja(
  call: Call,
  venta: Pedido & { id: string },
  devoluciones: readonly Pedido[],
): Promise<PagoPuntoVenta | undefined> {
  const { puntoVenta, items = [], clienteId = "" } = venta;
  if (!puntoVenta) return undefined;
  const { avances = [], usos = [], usosDevueltos = false, mostrador, cajaId } = puntoVenta;
  const nadaQueda = volvioTodo(venta, devoluciones);
  const quedan = nadaQueda ? [] : sinDevueltas({ items, total: 0 }, unidadesDevueltas(devoluciones)).items;
  const nuevos = avances.map((uno) => ({ ...uno, avance: avanceQueQueda(uno, quedan) }));
  const diferencias = nuevos
    .map(({ id, avance }, i) => ({ id, avance: redondearUnidades(avance - (avances[i]?.avance ?? 0)) }))
    .filter(({ avance }) => avance !== 0);
  if (diferencias.length === 0 && nadaQueda === usosDevueltos) return undefined;
  await moverMetas(call, diferencias);
  if (nadaQueda !== usosDevueltos) {
    await contarUsos(call, usos, mostrador ? null : clienteId, nadaQueda ? -1 : 1);
  }
  const caja = await call.get("pos_cajas", cajaId);
  if (caja) await avisarEnCajas(call, { id: cajaId, revision: aNumero(caja.revision) });
  return { ...puntoVenta, avances: nuevos, usosDevueltos: nadaQueda };
}

/** Moves goals on, or back where `avance` is below 0. */
export async function moverMetas(call: Call, avances: Avances): Promise<void> {
  const guardados = await call.getMany(
    "pos_metas_avance",
    avances.map(({ id }) => id),
  );
  for (const { id, avance } of avances) {
    const antes = guardados.get(id);
    if (!antes) continue;
    call.update("pos_metas_avance", id, { avance: redondearUnidades(aNumero(antes.avance) + avance) });
  }
}

/**
 * Tells every till that something has happened at a register: its goals may have moved. Where `cajaRevision` is higher
 * than before, so has the register itself; `turno` is the shift whose money has.
 */
export async function avisarEnCajas(
  call: Call,
  { id, revision }: Pick<Caja, "id" | "revision">,
  turno?: SesionCaja,
): Promise<void> {
  const aviso = await call.get("pos_metas_eventos", id);
  call.set("pos_metas_eventos", id, {
    revision: aNumero(aviso?.revision) + 1,
    cajaRevision: revision,
    ...(turno && { turnoId: turno.id, turnoRevision: turno.revision }),
    updatedAtMs: call.moment,
  });
}
