import {
  beneficioDeCupon,
  type CambioDeCupon,
  liberarCupon,
  normalizarCodigoCupon,
  ponerCuponEnPedido,
} from "#domain/fidelizacion/cupones";
import type { CuponFidelizacion } from "#domain/fidelizacion/registros";
import { aNumero } from "#domain/numero";
import type { Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { diaEnBogota } from "#domain/tiempo";
import type { Call } from "../functions/function";

type CamposCupon = Pick<Pedido, "fidelizacionCupon" | "fidelizacionRecompensa" | "descuentoFidelizacion">;

/** Lets an order carry the coupon that it names, and sets free the one that it carried before. */
export async function ponerCupon(
  call: Call,
  antes: Pedido | null,
  pedido: Pedido & { id: string },
): Promise<CamposCupon> {
  const codigo = pedido.fidelizacionCupon?.trim();
  const anterior = await leerCupon(call, antes?.fidelizacionCupon);
  if (!codigo && !anterior) return {};
  const factura = {
    pedidoId: pedido.id,
    facturaNum: pedido.facturaNum ?? "",
    clienteId: pedido.clienteId ?? "",
    lineas: pedido.items ?? [],
    total: aNumero(pedido.total),
  };
  const hoy = diaEnBogota(call.now);
  const cupon = await leerCupon(call, codigo);
  // A code that nobody has issued is refused like that of another client.
  if (codigo && !cupon) beneficioDeCupon(null, factura, hoy);
  const puesto = ponerCuponEnPedido(anterior, cupon, factura, hoy);
  for (const cambio of puesto.cupones) guardarCupon(call, cambio);
  return puesto.pedido;
}

/** Gives the client his coupon back; he may use it on another order. */
export async function soltarCupon(call: Call, pedido: Pedido & { id: string }): Promise<CamposCupon> {
  const cupon = await leerCupon(call, pedido.fidelizacionCupon);
  if (cupon?.estado === "APLICADO" && cupon.pedidoId === pedido.id) guardarCupon(call, liberarCupon(cupon));
  return pedido.fidelizacionCupon
    ? { fidelizacionCupon: "", fidelizacionRecompensa: null, descuentoFidelizacion: 0 }
    : {};
}

function guardarCupon(call: Call, { codigo, cambios }: CambioDeCupon): void {
  call.update("fidelizacion_cupones", codigo, cambios);
}

/** By its code as people type it. */
export async function leerCupon(call: Call, escrito = ""): Promise<CuponFidelizacion | null> {
  const codigo = normalizarCodigoCupon(escrito);
  const guardado = codigo ? await call.get("fidelizacion_cupones", codigo) : null;
  return guardado && comoRegistro<CuponFidelizacion>(codigo, guardado);
}
