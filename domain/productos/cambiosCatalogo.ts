import { type Fields, sameValue, type Value } from "../documents";
import { claveSku, type Producto } from "./producto";

/** What one product needs written to become what the catalogue editor has made of it. */
export interface CambioDeProducto {
  sku: string;
  /** Where it stands: under its code, unless it is older than that habit. */
  id: string;
  /** All fields then; else only those that differ. */
  nuevo: boolean;
  campos: Fields;
}

/** The server's own, and what is worked out from purchases. */
const AJENOS: ReadonlySet<string> = new Set([
  "id",
  "sku",
  "costoManualActual",
  "costoManualActualizadoAt",
  "costoManualActualizadoMs",
  "costoManualOrigenLogId",
  "retiradoMs",
  "createdAt",
  "updatedAt",
]);

/** The products that are new or differ from the present ones. One that is missing stays as it is. */
export function cambiosDeCatalogo(
  presentes: readonly (Producto & { id?: string })[],
  propuestos: readonly Producto[],
): CambioDeProducto[] {
  const porSku = new Map(presentes.map((producto) => [claveSku(producto.sku), producto]));
  return propuestos.flatMap((producto): CambioDeProducto[] => {
    const sku = claveSku(producto.sku);
    if (sku === "") return [];
    const presente = porSku.get(sku);
    const campos = camposPropios(producto);
    if (!presente) return [{ sku, id: sku, nuevo: true, campos: { ...Object.fromEntries(campos), sku } }];
    const anteriores = new Map(camposPropios(presente));
    const distintos = campos.filter(([campo, valor]) => !sameValue(valor, anteriores.get(campo)));
    if (distintos.length === 0) return [];
    return [{ sku, id: presente.id || sku, nuevo: false, campos: Object.fromEntries(distintos) }];
  });
}

function camposPropios(producto: object): [string, Value][] {
  return Object.entries(producto).filter(([campo, valor]) => valor !== undefined && !AJENOS.has(campo));
}
