/*
 * Turns cashiers, registers and tables of labels into menu choices. Each list begins with a choice
 * for "all" whose value is empty.
 */
import { useMemo } from "react";
import type { Caja } from "#domain/punto-venta/caja";
import { compararTextos } from "#domain/texto";
import type { OpcionMenu } from "../../../ui/toolbar";
import { useAccesos } from "../accesos/useAccesos";

/** What the columns of both lists can be narrowed to. */

export function useOpcionesDeCajero(): OpcionMenu[] {
  const { cajeros } = useAccesos();
  return useMemo(() => {
    const opciones = cajeros
      .map(({ id, displayName }) => ({ valor: id, etiqueta: displayName }))
      .sort((uno, otro) => compararTextos(uno.etiqueta, otro.etiqueta));
    return [{ valor: "", etiqueta: "Todos los cajeros" }, ...opciones];
  }, [cajeros]);
}

/**
 * A register "Caja 1" at "Norte" reads "Caja 1 · Norte"; without a site the name stands alone.
 */
export function opcionesDeCaja(cajas: readonly Pick<Caja, "id" | "nombre" | "sede">[]): OpcionMenu[] {
  return [
    { valor: "", etiqueta: "Todas las cajas" },
    ...cajas.map(({ id, nombre, sede }) => ({
      valor: id,
      etiqueta: sede ? `${nombre} · ${sede}` : nombre,
    })),
  ];
}

/** A table of names as the choices of a filter. */
export function opcionesDeEtiquetas(
  todas: string,
  etiquetas: Readonly<Record<string, string>>,
): OpcionMenu[] {
  return [
    { valor: "", etiqueta: todas },
    ...Object.entries(etiquetas).map(([valor, etiqueta]) => ({ valor, etiqueta })),
  ];
}
