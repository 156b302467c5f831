import { useMemo } from "react";
import type { Dia, Hora } from "#domain/tiempo";
import type { NoVenta } from "#domain/visitas/funciones";
import { GUARDADO_AQUI, type Visita } from "../../data";
import { showConfirm } from "../../ui/notifier";
import { listaPorEnviar } from "./listaPorEnviar";

export interface NoVentaPorEnviar extends NoVenta {
  clienteNombre: string;
  fecha: Dia;
  hora: Hora;
}

/** The visits without a sale that wait for the network. Each keeps the day on which its client was seen. */
export const noVentas = listaPorEnviar<NoVentaPorEnviar>(
  GUARDADO_AQUI.noVentas,
  ({ clienteId }) => typeof clienteId === "string",
);

/** It was noted for the wrong shop, and where there is no signal the office can't help: nobody could sell there today. */
export function ofrecerQuitar(noVenta: NoVentaPorEnviar): void {
  showConfirm(
    `${noVenta.clienteNombre || noVenta.clienteId}: anotaste que no compró. Si la quitas, le puedes vender. Si ya llegó a la oficina, pídele que la cancele.`,
    () => noVentas.olvidar(noVenta),
    [],
    "¿Quitar la no venta?",
  );
}

/** All visits, with those that only this phone knows. */
export function useVisitasConPropias(visitas: readonly Visita[], usuarioId: string): readonly Visita[] {
  const porEnviar = noVentas.useLista();
  return useMemo(
    () =>
      porEnviar.length === 0 ? visitas : [...visitas, ...porEnviar.map((una) => comoVisita(una, usuarioId))],
    [visitas, porEnviar, usuarioId],
  );
}

function comoVisita(
  { requestId: id, clienteId, clienteNombre, ...resto }: NoVentaPorEnviar,
  usuarioId: string,
): Visita {
  const { fecha, hora, motivo, comentario } = resto;
  return {
    id,
    clienteCodigo: clienteId,
    clienteNombre,
    tipo: "NO VENTA",
    estado: "Finalizada",
    motivoNoVenta: motivo,
    comentario,
    fecha,
    hora,
    usuarioId,
    completedById: usuarioId,
  };
}
