import {
  aplicarCupon,
  beneficioDeCupon,
  type CambioDeCupon,
  liberarCupon,
  normalizarCodigoCupon,
  ponerCuponEnPedido,
} from "#domain/fidelizacion/cupones";
import { anotarCupon } from "#domain/fidelizacion/cuponesDisponibles";
import type { CuponFidelizacion } from "#domain/fidelizacion/registros";
import { aNumero } from "#domain/numero";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { diaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";
import { leerCuenta } from "./cuentasFidelizacion";

type CamposCupon = Pick<Pedido, "fidelizacionCupon" | "fidelizacionRecompensa" | "descuentoFidelizacion">;

export const SIN_PERMISO_DE_APLICAR = "No tienes permiso para aplicar recompensas.";

/** Lets an order carry the coupon that it names, and sets free the one that it carried before. */
export async function ponerCupon(
  call: Call,
  antes: Pedido | null,
  pedido: Pedido & { id: string },
): Promise<CamposCupon> {
  const codigo = normalizarCodigoCupon(pedido.fidelizacionCupon ?? "");
  const anterior = await leerCupon(call, antes?.fidelizacionCupon);
  if (!codigo && !anterior) return {};
  if (codigo && codigo !== anterior?.codigo) {
    call.actor.require(["fidelizacion:canjear"], SIN_PERMISO_DE_APLICAR);
  }
  const factura = {
    pedidoId: pedido.id,
    facturaNum: pedido.facturaNum ?? "",
    clienteId: pedido.clienteId ?? "",
    lineas: pedido.items ?? [],
    total: aNumero(pedido.total),
  };
  // An order may wait for signal overnight, and its client was told the price when it was closed. An edit is of today, or
  // old orders would take coupons that have expired since.
  const hoy = diaEnBogota((!antes && pedido.cerradoEn) || call.now);
  const cupon = await leerCupon(call, codigo);
  // A code that nobody has issued is refused like that of another client.
  if (codigo && !cupon) beneficioDeCupon(null, factura, hoy);
  const puesto = ponerCuponEnPedido(anterior, cupon, factura, hoy);
  for (const cambio of puesto.cupones) {
    const suyo = cambio.codigo === cupon?.codigo ? cupon : anterior;
    if (suyo) await guardarCupon(call, suyo, cambio);
  }
  return puesto.pedido;
}

/** Lets an order have the coupon again that it had given back, for as much as before: also after its last day. */
export async function retomarCupon(call: Call, pedido: Pedido & { id: string }): Promise<void> {
  const cupon = await leerCupon(call, pedido.fidelizacionCupon);
  if (!pedido.fidelizacionCupon || (cupon?.estado === "APLICADO" && cupon.pedidoId === pedido.id)) return;
  if (cupon?.estado !== "DISPONIBLE") throw new RuleFailure("El cupón no está disponible.");
  await guardarCupon(call, cupon, aplicarCupon(cupon, pedido, diaEnBogota(call.now)));
}

/** Gives the client his coupon back; he may use it on another order. */
export async function soltarCupon(call: Call, pedido: Pedido & { id: string }): Promise<CamposCupon> {
  const cupon = await leerCupon(call, pedido.fidelizacionCupon);
  if (cupon?.estado === "APLICADO" && cupon.pedidoId === pedido.id) {
    await guardarCupon(call, cupon, liberarCupon(cupon, diaEnBogota(call.now)));
  }
  return pedido.fidelizacionCupon
    ? { fidelizacionCupon: "", fidelizacionRecompensa: null, descuentoFidelizacion: 0 }
    : {};
}

async function guardarCupon(
  call: Call,
  cupon: CuponFidelizacion,
  { codigo, cambios }: CambioDeCupon,
): Promise<void> {
  call.update("fidelizacion_cupones", codigo, cambios);
  if (cupon.estado === cambios.estado) return;
  const cuenta = await leerCuenta(call, cupon.programaId, cupon.clienteId);
  if (!cuenta) return;
  const anotados = anotarCupon(cuenta, { ...cupon, ...cambios }, diaEnBogota(call.now));
  call.update("fidelizacion_cuentas", cuenta.id, anotados);
}

/** By its code as people type it. */
export async function leerCupon(call: Call, escrito = ""): Promise<CuponFidelizacion | null> {
  const codigo = normalizarCodigoCupon(escrito);
  const guardado = codigo ? await call.get("fidelizacion_cupones", codigo) : null;
  return guardado && comoRegistro<CuponFidelizacion>(codigo, guardado);
}
