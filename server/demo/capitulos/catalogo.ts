/*
 * Creates the products of the chosen categories and their opening stock in one write, before the
 * first day. `articulosDe` supplies the articles and `producto` turns each into a record, using
 * its position for the barcode and for stock checking. Product and history entry are written as a
 * pair, so the history accounts for the stock from the start.
 */
import { randomUUID } from "node:crypto";
import { roundToCents } from "#domain/dinero";
import type { Producto } from "#domain/productos/producto";
import type { CrearCapitulo } from "../capitulo";
import { type Articulo, articulosDe, existenciaDeseada, precioMayorista } from "../datos/catalogo";
import { LISTA_MAYORISTAS, LISTA_TIENDAS } from "../datos/maestros";

/** The products, each with the stock that the company began with as its first adjustment. */
export const catalogo: CrearCapitulo = (empresa) => ({
  async fundar() {
    const articulos = articulosDe(empresa.datos.categorias);
    await empresa.escribir(empresa.usuario("administrador"), async (call) => {
      for (const [i, articulo] of articulos.entries()) {
        const { sku } = articulo;
        // An article starts with at least 24 units, however low its desired stock is.
        const inicial = Math.max(24, existenciaDeseada(articulo));
        call.create("productos", sku, { ...producto(articulo, i), stock_disponible: inicial });
        // Units and resulting stock are equal because the product had nothing before this entry.
        call.create("historial_cambios_inventario", randomUUID(), {
          sku,
          bodegaId: "principal",
          unidades: inicial,
          existencia: inicial,
          origen: "AJUSTE",
          documentoId: "",
          motivo: "Inventario inicial",
          usuario: call.actor.nombre,
          usuarioId: call.actor.userId,
        });
      }
    });
  },
});

function producto(articulo: Articulo, posicion: number): Producto {
  const { sku, nombre, presentacion, categoria, linea, precio, costo } = articulo;
  // The margin is a share of the price, not of the cost: a price of 10,000 with a cost of 7,500
  // gives 25.
  const enLista = (precio_base: number) => ({
    precio_base,
    costo,
    margen: roundToCents(((precio_base - costo) / precio_base) * 100),
  });
  // The position makes the barcode unique: 2 gives 1,000,074, padded to 01000074 behind the
  // prefix, 13 digits in all. Positions 0, 4, 8 and so on have their stock checked.
  return {
    sku,
    nombre,
    presentacion,
    categoria,
    linea,
    costo,
    descripcion: `${nombre}. ${presentacion}.`,
    codigoBarras: `77098${String(1_000_000 + posicion * 37).padStart(8, "0")}`,
    activo: true,
    validar_stock: posicion % 4 === 0,
    empaque: "UNIDAD",
    min_pedido: 0,
    precios: { [LISTA_TIENDAS]: enLista(precio), [LISTA_MAYORISTAS]: enLista(precioMayorista(precio)) },
  };
}
