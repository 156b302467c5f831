import { sumarPesos } from "../dinero";
import type { Dia } from "../tiempo";
import type { GestionCartera } from "./consultas";
import type { AbonoCartera, GestionCobranza, ParteDePromesa } from "./registros";

export const TIPOS_GESTION = ["LLAMADA", "MENSAJE", "VISITA", "PROMESA", "DISPUTA"] as const;
export const ESTADOS_GESTION = ["PENDIENTE", "RESUELTO"] as const;

/** Whether a client has paid what he promised. Past its day and without any payment somebody has to ask him. */
export function estadoPagoDePromesa(
  {
    importe,
    importeCumplido,
    proximaFecha,
  }: Pick<GestionCartera, "importe" | "importeCumplido" | "proximaFecha">,
  hoy: Dia,
): NonNullable<GestionCartera["estadoPago"]> {
  if (estaPagada({ importe, importeCumplido })) return "CUMPLIDA";
  return importeCumplido <= 0 && proximaFecha < hoy ? "POR_VERIFICAR" : "PENDIENTE";
}

/** Whether an action ends with the debt: who has paid may still have something to complain about. */
export function pideDinero({ tipo }: Pick<GestionCartera, "tipo">): boolean {
  return tipo !== "DISPUTA";
}

type Promesa = Pick<GestionCartera, "tipo" | "estado" | "importe" | "importeCumplido">;

export function estaPagada({
  importe,
  importeCumplido,
}: Pick<Promesa, "importe" | "importeCumplido">): boolean {
  return importeCumplido >= importe;
}

/** What a payment has paid of which promises. */
export function partesDeAbono({
  promesas,
  promesaId,
  importe,
}: Pick<AbonoCartera, "promesas" | "promesaId" | "importe">): readonly ParteDePromesa[] {
  return promesas ?? (promesaId ? [{ promesaId, importe }] : []);
}

/** Money keeps one promise after the other, each up to what is missing of it. */
export function repartirEnPromesas(
  importe: number,
  promesas: readonly (Pick<GestionCobranza, "importe" | "importeCumplido"> & { id: string })[],
): ParteDePromesa[] {
  let queda = importe;
  return promesas.flatMap(({ id: promesaId, importe: prometido, importeCumplido }) => {
    const parte = Math.min(queda, sumarPesos([prometido, -importeCumplido]));
    if (parte <= 0) return [];
    queda = sumarPesos([queda, -parte]);
    return [{ promesaId, importe: parte }];
  });
}

/**
 * The state in which an action is saved. A promise is done once its amount is paid: another amount may close it, or open
 * it again, whatever the form still says.
 */
export function estadoDeGestion(
  enviada: Pick<Promesa, "tipo" | "estado" | "importe">,
  anterior: Promesa | null,
): Promesa["estado"] {
  if (enviada.tipo !== "PROMESA" || anterior?.tipo !== "PROMESA") return enviada.estado;
  if (estaPagada({ ...anterior, importe: enviada.importe })) return "RESUELTO";
  const seAbre = estaPagada(anterior) && enviada.estado === anterior.estado;
  return seAbre ? "PENDIENTE" : enviada.estado;
}

const PREFIJO_ACTIVIDAD = "cartera_";

/** The calendar entry that a collection action has with whoever follows up. */
export function actividadDeGestion(gestionId: string): string {
  return PREFIJO_ACTIVIDAD + gestionId;
}

/** The collection action behind a calendar entry; empty when there is none. */
export function gestionDeActividad(actividadId: string): string {
  return actividadId.startsWith(PREFIJO_ACTIVIDAD) ? actividadId.slice(PREFIJO_ACTIVIDAD.length) : "";
}
