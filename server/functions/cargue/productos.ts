/*
 * Turns an uploaded product list into a preview of its effects and a `guardar` that writes them.
 * Rows are matched to stored products by normalized code; an accepted row becomes a proposed
 * product, and one that counts stock can also yield a movement. Problems are collected with their
 * line instead of ending the run at the first one. Reading, comparing and checking rights come
 * before the result is returned, so `guardar` works from the maps and lists built during that same
 * call.
 */
import { type AvisoDeCargue, avisoDeCentavos, avisoDePrecios } from "#domain/cargue/avisos";
import {
  clavesDeFilas,
  conClaves,
  type ErrorDeFila,
  errorDeRepetida,
  leerFilas,
  motivoDe,
} from "#domain/cargue/filas";
import type { Existencias } from "#domain/cargue/funciones";
import {
  columnasDeProductos,
  type MaestrosDeProducto,
  PRODUCTO_SIN_DATOS,
  productoCargado,
} from "#domain/cargue/productos";
import { nombresQueFaltan } from "#domain/configuracion/entradas";
import { encodeValue, recordsIn, Timestamp, type Value } from "#domain/documents";
import { getWarehouseStock } from "#domain/inventario/existencias";
import type { MovimientoDeProducto } from "#domain/inventario/movimiento";
import { BODEGA_PRINCIPAL } from "#domain/inventario/registros";
import { redondearUnidades } from "#domain/numero";
import { type CambioDeProducto, cambiosDeCatalogo } from "#domain/productos/cambiosCatalogo";
import { mismosPrecios, tienePrecio } from "#domain/productos/edicion";
import { claveSku, type Producto, seVende } from "#domain/productos/producto";
import { notaDeRetiro } from "#domain/punto-venta/enVenta";
import { aTexto } from "#domain/texto";
import type { Reader } from "../../documents/transaction";
import { anotarCategorias, leerCategorias } from "../../steps/categorias";
import { leerProductos, moverInventario } from "../../steps/inventario";
import { leerListasDePrecios } from "../../steps/listas";
import { recordarPrecios } from "../../steps/precios";
import type { Call } from "../function";
import { avisoDeBarras } from "./barras";
import type { Cargar } from "./cargarListaSeguro";
import { avisoDeCeros, codigosSinCeros } from "./ceros";

