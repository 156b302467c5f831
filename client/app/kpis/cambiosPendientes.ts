import { sameValue, versionOf } from "#domain/documents";
import { VISTAS_KPI } from "#domain/kpi/definiciones/presentacion";
import type { Apariencia, DefinicionKpi, KpiViewPresentation } from "#domain/kpi/definiciones/tarjeta";
import { conCampo, deduplicarKpis, idDeKpi, mismaDefinicionKpi } from "./definicionKpi";

/**
 * The dashboards' cards are published by the server some time after they were changed. Until a published list knows of
 * a user's own changes, they are kept here and laid over every list that arrives. From then on the list has the last
 * word, also where somebody else has changed the card since.
 */
export interface CambiosKpi {
  /** Order and looks, by card. */
  orden: { [id: string]: PreferenciaKpiPendiente };
  /** When each card was deleted, epoch ms. */
  borrado: { [id: string]: number };
  /** New and edited cards as last saved. */
  alta: { [id: string]: DefinicionKpi };
}

type PreferenciaKpiPendiente = {
  order?: number;
  mobileOrder?: number;
  viewOrders?: { [vista: string]: { order?: number; mobileOrder?: number } };
  viewAppearance?: { [vista: string]: { appearance?: Apariencia; mobileAppearance?: Apariencia } };
  updatedAtMillis: number;
};

export const SIN_CAMBIOS_KPI: CambiosKpi = { orden: {}, borrado: {}, alta: {} };

const ORDENES = ["order", "mobileOrder"] as const;
const APARIENCIAS = ["appearance", "mobileAppearance"] as const;

/** Notes what a user has changed: the list holds what he has stored. `ahora` is the server's time. */
export function anotarCambiosKpi(
  anteriores: readonly DefinicionKpi[],
  lista: readonly DefinicionKpi[],
  cambios: CambiosKpi,
  ahora: number,
): { kpis: DefinicionKpi[]; cambios: CambiosKpi } {
  const kpis = deduplicarKpis(lista);
  const antes = porId(anteriores);
  const despues = porId(kpis);
  const anotados = {
    orden: { ...cambios.orden },
    borrado: { ...cambios.borrado },
    alta: { ...cambios.alta },
  };
  for (const id of antes.keys()) {
    if (despues.has(id)) continue;
    anotados.borrado[id] = ahora;
    delete anotados.alta[id];
  }
  for (const [id, definicion] of despues) {
    // A card that comes back isn't deleted any more.
    delete anotados.borrado[id];
    const anterior = antes.get(id);
    if (!anterior || !mismaDefinicionKpi(definicion, anterior)) anotados.alta[id] = definicion;
    const preferencia = anotarPreferencia(anotados.orden[id], anterior, definicion, ahora);
    if (preferencia) anotados.orden[id] = preferencia;
    else delete anotados.orden[id];
  }
  return { kpis, cambios: anotados };
}

function porId(lista: readonly DefinicionKpi[]): Map<string, DefinicionKpi> {
  const conId = lista.map((definicion): [string, DefinicionKpi] => [idDeKpi(definicion), definicion]);
  return new Map(conId.filter(([id]) => id !== ""));
}

function anotarPreferencia(
  pendiente: PreferenciaKpiPendiente | undefined,
  anterior: DefinicionKpi | undefined,
  definicion: DefinicionKpi,
  ahora: number,
): PreferenciaKpiPendiente | undefined {
  let preferencia: PreferenciaKpiPendiente = pendiente ?? { updatedAtMillis: ahora };
  if (anterior && (anterior.order ?? 0) !== (definicion.order ?? 0)) {
    preferencia = { ...preferencia, order: definicion.order ?? 0 };
  }
  if (anterior && anterior.mobileOrder !== definicion.mobileOrder) {
    preferencia = conCampo(preferencia, "mobileOrder", definicion.mobileOrder);
  }
  for (const vista of Object.keys(VISTAS_KPI)) {
    const antes = anterior?.viewPresentation?.[vista] ?? {};
    const despues = definicion.viewPresentation?.[vista] ?? {};
    for (const campo of ORDENES) {
      if (antes[campo] === despues[campo]) continue;
      const orden = conCampo(preferencia.viewOrders?.[vista] ?? {}, campo, despues[campo]);
      preferencia = { ...preferencia, viewOrders: { ...preferencia.viewOrders, [vista]: orden } };
    }
    for (const campo of APARIENCIAS) {
      if (sameValue(antes[campo], despues[campo])) continue;
      const apariencia = conCampo(preferencia.viewAppearance?.[vista] ?? {}, campo, despues[campo]);
      preferencia = {
        ...preferencia,
        viewAppearance: { ...preferencia.viewAppearance, [vista]: apariencia },
      };
    }
  }
  if (preferencia === pendiente) return pendiente;
  return sinVacios({ ...preferencia, updatedAtMillis: versionOf(definicion) || ahora });
}

/** Undefined when nothing is left to be remembered. */
function sinVacios(preferencia: PreferenciaKpiPendiente): PreferenciaKpiPendiente | undefined {
  let limpia = conCampo(preferencia, "viewOrders", conContenido(preferencia.viewOrders));
  limpia = conCampo(limpia, "viewAppearance", conContenido(limpia.viewAppearance));
  return Object.keys(limpia).length > 1 ? limpia : undefined;
}

