/*
 * Guards the documents of settings, which for the most part have one field that pages may write.
 * The id leads to the permission, and then the change is held to that field and its shape. Each
 * way in which the entries differ from the stored ones may ask for a further right. After that the
 * entries are tidied, names in use are protected, and a document's settle step, where it has one,
 * gives the value that is stored. Tariffs and ajustesApp leave this path early, with checks of
 * their own.
 */
import { accionesEnLista } from "#domain/configuracion/entradas";
import { LISTAS_DE_AJUSTES, type ListaDeAjustes } from "#domain/configuracion/listas";
import {
  type DocumentoDeConfiguracion,
  PERMISOS_DE_CONFIGURACION,
  permisosDeEntrada,
} from "#domain/configuracion/permisos";
import { esImporte, IMPORTE_NO_VALIDO } from "#domain/dinero";
import { type Fields, isFields, recordsIn, sameValue, type Value } from "#domain/documents";
import { aNumero } from "#domain/numero";
import { aTexto } from "#domain/texto";
import { refuseFields } from "../../documents/checks";
import type { Actor } from "../../identity/actor";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { type Change, requireActor, type WriteContext, type WriteGuard } from "../change";
import { withTexts } from "../texts";
import { checkEmpaques } from "./empaques";
import { checkMensajes } from "./mensajes";
import { keepNamesInUse } from "./nombresDeListas";
import { keepNumbersRising } from "./numeraciones";
import { keepQuotaHistory } from "./reglasPago";

interface Master {
  /** The one field that pages write, and what it must hold. */
  field: string;
  holds: "list" | "map";
  /** What else becomes of a new value. */
  settle?: (value: Value, change: Change, context: WriteContext) => Value | Promise<Value>;
}

const items: Master = { field: "items", holds: "list" };

/** What the editor of settings doesn't write. */
const OTHERS: { readonly [id in DocumentoDeConfiguracion]?: Master } = {
  maestroMensajes: { field: "items", holds: "map", settle: checkMensajes },
  maestroPedidosStatuses: items,
  maestroCategorias: items,
  maestroPresentaciones: items,
};

/**
 * Looked at only for documents whose list LISTAS_DE_AJUSTES names. The ones in OTHERS carry their
 * settle step themselves, so one entered here for them would not run.
 */
const SETTLED: { readonly [id in DocumentoDeConfiguracion]?: NonNullable<Master["settle"]> } = {
  maestroEmpaques: checkEmpaques,
  maestroNumeraciones: keepNumbersRising,
  remuneracionRules: keepQuotaHistory,
};

function masterOf(id: DocumentoDeConfiguracion): Master | undefined {
  const { lista: field } =
    Object.values<ListaDeAjustes>(LISTAS_DE_AJUSTES).find(({ documento }) => documento === id) ?? {};
  // A definition without a list ends up here too, just like a document that has no definition.
  if (field === undefined) return OTHERS[id];
  const settle = SETTLED[id];
  return { field, holds: "list", ...(settle && { settle }) };
}

const TARIFF_AMOUNTS = ["pagoBase", "porcentajeRecaudo", "valorPunto", "valorKm", "bonoDispersion"];

/** The masters of the company, each under its own permission. */
export const configuracion: WriteGuard = async (change, context) => {
  const actor = requireActor(context);
  const { id, after } = change;
  if (!after || !isSetting(id)) throw refused();
  if (id === "ajustesApp") return appSettings(actor, change, after);
  actor.require(PERMISOS_DE_CONFIGURACION[id]);
  if (id === "esquemaTarifasEntrega" || id === "esquemaTarifasViajero") {
    requireOnly(change, [...TARIFF_AMOUNTS, "puntoPartida"]);
    requireTariffs(after);
    return after;
  }
  const master = masterOf(id);
  if (!master) throw refused();
  requireOnly(change, [master.field]);
  const sent = after[master.field];
  if (sent === undefined || !(master.holds === "list" ? Array.isArray(sent) : isFields(sent))) {
    refuseFields();
  }
  for (const accion of accionesEnLista(recordsIn(change.before?.[master.field]), recordsIn(sent))) {
    actor.require(permisosDeEntrada(id, accion));
  }
  // What is neither a record nor a text falls out of a list: of "Granos", a record and 7, the
  // first two are stored.
  const value = Array.isArray(sent) ? sent.flatMap(readEntry) : sent;
  await keepNamesInUse(id, change.before, { [master.field]: value }, context.tx);
  return { ...after, [master.field]: master.settle ? await master.settle(value, change, context) : value };
};

/** Screens take every entry for a record, but for the bare names of older lists. */
function readEntry(entry: Value): Value[] {
  if (isFields(entry)) return [withTexts("configuracion", null, entry)];
  return typeof entry === "string" ? [entry] : [];
}

function isSetting(id: string): id is DocumentoDeConfiguracion {
  // Own keys only: with a plain "in", an inherited name such as "toString" would pass for a
  // setting.
  return Object.hasOwn(PERMISOS_DE_CONFIGURACION, id);
}

/** "20.000" as a text: twenty for a program, twenty thousand for whoever typed it. */
const MEANS_TWO_NUMBERS = /^\s*\d+\.\d{3}\s*$/;

/** Every route is paid by them: what is no amount would make them all wrong. */
function requireTariffs(tariffs: Fields): void {
  // A rate that is missing or null counts as 0 and passes. NaN is the fallback below so that
  // "veinte mil" isn't mistaken for a 0.
  const amounts = TARIFF_AMOUNTS.map((field) => tariffs[field] ?? 0);
  const valid = amounts.every(
    (amount) => esImporte(aNumero(amount, Number.NaN)) && !MEANS_TWO_NUMBERS.test(aTexto(amount)),
  );
  if (valid && aNumero(tariffs.porcentajeRecaudo) <= 100) return;
  throw new Refusal("invalid-argument", IMPORTE_NO_VALIDO);
}

function appSettings(actor: Actor, change: Change, after: Fields): Fields {
  requireOnly(change, ["settings"]);
  if (!isFields(after.settings)) refuseFields();
  // If both sides are equal once the cards are taken out, the editors of indicators are let in as
  // well; one right of the list is enough. Any other difference, such as another companyName,
  // leaves only the rights of the document.
  const onlyCards = sameValue(withoutCards(change.before?.settings), withoutCards(after.settings));
  const cards = onlyCards ? ["kpi:editar_config"] : [];
  actor.require([...PERMISOS_DE_CONFIGURACION.ajustesApp, ...cards]);
  return after;
}

/** The settings without the look of the summary cards, which the editors of indicators may change too. */
function withoutCards(settings: Value | undefined): Fields {
  if (!isFields(settings)) return {};
  const { inicioSummaryCards: _cards, ...rest } = settings;
  return rest;
}

function requireOnly({ changed }: Change, fields: readonly string[]): void {
  if ([...changed].some((field) => !fields.includes(field))) throw refused();
}

function refused(): Refusal {
  return new Refusal("permission-denied", NO_PERMISSION);
}
