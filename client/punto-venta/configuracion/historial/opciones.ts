import { useMemo } from "react";
import { isPosOnlyRole } from "#domain/permisos/permisos";
import type { Caja } from "#domain/punto-venta/caja";
import { compararTextos } from "#domain/texto";
import type { OpcionMenu } from "../../../ui/toolbar";
import { usePos } from "../../caja/mostrador";

/** What the columns of both lists can be narrowed to. */

export function useOpcionesDeCajero(): OpcionMenu[] {
  const { usuarios, roles = [] } = usePos().datos;
  return useMemo(() => {
    const perfiles = new Set(roles.filter(isPosOnlyRole).map(({ id }) => id));
    const cajeros = usuarios
      .filter(({ roleId = "" }) => perfiles.has(roleId))
      .map(({ id, displayName, username = "" }) => ({ valor: id, etiqueta: displayName || username }))
      .sort((uno, otro) => compararTextos(uno.etiqueta, otro.etiqueta));
    return [{ valor: "", etiqueta: "Todos los cajeros" }, ...cajeros];
  }, [usuarios, roles]);
}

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
