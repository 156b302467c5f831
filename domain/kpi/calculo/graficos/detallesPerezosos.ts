import { aTexto } from "../../../texto";
import { type SelectionFacts, selectionCacheKey } from "../../detalle/hechos";
import type { ChartSelection } from "../../graficos/punto";
import { guardarConLimite } from "../../memoria";

/**
 * The rows behind the points of charts. They would be most of a chart's text, and nearly nobody opens them: a point
 * carries a reference, and the rows are made when somebody asks.
 */

/** A line of an order, or an order, as the panel behind a point lists it. */
export type DetailTransactionRow = {
  date: string;
  amount: number;
  units: number;
  clientName: string;
  clientId: string;
  orderId: string;
  salespersonName: string;
  zone: string;
  segment?: string;
  city?: string;
  hood?: string;
  productName?: string;
  sku?: string;
  presentacion?: string;
  category?: string;
};

type Hechos = (seleccion: ChartSelection) => SelectionFacts;

interface LazyDetailEntry {
  resolver: () => readonly DetailTransactionRow[];
  value?: readonly DetailTransactionRow[];
  vendorFacts?: Hechos;
  vendorFactsCache: Map<string, SelectionFacts>;
}

const REFERENCIAS = 240;
const HECHOS_POR_REFERENCIA = 8;

const lazyDetailRegistry = new Map<string, LazyDetailEntry>();

/** Gives back the reference. What was made under it before is forgotten. */
export function registerLazyDetail(
  ref: string,
  resolver: LazyDetailEntry["resolver"],
  vendorFacts?: Hechos,
): string {
  guardarConLimite(
    lazyDetailRegistry,
    ref,
    { resolver, vendorFactsCache: new Map(), ...(vendorFacts ? { vendorFacts } : {}) },
    REFERENCIAS,
  );
  return ref;
}

/** Empty for a reference that newer charts have pushed out. */
export function resolveLazyDetail(ref: string): readonly DetailTransactionRow[] {
  const entrada = lazyDetailRegistry.get(ref);
  if (!entrada) return [];
  entrada.value ??= entrada.resolver();
  return entrada.value;
}

/** What is known of a seller behind his point; undefined for any other point. */
export function resolveLazyVendorFacts(seleccion: ChartSelection): SelectionFacts | undefined {
  const ref = aTexto(seleccion.details.lazyDetailRef);
  const entrada = seleccion.category === "vendedores" ? lazyDetailRegistry.get(ref) : undefined;
  if (!entrada?.vendorFacts) return undefined;
  const clave = JSON.stringify([selectionCacheKey(seleccion), seleccion.numericValue]);
  const conocidos = entrada.vendorFactsCache.get(clave);
  if (conocidos) return conocidos;
  const hechos = entrada.vendorFacts(seleccion);
  guardarConLimite(entrada.vendorFactsCache, clave, hechos, HECHOS_POR_REFERENCIA);
  // Who is looked at stays longest.
  lazyDetailRegistry.delete(ref);
  guardarConLimite(lazyDetailRegistry, ref, entrada, REFERENCIAS);
  return hechos;
}
