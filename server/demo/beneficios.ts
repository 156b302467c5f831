import { DESCUENTO } from "./datos/fidelizacion";
import type { Empresa } from "./empresa";

/** What single clients may pay with besides money, each made when its order needs it. */

/** A client pays in advance. */
export async function recibirAnticipo(empresa: Empresa, clienteId: string, anticipo: number): Promise<void> {
  await empresa.llamar(empresa.usuario("saldos"), "registrarSaldoFavorCliente", {
    clienteId,
    anticipo,
    motivo: "Anticipo recibido",
    motivoTipo: "ANTICIPO",
    explicacion: "",
    documentoOrigen: "",
    requestId: empresa.id("saldo"),
  });
}

/** Turns a client's points into a coupon of the programme that is in force; answers its code. */
export async function canjear(
  empresa: Empresa,
  clienteId: string,
  recompensaId: string = DESCUENTO,
): Promise<string> {
  const [programa] = await empresa.store.query({
    collection: "fidelizacion_programas",
    filters: [{ field: "estado", operator: "==", value: "ACTIVO" }],
    limit: 1,
  });
  const solicitud = { clienteId, programaId: programa?.id, recompensaId, requestId: empresa.id("canje") };
  const vendedor = empresa.usuario("vendedor");
  const { codigo } = await empresa.llamar(vendedor, "canjearRecompensaFidelizacion", solicitud);
  return String(codigo);
}
