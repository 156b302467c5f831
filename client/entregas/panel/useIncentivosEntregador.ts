import { useEffect, useState } from "react";
import { useStore } from "zustand";
import { esIncentivoDeEntrega, type IncentiveRule } from "#domain/incentivos/incentivo";
import { esRegistro } from "#domain/registro";
import { diaEnBogota } from "#domain/tiempo";
import { backendDb, serverNow } from "../../data";
import type { Panel } from "./panel";

/** Today's incentives on deliveries: the team's and his own. What was read last stays when a new reading fails. */
export function useIncentivosEntregador(panel: Panel, entregadorId: string): readonly IncentiveRule[] {
  const [incentivos, setIncentivos] = useState<readonly IncentiveRule[]>([]);
  const recarga = useStore(panel.almacen, (estado) => estado.contadorRecarga);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new `recarga` reads anew
  useEffect(() => {
    let open = true;
    cargarIncentivosEntregador(entregadorId)
      .then((leidos) => {
        if (open && leidos) setIncentivos(leidos);
      })
      .catch((error: unknown) => console.error("Error cargando incentivos del entregador:", error));
    return () => {
      open = false;
    };
  }, [entregadorId, recarga]);

  return incentivos;
}

async function cargarIncentivosEntregador(entregadorId: string): Promise<IncentiveRule[] | null> {
  const documento = await backendDb.get("configuracion", "incentivosLista");
  if (!documento) return null;
  const items: readonly unknown[] = Array.isArray(documento.items) ? documento.items : [];
  const hoy = diaEnBogota(serverNow());
  return items.filter(esIncentivo).filter((incentivo) => esIncentivoDeEntrega(incentivo, entregadorId, hoy));
}

/** One spoiled entry must not take the others with it. */
function esIncentivo(valor: unknown): valor is IncentiveRule {
  return esRegistro(valor) && typeof valor.id === "string" && typeof valor.assignedUserId === "string";
}
