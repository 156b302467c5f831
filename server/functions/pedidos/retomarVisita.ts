import type { RegistroGuardado } from "#domain/entregas/registroRecibido";
import { saliaDeNuevo, type Visita, visitasQueEntregaron } from "#domain/entregas/visitas";
import { comoRegistro } from "#domain/registro";
import { aMilisegundos } from "#domain/tiempo";
import { Refusal } from "../../refusal";
import { estaAbierto, leerManifiesto, volverARuta } from "../../steps/manifiestos";
import type { PedidoGuardado } from "../../steps/pedidos";
import type { Call } from "../function";

interface VisitaRetomada {
  registro: Visita;
  /** The order on the route of that visit. */
  pedido: PedidoGuardado;
  /**
   * When it is booked anew: just after its first record, which stays stored. Of two records the later one tells how an order
   * stands.
   */
  momento: number;
}

/** The visit by which the office says that an order was delivered after all. Null: by none of this order's. */
export async function retomarVisita(
  call: Call,
  pedido: PedidoGuardado,
  registroId: string | null | undefined,
): Promise<VisitaRetomada | null> {
  if (!registroId) return null;
  const filters = [{ field: "pedidoId", operator: "==", value: pedido.id } as const];
  const visitas = (await call.query({ collection: "registros_entregas", filters })).map(({ id, data }) =>
    comoRegistro<RegistroGuardado>(id, data),
  );
  const registro = visitas.find(({ id }) => id === registroId);
  if (!registro) return null;
  const enRutaAbierta = estaAbierto(await leerManifiesto(call, pedido.manifiestoId));
  if (visitasQueEntregaron([registro], pedido, { enRutaAbierta }).length === 0) {
    throw new Refusal(
      "failed-precondition",
      "Otra ruta lleva este pedido. Quítalo de ella antes de decir quién lo había entregado.",
    );
  }
  const reprogramado = saliaDeNuevo(pedido, registro, visitas);
  return {
    registro,
    pedido: {
      ...pedido,
      ...(await volverARuta(call, pedido, registro)),
      entregaInfo: { ...pedido.entregaInfo, reprogramado },
    },
    momento: aMilisegundos(registro.fecha) + 1,
  };
}
