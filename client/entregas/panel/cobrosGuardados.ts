import { useEffect } from "react";
import { esRegistro } from "#domain/registro";
import { GUARDADO_AQUI, readScopedItem, readScopedJson, removeScopedItem, writeScopedItem } from "../../data";
import { contarEnEspera } from "../../services/enEspera";
import { showWarning } from "../../ui/notifier";
import { abrirCobro, type Cobro } from "./cobro";
import { cobrosSinFinalizar } from "./estado";
import type { Panel } from "./panel";

/**
 * What was entered at the doors and isn't finalised: goods that are handed over, and money that is in somebody's pocket.
 * It lies under its delivery person's name, and outlives the route that the phone keeps: that is forgotten when he leaves.
 */
const CLAVE = GUARDADO_AQUI.cobros;

const SIN_ESPACIO =
  "El teléfono no tiene espacio para guardar lo que anotas. Sigue en pantalla: libera espacio antes de cerrar la aplicación.";

export function leerCobrosGuardados(entregadorId: string): readonly Cobro[] {
  const guardados = readScopedJson(CLAVE, { scopeUser: entregadorId });
  if (!Array.isArray(guardados)) return [];
  // An earlier version may have written it, which had fewer fields.
  return guardados.filter(esCobro).map((cobro) => ({ ...abrirCobro(cobro.pedidoEnEntrega), ...cobro }));
}

export function olvidarCobrosGuardados(entregadorId: string): void {
  removeScopedItem(CLAVE, { scopeUser: entregadorId });
}

/** As it changes: phones close pages by themselves. */
export function useCobrosGuardados({ almacen }: Panel, entregadorId: string): void {
  useEffect(() => {
    let avisado = false;
    return almacen.subscribe((estado, antes) => {
      if (estado.cobro === antes.cobro && estado.apartados === antes.apartados) return;
      const cabe = guardar(entregadorId, cobrosSinFinalizar(estado), cobrosSinFinalizar(antes));
      if (!cabe && !avisado) showWarning(SIN_ESPACIO);
      avisado = !cabe;
    });
  }, [almacen, entregadorId]);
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

/**
 * On top of what the device has: another window may have entered something at other doors. Answers whether the device
 * has kept it.
 */
function guardar(entregadorId: string, cobros: readonly Cobro[], antes: readonly Cobro[]): boolean {
  const deAqui = new Set([...cobros, ...antes].map(idDePedido));
  const deOtras = leerCobrosGuardados(entregadorId).filter((cobro) => !deAqui.has(idDePedido(cobro)));
  const texto = JSON.stringify([...deOtras, ...cobros]);
  const lugar = { scopeUser: entregadorId };
  writeScopedItem(CLAVE, texto, lugar);
  return readScopedItem(CLAVE, lugar) === texto;
}

const idDePedido = ({ pedidoEnEntrega: { id } }: Cobro) => id;

/** It was written here; only a cut record is none. */
function esCobro(valor: unknown): valor is Cobro {
  return esRegistro(valor) && esRegistro(valor.pedidoEnEntrega) && Array.isArray(valor.lineasEntrega);
}
