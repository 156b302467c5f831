import { VENTA_EN_CAMINO_MS } from "#domain/productos/preciosAnteriores";
import { ESPERAS_MS, revisarVenta, type VentaRevisada } from "#domain/punto-venta/revisionVenta";
import type { SesionCaja } from "#domain/punto-venta/turno";
import { RuleFailure, unlessForbidden } from "#domain/ruleFailure";
import { aMilisegundos } from "#domain/tiempo";
import { preciosDeAntes } from "../../steps/precios";
import type { Call } from "../function";
import type { TiendaAbierta } from "./tienda";

interface VentaAcordada {
  items: Parameters<typeof revisarVenta>[0];
  /** When the customer was told what it costs, by the page. */
  acordadaMs?: number | undefined;
}

/**
 * A sale as the company sells today; else as it did when he was told what it costs. Where the signal is weak he has left with
 * his goods long before the sale arrives, and prices may have changed. The page names a moment of the sale's shift and
 * never a price: only what the company itself asked then counts.
 */
export async function revisarAcordada(
  call: Call,
  { items, acordadaMs = call.now }: VentaAcordada,
  { tienda, turno }: { tienda: TiendaAbierta; turno: SesionCaja },
): Promise<{ tienda: TiendaAbierta; revisada: VentaRevisada }> {
  try {
    return { tienda, revisada: revisarVenta(items, tienda) };
  } catch (negativa) {
    const desde = Math.max(aMilisegundos(turno.openedAt), call.now - VENTA_EN_CAMINO_MS);
    if (!(negativa instanceof RuleFailure) || acordadaMs < desde) throw negativa;
    const productosEn = await preciosDeAntes(call, tienda.productos);
    for (const espera of ESPERAS_MS) {
      const ahora = Math.min(acordadaMs, call.now) - espera;
      const entonces = { ...tienda, ahora, productos: productosEn(ahora) };
      const revisada = unlessForbidden(() => revisarVenta(items, entonces));
      if (revisada) return { tienda: entonces, revisada };
    }
    throw negativa;
  }
}
