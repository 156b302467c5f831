import type { Coleccion } from "#domain/colecciones";
import { recordsIn, valueAt } from "#domain/documents";
import { BODEGA_PRINCIPAL } from "#domain/inventario/registros";
import { aNumero } from "#domain/numero";
import { numeroConPrefijo } from "#domain/pedidos/numeracion";
import { claveSku } from "#domain/productos/producto";
import { CUENTA_CLIENTES } from "#domain/tesoreria/registros";
import { aTexto } from "#domain/texto";
import { estaPorHacer } from "#domain/visitas/visita";
import { STREAM_DOCUMENT } from "../../documents/ordersStream";
import { memoriaDe, numerosElegidos } from "../../steps/numeracion";
import type { Libros, Relacion } from "./libros";

/** Orders may belong to a kind of work in place of a person. */
const VENDEDORES_FIJOS = ["vendedor", "mercaderista", "administrativo"];

/**
 * Whatever a record in use names exists. Journals also name what was deleted since, and closed routes keep the orders
 * that they had.
 */
export const referencias: Relacion = async (libros) => {
  const rotas: string[] = [];
  const existe = async (collection: Coleccion, otros: readonly string[] = []) => {
    const ids = new Set([...(await libros.ids(collection)), ...otros]);
    return (quien: string, id: string | null | undefined) => {
      if (id && !ids.has(id)) rotas.push(`${quien} nombra ${collection}/${id}, que no existe.`);
    };
  };
  const cliente = await existe("clientes");
  const producto = await existe("productos");
  const usuario = await existe("usuarios", VENDEDORES_FIJOS);
  const pedido = await existe("pedidos");
  const manifiesto = await existe("manifiestos_entrega");
  const bodega = await existe("inventario_bodegas");
  const cuenta = await existe("tesoreria_cuentas", [CUENTA_CLIENTES, ...(await libros.ids("pos_cajas"))]);

  for (const uno of await libros.todos("pedidos")) {
    const quien = `El pedido ${uno.id}`;
    cliente(quien, uno.clienteId);
    usuario(quien, uno.vendedorId);
    usuario(quien, uno.entregadorAsignadoId);
    manifiesto(quien, uno.manifiestoId);
    for (const { sku, componentes, cambioRecibido } of uno.items ?? []) {
      if (componentes?.length)
        for (const componente of componentes) producto(quien, claveSku(componente.sku));
      else producto(quien, claveSku(sku));
      if (cambioRecibido) producto(quien, claveSku(cambioRecibido.sku));
    }
  }
  for (const uno of await libros.todos("manifiestos_entrega")) {
    usuario(`El manifiesto ${uno.id}`, uno.entregadorId);
    if (uno.estado === "FINALIZADO") continue;
    for (const id of uno.pedidosIds ?? []) pedido(`El manifiesto ${uno.id}`, id);
  }
  for (const uno of await libros.todos("cartera_facturas")) {
    if (uno.estado === "CANCELADO") continue;
    cliente(`La factura a crédito ${uno.id}`, uno.clienteId);
    pedido("Una factura a crédito", uno.id);
  }
  for (const uno of await libros.todos("facturas_compra")) {
    bodega(`La compra ${uno.id}`, uno.bodegaId ?? BODEGA_PRINCIPAL);
    for (const { sku } of uno.lineas ?? []) producto(`La compra ${uno.id}`, claveSku(sku));
  }
  for (const uno of await libros.todos("historial_cambios_inventario")) {
    producto(`El movimiento de inventario ${uno.id}`, uno.sku);
    bodega(`El movimiento de inventario ${uno.id}`, uno.bodegaId);
  }
  for (const uno of await libros.todos("tesoreria_movimientos")) {
    cuenta(`El movimiento de tesorería ${uno.id}`, uno.cuentaDebe);
    cuenta(`El movimiento de tesorería ${uno.id}`, uno.cuentaHaber);
  }
  for (const uno of await libros.todos("clientes_visitas")) {
    // What was made or called off stays as it was when its client is deleted.
    if (estaPorHacer(uno)) cliente(`La visita ${uno.id}`, uno.clienteCodigo);
    usuario(`La visita ${uno.id}`, uno.mercaderistaId);
  }
  return rotas;
};

/**
 * Invoice numbers of a prefix follow each other, none is given twice, and the numbering goes on after the last: but for
 * the numbers with which a person had it go on.
 */
export const numeros: Relacion = async (libros) => {
  const maestro = (await libros.todos("configuracion")).find(({ id }) => id === "maestroNumeraciones");
  const facturas = await facturasDadas(libros);
  const memorias = new Map((await libros.documentos("secuencias")).map(({ id, data }) => [id, data]));
  return recordsIn(maestro?.numeraciones).flatMap(({ prefijo: suyo, siguienteNum }) => {
    const prefijo = aTexto(suyo);
    const elegidos = new Set(numerosElegidos(memorias.get(memoriaDe(prefijo))));
    const dados = facturas
      .map((facturaNum) => numeroConPrefijo(facturaNum, prefijo))
      .filter((numero) => numero > 0)
      .sort((a, b) => a - b);
    const saltos = dados.filter((numero, i) => {
      const anterior = dados[i - 1];
      if (anterior === undefined || numero === anterior + 1) return false;
      return numero === anterior || !elegidos.has(numero);
    });
    const rotas = saltos.map((numero) => `La factura ${prefijo}${numero} no sigue a la anterior.`);
    const ultimo = dados.at(-1);
    const siguiente = aNumero(siguienteNum);
    if (ultimo === undefined || siguiente === ultimo + 1) return rotas;
    if (siguiente > ultimo && elegidos.has(siguiente)) return rotas;
    return [...rotas, `Tras la factura ${prefijo}${ultimo} seguiría la ${siguiente}.`];
  });
};

/** Of all orders, and of those deleted since: their events still tell the number that they had. */
async function facturasDadas(libros: Libros): Promise<string[]> {
  const vivas = new Map(
    (await libros.documentos("pedidos")).map(({ id, data }) => [id, aTexto(data.facturaNum)]),
  );
  const borradas = new Map<string, string>();
  // Events of a stream that was here before tell of the orders of another company.
  const corriente = (await libros.documentos("sistema_sync")).find(({ id }) => id === STREAM_DOCUMENT.id);
  for (const { data } of await libros.documentos("erp_sync_events_v2")) {
    if (valueAt(data, "position.streamId") !== corriente?.data.streamId) continue;
    const id = aTexto(data.entityId);
    const facturaNum = aTexto(valueAt(data, "payload.facturaNum"));
    if (!vivas.has(id) && facturaNum) borradas.set(id, facturaNum);
  }
  return [...vivas.values(), ...borradas.values()];
}
