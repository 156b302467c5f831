import { useMemo } from "react";
import { formatCop } from "#domain/dinero";
import { esVendido } from "#domain/kpi/lectura/estados";
import { aNumero } from "#domain/numero";
import { diaDePedido, type Pedido, seTomoEl } from "#domain/pedidos/pedido";
import { type Dia, diaCorto, sumarDias } from "#domain/tiempo";
import { esNoVenta, laHizo } from "#domain/visitas/visita";
import { delay } from "../../base/waiting";
import type { Visita } from "../../data";
import { exportLocalOrdersByDate, type LocalFirstOrders } from "../../data/pedidos";
import { leerVentasDelDia } from "../../services";
import { useLectura } from "../../ui/useLectura";
import { useVisitasConPropias } from "../pedido/noVentas";
import type { Resultados } from "./jornada";

/** The device's own orders open within moments, unless it has to load them first or has no room for them. */
const SIN_COPIA_MS = 3000;
const SIN_PEDIDOS: readonly Pedido[] = [];

/** The clients whose orders only this phone knows, and those whose orders have just left it. */
export interface PorEnviar {
  porEnviar: readonly string[];
  llegados: readonly string[];
}
const SIN_ENVIAR: PorEnviar = { porEnviar: [], llegados: [] };

/**
 * Which clients the seller has seen today, and what came of it: an order, a visit without one. Null until his orders of
 * today are known, from the device or else from the server: whom he has sold to already must not stand there as the next
 * one. With neither, the visits have to do.
 */
export function useResultadosDeHoy(
  pedidos: LocalFirstOrders | null,
  visitas: readonly Visita[],
  { hoy, usuarioId, enviados = SIN_ENVIAR }: { hoy: Dia; usuarioId: string; enviados?: PorEnviar },
): Resultados | null {
  const { data, error } = useLectura({
    key: `${usuarioId}:${hoy}`,
    revision: pedidos ? `${pedidos.access.scopeHash}:${pedidos.revision}` : "",
    async ask(signal) {
      if (pedidos) {
        const { access, revision } = pedidos;
        // What waited for the network overnight has the next day's date.
        const dias = { dateFrom: hoy, dateTo: sumarDias(hoy, 1) };
        return exportLocalOrdersByDate(access.scope, revision, dias, signal);
      }
      await delay(SIN_COPIA_MS);
      return signal.aborted ? null : leerVentasDelDia(usuarioId, hoy);
    },
  });
  const hechas = useVisitasConPropias(visitas, usuarioId);
  const deHoy = data ?? (error && !pedidos ? SIN_PEDIDOS : null);
  return useMemo(() => {
    if (!deHoy) return null;
    const resultados = new Map<string, string>();
    for (const visita of hechas) {
      if (visita.fecha === hoy && laHizo(visita, usuarioId))
        resultados.set(
          (visita.clienteCodigo ?? "").toLowerCase(),
          esNoVenta(visita) ? "No venta" : "Visitado",
        );
    }
    for (const clienteId of enviados.porEnviar) resultados.set(clienteId.toLowerCase(), "Por enviar");
    const conocidos = new Set(deHoy.map(({ clienteId = "" }) => clienteId.toLowerCase()));
    for (const clienteId of enviados.llegados) {
      if (!conocidos.has(clienteId.toLowerCase())) resultados.set(clienteId.toLowerCase(), "Enviado");
    }
    const vendido = new Map<string, number>();
    for (const pedido of deHoy) {
      const { clienteId = "", vendedorId, total } = pedido;
      // As his figures count: together these are his sales of the day.
      if (vendedorId !== usuarioId || !esVendido(pedido)) continue;
      const clave = clienteId.toLowerCase();
      const dia = diaDePedido(pedido);
      if (dia > hoy) {
        if (seTomoEl(hoy, pedido)) resultados.set(clave, `Enviado el ${diaCorto(dia)}`);
        continue;
      }
      vendido.set(clave, (vendido.get(clave) ?? 0) + aNumero(total));
    }
    for (const [clave, total] of vendido) resultados.set(clave, formatCop(total));
    return resultados;
  }, [hechas, deHoy, hoy, usuarioId, enviados]);
}
