import {
  type CostoDeCompra,
  costoSegunCompras,
  costosVigentes,
  pricesWithCost,
} from "#domain/compras/costos";
import type { FacturaCompra } from "#domain/compras/facturaCompra";
import { encodeValue, versionOf } from "#domain/documents";
import type { Query } from "#domain/protocol";
import { comoRegistro } from "#domain/registro";
import type { Call } from "../functions/function";
import { leerProductos } from "./inventario";

/**
 * Products whose cost changed get the one of their newest purchase, in every price list too. Where none is left, they cost
 * what they did before the first: it may have been entered for the wrong product.
 */
export async function actualizarCostos(call: Call, skus: readonly string[]): Promise<void> {
  const productos = await leerProductos(call, skus);
  const costos = await costosDeCompras(call, [...productos.keys()]);
  for (const [sku, producto] of productos) {
    const cambio = costoSegunCompras(producto, costos.get(sku), call.moment);
    if (!cambio) continue;
    // `precios` is replaced whole: a list stored as a bare number becomes a record.
    const precios = pricesWithCost(producto.precios, cambio.costo);
    call.update("productos", producto.id, { ...cambio, precios });
  }
}

const POR_PAGINA = 50;

/** Looks through the purchases from the last changed on, until none that is left can tell anything newer. */
async function costosDeCompras(call: Call, skus: readonly string[]): Promise<Map<string, CostoDeCompra>> {
  const costos = new Map<string, CostoDeCompra>();
  let cambiadas = Number.POSITIVE_INFINITY;
  let startAfter: Query["startAfter"];
  for (;;) {
    const faltan = skus.filter((sku) => (costos.get(sku)?.desde ?? -1) < cambiadas);
    if (faltan.length === 0) return costos;
    const facturas = await call.query({
      collection: "facturas_compra",
      orderBy: { field: "updatedAt", direction: "desc" },
      limit: POR_PAGINA,
      startAfter,
    });
    const leidas = facturas.map(({ id, data }) => comoRegistro<FacturaCompra>(id, data));
    for (const [sku, costo] of costosVigentes(faltan, leidas)) {
      if (costo.desde > (costos.get(sku)?.desde ?? -1)) costos.set(sku, costo);
    }
    const ultima = facturas.at(-1);
    if (!ultima || facturas.length < POR_PAGINA) return costos;
    cambiadas = versionOf(ultima.data);
    startAfter = { id: ultima.id, value: encodeValue(ultima.data.updatedAt) };
  }
}
