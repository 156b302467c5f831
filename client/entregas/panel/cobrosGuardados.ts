import { useEffect } from "react";
import { esRegistro } from "#domain/registro";
import { readScopedJson, writeScopedJson } from "../../data";
import { contarEnEspera } from "../../services/enEspera";
import type { Cobro } from "./cobro";
import { cobrosSinFinalizar } from "./estado";
import type { Panel } from "./panel";

/**
 * What was entered at the doors and isn't finalised: goods that are handed over, and money that is in somebody's pocket.
 * It lies under its delivery person's name, and outlives the route that the phone keeps: that is forgotten when he leaves.
 */
const CLAVE = "entregas_sin_finalizar_v1";

export function leerCobrosGuardados(entregadorId: string): readonly Cobro[] {
  const guardados = readScopedJson(CLAVE, { scopeUser: entregadorId });
  return Array.isArray(guardados) ? guardados.filter(esCobro) : [];
}

/** As it changes: phones close pages by themselves. */
export function useCobrosGuardados({ almacen }: Panel, entregadorId: string): void {
  useEffect(
    () =>
      almacen.subscribe((estado, antes) => {
        if (estado.cobro === antes.cobro && estado.apartados === antes.apartados) return;
        writeScopedJson(CLAVE, cobrosSinFinalizar(estado), { scopeUser: entregadorId });
      }),
    [almacen, entregadorId],
  );
  useEffect(
    () =>
      contarEnEspera(() => {
        const { length } = cobrosSinFinalizar(almacen.getState());
        if (length === 0) return "";
        return length === 1 ? "1 entrega sin finalizar" : `${length} entregas sin finalizar`;
      }),
    [almacen],
  );
}

/** It was written here; only a cut record is none. */
function esCobro(valor: unknown): valor is Cobro {
  return esRegistro(valor) && esRegistro(valor.pedidoEnEntrega) && Array.isArray(valor.lineasEntrega);
}
