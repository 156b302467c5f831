import type { GastoGeneral } from "../gastos/gasto";
import { plegarCodigo } from "../texto";
import { estaAnulada, type FacturaCompra } from "./facturaCompra";
import { diaDeCompra } from "./guardado";

/**
 * What was bought, as expenses: a provider is paid for both. An invoice that an expense of the same provider names already
 * counts there.
 */
export function comprasComoGastos(
  compras: readonly FacturaCompra[],
  gastos: readonly GastoGeneral[],
): GastoGeneral[] {
  const nombradas = new Set(
    gastos.flatMap((gasto) => quienes(gasto).flatMap((quien) => citas(quien, gasto))),
  );
  return compras
    .filter((compra) => !estaAnulada(compra))
    .filter(({ proveedor, proveedorContactoId, numeroFactura = "" }) => {
      const suyo = [proveedor, proveedorContactoId].map((quien) => cita(quien, numeroFactura));
      return !suyo.some((una) => una !== "" && nombradas.has(una));
    })
    .map((compra) => ({
      fecha: diaDeCompra(compra),
      concepto: `Compra ${compra.numeroFactura ?? ""}`.trim(),
      monto: compra.total ?? 0,
      cuentaContable: "Compras",
      beneficiario: compra.proveedor ?? "",
      beneficiarioContactoId: compra.proveedorContactoId ?? "",
      creadoPorNombre: compra.creadoPorNombre ?? "",
    }));
}

const quienes = ({ beneficiario, beneficiarioContactoId }: GastoGeneral) =>
  [beneficiario, beneficiarioContactoId].filter(Boolean);

/** Every word of an expense may be the number of an invoice. */
function citas(quien: string | undefined, { concepto = "", observacion = "" }: GastoGeneral): string[] {
  return `${concepto} ${observacion}`.split(/[\s,;:()#]+/).map((palabra) => cita(quien, palabra));
}

/** An invoice of somebody's; those without a number are never named. */
function cita(quien: string | undefined, numero: string): string {
  const plegado = plegarCodigo(numero);
  return /\d/.test(plegado) ? `${plegarCodigo(quien)}|${plegado}` : "";
}
