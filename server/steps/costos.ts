import {
  type CostoDeCompra,
  costoSegunCompras,
  costosVigentes,
  pricesWithCost,
} from "#domain/compras/costos";
import { type Palabra, palabrasDeCompra } from "#domain/compras/costosCorregidos";
import type { FacturaCompra } from "#domain/compras/facturaCompra";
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
  nuevos: ReadonlyMap<string, CostoDeCompra>,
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

async function costosDeCompras(call: Call, skus: readonly string[]): Promise<Map<string, CostoDeCompra>> {
  const costos = new Map<string, CostoDeCompra>();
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

/** All that purchases say of these products, back to what held at the moment that each has. */
export async function palabrasDesde(
  reader: Reader,
  productos: ReadonlyMap<string, { desde: number }>,
): Promise<Palabra[]> {
  const palabras: Palabra[] = [];
  const seConoce = (sku: string, momento: number, hasta: number) =>
    palabras.some((una) => una.sku === sku && una.desde <= momento && una.desde >= hasta);
  await recorrerCompras(reader, {
    basta: (cambiadas) => [...productos].every(([sku, { desde }]) => seConoce(sku, desde, cambiadas)),
    leer(facturas) {
      palabras.push(...facturas.flatMap(palabrasDeCompra).filter(({ sku }) => productos.has(sku)));
    },
  });
  return palabras;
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
