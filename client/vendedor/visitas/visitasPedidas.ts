/*
 * Keeps requested visits on the device in two stores, the request in a list and its picture in
 * fotos, joined by the request id. Keeping and forgetting touch both, so callers use these
 * functions and not the list alone.
 */
import type { VisitaPedida } from "../../app/manejadores/contrato";
import { GUARDADO_AQUI } from "../../data";
import { fotosAqui } from "../../services/escritos";
import { showConfirm } from "../../ui/notifier";
import { listaPorEnviar } from "../pedido/listaPorEnviar";

/** The merchandiser's visits that were asked for where there is no signal. */
export const visitasPedidas = listaPorEnviar<VisitaPedida>(
  GUARDADO_AQUI.visitas,
  ({ clienteCodigo }) => typeof clienteCodigo === "string",
);

const fotos = fotosAqui(GUARDADO_AQUI.visitas);

/** Answers whether the device has kept all of it. */
export async function guardarVisitaPedida(pedida: VisitaPedida, foto: File | undefined): Promise<boolean> {
  try {
    // The picture goes first: if keeping it throws, the request never enters the list, and the
    // answer is false.
    await fotos.guardar(pedida.requestId, foto);
    return visitasPedidas.guardar(pedida);
  } catch {
    return false;
  }
}

export const fotoDePedida = ({ requestId }: VisitaPedida) => fotos.leer(requestId);

export function olvidarVisitaPedida(pedida: VisitaPedida): void {
  visitasPedidas.olvidar(pedida);
  fotos.olvidar(pedida.requestId);
}

/**
 * Takes away only what this device holds, and only once confirmed.
 */
export function ofrecerQuitarPedida(pedida: VisitaPedida): void {
  showConfirm(
    `${pedida.clienteNombre}: ${pedida.motivo}. Si ya llegó a la oficina, pídele que la cancele.`,
    () => olvidarVisitaPedida(pedida),
    [],
    "¿Quitar la visita que pediste?",
  );
}
