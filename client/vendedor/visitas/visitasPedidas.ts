import type { VisitaPedida } from "../../app/manejadores/contrato";
import { GUARDADO_AQUI } from "../../services/enEspera";
import { escritosAqui } from "../../services/escritos";
import { showConfirm } from "../../ui/notifier";
import { listaPorEnviar } from "../pedido/listaPorEnviar";

/** The merchandiser's visits that were asked for where there is no signal. */
export const visitasPedidas = listaPorEnviar<VisitaPedida>(
  GUARDADO_AQUI.visitas,
  ({ clienteCodigo }) => typeof clienteCodigo === "string",
);

const fotos = escritosAqui(GUARDADO_AQUI.visitas);

/** Answers whether the device has kept all of it. */
export async function guardarVisitaPedida(pedida: VisitaPedida, foto: File | undefined): Promise<boolean> {
  try {
    await fotos.guardarFoto(pedida.requestId, foto);
    return visitasPedidas.guardar(pedida);
  } catch {
    return false;
  }
}

export const fotoDePedida = ({ requestId }: VisitaPedida) => fotos.foto(requestId);

export function olvidarVisitaPedida(pedida: VisitaPedida): void {
  visitasPedidas.olvidar(pedida);
  fotos
    .guardarFoto(pedida.requestId, undefined)
    .catch((error: unknown) => console.warn("[Visitas] La foto sigue en el dispositivo:", error));
}

export function ofrecerQuitarPedida(pedida: VisitaPedida): void {
  showConfirm(
    `${pedida.clienteNombre}: ${pedida.motivo}. Si ya llegó a la oficina, pídele que la cancele.`,
    () => olvidarVisitaPedida(pedida),
    [],
    "¿Quitar la visita que pediste?",
  );
}
