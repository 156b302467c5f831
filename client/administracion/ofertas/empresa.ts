/*
 * Gathers what an offer's conditions can name of the company and turns a stored id back into a
 * name to show. The hook brings the lists into one shape of id and nombre. Most take the name
 * itself as id, while price lists and payment forms come with their own, and nombreEnLista relies
 * on that difference when an entry is no longer found.
 */
import { useMemo } from "react";
import { aTexto } from "#domain/texto";
import type { ClienteBase } from "../../app/estado/registros";
import type { PropsAdministracion } from "../../app/modulos";
import type { ListaDeEmpresa } from "./campos";

/** What of the company an offer can name. */
export interface EmpresaDeOfertas {
  /**
   * Keyed by the whole ListaDeEmpresa union, so a list added there won't compile until the hook
   * fills it.
   */
  listas: Readonly<Record<ListaDeEmpresa, readonly { id: string; nombre: string }[]>>;
  clientes: readonly ClienteBase[];
}

const DIAS = ["Lunes", "Martes", "Miércoles", "Jueves", "Viernes", "Sábado", "Domingo"];
/**
 * Paired with DIAS by position: place 2 joins "MIERCOLES" to "Miércoles". Reordering one without
 * the other would label the days wrongly.
 */
const ID_DE_DIA = ["LUNES", "MARTES", "MIERCOLES", "JUEVES", "VIERNES", "SABADO", "DOMINGO"];

export function useEmpresaDeOfertas(
  props: Pick<
    PropsAdministracion,
    "clientes" | "segmentos" | "canales" | "rutas" | "listasDePrecios" | "formasDePago"
  >,
): EmpresaDeOfertas {
  const { clientes, segmentos, canales, rutas, listasDePrecios, formasDePago } = props;
  // Keeps the same object while none of the six lists changes, so the clients aren't gone through
  // on every render.
  return useMemo(() => {
    const porNombre = (opciones: readonly { nombre?: string; label?: string }[]) =>
      distintos(opciones.map(({ nombre, label }) => nombre || label));
    // Cities and zones are read off the clients themselves, so one that no client has can't be
    // chosen.
    const deClientes = (campo: "ciudad" | "zona") =>
      distintos(clientes.map((cliente: ClienteBase) => cliente[campo]));
    return {
      clientes,
      listas: {
        segmentos: porNombre(segmentos),
        canales: porNombre(canales),
        rutas: porNombre(rutas),
        ciudades: deClientes("ciudad"),
        zonas: deClientes("zona"),
        listasDePrecios,
        formasDePago,
        dias: DIAS.map((nombre, lugar) => ({ id: ID_DE_DIA[lugar] ?? "", nombre })),
      },
    };
  }, [clientes, segmentos, canales, rutas, listasDePrecios, formasDePago]);
}

/** Clients hold all others by name. */
const POR_ID: readonly ListaDeEmpresa[] = ["listasDePrecios", "formasDePago"];

/** What an offer names of a list, also when the company has deleted it since. */
export function nombreEnLista(
  { listas }: Pick<EmpresaDeOfertas, "listas">,
  lista: ListaDeEmpresa,
  id: string,
): string {
  const opciones = listas[lista];
  const nombre = opciones.find((una) => una.id === id)?.nombre;
  // In a list held by name, the missing id is itself readable and is returned. In the other two it
  // would mean nothing to a reader, so a placeholder stands in for it.
  if (nombre !== undefined || !POR_ID.includes(lista)) return nombre ?? id;
  // The list itself may not have come yet.
  return opciones.length === 0 ? "…" : "(eliminada de los ajustes)";
}

/** Clients hold these by name. */
function distintos(nombres: readonly (string | undefined)[]): { id: string; nombre: string }[] {
  // Trimmed before entering the set, so "Norte" and "Norte " become one entry; the empty string
  // left by clients without a value is then removed.
  const escritos = new Set(nombres.map((nombre) => aTexto(nombre).trim()));
  escritos.delete("");
  return [...escritos].toSorted().map((nombre) => ({ id: nombre, nombre }));
}
