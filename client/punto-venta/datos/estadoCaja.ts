import type { EstadoDeCaja } from "#domain/punto-venta/funciones";
import { InFlight } from "../../base/inFlight";
import { esCajaConfirmada, marcarCajaConfirmada } from "./cajasConfirmadas";
import { claveFuentePos, escribirFuenteConfirmada, leerFuenteConfirmada, type PedidoConId } from "./fuente";
import { conComprobante, fusionarEstado } from "./fusion";
import { llamarPos } from "./llamar";
import { type EstadoCajaPos, proyectarEstadoCaja } from "./proyeccion";

const enCurso = new InFlight<EstadoCajaPos>();

/** From this control version on the server tells every change of a register by itself. */
const SE_MANTIENE_AL_DIA = 2;

/** A register with its shift and newest movements. `cajaId` empty: the usual one. */
export async function consultarEstadoCaja(
  cajaId = "",
  { forzar = false, esVisita = false }: { forzar?: boolean; esVisita?: boolean } = {},
): Promise<EstadoCajaPos> {
  const clave = claveFuentePos();
  const fuente = await leerFuenteConfirmada(clave);
  const pedida = cajaId || fuente?.cajaId || "";
  const sobra = fuente?.versionControl === SE_MANTIENE_AL_DIA && esCajaConfirmada(clave, pedida);
  if (fuente && sobra && !forzar) return proyectarEstadoCaja(fuente, pedida);
  return enCurso.share(JSON.stringify([clave, pedida]), async () => {
    const respuesta = await llamarPos("ESTADO", { cajaId: pedida });
    await escribirFuenteConfirmada(clave, (actual) => fusionarEstado(actual, respuesta, { esVisita }));
    marcarCajaConfirmada(clave, respuesta.cajaId);
    const guardada = await leerFuenteConfirmada(clave);
    if (!guardada) throw new Error("No se pudo leer la fuente local del POS.");
    return proyectarEstadoCaja(guardada, respuesta.cajaId);
  });
}

/** The movements before `cursor`: the whole page, of which the device keeps what it has room for. */
export async function consultarMovimientosAnteriores(
  cajaId: string,
  cursor: string,
): Promise<Pick<EstadoDeCaja, "cajaId" | "movimientos" | "siguiente">> {
  const respuesta = await llamarPos("ESTADO", { cajaId, cursor });
  await escribirFuenteConfirmada(claveFuentePos(), (actual) =>
    fusionarEstado(actual, respuesta, { esContinuacion: true }),
  );
  return respuesta;
}

/** The order of a sale, for its receipt. */
export async function consultarComprobantePos(pedidoId: string, forzar = false): Promise<PedidoConId> {
  const clave = claveFuentePos();
  const conocido = (await leerFuenteConfirmada(clave))?.comprobantes[pedidoId];
  if (conocido && !forzar) return conocido;
  const { pedido } = await llamarPos("COMPROBANTE", { pedidoId });
  await escribirFuenteConfirmada(clave, (fuente) => {
    if (!fuente) throw new Error("Abre la caja para consultar sus comprobantes.");
    return conComprobante(fuente, pedido);
  });
  const guardado = (await leerFuenteConfirmada(clave))?.comprobantes[pedidoId];
  if (!guardado) throw new Error("No se pudo leer el comprobante local.");
  return guardado;
}
