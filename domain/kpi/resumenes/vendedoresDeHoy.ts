import { aNumero } from "../../numero";
import { aTexto, enMinusculas } from "../../texto";
import { type Dia, sumarDias } from "../../tiempo";
import { GLOBAL_START, mesDe } from "../calendario/periodos";
import { quotaAt, type UsuarioKpi } from "../cuotas";
import { nombreDePersona, usuarioDeVendedor } from "../lectura/personas";
import { activeQuotaChallenge } from "../pago";
import { textoDePuesto, textoDePunto, unirLineas } from "../textoDeResultado";
import type { ConsultasDeResumenes } from "./consultas";
import { enPesos, type KpiValueRequest, type Pregunta, type ReglasPublicadas } from "./peticion";
import type { KpiDimensionSummary } from "./registros";

/** Who has sold how much today, and how he stands with his share of the goal. */
export const DE_HOY: ReglasPublicadas = new Map([
  [
    "ven_ventas_por_vendedor_hoy",
    async ({ peticion, hoy }, consultas) => {
      if (peticion.scopeType !== "GLOBAL") return null;
      const vendedores = await consultas.loadDimensionsOfPeriod(hoy, "VENDOR");
      return unirLineas(
        vendedores.map((vendedor) => textoDePunto(nombreDe(vendedor), Math.round(vendedor.amount))),
        "Sin ventas",
      );
    },
  ],
  [
    "ven_ranking_diario",
    async (pregunta, consultas) =>
      pregunta.peticion.scopeType === "GLOBAL" ? rankingDiario(pregunta, consultas) : null,
  ],
]);

function nombreDe({ vendorName, vendorId }: KpiDimensionSummary): string {
  return vendorName || vendorId || "Sin vendedor";
}

interface Vendedor {
  id: string;
  nombre: string;
  total: number;
}

/** Every active seller has a place, also who hasn't sold yet. */
async function rankingDiario({ peticion, hoy }: Pregunta, consultas: ConsultasDeResumenes): Promise<string> {
  const { users = [], startDate, endDate } = peticion;
  const desde = startDate === GLOBAL_START ? mesDe(hoy).start : startDate;
  const [deHoy, anteriores] = await Promise.all([
    consultas.loadDimensionsOfPeriod(hoy, "VENDOR"),
    consultas.loadDimensionRange("VENDOR", desde, sumarDias(hoy, -1)),
  ]);
  const vendedores = new Map<string, Vendedor>();
  const anotar = (vendedor: Vendedor) =>
    vendedores.set(vendedor.id || enMinusculas(vendedor.nombre), vendedor);
  for (const usuario of users.filter(vendeHoy)) {
    const id = aTexto(usuario.id).trim();
    anotar({ id, nombre: nombreDePersona(usuario) || id || "Vendedor", total: 0 });
  }
  for (const vendedor of deHoy) {
    anotar({ id: aTexto(vendedor.vendorId).trim(), nombre: nombreDe(vendedor), total: vendedor.amount });
  }
  const antes = new Map(anteriores.map(({ vendorId = "", amount }) => [vendorId, amount]));
  const quedan = countWorkingDays(hoy, endDate, peticion);
  const lineas = [...vendedores.values()]
    .map((vendedor) => {
      const falta = Math.max(0, metaDe(vendedor, peticion) - (antes.get(vendedor.id) ?? 0));
      return {
        ...vendedor,
        cumplimiento: cumplimientoDe(vendedor.total, quedan > 0 ? falta / quedan : falta),
      };
    })
    .sort((a, b) => b.cumplimiento - a.cumplimiento || b.total - a.total)
    .map(({ nombre, total, cumplimiento }, posicion) =>
      textoDePuesto(posicion + 1, nombre, `$ ${enPesos(total)}`, cumplimiento),
    );
  return unirLineas(lineas, "Sin vendedores configurados");
}

function vendeHoy(usuario: UsuarioKpi & { active?: boolean; role?: string }): boolean {
  if (usuario.activo === false || usuario.active === false) return false;
  return aTexto(usuario.roleId || usuario.role)
    .toLowerCase()
    .includes("vend");
}

/** A challenge that runs takes the quota's place. */
function metaDe({ id, nombre }: Vendedor, { users = [], achievements, endDate }: KpiValueRequest): number {
  const reto = activeQuotaChallenge(achievements, id, endDate);
  if (reto && aNumero(reto.target) > 0) return reto.target;
  return quotaAt(usuarioDeVendedor(users, id, nombre), endDate);
}

function cumplimientoDe(total: number, necesita: number): number {
  if (total <= 0) return 0;
  return necesita > 0 ? (total / necesita) * 100 : 100;
}

const DIAS_POR_CONTAR = 3660;

/** Holidays are working days here: the published ranking has always counted them. */
function countWorkingDays(
  desde: Dia,
  hasta: Dia,
  { includeSaturdays = false, excludedDates = [] }: KpiValueRequest,
): number {
  let dias = 0;
  let vistos = 0;
  for (let dia = desde; dia <= hasta && vistos < DIAS_POR_CONTAR; dia = sumarDias(dia, 1)) {
    vistos++;
    const deSemana = new Date(`${dia}T00:00:00Z`).getUTCDay();
    const libre = deSemana === 0 || (deSemana === 6 && !includeSaturdays) || excludedDates.includes(dia);
    if (!libre) dias++;
  }
  return dias;
}
