import type { Fields } from "../documents";
import { ajustarExistencias } from "../inventario/ajuste";
import { getWarehouseStock } from "../inventario/existencias";
import { BODEGA_PRINCIPAL, type CambioInventario } from "../inventario/registros";
import { aNumero, redondearUnidades, sumaDe } from "../numero";
import { RuleFailure } from "../ruleFailure";
import { cambiosDeCatalogo } from "./cambiosCatalogo";
import { type DatosProducto, PRODUCTO_NUEVO, productoConDatos } from "./edicion";
import type { Producto } from "./producto";

/** What somebody typed of a product. All that he didn't touch is others' to change meanwhile. */
export interface EdicionDeProducto {
  /** Where it stands: under its code, unless it is older than that habit. */
  id: string;
  sku: string;
  /** Nobody has entered it yet. */
  esNuevo: boolean;
  /** What the same form has sent of it before, of which an answer may have been lost. */
  enviados?: readonly DatosProducto[];
  datos: DatosProducto;
  /** What was counted of it, by warehouse. */
  contadas: Readonly<Record<string, number>>;
  /** When that was typed. */
  contadoEn: number;
  /** The product whose stock was shown beside the count. */
  visto: Producto;
}

export interface EdicionAplicada {
  /** The fields to write; none when all of it is stored already. */
  campos: Fields;
  movimientos: CambioInventario[];
}

/**
 * The same edit, made on the product as it is stored now; null when its stock had moved before it was counted, or somebody
 * else has counted it since: then the count has to be looked at again. Others go on selling meanwhile: `desdeElConteo` is what
 * the journal says of it since the count was typed.
 */
export function aplicarEdicion(
  guardado: Producto | null,
  edicion: EdicionDeProducto,
  desdeElConteo: readonly CambioInventario[] = [],
): EdicionAplicada | null {
  const { sku, esNuevo, enviados = [], datos, contadas, visto } = edicion;
  if (!guardado && !esNuevo) throw new RuleFailure("Este producto ya no existe.", "not-found");
  const actual = { ...(guardado ?? PRODUCTO_NUEVO), sku };
  const deVerdad = Object.entries(contadas).map(([bodegaId, contada]) => {
    const hay = getWarehouseStock(actual, bodegaId);
    const movidas = sumaDe(
      desdeElConteo
        .filter((cambio) => cambio.origen !== "AJUSTE" && (cambio.bodegaId ?? BODEGA_PRINCIPAL) === bodegaId)
        .map(({ unidades }) => aNumero(unidades)),
    );
    const quedan = redondearUnidades(contada + movidas);
    // What is there as it was counted needs no second look: a lost answer may have stored it.
    const seMovio = hay !== quedan && redondearUnidades(hay - movidas) !== getWarehouseStock(visto, bodegaId);
    return { bodegaId, quedan, seMovio };
  });
  const { producto, movimientos } = ajustarExistencias(
    productoConDatos(actual, datos),
    Object.fromEntries(deVerdad.map(({ bodegaId, quedan }) => [bodegaId, quedan])),
  );
  const cambiosHasta = (otro: Producto) =>
    cambiosDeCatalogo(guardado ? [actual] : [], [otro])[0]?.campos ?? {};
  const campos = cambiosHasta(producto);
  const esPropio = enviados.some((antes) => esVacio(cambiosHasta(productoConDatos(actual, antes))));
  if (guardado && esNuevo && !esPropio && !esVacio(campos)) {
    throw new RuleFailure(
      `Ya existe un producto con el código ${sku}: ${guardado.nombre}.`,
      "already-exists",
    );
  }
  return deVerdad.some(({ seMovio }) => seMovio) ? null : { campos, movimientos };
}

const esVacio = (campos: Fields) => Object.keys(campos).length === 0;
