import { useMemo } from "react";
import {
  calcularEstadisticasJornada,
  calcularProgresoJornada,
  type EstadisticasJornada,
  manifiestoConRecaudo,
} from "#domain/entregas/jornada";
import type { PedidoRuta } from "#domain/entregas/pedidoRuta";
import type { Manifiesto } from "../../services";
import { pedidosPendientes } from "./estado";
import { useEstadoPanel } from "./PanelContext";

export interface Jornada {
  /** The route in course, its pay grown with what was collected. */
  manifiestoEnCurso: Manifiesto | null;
  pedidosRuta: readonly PedidoRuta[];
  pedidosPendientes: readonly PedidoRuta[];
  pedidosFinalizados: number;
  estadisticasJornada: EstadisticasJornada;
  progresoJornada: number;
}

/** The figures of the day. */
export function useJornada(): Jornada {
  const activo = useEstadoPanel((estado) => estado.manifiestoActivo);
  const pedidosRuta = useEstadoPanel((estado) => estado.pedidosRuta);
  return useMemo(() => {
    // Without a network the phone knows the orders, too, and must not promise another pay than with one.
    const seConocen = pedidosRuta.length > 0;
    const manifiestoEnCurso = activo && seConocen ? manifiestoConRecaudo(activo, pedidosRuta) : activo;
    const pendientes = pedidosPendientes(pedidosRuta);
    return {
      manifiestoEnCurso,
      pedidosRuta,
      pedidosPendientes: pendientes,
      pedidosFinalizados: pedidosRuta.length - pendientes.length,
      estadisticasJornada: calcularEstadisticasJornada(pedidosRuta, manifiestoEnCurso),
      progresoJornada: calcularProgresoJornada(pedidosRuta),
    };
  }, [activo, pedidosRuta]);
}
