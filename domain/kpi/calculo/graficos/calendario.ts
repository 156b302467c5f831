/*
 * Draws series that end today: sales by week, month and business day, returns by month, and how
 * far each month met its goal. A rule first lists its periods from oldest to newest and then looks
 * up their sums in a map from day to amount. Those maps are asked for again at each point, which
 * is why they are built through recordarPorLista. Days are YYYY-MM-DD texts, whose alphabetical
 * order is that of the calendar, so plain comparison finds a period.
 */
import { sumarDias } from "../../../tiempo";
import { isBusinessDay } from "../../calendario/diasHabiles";
import { abreviaturaDeMes, mesDe, sumarMeses, summaryMonthLabel } from "../../calendario/periodos";
import type { PedidoKpi } from "../../contexto";
import { sumIncentiveTargets } from "../../cuotas";
import { esPedidoDevuelto, esVendido } from "../../lectura/estados";
import { recordarPorLista } from "../../memoria";
import { type Sumas, sumarPor } from "../../sumas";
import { textoDePunto, unirLineas } from "../../textoDeResultado";
import type { LoteVentas } from "../lote";
import type { Reglas } from "../tipos";
import { importeDe } from "./identidades";
import { diaDe, vendidos } from "./lote";

/** The last days, weeks and months, whatever window a card has. Those without sales are shown, too. */
export const graficosDeCalendario = {
  // Weeks are stretches of seven days counted back from today, not calendar weeks. If today is
  // 2026-03-15, the last runs from the 9th to the 15th and the one before from the 2nd to the 8th;
  // each is named by its first day.
  chart_ventas_semanal: ({ todos, contexto: { hoy } }) =>
    unirLineas(
      contarAtras(8).map((semanas) => {
        const desde = sumarDias(hoy, -7 * semanas - 6);
        const nombre = `Semana ${Number(desde.slice(8))} ${abreviaturaDeMes(desde)}`;
        return textoDePunto(nombre, sumarEntre(ventasPorDia(todos), desde, sumarDias(desde, 6)));
      }),
    ),
  chart_ventas_mensual: ({ todos, contexto: { hoy } }) =>
    unirLineas(
      ultimosMeses(hoy, 12).map((mes) =>
        textoDePunto(summaryMonthLabel(mes), sumarMes(ventasPorDia(todos), mes)),
      ),
    ),
  // With only Sundays free, 36 days leave 30 or 31, which are cut to the last 30. More free days
  // leave fewer points, since nothing older is fetched.
  chart_ventas_diario: ({ todos, contexto: { hoy, includeSaturdays = true, excludedDates } }) =>
    unirLineas(
      contarAtras(36)
        .map((dias) => sumarDias(hoy, -dias))
        .filter((dia) => isBusinessDay(dia, { includeSaturdays, excludedDates }))
        .slice(-30)
        .map((dia) =>
          textoDePunto(`${dia.slice(8)} ${abreviaturaDeMes(dia)}`, ventasPorDia(todos).get(dia) ?? 0),
        ),
    ),
  chart_devoluciones_historico: ({ todos, contexto: { hoy } }) =>
    unirLineas(
      ultimosMeses(hoy, 6).map((mes) =>
        textoDePunto(abreviaturaDeMes(mes), sumarMes(devolucionesPorDia(todos), mes)),
      ),
    ),
  chart_cumplimiento_historico: ({ todos, contexto }) => {
    // The month's own dates replace those of the context, and the user context is cleared so that
    // the goal does not depend on who looks.
    const metaDe = (mes: string) => {
      const { start: startDate, end: endDate } = mesDe(`${mes}-01`);
      return sumIncentiveTargets("SALES", { ...contexto, userContext: null, startDate, endDate });
    };
    const deHoy = metaDe(contexto.hoy.slice(0, 7));
    return unirLineas(
      ultimosMeses(contexto.hoy, 6).map((mes) => {
        // Of months before anybody noted his quota only the present one is known.
        const meta = metaDe(mes) || deHoy || CUOTA_SUPUESTA;
        // Sales of 60 million against a goal of 80 million give 75, and 200 would be drawn as 150.
        // The present month is measured against its whole goal, even on its first day.
        const logro = (sumarMes(ventasPorDia(todos), mes) / meta) * 100;
        return textoDePunto(abreviaturaDeMes(mes), Math.min(LOGRO_MAXIMO, Math.round(logro)));
      }),
    );
  },
} satisfies Reglas<LoteVentas>;

/** What a company without quotas is measured against. */
const CUOTA_SUPUESTA = 100_000_000;
/** A month far beyond its goal would press all others to the ground. */
const LOGRO_MAXIMO = 150;

const ventasPorDia = recordarPorLista(
  (pedidos: readonly PedidoKpi[]): Sumas => sumarPor(vendidos(pedidos), diaDe, importeDe),
);

/**
 * Each returned order adds 1, so this chart shows a number of orders and not their value.
 */
const devolucionesPorDia = recordarPorLista(
  (pedidos: readonly PedidoKpi[]): Sumas =>
    sumarPor(
      pedidos.filter((pedido) => esVendido(pedido) && esPedidoDevuelto(pedido)),
      diaDe,
      () => 1,
    ),
);

function sumarEntre(porDia: Sumas, desde: string, hasta: string): number {
  let suma = 0;
  // Both ends belong to the period.
  for (const [dia, valor] of porDia) if (dia >= desde && dia <= hasta) suma += valor;
  return suma;
}

function sumarMes(porDia: Sumas, mes: string): number {
  // Day 31 serves for every month, because the days are compared as text: "2026-02-31" comes after
  // "2026-02-28" and before "2026-03-01".
  return sumarEntre(porDia, `${mes}-01`, `${mes}-31`);
}

/** From the oldest to the present: 2, 1, 0. */
function contarAtras(cuantos: number): number[] {
  return Array.from({ length: cuantos }, (_, posicion) => cuantos - 1 - posicion);
}

function ultimosMeses(hoy: string, cuantos: number): string[] {
  // The day is cut off before months are subtracted, so a 31st cannot spill over. Six months back
  // from 2026-03 start at 2025-10.
  return contarAtras(cuantos).map((meses) => sumarMeses(hoy.slice(0, 7), -meses));
}
