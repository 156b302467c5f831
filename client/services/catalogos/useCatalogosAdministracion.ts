import { useEffect, useMemo, useReducer, useState } from "react";
import type { Value } from "#domain/documents";
import { onNetworkReturn } from "../../base/network";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError } from "../../ui/notifier";
import {
  CATALOGOS_VACIOS,
  type CatalogosMaestros,
  catalogosDeSesion,
  guardarCatalogoMaestro,
  releerCatalogosMaestros,
} from "./catalogosMaestros";

export interface CatalogosAdministracion extends CatalogosMaestros {
  cargandoCatalogos: boolean;
  /** They haven't come yet, or couldn't: that they are empty says nothing. */
  catalogosPorLlegar: boolean;
  guardarCategorias: (items: readonly Value[]) => Promise<void>;
  guardarPresentaciones: (items: readonly Value[]) => Promise<void>;
  /** For whoever is about to choose or change them. */
  releerCatalogos: () => void;
}

/** Answers the same value until something in it changes: the screens of the office share it. */
export function useCatalogosAdministracion({
  habilitado,
  claveSesion,
  vista = "",
}: {
  habilitado: boolean;
  claveSesion: string;
  vista?: string;
}): CatalogosAdministracion {
  const [{ de, catalogos }, setDatos] = useState(() => datosDe(claveSesion));
  const [cargandoCatalogos, setCargando] = useState(false);
  // What another session has loaded must not show for a moment in this one.
  if (de !== claveSesion) {
    setDatos(datosDe(claveSesion));
    setCargando(false);
  }

  const [intento, reintentar] = useReducer((veces: number) => veces + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another screen, or another attempt, asks the same again
  useEffect(() => {
    if (!habilitado || claveSesion === "") return;
    let open = true;
    let olvidarRed: () => void = () => undefined;
    setCargando(catalogosDeSesion(claveSesion) === undefined);
    releerCatalogosMaestros(claveSesion)
      .then(() => {
        // Something may have been saved while they came.
        if (open) setDatos(datosDe(claveSesion));
      })
      .catch((error: unknown) => {
        console.error("[Administracion] No se pudieron cargar categorias y presentaciones:", error);
        if (open) olvidarRed = onNetworkReturn(reintentar);
      })
      .finally(() => {
        if (open) setCargando(false);
      });
    return () => {
      open = false;
      olvidarRed();
    };
  }, [habilitado, claveSesion, vista, intento]);

  return useMemo(() => {
    const guardar = async (catalogo: keyof CatalogosMaestros, items: readonly Value[]) => {
      try {
        const guardados = await guardarCatalogoMaestro(claveSesion, catalogo, items);
        setDatos((datos) => (datos.de === claveSesion ? { ...datos, catalogos: guardados } : datos));
      } catch (error) {
        // It may have been loaded only now.
        setDatos((datos) => (datos.de === claveSesion ? datosDe(claveSesion) : datos));
        showError("GENERIC_ERROR_GUARDAR", [mensajeDeError(error)]);
        throw error;
      }
    };
    return {
      ...catalogos,
      cargandoCatalogos,
      catalogosPorLlegar: catalogos === CATALOGOS_VACIOS,
      guardarCategorias: (items) => guardar("categorias", items),
      guardarPresentaciones: (items) => guardar("presentaciones", items),
      releerCatalogos: reintentar,
    };
  }, [claveSesion, catalogos, cargandoCatalogos]);
}

function datosDe(claveSesion: string): { de: string; catalogos: CatalogosMaestros } {
  return { de: claveSesion, catalogos: catalogosDeSesion(claveSesion) ?? CATALOGOS_VACIOS };
}
