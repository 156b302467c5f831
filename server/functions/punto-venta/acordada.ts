import { ofertaEn } from "#domain/ofertas/ofertaPos";
import { VENTA_EN_CAMINO_MS } from "#domain/productos/preciosAnteriores";
import { bodegaDeCaja } from "#domain/punto-venta/caja";
import { type Retirable, siSeVendia } from "#domain/punto-venta/enVenta";
import { ESPERAS_MS, revisarVenta, type VentaRevisada } from "#domain/punto-venta/revisionVenta";
import type { SesionCaja } from "#domain/punto-venta/turno";
import { RuleFailure, unlessForbidden } from "#domain/ruleFailure";
import { aMilisegundos } from "#domain/tiempo";
import { conExistenciasDeAntes } from "../../steps/inventario";
import { preciosDeAntes } from "../../steps/precios";
import type { Call } from "../function";
import type { TiendaAbierta } from "./tienda";

interface Momentos {
  /** When the customer was told what it costs. */
  acordada: number;
  /** When he had paid: from then on the goods are his. */
  pagada: number;
}

/**
 * The moments that a page names for a sale, as far as they lie in its shift and aren't long gone; else now. A till serves one
 * customer after another: none was told his price before the last sale, or one good moment would sell all day.
 */
export function momentosDeVenta(
  { now }: Call,
  { acordadaMs = now, pagadaMs = now }: { acordadaMs?: number | undefined; pagadaMs?: number | undefined },
  { openedAt, ultimaVentaMs = 0 }: SesionCaja,
): Momentos {
  const desde = Math.max(aMilisegundos(openedAt), now - VENTA_EN_CAMINO_MS);
  // A server's clock that ran ahead and was set back has dated it in the future.
  const anterior = ultimaVentaMs > now ? 0 : ultimaVentaMs;
  const creible = (momento: number) => (momento < desde ? now : Math.min(Math.max(momento, anterior), now));
  const acordada = creible(acordadaMs);
  return { acordada, pagada: Math.max(acordada, creible(pagadaMs)) };
}

/**
 * A sale as the company sells them today; else as it did when its customer was told what it costs. Where the signal is weak
 * he has left with his goods long before the sale arrives: prices may have changed, the last one been sold elsewhere, or a
 * product been withdrawn or an offer changed. The page names moments of the sale's shift and nothing else: only what the company
 * itself asked and had then counts.
 */
export async function revisarAcordada(
  call: Call,
  items: Parameters<typeof revisarVenta>[0],
  tienda: TiendaAbierta,
  momentos: Momentos,
): Promise<{ tienda: TiendaAbierta; revisada: VentaRevisada }> {
  try {
    return { tienda, revisada: revisarVenta(items, tienda) };
  } catch (negativa) {
    if (!(negativa instanceof RuleFailure) || momentos.acordada === call.now) throw negativa;
    const surtida = await surtidaComoEntonces(call, tienda, momentos);
    const productosEn = await preciosDeAntes(call, surtida.productos);
    for (const espera of ESPERAS_MS) {
      const ahora = momentos.acordada - espera;
      const entonces = { ...surtida, ahora, productos: productosEn(ahora) };
      const revisada = unlessForbidden(() => revisarVenta(items, entonces));
      if (revisada) return { tienda: entonces, revisada };
    }
    throw negativa;
  }
}

/** An offer is promised with the price; goods are there for whoever has paid first. */
async function surtidaComoEntonces(
  call: Call,
  tienda: TiendaAbierta,
  { acordada, pagada }: Momentos,
): Promise<TiendaAbierta> {
  const productos = await conExistenciasDeAntes(call, tienda.productos, bodegaDeCaja(tienda.caja), pagada);
  return {
    ...tienda,
    productos: vendiblesEn(productos, pagada),
    ajustes: vendiblesEn(tienda.ajustes, pagada),
    ofertas: new Map([...tienda.ofertas].map(([id, oferta]) => [id, ofertaEn(oferta, acordada)])),
  };
}

function vendiblesEn<Uno extends Retirable>(
  unos: ReadonlyMap<string, Uno>,
  momento: number,
): Map<string, Uno> {
  return new Map([...unos].map(([clave, uno]) => [clave, siSeVendia(uno, momento)]));
}
