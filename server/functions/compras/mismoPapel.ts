import { anotarCorregidos } from "#domain/compras/costosCorregidos";
import { type CompraEliminada, estaAnulada, type FacturaCompra } from "#domain/compras/facturaCompra";
import { mismaFactura } from "#domain/compras/guardado";
import { comoRegistro } from "#domain/registro";
import { aMilisegundos, DIA_MS } from "#domain/tiempo";
import type { Call } from "../function";

/** The purchases that hold the same paper: a provider numbers his invoices. */
export async function comprasDelMismoPapel(call: Call, compra: FacturaCompra): Promise<FacturaCompra[]> {
  return delMismoPapel(call, "facturas_compra", compra);
}

/** Keeps of a purchase that is deleted what it has told: orders were sold by it. Many have no number. */
export function recordarEliminada(call: Call, id: string, compra: FacturaCompra): void {
  const { numeroFactura = "", proveedor = "", proveedorContactoId = "" } = compra;
  call.set("facturas_compra_eliminadas", id, {
    numeroFactura,
    proveedor,
    proveedorContactoId,
    costosCorregidos: anotarCorregidos(compra, {}),
  } satisfies CompraEliminada);
}

/** A provider may begin his numbers anew each year. */
const SE_ENTRA_DE_NUEVO_MS = 60 * DIA_MS;

/** What a new purchase corrects: the last one of the same paper that was annulled or deleted not long ago. */
export async function compraCorregida(call: Call, nueva: FacturaCompra): Promise<FacturaCompra | null> {
  const guardadas = await comprasDelMismoPapel(call, nueva);
  // One that stands is no mistake, and this one its copy.
  if (!guardadas.every(estaAnulada)) return null;
  const eliminadas = await delMismoPapel(call, "facturas_compra_eliminadas", nueva);
  const cuando = ({ createdAt, updatedAt }: FacturaCompra) => aMilisegundos(updatedAt ?? createdAt);
  const [ultima] = [...guardadas, ...eliminadas].toSorted((una, otra) => cuando(otra) - cuando(una));
  return ultima && call.moment - cuando(ultima) < SE_ENTRA_DE_NUEVO_MS ? ultima : null;
}

async function delMismoPapel(
  call: Call,
  collection: "facturas_compra" | "facturas_compra_eliminadas",
  compra: FacturaCompra,
): Promise<FacturaCompra[]> {
  const { numeroFactura = "" } = compra;
  if (numeroFactura === "") return [];
  const conEseNumero = await call.query({
    collection,
    filters: [{ field: "numeroFactura", operator: "==", value: numeroFactura }],
  });
  return conEseNumero
    .map(({ id, data }) => comoRegistro<FacturaCompra>(id, data))
    .filter((otra) => mismaFactura(otra, compra));
}
