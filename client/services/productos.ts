import { type DocumentRecord, Timestamp, versionOf } from "#domain/documents";
import type { CambioInventario } from "#domain/inventario/registros";
import { claveSku } from "#domain/productos/producto";
import { DOCUMENT_ID } from "#domain/protocol";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { backendDb, consultasPor } from "../data";
import { mirror } from "./mirror";

const MOVIMIENTOS = "historial_cambios_inventario";
const MOVIMIENTOS_POR_PAGINA = 50;

/** A movement with the number by which people know its order. */
export type MovimientoDeProducto = CambioInventario & { id: string; facturaNum: string };

/**
 * How the stock of a product came about, the newest movements first. `cursor`: the last one that is known already;
 * `conPedidos`: for whoever may read orders.
 */
export async function leerMovimientos(
  sku: string,
  cursor: string,
  { conPedidos }: { conPedidos: boolean },
): Promise<{ filas: MovimientoDeProducto[]; siguiente: string | null }> {
  // They never change: the one where a page ended says where the next one begins.
  const data = cursor === "" ? null : await backendDb.get(MOVIMIENTOS, cursor);
  const hallados = await backendDb.query({
    collection: MOVIMIENTOS,
    filters: [{ field: "sku", operator: "==", value: claveSku(sku) }],
    orderBy: { field: "createdAt", direction: "desc" },
    limit: MOVIMIENTOS_POR_PAGINA,
    ...(data && { startAfter: { id: cursor, data } }),
  });
  const cambios = hallados.map(({ id, data: cambio }) => comoRegistro<CambioInventario>(id, cambio));
  const deVentas = cambios.flatMap(({ origen, documentoId }) =>
    origen !== "COMPRA" && documentoId ? [documentoId] : [],
  );
  const pedidos = conPedidos ? await buscar("pedidos", DOCUMENT_ID, [...new Set(deVentas)]) : [];
  const numeros = new Map(pedidos.map((pedido) => [pedido.id, aTexto(pedido.data.facturaNum)]));
  return {
    filas: cambios.map((cambio) => ({ ...cambio, facturaNum: numeros.get(cambio.documentoId ?? "") ?? "" })),
    siguiente: hallados.length < MOVIMIENTOS_POR_PAGINA ? null : (hallados.at(-1)?.id ?? null),
  };
}

/** What has moved the stock of a product since then. */
export async function movimientosDesde(sku: string, momento: number): Promise<CambioInventario[]> {
  const hallados = await backendDb.query({
    collection: MOVIMIENTOS,
    filters: [
      { field: "sku", operator: "==", value: claveSku(sku) },
      { field: "createdAt", operator: ">=", value: Timestamp.fromMillis(momento) },
    ],
  });
  return hallados.map(({ id, data }) => comoRegistro<CambioInventario>(id, data));
}

/** The stored products behind these SKUs. Most stand under their SKU, older ones only hold it. */
async function resolverReferenciasProductos(skus: Iterable<string>): Promise<Map<string, DocumentRecord>> {
  const buscados = [...new Set([...skus].map(claveSku))].filter((sku) => sku !== "");
  const productos = new Map(
    (await buscar("productos", DOCUMENT_ID, buscados)).map((producto) => [producto.id, producto]),
  );
  const faltantes = buscados.filter((sku) => !productos.has(sku));
  for (const producto of await buscar("productos", "sku", faltantes)) {
    const sku = claveSku(producto.data.sku);
    if (!productos.has(sku)) productos.set(sku, producto);
  }
  return productos;
}

async function buscar(
  collection: string,
  field: string,
  values: readonly string[],
): Promise<DocumentRecord[]> {
  const questions = consultasPor(collection, field, values);
  const found = await Promise.all(questions.map((question) => backendDb.query(question)));
  return found.flat();
}

/** Shows the stock that an order has just moved, without waiting for its change events. */
export async function refrescarProductosLocales(skus: Iterable<string>): Promise<void> {
  const productos = await resolverReferenciasProductos(skus);
  await Promise.all(
    [...productos.values()].map(({ id, data }) =>
      mirror("productos", id, { ...data, id }, { merge: false, versionMillis: versionOf(data) }),
    ),
  );
}
