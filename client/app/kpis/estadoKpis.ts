import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { ANALYTICS_PERMISSIONS } from "#domain/permisos/grupos";
import { holdsAny } from "#domain/permisos/permisos";
import type { Rol } from "#domain/permisos/roles";
import { serverNow } from "../../data";
import type { ParteKpis } from "../estado/kpis";
import { cambiar, raiz } from "../estado/raiz";
import { usuarioDeSesion } from "../estado/sesion";
import { anotarCambiosKpi, fusionarPreferenciasKpi } from "./cambiosPendientes";
import { guardarCambiosKpi, guardarKpisCacheados, leerCambiosKpi, leerKpisCacheados } from "./copiaKpis";

/** The cards of the dashboards: the device's copy first, then the published list with the user's own changes over it. */

/** For a session that opens: the cards that this device last had for the person. */
export function abrirKpisDe(usuario: string): void {
  if (raiz().kpis.protegidos === usuario) return;
  const kpis = leerKpisCacheados(usuario);
  cambiar("kpis", { kpis, protegidos: kpis.length > 0 ? usuario : "", revisionLocal: null });
}

/** Changes that were made before the person signed out are on the device; those of this page come on top. */
export function recuperarCambiosKpi(): void {
  const guardados = leerCambiosKpi();
  const { cambios } = raiz().kpis;
  cambiar("kpis", {
    cambios: {
      orden: { ...cambios.orden, ...guardados.orden },
      borrado: { ...cambios.borrado, ...guardados.borrado },
      alta: guardados.alta,
    },
  });
}

/** Whoever may not see figures has no cards, whatever the device has kept. */
export function ajustarKpisAlRol(usuario: string, rol: Rol | null): void {
  if (!holdsAny(rol, ANALYTICS_PERMISSIONS)) cambiar("kpis", { kpis: [], protegidos: "" });
  else if (raiz().kpis.protegidos === "") abrirKpisDe(usuario);
}

/** The list with what a module has just stored. */
export function setKpis(lista: readonly DefinicionKpi[]): void {
  const { kpis: anteriores, cambios: conocidos, snapshot } = raiz().kpis;
  const usuario = usuarioDeSesion(raiz());
  const { kpis, cambios } = anotarCambiosKpi(anteriores, lista, conocidos, serverNow());
  cambiar("kpis", {
    kpis,
    cambios,
    protegidos: usuario,
    revisionLocal: snapshot?.definitionsRevision ?? 0,
  });
  guardarCambiosKpi(cambios);
  guardarKpisCacheados(usuario, kpis);
}

/** The cards change together with the figures: a dashboard with figures and no cards takes the company for new. */
export function mostrarSnapshotKpi(snapshot: NonNullable<ParteKpis["snapshot"]>): void {
  const anteriores = raiz().kpis.snapshot?.definitions;
  cambiar("kpis", { snapshot });
  if (snapshot.definitions !== anteriores) mostrarKpisPublicados(snapshot);
}

/** Shows the published list, unless it is older than what the user has just changed. */
function mostrarKpisPublicados(snapshot: NonNullable<ParteKpis["snapshot"]>): void {
  const { revisionLocal, cambios: conocidos } = raiz().kpis;
  if (revisionLocal !== null && snapshot.definitionsRevision <= revisionLocal) return;
  const publicadas = snapshot.definitions.map(({ id, data }): DefinicionKpi => ({ ...data, id }));
  const fusion = fusionarPreferenciasKpi(publicadas, conocidos, { alDia: revisionLocal !== null });
  if (!fusion) return;
  cambiar("kpis", { ...fusion, protegidos: snapshot.usuario, revisionLocal: null });
  guardarCambiosKpi(fusion.cambios);
  guardarKpisCacheados(snapshot.usuario, fusion.kpis);
}
