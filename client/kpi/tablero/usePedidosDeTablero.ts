import { useMemo } from "react";
import type { PedidoKpi } from "#domain/kpi/contexto";
import { cardFieldKeys } from "#domain/kpi/definiciones/claves";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { isFastPathKpiSet } from "#domain/kpi/indicadores";
import { cardNeedsOrders, esSoloInventario, headerOnlyOrderQuery } from "#domain/kpi/tablero/necesidades";
import type { Disponibilidad } from "#domain/kpi/tablero/preparacion";
import type { Dia } from "#domain/tiempo";
import { useLocalOrdersSnapshot } from "../../data/pedidos";
import { useEsperaVencida } from "../../ui/useEsperaVencida";
import type { KpiDashboardViewProps } from "./propiedades";
import { usePedidosPublicados } from "./useFuentes";

export interface PedidosDeTablero {
  registros: readonly PedidoKpi[];
  estado: Disponibilidad;
  /** Of the orders without their lines, which come first. */
  cabeceras: Disponibilidad;
  /** The device has none, and won't have them soon. */
  sinCopia: boolean;
  /** The query of the device's orders has failed. */
  fallaron: boolean;
  reintentar: () => void;
}

const SIN_REGISTROS: readonly never[] = [];
/** A phone that gets all orders of a company for the first time may need minutes. */
const PRIMERA_COPIA_MS = 300_000;

/** The orders that the shown cards share: from the device wherever it has them, else from the published file. */
export function usePedidosDeTablero(
  { localFirstOrders, ordersOnDevice, onRetryOrders, isActive: activo = true }: KpiDashboardViewProps,
  {
    definiciones,
    leenSusPedidos,
    hoy,
    faltanPublicados,
  }: {
    definiciones: readonly DefinicionKpi[];
    /** Cards that need few orders read them for themselves. */
    leenSusPedidos: boolean;
    hoy: Dia;
    /** A card asks for more than the published summaries answer. */
    faltanPublicados: boolean;
  },
): PedidosDeTablero {
  const enLocal = localFirstOrders !== undefined;
  const delDispositivo = enLocal ? localFirstOrders : (ordersOnDevice ?? null);
  const fallaCopia = delDispositivo === null && Boolean(onRetryOrders);
  // A device that can't keep them still reads the published ones, where the figures are the company's.
  const enDispositivo = enLocal || (ordersOnDevice !== undefined && !fallaCopia);
  const necesitadas = useMemo(() => {
    if (!enLocal) return SIN_REGISTROS;
    const lentas = definiciones.filter(
      (definicion) => cardNeedsOrders(definicion) && !esSoloInventario(definicion),
    );
    if (!leenSusPedidos) return lentas;
    return lentas.filter((definicion) => !isFastPathKpiSet(cardFieldKeys(definicion)));
  }, [enLocal, definiciones, leenSusPedidos]);
  const pide = enLocal ? necesitadas.length > 0 : faltanPublicados;
  const consulta = useMemo(() => headerOnlyOrderQuery(necesitadas, hoy), [necesitadas, hoy]);
  const locales = useLocalOrdersSnapshot(pide && enDispositivo ? delDispositivo : null, activo, consulta);
  const publicados = usePedidosPublicados(pide && !enDispositivo);

  const tarda = useEsperaVencida(activo && enDispositivo && delDispositivo === null, 0, PRIMERA_COPIA_MS);
  const sinCopia = tarda || fallaCopia;
  const estadoLocal = (listos: boolean): Disponibilidad =>
    listos ? "lista" : locales.error != null || sinCopia ? "fallo" : "espera";
  return {
    registros: (enDispositivo ? locales.orders : publicados.registros) ?? SIN_REGISTROS,
    estado: enDispositivo ? estadoLocal(locales.ready) : publicados.estado,
    cabeceras: estadoLocal(locales.headersReady),
    sinCopia,
    fallaron: pide && locales.error != null,
    reintentar: () => {
      onRetryOrders?.();
      locales.retry();
      if (publicados.estado === "fallo") publicados.reintentar();
    },
  };
}
