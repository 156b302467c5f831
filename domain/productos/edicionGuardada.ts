import type { Fields } from "../documents";
import { ajustarExistencias } from "../inventario/ajuste";
import { getWarehouseStock } from "../inventario/existencias";
import type { CambioInventario } from "../inventario/registros";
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
  datos: DatosProducto;
  /** What was counted of it, by warehouse. */
  contadas: Readonly<Record<string, number>>;
  /** The product whose stock was shown beside the count. */
  visto: Producto;
}

export interface EdicionAplicada {
  /** The fields to write; none when all of it is stored already. */
  campos: Fields;
  movimientos: CambioInventario[];
}

/**
 * The same edit, made on the product as it is stored now; null when its stock has moved since it was counted, and
 * somebody has to look at the count again.
 */
export function aplicarEdicion(
  guardado: Producto | null,
  edicion: EdicionDeProducto,
): EdicionAplicada | null {
  const { sku, esNuevo, datos, contadas, visto } = edicion;
  if (!guardado && !esNuevo) throw new RuleFailure("Este producto ya no existe.", "not-found");
  const actual = { ...(guardado ?? PRODUCTO_NUEVO), sku };
  const seMovio = ([bodegaId, contada]: [string, number]) => {
    const hay = getWarehouseStock(actual, bodegaId);
    // What is there as it was counted needs no second look: a lost answer may have stored it.
    return hay !== getWarehouseStock(visto, bodegaId) && hay !== contada;
  };
  const { producto, movimientos } = ajustarExistencias(productoConDatos(actual, datos), contadas);
  const campos = cambiosDeCatalogo(guardado ? [actual] : [], [producto])[0]?.campos ?? {};
  if (guardado && esNuevo && Object.keys(campos).length > 0) {
    throw new RuleFailure(
      `Ya existe un producto con el código ${sku}: ${guardado.nombre}.`,
      "already-exists",
    );
  }
  return Object.entries(contadas).some(seMovio) ? null : { campos, movimientos };
}