/** Products by their code: described, priced, and counted in the main warehouse. */
export const cargarProductos: Cargar = async (call, enviada, { soloRevisar, habia, revisadaEn }) => {
  const listas = await leerListasDePrecios(call);
  const columnas = columnasDeProductos(listas.filter(({ nombre }) => nombre !== ""));
  const escritos = clavesDeFilas(enviada, columnas).map(claveSku);
  const conocidos = await leerProductos(call, escritos);
  // Only codes that matched nothing are tried again. What this finds joins `conocidos` below, so
  // later lookups need not know which way a product was found.
  const sinCeros = await codigosSinCeros(
    call,
    "productos",
    escritos.filter((sku) => !conocidos.has(sku)),
  );
  for (const [sku, producto] of await leerProductos(call, sinCeros.values())) conocidos.set(sku, producto);
  // The replaced codes go into the table before its rows are read, so `datos.sku` can be looked up
  // in `conocidos` directly.
  const tabla = conClaves(enviada, columnas, sinCeros);
  // For a known code the reader gets the stored product to write its cells from; for an unknown
  // one the callback gives undefined.
  const leida = leerFilas(tabla, columnas, PRODUCTO_SIN_DATOS, (clave) => {
    const sku = claveSku(clave);
    const conocido = conocidos.get(sku);
    return (
      conocido && {
        datos: { ...PRODUCTO_SIN_DATOS, sku },
        celda: ({ escribir }) => escribir?.({ ...conocido, sku }),
      }
    );
  });
  const maestros = await leerMaestros(call);
  const errores: ErrorDeFila[] = [...leida.errores];
  const vistos = new Map<string, number>();
  const propuestos: (Producto & { sku: string })[] = [];
  const movimientos: MovimientoDeProducto[] = [];
  const hay: Existencias = {};
  const seMovieron = new Map<string, number>();
  for (const { linea, datos } of leida.filas) {
    const conocido = conocidos.get(datos.sku) ?? null;
    // When `productoCargado` throws, neither push below happens: the row leaves its reason and no
    // proposal.
    const motivo = motivoDe(() => {
      const propuesto = productoCargado(conocido, datos, maestros);
      propuestos.push(propuesto);
      // A category that this row introduces joins the list at once, so later rows are checked
      // against it too.
      maestros.categorias.push(...nombresQueFaltan(maestros.categorias, [aTexto(propuesto.categoria)]));
    });
    // Repetition is only looked for in a row that was accepted, so a refused row isn't noted in
    // `vistos` and yields one error.
    const error = motivo ? { linea, motivo } : errorDeRepetida(vistos, datos.sku, linea);
    if (error) errores.push(error);
    const { existencias } = datos;
    // An absent count leaves the stock alone. A count of 0 is a figure like others and goes on.
    if (existencias === undefined) continue;
    const ahora = getWarehouseStock(conocido ?? {});
    // The count is measured against the stock that the reviewer saw, so later sales stay deducted.
    // Seen 10, counted 12, now 8 after selling 2: the movement is +2 and leaves 10, which is 12
    // less the 2 sold.
    const antes = habia[linea] ?? ahora;
    hay[linea] = antes;
    if (antes !== ahora) seMovieron.set(datos.sku, linea);
    const unidades = redondearUnidades(existencias - antes);
    if (unidades !== 0) movimientos.push({ sku: datos.sku, bodegaId: BODEGA_PRINCIPAL, unidades });
  }

  // Stock that differs from what was reviewed is no error by itself; only an adjustment made since
  // then is.
  for (const sku of await corregidosDesde(call, [...seMovieron.keys()], revisadaEn)) {
    errores.push({
      linea: seMovieron.get(sku) ?? 0,
      motivo: `Alguien corrigió las existencias de ${sku} mientras revisabas la lista.`,
    });
  }

  const presentes = [...conocidos].map(([sku, producto]) => ({ ...producto, sku }));
  const cambios = cambiosDeCatalogo(presentes, propuestos);
  const suben = propuestos.filter((producto) => !mismosPrecios(conocidos.get(producto.sku) ?? {}, producto));
  // This also runs for a mere review, so a preview asks for the same rights as the load.
  exigirPermisos(call, cambios, { precios: suben.length > 0, existencias: movimientos.length > 0 });
  const seQuedan = propuestos.flatMap((despues) => {
    const antes = conocidos.get(despues.sku);
    return antes ? [{ antes, despues }] : [];
  });
  const entran = propuestos.filter(({ sku }) => !conocidos.has(sku));
  const gratis = entran.filter((uno) => seVende(uno) && !tienePrecio(uno));
  // The first count of a new product isn't announced as a change of stock.
  const contados = movimientos.filter(({ sku }) => conocidos.has(sku));
  const avisos: AvisoDeCargue[] = [
    ...avisoDeCeros(sinCeros),
    avisoDePrecios(seQuedan),
    ...avisoDeCentavos(entran),
    { sobre: "SIN_PRECIO", cuantos: gratis.length },
    { sobre: "EXISTENCIAS", cuantos: contados.length },
    // Once the list is loaded nobody reads it, and others wait.
    ...(soloRevisar ? await avisoDeBarras(call, cambios) : []),
  ];
  const nuevos = cambios.filter(({ nuevo }) => nuevo).length;
  // A product with both changed fields and a movement counts once. With 5 proposed, 1 new, 2
  // changed and movements for one of those and one other, 4 are touched: 3 changed and 1 equal.
  const tocados = new Set([...cambios, ...movimientos].map(({ sku }) => sku));
  return {
    nuevos,
    cambiados: tocados.size - nuevos,
    iguales: propuestos.length - tocados.size,
    errores: errores.toSorted((a, b) => a.linea - b.linea),
    ignoradas: leida.ignoradas,
    habia: hay,
    avisos: avisos.filter(({ cuantos }) => cuantos > 0),
    cambian: leida.filas.flatMap(({ linea, datos }) => (tocados.has(datos.sku) ? [linea] : [])),
    async guardar() {
      await anotarCategorias(
        call,
        propuestos.map(({ categoria }) => aTexto(categoria)),
      );
      // What is remembered are the products as they were before this load; a new one has no entry
      // in `conocidos` and drops out.
      await recordarPrecios(
        call,
        suben.flatMap(({ sku }) => conocidos.get(sku) ?? []),
      );
      // Within this loop `escritos` are the fields of one change, not the codes read above.
      for (const { sku, id, nuevo, campos: escritos } of cambios) {
        if (nuevo) call.create("productos", id, escritos);
        // Prices are replaced whole: one of 0 is taken away.
        else
          call.update("productos", id, {
            ...escritos,
            ...notaDeRetiro(conocidos.get(sku) ?? null, escritos, call.now),
          });
      }
      // Stock comes last because a movement may belong to a product that the loop has just
      // created. The origin is the one `corregidosDesde` filters by.
      await moverInventario(call, movimientos, {
        origen: "AJUSTE",
        documentoId: "",
        motivo: "Lista cargada",
      });
    },
  };
};

/** What was sold since somebody counted is taken off his count; what somebody else has counted since can't be added to it. */
async function corregidosDesde(
  reader: Reader,
  skus: readonly string[],
  momento: number,
): Promise<Set<string>> {
  if (skus.length === 0) return new Set();
  const movidos = await reader.query({
    collection: "historial_cambios_inventario",
    filters: [
      { field: "sku", operator: "in", value: [...skus] },
      { field: "createdAt", operator: ">=", value: encodeValue(Timestamp.fromMillis(momento)) },
    ],
  });
  const corregidos = movidos.filter(
    ({ data }) => data.origen === "AJUSTE" && data.bodegaId === BODEGA_PRINCIPAL,
  );
  return new Set(corregidos.map(({ data }) => aTexto(data.sku)));
}

/** Each kind of figure has its right, whoever may load the rest of a product. */
function exigirPermisos(
  { actor }: Call,
  cambios: readonly CambioDeProducto[],
  { precios, existencias }: { precios: boolean; existencias: boolean },
): void {
  const campos = new Set(cambios.flatMap((cambio) => Object.keys(cambio.campos)));
  if (precios) actor.require(["cargue:precios"], "No tienes permiso para cargar precios.");
  // `delete` tells whether the field was there and takes it out, so what is left at the end
  // belongs to the general right. Changing cost and name asks for both `cargue:costos` and
  // `cargue:productos`.
  if (campos.delete("costo")) actor.require(["cargue:costos"], "No tienes permiso para cargar costos.");
  campos.delete("precios");
  if (campos.size > 0) actor.require(["cargue:productos"], "No tienes permiso para cargar productos.");
  if (existencias) {
    actor.require(["inventario:ajustar_stock"], "No tienes permiso para ajustar existencias.");
  }
}

/**
 * The categories are typed as a plain mutable list because the loop over the rows appends to them.
 */
async function leerMaestros(call: Call): Promise<MaestrosDeProducto & { categorias: Value[] }> {
  const empaques = await call.get("configuracion", "maestroEmpaques");
  return {
    categorias: await leerCategorias(call),
    empaques: recordsIn(empaques?.items).map(({ nombre }) => ({ nombre: aTexto(nombre) })),
  };
}
