import { anotarCostos, costosDeCompra } from "#domain/compras/costos";
import { anotarCorregidos, costoEntonces, momentosDeCostos } from "#domain/compras/costosCorregidos";
import { estaAnulada, type FacturaCompra } from "#domain/compras/facturaCompra";
import type { Producto } from "#domain/productos/producto";
import { costosConFuenteDesde } from "../../steps/costos";
import type { Call } from "../function";
import { compraCorregida } from "./mismoPapel";

type Compra = FacturaCompra & { id: string };

/** What a purchase that is saved notes of the costs that it tells: since when, and which ones were wrong until now. */
export async function costosDichos(
  call: Call,
  antes: Compra | null,
  compra: Compra,
  productos: ReadonlyMap<string, Producto>,
): Promise<Required<Pick<FacturaCompra, "costosDesde" | "costosCorregidos">>> {
  const corregida = antes ?? (await compraCorregida(call, compra));
  const seRetoma = !antes || estaAnulada(antes);
  const costosDesde = anotarCostos(momentosDeCostos(corregida, { seRetoma }), compra, call.moment);
  const despues = { ...compra, costosDesde };
  const entretanto = await costosEntretanto(call, corregida, despues, productos);
  return { costosDesde, costosCorregidos: anotarCorregidos(corregida, despues, entretanto) };
}

/**
 * What products cost until now by other purchases, although this one should have told their cost before: it was entered for
 * other products, or deleted by mistake.
 */
async function costosEntretanto(
  call: Call,
  antes: FacturaCompra | null,
  despues: Compra,
  productos: ReadonlyMap<string, Producto>,
): Promise<Map<string, number>> {
  const dichos = costosDeCompra(antes);
  const tarde = [...costosDeCompra(despues)].filter(
    ([sku, { desde }]) => !dichos.has(sku) && desde < call.moment,
  );
  if (tarde.length === 0) return new Map();
  const todos = await costosConFuenteDesde(call, new Map(tarde));
  return new Map(
    tarde.flatMap(([sku, { desde }]) => {
      const producto = productos.get(sku) ?? {};
      const { costo = 0, costoDeCompras } = producto;
      // What somebody has typed since is no purchase's to put right.
      if (costoDeCompras && costoDeCompras.dicho !== costo) return [];
      const deOtras = todos.filter((uno) => uno.sku === sku && uno.facturaCompraId !== despues.id);
      return [[sku, costoEntonces(producto, deOtras, desde)]];
    }),
  );
}
