import { randomUUID } from "node:crypto";
import { z } from "zod";
import { type AjusteCosto, completarCostos, reajustarCostos } from "#domain/compras/ajustesCosto";
import {
  type CostoConFuente,
  corregirCostos,
  costoEntonces,
  costosConFuente,
  type Equivocados,
  equivocadosDe,
  primerosPosteriores,
} from "#domain/compras/costosCorregidos";
import type { FacturaCompra } from "#domain/compras/facturaCompra";
import { diaDeCompra } from "#domain/compras/guardado";
import { encodeValue, Timestamp } from "#domain/documents";
import { costosDeOrigen, seguirCostos } from "#domain/pedidos/mercancia";
import { diaDePedido, type LineaPedido, type Pedido } from "#domain/pedidos/pedido";
import { claveSku, type Producto } from "#domain/productos/producto";
import { comoRegistro } from "#domain/registro";
import { aMilisegundos, type Dia, momentoEnBogota } from "#domain/tiempo";
import { documentsOf, sql } from "../../documents/figures";
import type { Need, Reader } from "../../documents/transaction";
import { costosConFuenteDesde } from "../../steps/costos";
import { documentosDeOrigen } from "../../steps/devoluciones";
import { leerProductos } from "../../steps/inventario";
import { type Call, defineFunction } from "../function";
import { idSchema } from "../payload";

/** What a purchase tells of its goods, and from which day on. */
interface Costos {
  desde: string;
  porSku: ReadonlyMap<string, number>;
  /** The wrong costs that it has stated, and what these products cost by all purchases that hold. */
  equivocados: Equivocados;
  dichos: readonly CostoConFuente[];
}

type CostosConProductos = Costos & { productos: ReadonlyMap<string, Producto> };

/** So many orders change together. */
const POR_TRANSACCION = 50;

/**
 * Tells orders what their goods cost, where they were sold before any purchase said so, or with what this one said wrongly.
 * Twice gives the same. A purchase may be dated years back: the orders since then are looked through beside the transactions,
 * and few change at a time.
 */
export const reconciliarAjustesCostoPedidoSeguro = defineFunction({
  name: "reconciliarAjustesCostoPedidoSeguro",
  permission: ["compras:crear", "compras:editar", "compras:eliminar", "compras:recibir_mercancia"],
  payload: z.object({ facturaCompraId: idSchema, soloRevertir: z.boolean().nullish() }),
  inPortions: true,
  async run(call, { facturaCompraId, soloRevertir }) {
    const otras = await costosDeOtras(call, facturaCompraId);
    const leerCostos = (reader: Reader) =>
      leerCostosDeCompra(reader, facturaCompraId, { otras, seFue: soloRevertir === true });
    const ajustes = await ajustesDeCompra(call, facturaCompraId);
    const ajustados = ajustes.map(({ pedidoId }) => pedidoId);
    const pedidos = [...new Set([...ajustados, ...(await pedidosPorAjustar(call, await leerCostos(call)))])];
    for (let primero = 0; primero < pedidos.length; primero += POR_TRANSACCION) {
      const ids = new Set(pedidos.slice(primero, primero + POR_TRANSACCION));
      const anotados = ajustes.flatMap(({ id, pedidoId }) => (ids.has(pedidoId) ? [id] : []));
      const needs: Need[] = [
        { collection: "pedidos", ids: [...ids] },
        { collection: "ajustes_costo_pedido", ids: anotados },
      ];
      await call.inTransaction(async (tx) => {
        // The purchase may have changed since the orders were looked for.
        const costos = await leerCostos(tx);
        const productos = await leerProductos(tx, costos.equivocados.keys());
        const vigentes = await tx.getMany("ajustes_costo_pedido", anotados);
        const suyos = [...vigentes].map(([id, data]) => comoRegistro<AjusteCosto>(id, data));
        for (const id of ids) {
          const delPedido = suyos.filter(({ pedidoId }) => pedidoId === id);
          await reajustarPedido(tx, { facturaCompraId, pedidoId: id }, delPedido, { ...costos, productos });
        }
      }, needs);
    }
    return {};
  },
});

