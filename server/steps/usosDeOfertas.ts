import { sumarPesos } from "#domain/dinero";
import { aNumero } from "#domain/numero";
import type { OfertaPos } from "#domain/ofertas/ofertaPos";
import type { LimiteUso } from "#domain/ofertas/registros";
import type { UsoDeOferta } from "#domain/punto-venta/turno";
import { comoRegistro } from "#domain/registro";
import { diaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";
import { Refusal } from "../refusal";
import { idCompuesto } from "./idCompuesto";

const USOS = "pos_ofertas_usos";

/** Where the uses of an offer are counted: all of them, those of a day, those of a client. */
function contadores({ ofertaId, dia }: Pick<UsoDeOferta, "ofertaId" | "dia">, clienteId: string | null) {
  return {
    total: ofertaId,
    dia: idCompuesto(ofertaId, dia),
    ...(clienteId !== null && { cliente: idCompuesto(ofertaId, "cliente", clienteId) }),
  };
}

interface Uso extends UsoDeOferta {
  oferta: OfertaPos;
}

/**
 * Refuses a sale by an offer that has reached its limit; `clienteId` is a registered client. Whoever was told his price
 * before others took the last use still gets it: he may have paid by card.
 */
export async function exigirUsos(
  call: Call,
  usos: readonly Uso[],
  clienteId: string | null,
  acordada = call.now,
): Promise<void> {
  for (const uso of usos) {
    const { limite_uso: limites = [], agotadaMs = 0 } = uso.oferta;
    const antes = await leerUsos(call, uso, clienteId);
    for (const limite of limites) {
      const quedabaUno = limite.criterio !== "MAX_CLIENTE" && agotadaMs > acordada;
      if (!quedabaUno) exigirLimite(limite, uso, antes, clienteId);
    }
  }
}

/** Counts what a sale uses of its offers. */
export async function usarOfertas(
  call: Call,
  usos: readonly Uso[],
  clienteId: string | null,
  acordada: number,
): Promise<void> {
  await exigirUsos(call, usos, clienteId, acordada);
  await contarUsos(call, usos, clienteId, 1);
}

/** Gives back what a sale has used of its offers, or counts it again: nobody is refused for what he has bought. */
export async function contarUsos(
  call: Call,
  usos: readonly UsoDeOferta[],
  clienteId: string | null,
  veces: 1 | -1,
): Promise<void> {
  for (const uso of usos) {
    contar(call, uso, await leerUsos(call, uso, clienteId), clienteId, veces);
    const oferta = await call.get("pos_ofertas", uso.ofertaId);
    if (oferta) await marcarAgotada(call, comoRegistro<OfertaPos>(uso.ofertaId, oferta));
  }
}

/** Tills follow the offers: they show none by which nobody can buy any more. Its revision is that of its editor. */
async function marcarAgotada(call: Call, oferta: OfertaPos): Promise<void> {
  const agotada = await agotamiento(call, oferta);
  if (agotada === (oferta.agotada ?? null)) return;
  call.merge("pos_ofertas", oferta.id, { agotada, ...(agotada !== null && { agotadaMs: call.now }) });
}

/** Whether an offer has uses left for the next one who comes, whoever it is. */
export async function agotamiento(
  call: Call,
  { id, limite_uso: limites = [] }: Pick<OfertaPos, "id" | "limite_uso">,
): Promise<NonNullable<OfertaPos["agotada"]> | null> {
  if (limites.length === 0) return null;
  const hoy = diaEnBogota(call.now);
  const usados = await leerUsos(call, { ofertaId: id, dia: hoy }, null);
  const llego = (criterio: string, hasta: number) =>
    limites.some((limite) => limite.criterio === criterio && hasta >= limite.valor);
  if (llego("MAX_PEDIDOS", usados.total) || llego("MAX_TOTAL_COPS", usados.beneficio)) return "SIEMPRE";
  return llego("MAX_POR_DIA", usados.dia) ? hoy : null;
}

interface Usados {
  total: number;
  dia: number;
  cliente: number;
  beneficio: number;
}

async function leerUsos(
  call: Call,
  uso: Pick<UsoDeOferta, "ofertaId" | "dia">,
  clienteId: string | null,
): Promise<Usados> {
  const { total, dia, cliente = "" } = contadores(uso, clienteId);
  const guardados = await call.getMany(USOS, [total, dia, ...(cliente ? [cliente] : [])]);
  const usos = (id: string) => aNumero(guardados.get(id)?.usos);
  return {
    total: usos(total),
    dia: usos(dia),
    cliente: cliente ? usos(cliente) : 0,
    beneficio: aNumero(guardados.get(total)?.beneficio),
  };
}

function contar(call: Call, uso: UsoDeOferta, antes: Usados, clienteId: string | null, veces: 1 | -1): void {
  const { ofertaId } = uso;
  const ids = contadores(uso, clienteId);
  const beneficio = sumarPesos([antes.beneficio, veces * uso.beneficio]);
  call.set(USOS, ids.total, { ofertaId, usos: antes.total + veces, beneficio });
  call.set(USOS, ids.dia, { ofertaId, dia: uso.dia, usos: antes.dia + veces });
  if (ids.cliente && clienteId)
    call.set(USOS, ids.cliente, { ofertaId, clienteId, usos: antes.cliente + veces });
}

function exigirLimite(
  { criterio, valor }: LimiteUso,
  { oferta, beneficio }: Uso,
  antes: Usados,
  clienteId: string | null,
): void {
  if (criterio === "MAX_CLIENTE" && clienteId === null) {
    throw new Refusal("failed-precondition", `La oferta ${oferta.nombre} necesita un cliente registrado.`);
  }
  const usados: { [criterio: string]: number } = {
    MAX_PEDIDOS: antes.total + 1,
    MAX_POR_DIA: antes.dia + 1,
    MAX_CLIENTE: antes.cliente + 1,
    MAX_TOTAL_COPS: sumarPesos([antes.beneficio, beneficio]),
  };
  if ((usados[criterio] ?? 0) <= valor) return;
  throw new Refusal("failed-precondition", `La oferta ${oferta.nombre} alcanzó su límite.`);
}
