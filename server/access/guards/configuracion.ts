import { esImporte, IMPORTE_NO_VALIDO } from "#domain/dinero";
import { type Fields, isFields, sameValue, type Value } from "#domain/documents";
import { aNumero } from "#domain/numero";
import type { Actor } from "../../identity/actor";
import { NO_PERMISSION } from "../../identity/actorOf";
import { Refusal } from "../../refusal";
import { type Change, requireActor, type WriteContext, type WriteGuard } from "../change";
import { checkEmpaques } from "./empaques";
import { checkMensajes } from "./mensajes";
import { keepNumbersRising } from "./numeraciones";
import { keepQuotaHistory } from "./reglasPago";

interface Master {
  permissions: readonly string[];
  /** The one field that pages write, and what it must hold. */
  field: string;
  holds: "list" | "map";
  /** What else becomes of a new value. */
  settle?: (value: Value, change: Change, context: WriteContext) => Value | Promise<Value>;
}

const list = (field: string, ...permissions: string[]): Master => ({ field, holds: "list", permissions });
const items = (...permissions: string[]) => list("items", ...permissions);
const maestro = items("ajustes:editar_maestros");
const maestroProductos = items("ajustes:editar_maestros", "productos:editar");

const MASTERS: Readonly<Record<string, Master>> = {
  maestroMensajes: {
    permissions: ["ajustes:editar_maestros"],
    field: "items",
    holds: "map",
    settle: checkMensajes,
  },
  maestroEmpaques: { ...items("ajustes:editar_empaques"), settle: checkEmpaques },
  maestroSegmentos: maestro,
  maestroRutas: maestro,
  maestroFormasPago: maestro,
  maestroCanales: maestro,
  maestroMotivosVisita: maestro,
  maestroMotivosNoVenta: maestro,
  maestroPedidosStatuses: maestro,
  maestroCategorias: maestroProductos,
  maestroPresentaciones: maestroProductos,
  listasPrecios: items("ajustes:editar_listas_precios"),
  maestroNumeraciones: {
    ...list("numeraciones", "ajustes:editar_numeracion"),
    settle: keepNumbersRising,
  },
  ofertasTipos: list("tipos", "ofertas:editar"),
  remuneracionRules: {
    ...list("rules", "liquidaciones:editar", "incentivos:editar"),
    settle: keepQuotaHistory,
  },
  incentivosLista: items("incentivos:crear", "incentivos:editar", "incentivos:eliminar"),
};

const TARIFFS = ["esquemaTarifasEntrega", "esquemaTarifasViajero"];
const TARIFF_AMOUNTS = ["pagoBase", "porcentajeRecaudo", "valorPunto", "valorKm", "bonoDispersion"];

/** The masters of the company, each under its own permission. */
export const configuracion: WriteGuard = async (change, context) => {
  const actor = requireActor(context);
  const { id, after } = change;
  if (!after) throw refused();
  if (id === "ajustesApp") return appSettings(actor, change, after);
  if (TARIFFS.includes(id)) {
    actor.require(["entregas:configurar_tarifas"]);
    requireOnly(change, [...TARIFF_AMOUNTS, "puntoPartida"]);
    requireTariffs(after);
    return after;
  }
  const master = Object.hasOwn(MASTERS, id) ? MASTERS[id] : undefined;
  if (!master) throw refused();
  actor.require(master.permissions);
  requireOnly(change, [master.field]);
  const value = after[master.field];
  if (value === undefined || !(master.holds === "list" ? Array.isArray(value) : isFields(value))) {
    throw new Refusal("invalid-argument", "El registro tiene campos no válidos.");
  }
  return { ...after, [master.field]: master.settle ? await master.settle(value, change, context) : value };
};

/** Every route is paid by them: what is no amount would make them all wrong. */
function requireTariffs(tariffs: Fields): void {
  const amounts = TARIFF_AMOUNTS.map((field) => tariffs[field] ?? 0);
  const valid = amounts.every((amount) => esImporte(aNumero(amount, Number.NaN)));
  if (valid && aNumero(tariffs.porcentajeRecaudo) <= 100) return;
  throw new Refusal("invalid-argument", IMPORTE_NO_VALIDO);
}

function appSettings(actor: Actor, change: Change, after: Fields): Fields {
  requireOnly(change, ["settings"]);
  if (!isFields(after.settings))
    throw new Refusal("invalid-argument", "El registro tiene campos no válidos.");
  const onlyCards = sameValue(withoutCards(change.before?.settings), withoutCards(after.settings));
  const cards = onlyCards ? ["kpi:editar_config"] : [];
  actor.require(["ajustes:editar_empresa", "ajustes:editar_impresion", ...cards]);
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
