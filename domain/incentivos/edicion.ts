import { type Fields, isFields, recordsIn, sameValue, type Value } from "../documents";
import { aNumero } from "../numero";
import { aTexto } from "../texto";
import type { Dia } from "../tiempo";
import { METRICAS_CONTADAS } from "./incentivo";

/** So many units of each of some products, by one person. */
export function esPorProducto({ metricType }: Fields): boolean {
  return metricType === "STRATEGY";
}

/** Whether the system counts how far somebody is; of all others somebody in the office decides. */
export function seCuenta(incentivo: Fields): boolean {
  return esPorProducto(incentivo) || METRICAS_CONTADAS.has(aTexto(incentivo.metricType));
}

/** Why an incentive can't stand as it was typed; empty when it can. */
export function revisarIncentivo(incentivo: Fields): string {
  const { startDate, endDate, assignedUserId, strategy, winningThreshold } = incentivo;
  const { metricType, targetValue } = incentivo;
  if (aTexto(startDate) > aTexto(endDate)) return "El incentivo termina antes de empezar.";
  // Goals by product can't be counted by it, and with them all bonuses of their person.
  if (aNumero(winningThreshold ?? 100) <= 0) {
    return "Nadie gana con el 0 % de la meta. Escribe desde cuánto se gana.";
  }
  if (METRICAS_CONTADAS.has(aTexto(metricType)) && aNumero(targetValue) <= 0) {
    return "Escribe la meta: con 0 no gana nadie.";
  }
  if (!esPorProducto(incentivo)) return "";
  if (assignedUserId === "ALL") return "Las metas por producto son de una persona. Elige para quién.";
  const metas = metasDe(strategy);
  const validas =
    metas.length > 0 && metas.every(({ sku, units }) => sku && Number.isInteger(units) && units > 0);
  return validas ? "" : "Pon al menos un producto con sus unidades.";
}

/** The pay of every month is worked out by the incentives that there are: what whoever deletes one has to know. */
export function avisoAlEliminarIncentivo(incentivo: Fields, hoy: Dia): string {
  const { rewardType, bonusAmount, startDate } = incentivo;
  const paga = seCuenta(incentivo) && rewardType === "MONEY" && aNumero(bonusAmount) > 0;
  if (!paga || aTexto(startDate) > hoy) return "";
  return "Quien ya lo ganó pierde su bono, también en el pago de los meses pasados.";
}

/** What it looks like changes nobody's pay. */
const ADORNOS: ReadonlySet<string> = new Set(["title", "iconName", "colorTheme"]);

/** Whoever uses an incentive again, with another goal or for another month, may take it from whoever had won it. */
export function preguntaDeIncentivo(despues: Fields, antes: Fields | null, hoy: Dia): string {
  if (!antes || avisoAlEliminarIncentivo(antes, hoy) === "") return "";
  // As it would be saved unchanged.
  const estaba = completarIncentivo(antes);
  const campos = Object.keys({ ...estaba, ...despues }).filter((campo) => !ADORNOS.has(campo));
  if (campos.every((campo) => sameValue(despues[campo], estaba[campo]))) return "";
  return "El cambio vale también para quien ya lo ganó, y para el pago de los meses pasados. Un incentivo nuevo deja este como estaba.";
}

/** The goals by product hold whose they are and when, as the incentive itself does. */
export function completarIncentivo(escrita: Fields): Fields {
  const entrada = { ...escrita, ...sinLaOtraRecompensa(escrita) };
  if (!esPorProducto(entrada)) return entrada;
  const { assignedUserId = "", startDate = "", endDate = "", strategy } = entrada;
  const targets = metasDe(strategy);
  return {
    ...entrada,
    strategy: {
      scope: "PRODUCT",
      ...(isFields(strategy) && strategy),
      userId: assignedUserId,
      startDate,
      endDate,
      targets,
    },
    targetValue: targets.reduce((suma, { units }) => suma + units, 0),
  };
}

/** The form hides it, but delivery persons read all that an incentive holds. */
function sinLaOtraRecompensa({ rewardType }: Fields): Fields {
  if (rewardType === "PRIZE") return { bonusAmount: 0 };
  return rewardType === "MONEY" ? { rewardDescription: "" } : {};
}

/** The units by product that a strategy asks for. */
export function metasDe(strategy: Value | undefined): { sku: string; units: number; name: string }[] {
  return recordsIn(isFields(strategy) ? strategy.targets : undefined).map(({ sku, units, name }) => ({
    sku: aTexto(sku),
    units: aNumero(units),
    name: aTexto(name),
  }));
}
