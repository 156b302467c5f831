/*
 * Turns the rows of the transfer table into events of their day, and books the count and the odd
 * records once all days are over. Transfers and count both become lists of signed movements that
 * go through `ajustar` to `moverInventario`. Each of the two writes runs inside one
 * `empresa.escribir` as the administrator, so stock, product and transfer record are handled
 * through the same `call`.
 */
import { getWarehouseStock } from "#domain/inventario/existencias";
import type { MovimientoDeProducto } from "#domain/inventario/movimiento";
import { BODEGA_PRINCIPAL } from "#domain/inventario/registros";
import { diasEntre } from "#domain/tiempo";
import type { Call } from "../../functions/function";
import { leerProductos, moverInventario } from "../../steps/inventario";
import type { CrearCapitulo } from "../capitulo";
import type { FilaTraslado } from "../datos/inventario";
import { LISTA_MAYORISTAS, LISTA_TIENDAS } from "../datos/maestros";
import type { Empresa } from "../empresa";

/** What moves between warehouses, what is missing when somebody counts, and what was entered oddly. */
export const bodegas: CrearCapitulo = (empresa) => ({
  jornada(dia) {
    // The table dates a transfer by its distance in days from today, not by a calendar date, so it
    // keeps its place when the company is built on another day.
    const hace = diasEntre(dia, empresa.hoy);
    const traslados = empresa.datos.traslados.filter(([cuando]) => cuando === hace);
    return traslados.map((traslado) => ({ hora: "06:40", ocurrir: () => trasladar(empresa, traslado) }));
  },
  async cerrar() {
    await empresa.escribir(empresa.usuario("administrador"), async (call) => {
      await contar(call, empresa.datos.conteo);
      await dejarRarezas(call);
    });
  },
});

async function trasladar(empresa: Empresa, [, origenId, destinoId, lineas]: FilaTraslado): Promise<void> {
  await empresa.escribir(empresa.usuario("administrador"), async (call) => {
    const id = empresa.id("traslado");
    // A line becomes two movements that cancel out: 12 units give -12 at the origin and +12 at the
    // destination, so the total of the product stays the same.
    const movimientos = lineas.flatMap(([sku, unidades]) => [
      { sku, bodegaId: origenId, unidades: -unidades },
      { sku, bodegaId: destinoId, unidades },
    ]);
    await ajustar(call, movimientos);
    for (const [sku, producto] of await leerProductos(
      call,
      lineas.map(([uno]) => uno),
    )) {
      // A product without a list of warehouses counts as assigned to the main one, which must stay
      // in the list when the destination is added. The set keeps a repeated transfer from listing
      // a warehouse twice.
      const asignadas = new Set([...(producto.bodegas_asignadas ?? [BODEGA_PRINCIPAL]), destinoId]);
      call.update("productos", sku, { bodegas_asignadas: [...asignadas] });
    }
    call.create("inventario_traslados", id, {
      id,
      origenId,
      destinoId,
      fecha: new Date(call.now).toISOString(),
      lineas: lineas.map(([sku, cantidad]) => ({ sku, cantidad })),
      usuario: call.actor.nombre,
    });
  });
}

async function contar(call: Call, conteo: readonly (readonly [string, number])[]): Promise<void> {
  const productos = await leerProductos(
    call,
    conteo.map(([sku]) => sku),
  );
  const diferencias = conteo.flatMap(([sku, hay]) => {
    const producto = productos.get(sku);
    // What is booked is the difference, not the count: 40 counted against 43 in stock gives -3. A
    // code that finds no product gives 0.
    const unidades = producto ? hay - getWarehouseStock(producto) : 0;
    return [{ sku, bodegaId: BODEGA_PRINCIPAL, unidades }];
  });
  await ajustar(call, diferencias);
}

async function ajustar(call: Call, movimientos: readonly MovimientoDeProducto[]): Promise<void> {
  await moverInventario(call, movimientos, { origen: "AJUSTE", documentoId: "" });
}

/** Records as people leave them: a minimum order, a list without a price, a price as a bare number. */
async function dejarRarezas(call: Call): Promise<void> {
  const productos = await leerProductos(call, ["BEB-006", "PER-010", "PER-011"]);
  for (const [sku, { precios = {} }] of productos) {
    if (sku === "BEB-006") call.update("productos", sku, { min_pedido: 6 });
    const { [LISTA_TIENDAS]: tiendas = 0, [LISTA_MAYORISTAS]: _mayoristas } = precios;
    if (sku === "PER-010") call.update("productos", sku, { precios: { [LISTA_TIENDAS]: tiendas } });
    // A price may be an object or already a bare number. Both end as a number, and an object
    // without `precio_base` gives 0.
    const base = typeof tiendas === "object" ? (tiendas.precio_base ?? 0) : tiendas;
    if (sku === "PER-011") call.update("productos", sku, { precios: { ...precios, [LISTA_TIENDAS]: base } });
  }
}