/** One that was deleted has left what it had told. */
async function leerCorregidos(reader: Reader, id: string): Promise<Equivocados> {
  const guardada =
    (await reader.get("facturas_compra", id)) ?? (await reader.get("facturas_compra_eliminadas", id));
  return equivocadosDe(comoRegistro<FacturaCompra>(id, guardada ?? {}).costosCorregidos);
}

async function costosDeOtras(reader: Reader, id: string): Promise<CostoConFuente[]> {
  const dichos = await costosConFuenteDesde(reader, await leerCorregidos(reader, id));
  return dichos.filter(({ facturaCompraId }) => facturaCompraId !== id);
}

async function leerCostosDeCompra(
  reader: Reader,
  facturaCompraId: string,
  { otras, seFue }: { otras: readonly CostoConFuente[]; seFue: boolean },
): Promise<Costos> {
  const guardada = seFue ? null : await reader.get("facturas_compra", facturaCompraId);
  const factura = guardada && comoRegistro<FacturaCompra>(facturaCompraId, guardada);
  const suyas = costosConFuente(factura);
  return {
    desde: factura && suyas.length > 0 ? diaDeCompra(factura) : "",
    porSku: new Map(suyas.map(({ sku, costo }) => [sku, costo])),
    equivocados: await leerCorregidos(reader, facturaCompraId),
    dichos: [...otras, ...suyas],
  };
}

async function ajustesDeCompra(
  reader: Reader,
  facturaCompraId: string,
): Promise<(AjusteCosto & { id: string })[]> {
  const ajustes = await reader.query({
    collection: "ajustes_costo_pedido",
    filters: [{ field: "facturaCompraId", operator: "==", value: facturaCompraId }],
  });
  return ajustes.map(({ id, data }) => comoRegistro<AjusteCosto>(id, data));
}

/** The orders since the purchase that hold one of its products without a cost, or with one that it has put right. */
async function pedidosPorAjustar(
  call: Call,
  { desde, porSku, equivocados }: Omit<Costos, "dichos">,
): Promise<string[]> {
  const suyos = [...equivocados.values()];
  const costos = new Set(suyos.flatMap((uno) => [...uno.costos].map(String)));
  const momentos = suyos.map((uno) => uno.desde);
  if (desde !== "") momentos.push(momentoEnBogota(desde));
  if (momentos.length === 0) return [];
  const momento = JSON.stringify(encodeValue(Timestamp.fromMillis(Math.min(...momentos))));
  const pedidos = await call.figures<{ id: string; skus: (string | null)[] }>(sql`
    SELECT id, skus FROM ${documentsOf("pedidos")} AS pedido, LATERAL (
      SELECT array_agg(parte ->> 'sku') AS skus
      FROM (VALUES (data -> 'items'), (data -> 'registroEntrega' -> 'quitadas')) AS lista (lineas),
        jsonb_array_elements(CASE jsonb_typeof(lineas) WHEN 'array' THEN lineas END) AS linea,
        jsonb_array_elements(
          CASE jsonb_typeof(linea -> 'componentes') WHEN 'array' THEN linea -> 'componentes' ELSE '[]' END || linea
        ) AS parte
      WHERE coalesce(parte ->> 'costoContableSnapshot', '0') = ANY(${["0", "", ...costos]})
    ) AS por_ajustar
    WHERE (data -> 'createdAt'::text) >= ${momento}::jsonb AND skus IS NOT NULL ORDER BY id`);
  const sonSuyos = (sku: string) => porSku.has(sku) || equivocados.has(sku);
  return pedidos.filter(({ skus }) => skus.some((sku) => sonSuyos(claveSku(sku)))).map(({ id }) => id);
}

