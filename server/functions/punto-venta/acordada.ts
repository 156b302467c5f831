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

interface VentaAcordada {
  items: Parameters<typeof revisarVenta>[0];
  /** When the customer was told what it costs, by the page. */
  acordadaMs?: number | undefined;
  /** When he had paid: from then on the goods are his. */
  pagadaMs?: number | undefined;
}

/**
 * A sale as the company sells them today; else as it did when its customer was told what it costs. Where the signal is weak
 * he has left with his goods long before the sale arrives: prices may have changed, the last one been sold elsewhere, or a
 * product or offer been withdrawn. The page names moments of the sale's shift and nothing else: only what the company
 * itself asked and had then counts.
 */
export async function revisarAcordada(
  call: Call,
  { items, acordadaMs = call.now, pagadaMs = call.now }: VentaAcordada,
  { tienda, turno }: { tienda: TiendaAbierta; turno: SesionCaja },
): Promise<{ tienda: TiendaAbierta; revisada: VentaRevisada }> {
  try {
    return { tienda, revisada: revisarVenta(items, tienda) };
  } catch (negativa) {
    const desde = Math.max(aMilisegundos(turno.openedAt), call.now - VENTA_EN_CAMINO_MS);
    if (!(negativa instanceof RuleFailure) || acordadaMs < desde) throw negativa;
    const surtida = await surtidaComoEntonces(call, tienda, { acordadaMs, pagadaMs });
    const productosEn = await preciosDeAntes(call, surtida.productos);
    for (const espera of ESPERAS_MS) {
      const ahora = Math.min(acordadaMs, call.now) - espera;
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
  { acordadaMs, pagadaMs }: { acordadaMs: number; pagadaMs: number },
): Promise<TiendaAbierta> {
  const alPagar = Math.max(acordadaMs, pagadaMs);
  const productos = await conExistenciasDeAntes(call, tienda.productos, bodegaDeCaja(tienda.caja), alPagar);
  return {
    ...tienda,
    productos: vendiblesEn(productos, alPagar),
    ajustes: vendiblesEn(tienda.ajustes, alPagar),
    ofertas: vendiblesEn(tienda.ofertas, acordadaMs),
  };
}

function vendiblesEn<Uno extends Retirable>(
  unos: ReadonlyMap<string, Uno>,
  momento: number,
): Map<string, Uno> {
  return new Map([...unos].map(([clave, uno]) => [clave, siSeVendia(uno, momento)]));
}
