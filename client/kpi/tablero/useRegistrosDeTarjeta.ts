import { useMemo } from "react";
import type { KpiMetricContext } from "#domain/kpi/contexto";
import type { MedidaDeTarjeta } from "#domain/kpi/tablero/medidaDeTarjeta";
import { type Disponibilidad, peorDe } from "#domain/kpi/tablero/necesidades";
import { contextoDeTarjeta } from "#domain/kpi/tablero/planDeTarjeta";
import { aTexto } from "#domain/texto";
import { useKpiCardOrders } from "../local/useKpiCardOrders";
import type { EntornoDeTablero } from "./entorno";

export interface RegistrosDeTarjeta {
  contexto: KpiMetricContext;
  /** Whether all records have come from which the card is computed. */
  estado: Disponibilidad;
  reintentar: () => void;
}

/** The records from which a card is computed: no days, and no lines, that it doesn't need. */
export function useRegistrosDeTarjeta(
  { plan, necesidades }: MedidaDeTarjeta,
  { ciclo, usuario, datos, clientesEnRuta, pedidos: origen }: EntornoDeTablero,
  /** The short lists that all cards share. */
  listas: Disponibilidad,
): RegistrosDeTarjeta {
  const consulta = necesidades.pedidos;
  const propios = useKpiCardOrders(origen.delDispositivo, {
    consulta,
    vendedor: usuario && { id: aTexto(usuario.id), nombre: aTexto(usuario.username) },
  });
  const { orders, dataP } = propios;
  const { publicados } = origen;
  // The routes load as soon as any card needs them. The figures of all others must not change by that.
  const clientes = necesidades.listas.has("rutas") ? clientesEnRuta : datos.clientes;
  const contexto = useMemo(
    () =>
      contextoDeTarjeta(plan, ciclo, {
        ...datos,
        ...(clientes && { clientes }),
        peds: publicados ?? dataP,
        globalPeds: publicados ?? orders,
      }),
    [plan, ciclo, datos, clientes, publicados, orders, dataP],
  );
  let dePedidos = origen.estado;
  if (!consulta) dePedidos = "lista";
  else if (origen.delDispositivo && !propios.ready) dePedidos = propios.error == null ? "espera" : "fallo";
  return { contexto, estado: peorDe([listas, dePedidos]), reintentar: propios.retry };
}
