import { type ClaveMaestro, MAESTROS, type Maestros } from "#domain/configuracion/maestros";
import type { WriteFields } from "#domain/documents";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { backendAuth, backendDb, scopedStorageKey } from "../../data";
import { guardarMaestroNumeraciones, mirror } from "../../services";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError } from "../../ui/notifier";
import { ajustesParaGuardar, normalizarAjustesApp } from "../ajustes/ajustesApp";
import { guardarAjustesEnCache } from "../ajustes/copiaAjustes";
import { resolverMarcaInterfaz } from "../ajustes/logos";
import { mostrarAjustes } from "../arranque/ajustes";
import { cambiar } from "../estado/raiz";
import type { ManejadoresMaestros } from "./contrato";

/** The company's lists and settings: stored first, then shown on this page; the others hear of it from the server. */
export const manejadoresMaestros: ManejadoresMaestros = {
  setTiposOfertas: guardarMaestro("tiposOfertas"),
  setEmpaques: guardarMaestro("empaquesConfig"),
  setSegmentos: guardarMaestro("segmentos"),
  setFormasDePago: guardarMaestro("formasDePago"),
  setMotivosVisita: guardarMaestro("motivosVisita"),
  setCanales: guardarMaestro("canales"),
  setPedidosStatuses: guardarMaestro("pedidosStatuses"),
  setMotivosNoVenta: guardarMaestro("motivosNoVenta"),
  setRutas: guardarMaestro("rutas"),
  setListasDePrecios: guardarMaestro("listasDePrecios"),
  setNumeraciones: guardar(guardarMaestroNumeraciones, (numeraciones) =>
    cambiar("maestros", { numeraciones }),
  ),
  setAppMessages: guardar(
    (items) => escribir("maestroMensajes", { items }),
    (appMessages) => cambiar("ajustes", { appMessages }),
  ),
  setRemuneracionRules: guardar(
    (rules) => escribir("remuneracionRules", { rules: [...rules] }),
    (remuneracionRules) => cambiar("personas", { remuneracionRules }),
  ),
  setAppSettings: guardar(
    (ajustes) => escribir("ajustesApp", { settings: ajustesParaGuardar(ajustes) }),
    async (ajustes) => {
      const vigentes = await resolverMarcaInterfaz(normalizarAjustesApp({ settings: ajustes }));
      mostrarAjustes(vigentes);
      guardarAjustesEnCache(vigentes);
    },
  ),
  setAchievements,
};

function guardarMaestro<Clave extends ClaveMaestro>(clave: Clave) {
  const { documento, campo } = MAESTROS[clave];
  return guardar(
    (lista: Maestros[Clave]) => escribir(documento, { [campo]: [...lista] }),
    (lista) => cambiar("maestros", { [clave]: lista }),
  );
}

function guardar<Valor>(
  almacenar: (valor: Valor) => Promise<unknown>,
  mostrar: (valor: Valor) => void | Promise<void>,
) {
  return async (valor: Valor): Promise<void> => {
    try {
      await almacenar(valor);
    } catch (error) {
      showError("GENERIC_ERROR_GUARDAR", [mensajeDeError(error)]);
      throw error;
    }
    await mostrar(valor);
  };
}

function escribir(documento: string, campos: WriteFields): Promise<number> {
  return backendDb.write((batch) => batch.merge("configuracion", documento, campos));
}

/** Whoever saves incentives tells of it himself. */
async function setAchievements(incentivos: readonly IncentiveRule[]): Promise<void> {
  const sesion = sesionActual();
  const items = [...incentivos];
  const versionMillis = await escribir("incentivosLista", { items });
  // The copies that follow belong to whoever is signed in now.
  if (sesion !== sesionActual()) throw new Error("La sesión cambió durante el guardado del incentivo.");
  await mirror("configuracion", "incentivosLista", { items }, { versionMillis });
  cambiar("personas", { achievements: items });
}

function sesionActual(): string {
  return `${backendAuth.currentUser?.uid}:${scopedStorageKey("incentive_rules_v1")}`;
}
