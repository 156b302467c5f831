import { costoSegunCompras, costosVigentes, pricesWithCost } from "#domain/compras/costos";
import { type CostoConFuente, costosConFuente } from "#domain/compras/costosCorregidos";
import type { CostoDicho, FacturaCompra } from "#domain/compras/facturaCompra";
import { encodeValue, versionOf } from "#domain/documents";
import type { Query } from "#domain/protocol";
import { comoRegistro } from "#domain/registro";
import type { Reader } from "../documents/transaction";
import type { Call } from "../functions/function";
import { leerProductos } from "./inventario";

/**
 * Products whose cost changed get the one of their newest purchase, in every price list too. Where none is left, they cost
 * what they did before the first: it may have been entered for the wrong product. `nuevos` are those of which the purchase
 * that changes had told nothing before.
 */
export async function actualizarCostos(
  call: Call,
  skus: readonly string[],
  nuevos: ReadonlyMap<string, CostoDicho>,
): Promise<void> {
  const productos = await leerProductos(call, skus);
  const costos = await costosDeCompras(call, [...productos.keys()]);
  for (const [sku, producto] of productos) {
    const cambio = costoSegunCompras(producto, costos.get(sku), {
      ahora: call.moment,
      nuevo: nuevos.get(sku),
    });
    if (!cambio) continue;
    // `precios` is replaced whole: a list stored as a bare number becomes a record.
    const precios = pricesWithCost(producto.precios, cambio.costo);
    call.update("productos", producto.id, { ...cambio, precios });
  }
}

async function costosDeCompras(call: Call, skus: readonly string[]): Promise<Map<string, CostoDicho>> {
  const costos = new Map<string, CostoDicho>();
  const seConoce = (sku: string, hasta: number) => (costos.get(sku)?.desde ?? -1) >= hasta;
  await recorrerCompras(call, {
    basta: (cambiadas) => skus.every((sku) => seConoce(sku, cambiadas)),
    leer(facturas) {
      for (const [sku, costo] of costosVigentes(skus, facturas)) {
        if (costo.desde > (costos.get(sku)?.desde ?? -1)) costos.set(sku, costo);
      }
    },
  });
  return costos;
}

/** What these products cost by all purchases, back to the cost that held at the moment given for each. */
export async function costosConFuenteDesde(
  reader: Reader,
  productos: ReadonlyMap<string, { desde: number }>,
): Promise<CostoConFuente[]> {
  const dichos: CostoConFuente[] = [];
  const seConoce = (sku: string, momento: number, hasta: number) =>
    dichos.some((uno) => uno.sku === sku && uno.desde <= momento && uno.desde >= hasta);
  await recorrerCompras(reader, {
    basta: (cambiadas) => [...productos].every(([sku, { desde }]) => seConoce(sku, desde, cambiadas)),
    leer(facturas) {
      dichos.push(...facturas.flatMap(costosConFuente).filter(({ sku }) => productos.has(sku)));
    },
  });
  return dichos;
}

const POR_PAGINA = 50;

/**
 * Looks through the purchases from the last changed on, until none that is left can say anything newer than what is known:
 * all that was changed before `cambiadas` had been said by then.
 */
async function recorrerCompras(
  reader: Reader,
  {
    basta,
    leer,
  }: { basta(cambiadas: number): boolean; leer(facturas: (FacturaCompra & { id: string })[]): void },
): Promise<void> {
  let cambiadas = Number.POSITIVE_INFINITY;
  let startAfter: Query["startAfter"];
  while (!basta(cambiadas)) {
    const facturas = await reader.query({
      collection: "facturas_compra",
      orderBy: { field: "updatedAt", direction: "desc" },
      limit: POR_PAGINA,
      startAfter,
    });
    leer(facturas.map(({ id, data }) => comoRegistro<FacturaCompra>(id, data)));
    const ultima = facturas.at(-1);
    if (!ultima || facturas.length < POR_PAGINA) return;
    cambiadas = versionOf(ultima.data);
    startAfter = { id: ultima.id, value: encodeValue(ultima.data.updatedAt) };
  }
}