async function reajustarPedido(
  call: Call,
  { pedidoId, facturaCompraId }: Pick<AjusteCosto, "facturaCompraId" | "pedidoId">,
  anotados: readonly (AjusteCosto & { id: string })[],
  costos: CostosConProductos,
): Promise<void> {
  const guardado = await call.get("pedidos", pedidoId);
  const { items = [], ...pedido } = comoRegistro<Pedido>(pedidoId, guardado ?? {});
  // What was corrected to none may be brought back, and costs then what the others do.
  const quitadas = pedido.registroEntrega?.quitadas ?? [];
  const vendido = { momento: aMilisegundos(pedido.createdAt), dia: diaDePedido(pedido).slice(0, 10) };
  const alDia = costosAlDia([...items, ...quitadas], vendido, { anotados, facturaCompraId }, costos);
  if (!alDia) return;
  for (const { id } of alDia.sobran) call.delete("ajustes_costo_pedido", id);
  for (const ajuste of alDia.ajustes) {
    call.create("ajustes_costo_pedido", randomUUID(), { ...ajuste, pedidoId } satisfies AjusteCosto);
  }
  if (!guardado) return;
  call.update("pedidos", pedidoId, {
    items: alDia.lineas.slice(0, items.length),
    ...(quitadas.length > 0 && { "registroEntrega.quitadas": alDia.lineas.slice(items.length) }),
  });
  // It may exchange what another one had sold, while some of its own sale comes back with a third.
  for (const origenId of [pedido.pedidoOrigenId, pedidoId]) {
    if (origenId) await seguirEnDocumentos(call, origenId);
  }
}

/**
 * The lines of an order with what their goods had cost, by this purchase and all others, and how the notes about its costs
 * change with that. Null: nothing changes.
 */
function costosAlDia(
  lineas: readonly LineaPedido[],
  vendido: { momento: number; dia: Dia },
  {
    anotados,
    facturaCompraId,
  }: { anotados: readonly (AjusteCosto & { id: string })[]; facturaCompraId: string },
  { desde, porSku, equivocados, dichos, productos }: CostosConProductos,
) {
  const esDespues = desde !== "" && vendido.dia >= desde;
  const reajustadas = reajustarCostos(lineas, anotados, esDespues ? porSku : new Map());
  const corregidas = corregirCostos(reajustadas?.items ?? lineas, vendido.momento, equivocados, (sku) =>
    costoEntonces(
      productos.get(sku) ?? {},
      dichos.filter((uno) => uno.sku === sku),
      vendido.momento,
    ),
  );
  if (corregidas === lineas) return null;
  // What is left without a cost has that of the first purchase which told one after the sale, as if it had never had another.
  const primeros = primerosPosteriores(dichos, vendido);
  const completas = completarCostos(
    corregidas,
    new Map([...primeros].map(([sku, { costo }]) => [sku, costo])),
  );
  const deEsta = (reajustadas?.ajustes ?? []).map((ajuste) => ({ ...ajuste, facturaCompraId }));
  const deOtras = (completas?.ajustes ?? []).map((ajuste) => ({
    ...ajuste,
    facturaCompraId: primeros.get(ajuste.sku)?.facturaCompraId ?? facturaCompraId,
  }));
  return {
    lineas: completas?.items ?? corregidas,
    ajustes: [...deEsta, ...deOtras],
    sobran: reajustadas ? anotados : [],
  };
}

/** What comes back of an order, or is exchanged for it, has the cost of its sale. */
async function seguirEnDocumentos(call: Call, origenId: string): Promise<void> {
  const origen = comoRegistro<Pedido>(origenId, (await call.get("pedidos", origenId)) ?? {});
  const documentos = await documentosDeOrigen(call, origenId);
  const deOrigen = costosDeOrigen(origen, documentos);
  for (const { id, items = [] } of documentos) {
    const alDia = seguirCostos(items, deOrigen);
    if (alDia) call.update("pedidos", id, { items: alDia });
  }
}