function conContenido<Valor extends object>(
  vistas: { [vista: string]: Valor } | undefined,
): { [vista: string]: Valor } | undefined {
  const llenas = Object.entries(vistas ?? {}).filter(([, valor]) => Object.keys(valor).length > 0);
  return llenas.length > 0 ? Object.fromEntries(llenas) : undefined;
}

/**
 * A published list with the user's own changes over it. Changes that the list knows of are done with and leave the
 * notes. `alDia`: the list was published after the last of them. Null for an empty list: it never empties the
 * dashboards.
 */
export function fusionarPreferenciasKpi(
  publicadas: readonly DefinicionKpi[],
  cambios: CambiosKpi,
  { alDia = false } = {},
): { kpis: DefinicionKpi[]; cambios: CambiosKpi } | null {
  if (publicadas.length === 0) return null;
  const lista = deduplicarKpis(publicadas);
  const versiones = new Map(lista.map((definicion) => [idDeKpi(definicion), versionOf(definicion)]));
  const ultima = Math.max(...versiones.values());
  const conoce = (id: string, momento: number) => momento > 0 && (versiones.get(id) ?? ultima) >= momento;
  const borrado = Object.fromEntries(
    // Saved again by somebody else, a deleted card is there again.
    Object.entries(cambios.borrado).filter(
      ([id, momento]) => versiones.has(id) && !((versiones.get(id) ?? 0) > momento),
    ),
  );
  const orden = Object.fromEntries(
    Object.entries(cambios.orden).filter(
      ([id, { updatedAtMillis }]) => !versiones.has(id) || !conoce(id, updatedAtMillis),
    ),
  );
  const alta: CambiosKpi["alta"] = {};

  const kpis = lista
    .filter((definicion) => !Object.hasOwn(borrado, idDeKpi(definicion)))
    .map((definicion) => {
      const id = idDeKpi(definicion);
      const pendiente = orden[id];
      const ordenada = pendiente ? sobreponerPreferencia(definicion, pendiente) : null;
      if (ordenada?.pendiente) orden[id] = ordenada.pendiente;
      else delete orden[id];
      const presente = ordenada?.definicion ?? definicion;
      const editada = cambios.alta[id];
      if (!editada || conoce(id, versionOf(editada)) || mismaDefinicionKpi(editada, presente))
        return presente;
      alta[id] = editada;
      return conPresentacionDe(editada, presente);
    });

  for (const [id, nueva] of Object.entries(cambios.alta)) {
    // Missing in a list that was published later, it was deleted by somebody else.
    if (versiones.has(id) || alDia || conoce(id, versionOf(nueva))) continue;
    alta[id] = nueva;
    const pendiente = orden[id];
    kpis.push(pendiente ? sobreponerVistas(nueva, pendiente).definicion : nueva);
  }
  return { kpis, cambios: { orden, borrado, alta } };
}

/** What was edited, where the published card stands. */
function conPresentacionDe(editada: DefinicionKpi, presente: DefinicionKpi): DefinicionKpi {
  const vistas = presente.viewPresentation;
  const conVistas = vistas && Object.keys(vistas).length > 0 ? vistas : undefined;
  const conOrden = conCampo(conCampo(editada, "order", presente.order), "mobileOrder", presente.mobileOrder);
  return conCampo(conOrden, "viewPresentation", conVistas);
}

interface Sobrepuesta {
  definicion: DefinicionKpi;
  pendiente: PreferenciaKpiPendiente | undefined;
}

function sobreponerPreferencia(publicada: DefinicionKpi, preferencia: PreferenciaKpiPendiente): Sobrepuesta {
  let definicion = publicada;
  let pendiente = preferencia;
  for (const campo of ORDENES) {
    const valor = pendiente[campo];
    if (valor === undefined) continue;
    if ((publicada[campo] ?? 0) === valor) pendiente = conCampo(pendiente, campo, undefined);
    else definicion = { ...definicion, [campo]: valor };
  }
  return sobreponerVistas(definicion, pendiente);
}

function sobreponerVistas(publicada: DefinicionKpi, preferencia: PreferenciaKpiPendiente): Sobrepuesta {
  const presentacion = { ...publicada.viewPresentation };
  const viewOrders = { ...preferencia.viewOrders };
  const viewAppearance = { ...preferencia.viewAppearance };
  for (const vista of Object.keys(VISTAS_KPI)) {
    const original: KpiViewPresentation = presentacion[vista] ?? {};
    let sobrepuesta = original;
    for (const campo of ORDENES) {
      const valor = viewOrders[vista]?.[campo];
      if (valor === undefined) continue;
      if (original[campo] === valor) viewOrders[vista] = conCampo(viewOrders[vista] ?? {}, campo, undefined);
      else sobrepuesta = { ...sobrepuesta, [campo]: valor };
    }
    for (const campo of APARIENCIAS) {
      const valor = viewAppearance[vista]?.[campo];
      if (valor === undefined) continue;
      const publicado = original[campo] ?? {};
      const confirmada = Object.keys(valor).every((clave) => sameValue(valor[clave], publicado[clave]));
      if (confirmada) viewAppearance[vista] = conCampo(viewAppearance[vista] ?? {}, campo, undefined);
      else sobrepuesta = { ...sobrepuesta, [campo]: { ...publicado, ...valor } };
    }
    if (sobrepuesta !== original) presentacion[vista] = sobrepuesta;
  }
  const hayVistas = Object.keys(presentacion).length > 0;
  return {
    definicion: hayVistas ? { ...publicada, viewPresentation: presentacion } : publicada,
    pendiente: sinVacios({ ...preferencia, viewOrders, viewAppearance }),
  };
}
