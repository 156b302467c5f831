/*
 * Gives the company its own dashboard cards once the rest of its history exists. Closing first
 * deletes every card listed in FIRST_CARDS and then creates the new ones, each in a separate write
 * by the administrator, so an id found in both sets is free again by the time it is created. The
 * cards are worked out without touching the store, from the rows of INDICADORES, today's date and
 * the administrator's id.
 */
import type { WriteFields } from "#domain/documents";
import { countBusinessDays } from "#domain/kpi/calendario/diasHabiles";
import { type Dia, sumarDias } from "#domain/tiempo";
import { FIRST_CARDS, SUMMARIES, storedCard } from "../../start/firstCards";
import type { CrearCapitulo } from "../capitulo";
import { type FilaIndicador, INDICADOR_ANTIGUO, INDICADORES } from "../datos/indicadores";

/** The cards of the dashboards, entered by the administrator. */
export const indicadores: CrearCapitulo = (empresa) => ({
  async cerrar() {
    const administrador = empresa.usuario("administrador");
    // This company has arranged its dashboards long ago.
    const primeras = Object.keys(FIRST_CARDS);
    await empresa.escribirDirecto(
      administrador,
      ...primeras.map((id) => ({ type: "delete", collection: "sys_kpi_definitions", id }) as const),
    );
    for (const [id, data] of Object.entries(tarjetasDeDemo(empresa.hoy, administrador))) {
      await empresa.escribirDirecto(administrador, {
        type: "create",
        collection: "sys_kpi_definitions",
        id,
        data,
      });
    }
  },
});

export function tarjetasDeDemo(hoy: Dia, administrador: string): { readonly [id: string]: WriteFields } {
  // The home view begins with its four summary cards.
  const vistas = new Map([["INICIO", SUMMARIES]]);
  // The index runs over the whole list and not over one view, which keeps the ids apart: the first
  // row gives kpi-01, the tenth kpi-10.
  const tarjetas = INDICADORES.map((fila, i) => {
    const order = vistas.get(fila[0]) ?? 0;
    // Each view counts its own places from 0, while INICIO goes on from SUMMARIES.
    vistas.set(fila[0], order + 1);
    const id =
      fila[0] === "CHARTS" ? `chart_${1_700_000_000_000 + i}` : `kpi-${String(i + 1).padStart(2, "0")}`;
    // A row that names particular users gets the administrator instead. This part is spread last,
    // so it wins over what the row brought.
    const particular = fila[7]?.specificUserIds ? { specificUserIds: [administrador] } : {};
    return [id, { ...tarjeta(fila, order), ...fechasDeReto(fila, hoy), ...particular }];
  });
  return { ...Object.fromEntries(tarjetas), "kpi-antiguo": INDICADOR_ANTIGUO };
}

function tarjeta(
  [vista, fieldKey, label, aspecto, type, forma, period, mas]: FilaIndicador,
  order: number,
): WriteFields {
  const deGrafico = { chartShowLegend: true, chartAnimated: true, barColorMode: "single" };
  // What the row says for itself comes last and overrides the chart defaults.
  const resto = { period, ...(vista === "CHARTS" && deGrafico), ...mas };
  return storedCard([vista, fieldKey, label, aspecto, type, forma, resto], order);
}

/** A challenge runs through this month; the last Monday of it is a free day of the cycle. */
function fechasDeReto([, , , , , , , mas]: FilaIndicador, hoy: string): WriteFields {
  if (mas?.isChallenge !== true) return {};
  const primero = `${hoy.slice(0, 7)}-01`;
  // Adding 31 days to the first of a month lands in the next month whatever its length. From
  // 2025-02-01 it reaches 2025-03-04, cut back to 2025-03-01, and one day less is 2025-02-28.
  const ultimo = sumarDias(`${sumarDias(primero, 31).slice(0, 7)}-01`, -1);
  const libres = mas.isCommercialCycle === true ? [sumarDias(ultimo, -6)] : [];
  const regla = { includeSaturdays: mas.challengeIncludeSaturdays === true, excludedDates: libres };
  return {
    excludedDates: libres,
    challengeStartDate: primero,
    challengeDeadline: ultimo,
    challengeExcludedDates: libres,
    challengeTotalDays: countBusinessDays(primero, ultimo, regla),
  };
}
