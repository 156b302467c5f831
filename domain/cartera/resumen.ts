import { enCentavos } from "../dinero";
import { RuleFailure } from "../ruleFailure";
import { type Dia, diasEntre, esDia, sumarDias } from "../tiempo";
import { type RangoCuotas, TRAMOS, vencimientosDe } from "./antiguedad";
import type { DashboardCartera, ImporteYCantidad, ResumenCartera } from "./consultas";

/** What falls on one day: instalments with a balance, or payments. */
export type SumaDeDia = ImporteYCantidad & { dia: Dia };

/** The figures of a portfolio that follow from what is due on each day, seen from the cut-off day. */
export function resumirVencimientos(
  porVencer: readonly SumaDeDia[],
  corte: Dia,
): Pick<ResumenCartera, "pendiente" | "vencido" | "antiguedad"> & {
  vencenHoy: ImporteYCantidad;
  proximos7: ImporteYCantidad;
} {
  const en = (rango: RangoCuotas) => {
    const { desde, hasta } = vencimientosDe(rango, corte);
    return sumar(porVencer, desde, hasta);
  };
  return {
    pendiente: en("TODAS").importe,
    vencido: en("VENCIDA").importe,
    antiguedad: TRAMOS.map(({ rango, nombre }) => ({ nombre, ...en(rango) })),
    vencenHoy: en("HOY"),
    proximos7: en("PROXIMOS7"),
  };
}

/** Empty ends are open. */
function sumar(dias: readonly SumaDeDia[], desde: Dia | "", hasta: Dia | ""): ImporteYCantidad {
  let centavos = 0;
  let cantidad = 0;
  for (const suma of dias) {
    if ((desde !== "" && suma.dia < desde) || (hasta !== "" && suma.dia > hasta)) continue;
    centavos += enCentavos(suma.importe);
    cantidad += suma.cantidad;
  }
  return { importe: centavos / 100, cantidad };
}

/** What a portfolio adds up to, as the database tells it. */
export interface SumasDeCartera {
  /** The instalments with a balance, by their due day. */
  porVencer: readonly SumaDeDia[];
  /** Credit that waits for deliveries. */
  reservado: ImporteYCantidad;
  /** The payments of each day. Days outside of the period don't count. */
  abonos: readonly SumaDeDia[];
}

export function resumirCartera(
  fechaCorte: Dia,
  periodo: Periodo,
  { porVencer, reservado, abonos }: SumasDeCartera,
): ResumenCartera {
  const { pendiente, vencido, antiguedad } = resumirVencimientos(porVencer, fechaCorte);
  const { desde, hasta } = periodo;
  const deAbonos = sumar(abonos, desde, hasta);
  return { fechaCorte, desde, hasta, pendiente, vencido, reservado, abonos: deAbonos, antiguedad };
}

export interface Periodo {
  desde: Dia;
  hasta: Dia;
}

/** A period as it was asked for; without days the month up to today. */
export function periodoDeAbonos({ desde, hasta }: { desde: string; hasta: string }, hoy: Dia): Periodo {
  const periodo = { desde: desde || `${hoy.slice(0, 8)}01`, hasta: hasta || hoy };
  if (esDia(periodo.desde) && esDia(periodo.hasta) && periodo.desde <= periodo.hasta) return periodo;
  throw new RuleFailure("El período no es válido.", "invalid-argument");
}

/** As many days just before a period. */
export function periodoAnterior({ desde, hasta }: Periodo): Periodo {
  const dias = diasEntre(desde, hasta) + 1;
  return { desde: sumarDias(desde, -dias), hasta: sumarDias(desde, -1) };
}

const PUNTOS_MAXIMOS = 31;

/** The payments of a period and how they came in, beside those of the period before. `abonos` holds those of both. */
export function evolucionDeAbonos(
  abonos: readonly SumaDeDia[],
  periodo: Periodo,
): Extract<DashboardCartera, { estado: "LISTO" }>["pagos"] {
  const anterior = periodoAnterior(periodo);
  const dias = diasEntre(periodo.desde, periodo.hasta) + 1;
  const porPunto = Math.ceil(dias / PUNTOS_MAXIMOS);
  const serie = Array.from({ length: Math.ceil(dias / porPunto) }, (_, punto) => {
    const desde = sumarDias(periodo.desde, punto * porPunto);
    const hasta = sumarDias(periodo.desde, Math.min(dias, (punto + 1) * porPunto) - 1);
    return { desde, hasta, ...sumar(abonos, desde, hasta) };
  });
  return {
    confirmado: true,
    total: sumar(abonos, periodo.desde, periodo.hasta).importe,
    serie,
    anteriorDesde: anterior.desde,
    anteriorHasta: anterior.hasta,
    anterior: sumar(abonos, anterior.desde, anterior.hasta).importe,
  };
}
