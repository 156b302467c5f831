/*
 * Decides which deferred modules to load, by combining two questions: does the open view use the
 * module, and does the assigned role permit it. The result has two flags for each module, one for
 * loading now and one for the permission alone, so a screen can tell what is forbidden from what
 * just isn't needed.
 */
import { useMemo } from "react";
import type { RegistroRol } from "#domain/permisos/permisos";
import { roleHasAnyPermission } from "#domain/permisos/roles";
import {
  type ModuloDiferido,
  modulosDiferidosParaVista,
  permisosDeModuloDiferido,
  type VistasActuales,
} from "../vistas";

/** Which data the open view needs, by the table of all views. What no view needs is not loaded. */
interface SesionConVistas extends VistasActuales {
  categoriaRol: string;
  habilitada: boolean;
  identidadSesion: string | null | undefined;
}

/** What the assigned role permits, and what of it the open view loads. */
export function useModulosDiferidos({
  habilitada,
  identidadSesion,
  categoriaRol,
  vistaAdministrativa,
  pantallaVendedor,
  rolAsignado,
}: SesionConVistas & { rolAsignado: (RegistroRol & { id: string }) | null | undefined }) {
  const activa = habilitada && Boolean(identidadSesion);
  return useMemo(() => {
    const abiertas = { vistaAdministrativa, pantallaVendedor };
    // Without an active session the set is empty and no module loads, but the permissions are
    // still worked out from the role.
    const deLaVista = new Set(activa ? modulosDiferidosParaVista(categoriaRol, abiertas) : []);
    const permite = (modulo: ModuloDiferido): boolean =>
      Boolean(rolAsignado) &&
      roleHasAnyPermission(
        rolAsignado?.id ?? "",
        permisosDeModuloDiferido(modulo),
        rolAsignado ? [rolAsignado] : [],
      );
    // If the view uses KPIs and offers but the role permits only offers, `cargarOfertas` is true
    // and `cargarKpis` false.
    const carga = (modulo: ModuloDiferido): boolean => deLaVista.has(modulo) && permite(modulo);
    return {
      cargarKpis: carga("kpis"),
      cargarOfertas: carga("ofertas"),
      cargarComentarios: carga("comentarios"),
      cargarRemuneracion: carga("remuneracion"),
      cargarIncentivos: carga("incentivos"),
      permitirKpis: permite("kpis"),
      permitirOfertas: permite("ofertas"),
      permitirComentarios: permite("comentarios"),
      permitirRemuneracion: permite("remuneracion"),
      permitirIncentivos: permite("incentivos"),
    };
  }, [activa, categoriaRol, vistaAdministrativa, pantallaVendedor, rolAsignado]);
}
