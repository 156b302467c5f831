import { useEffect, useEffectEvent } from "react";
import { useStore } from "zustand";
import { esIncentivoDeEntrega, type IncentiveRule } from "#domain/incentivos/incentivo";
import { esRegistro } from "#domain/registro";
import type { Dia } from "#domain/tiempo";
import { askAgain } from "../../base/refusal";
import { backendDb, useTodayKey } from "../../data";
import { useLectura } from "../../ui/useLectura";
import type { Panel } from "./panel";

const OTRA_VEZ_MS = 30_000;

/** Today's incentives on deliveries, the team's and his own; null until they have come once. */
export function useIncentivosEntregador(panel: Panel, entregadorId: string): readonly IncentiveRule[] | null {
  const recarga = useStore(panel.almacen, (estado) => estado.contadorRecarga);
  const hoy = useTodayKey();
  const {
    data = null,
    error,
    retry,
  } = useLectura({
    key: `${entregadorId} ${hoy}`,
    revision: recarga,
    ask: () => cargarIncentivosEntregador(entregadorId, hoy),
  });
  const leerOtraVez = useEffectEvent(retry);
  useEffect(() => {
    if (error !== undefined) return askAgain(error, OTRA_VEZ_MS, () => leerOtraVez());
    return undefined;
  }, [error]);
  return data;
}

async function cargarIncentivosEntregador(entregadorId: string, hoy: Dia): Promise<IncentiveRule[]> {
  const documento = await backendDb.get("configuracion", "incentivosLista");
  const items: readonly unknown[] = Array.isArray(documento?.items) ? documento.items : [];
  return items.filter(esIncentivo).filter((incentivo) => esIncentivoDeEntrega(incentivo, entregadorId, hoy));
}

/** One spoiled entry must not take the others with it. */
function esIncentivo(valor: unknown): valor is IncentiveRule {
  return esRegistro(valor) && typeof valor.id === "string" && typeof valor.assignedUserId === "string";
}
