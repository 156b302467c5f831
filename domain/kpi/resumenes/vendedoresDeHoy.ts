/*
 * Writes today's sales by seller, each with his compliance with the goal, for the global scope
 * only. Both rules load today's sums, pass them through `conCumplimiento` and hand the result to a
 * writer. The ranking first completes the sellers from the users of the request; the plain list
 * keeps to those with a record today.
 */
import { aTexto } from "../../texto";
import { sumarDias } from "../../tiempo";
import { GLOBAL_START, mesDe } from "../calendario/periodos";
import { conTodosLosVendedores, cuotaDeVendedor, deQuienEsta, sellerComplianceToday } from "../pago";
import { rankingDeHoyEscrito, type VendedorDeHoy, ventasDeHoyEscritas } from "../vendedoresDeHoy";
import type { ConsultasDeResumenes } from "./consultas";
import type { Pregunta, ReglasPublicadas } from "./peticion";

/** Who has sold how much today, and how he stands with his share of the goal. */
export const DE_HOY = {
  ven_ventas_por_vendedor_hoy: async (pregunta, consultas) => {
    if (pregunta.peticion.scopeType !== "GLOBAL") return null;
    const vendedores = await conCumplimiento(
      [...(await ventasDeHoy(pregunta, consultas)).values()],
      pregunta,
      consultas,
    );
    return ventasDeHoyEscritas(vendedores);
  },
  ven_ranking_diario: async (pregunta, consultas) => {
    const { scopeType, users = [] } = pregunta.peticion;
    if (scopeType !== "GLOBAL") return null;
    const todos = conTodosLosVendedores(await ventasDeHoy(pregunta, consultas), users);
    return rankingDeHoyEscrito(await conCumplimiento(todos, pregunta, consultas));
  },
} satisfies ReglasPublicadas;

type Vendedor = Omit<VendedorDeHoy, "cumplimiento">;

async function ventasDeHoy(
  { hoy }: Pregunta,
  consultas: ConsultasDeResumenes,
): Promise<ReadonlyMap<string, Vendedor>> {
  const vendedores = await consultas.loadDimensionsOfPeriod(hoy, "VENDOR");
  // Keyed by id as text: of two records with the same id the last one stays. A missing name gives
  // way to the id.
  return new Map(
    vendedores.map(({ vendorId, vendorName, amount: total }) => {
      const id = aTexto(vendorId);
      return [id, { id, nombre: vendorName || id || "Sin vendedor", total }];
    }),
  );
}

async function conCumplimiento(
  vendedores: readonly Vendedor[],
  { peticion, hoy }: Pregunta,
  consultas: ConsultasDeResumenes,
): Promise<VendedorDeHoy[]> {
  const { users = [], startDate, endDate: dia, achievements = [] } = peticion;
  // Without a commercial cycle the dates asked for serve as the cycle. If that start means all
  // time, the sums before today begin with the current month instead.
  const { commercialCycleStartDate: start = startDate, commercialCycleEndDate: end = dia } = peticion;
  // Refused orders reach no goal: of these sums they are left out.
  const antes = await consultas.loadDimensionRange(
    "GOAL",
    start === GLOBAL_START ? mesDe(hoy).start : start,
    sumarDias(hoy, -1),
  );
  const porId = new Map(antes.map(({ vendorId = "", amount }) => [vendorId, amount]));
  return deQuienEsta(vendedores, users, hoy).map((vendedor) => {
    const cuota = cuotaDeVendedor(vendedor, { achievements, users, dia });
    // What was sold before today and today's total go in separately. The loaded sums end
    // yesterday, so today isn't counted twice; a seller without earlier sums starts from 0.
    const cumplimiento = sellerComplianceToday(cuota, porId.get(vendedor.id) ?? 0, vendedor.total, {
      ...peticion,
      start,
      end,
      hoy,
    });
    return { ...vendedor, cumplimiento };
  });
}
