import { toDateKey } from "../kpi/calendario/periodos";
import { isSellerRoleName } from "../permisos/categoriaRol";
import { aTexto } from "../texto";
import { type Dia, diasEntre, esDia, sumarDias } from "../tiempo";
import type { Usuario } from "./usuario";

/**
 * When somebody sold for the company. Goals, pay and dashboards of a time that is past go by it: whoever leaves, comes back
 * or gets other work today changes none of them.
 */
export type EtapaDeVenta = {
  /** Empty: since he came. */
  desde: Dia;
  /** His last day; empty while he goes on. */
  hasta: Dia;
  roleId: string;
};

type Persona = Pick<
  Usuario,
  "roleId" | "activo" | "inactivoDesde" | "deletedAt" | "createdAt" | "etapasDeVenta"
>;

/** Whether somebody sells here now. */
export function vendeHoy({ roleId, activo, deletedAt }: Persona): boolean {
  return isSellerRoleName(roleId) && activo !== false && !deletedAt;
}

/** Whether he sells here now, or did. */
export function haVendido({ roleId, etapasDeVenta = [] }: Persona): boolean {
  return isSellerRoleName(roleId) || etapasDeVenta.length > 0;
}

/**
 * The role whose rules pay him and give him his goal, today or on a day that is past: what he sold under it counts by them
 * for good.
 */
export function rolDeVenta({ roleId, etapasDeVenta = [] }: Persona, dia: Dia = ""): string {
  const entonces = dia !== "" && etapasDeVenta.find(({ hasta }) => hasta !== "" && dia <= hasta);
  if (entonces) return entonces.roleId;
  return aTexto(isSellerRoleName(roleId) ? roleId : (etapasDeVenta.at(-1)?.roleId ?? roleId));
}

/** The last day on which somebody sold here: undefined while he does, empty where nobody noted it. */
export function ultimoDiaDeVenta(persona: Persona | null | undefined): Dia | undefined {
  const etapas = persona?.etapasDeVenta;
  if (etapas) return etapas.at(-1)?.hasta || undefined;
  if (persona?.activo !== false && !persona?.deletedAt) return undefined;
  return toDateKey(persona.inactivoDesde || persona.deletedAt);
}

/** Whether somebody works here on a day that isn't over: who leaves does until its end. */
export function estaHoy(persona: Persona | null | undefined, hoy: Dia): boolean {
  return (persona?.activo !== false && !persona?.deletedAt) || ultimoDiaDeVenta(persona) === hoy;
}

/**
 * The share of a window's days on which somebody sold here. Where no day tells it, his sales do: he may have left without a
 * note, or have sold before he was entered.
 */
export function parteVendida(
  persona: Persona | null | undefined,
  { start, end }: { start: Dia; end: Dia },
  vendio = false,
): number {
  const siVendio = vendio ? 1 : 0;
  if (end !== "" && toDateKey(persona?.createdAt) > end) return siVendio;
  const ultimo = ultimoDiaDeVenta(persona);
  if (ultimo === "") return siVendio;
  const etapas = persona?.etapasDeVenta ?? [{ desde: "", hasta: ultimo ?? "" }];
  const sinPausas = etapas.length === 1 && etapas[0]?.desde === "" && etapas[0].hasta === "";
  // All time has no first day to count from.
  if (sinPausas || !esDia(start) || !esDia(end)) return 1;
  const dias = etapas.reduce((suma, { desde, hasta }) => {
    const [primero, fin] = [desde > start ? desde : start, hasta !== "" && hasta < end ? hasta : end];
    return primero > fin ? suma : suma + diasEntre(primero, fin) + 1;
  }, 0);
  return dias / (diasEntre(start, end) + 1);
}

/** What a profile remembers once it has been changed on a day. Undefined as long as he has always done what he does now. */
export function etapasTras(antes: Persona, despues: Persona, hoy: Dia): EtapaDeVenta[] | undefined {
  const vende = vendeHoy(despues);
  if (vende === vendeHoy(antes) && antes.roleId === despues.roleId) return antes.etapasDeVenta;
  // He is gone, and nobody noted since when.
  if (!vende && ultimoDiaDeVenta(antes) === "") return undefined;
  const etapas = antes.etapasDeVenta ?? etapaSinNotar(antes);
  const anteriores = etapas.map((una) => (una.hasta === "" ? { ...una, hasta: hoy } : una));
  if (!vende) return anteriores.length > 0 ? anteriores : undefined;
  // He is counted once on a day on which he changes.
  const desde = anteriores.at(-1)?.hasta === hoy ? sumarDias(hoy, 1) : hoy;
  return [...anteriores, { desde, hasta: "", roleId: aTexto(despues.roleId) }];
}

function etapaSinNotar(persona: Persona): EtapaDeVenta[] {
  if (!isSellerRoleName(persona.roleId)) return [];
  return [{ desde: "", hasta: ultimoDiaDeVenta(persona) ?? "", roleId: aTexto(persona.roleId) }];
}
