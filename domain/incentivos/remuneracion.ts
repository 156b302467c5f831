import { type Fields, recordsIn } from "../documents";
import { rolDeVenta } from "../identidad/etapasDeVenta";
import { resolveUserDisplayName, type Usuario } from "../identidad/usuario";
import { aNumero, enCifras } from "../numero";
import { enMinusculas } from "../texto";
import type { Dia } from "../tiempo";

/** What a person or a whole role is paid, and the goals behind it. Element of `configuracion/remuneracionRules`. */
export type ReglaRemuneracion = {
  /** Absent: the rule of everybody in the role. */
  userId?: string;
  roleId?: string;
  baseSalary?: number;
  /** Fraction: 0.01 is 1 %. */
  salesCommissionRate?: number;
  commissionTiers?: { minPercentage: number; rate: number }[];
  manualBonus?: number;
  challengesBonus?: number;
  visitBonus?: number;
  /** Pesos a month. */
  salesQuota?: number;
  ordersQuota?: number;
  /** `val` held before the day `until`. */
  quotaHistory?: { until: Dia; val: number }[];
  ordersQuotaHistory?: { until: Dia; val: number }[];
  /** By month, "YYYY-MM". */
  monthlyGoals?: { [mes: string]: { salesQuota?: number; ordersQuota?: number } };
  includeSaturdays?: boolean;
  excludedDates?: Dia[];
  /** What it pays isn't for the reader's eyes: only its goals are here. */
  pagoReservado?: true;
};

export const REGLAS_REMUNERACION_PREDETERMINADAS: readonly ReglaRemuneracion[] = [
  regla("vendedor", { baseSalary: 2_500_000, salesCommissionRate: 0.05 }),
  regla("mercaderista", { baseSalary: 2_000_000, visitBonus: 10_000 }),
  regla("administrador", { baseSalary: 3_000_000 }),
];

function regla(roleId: string, pago: ReglaRemuneracion): ReglaRemuneracion {
  return { roleId, salesCommissionRate: 0, visitBonus: 0, salesQuota: 0, commissionTiers: [], ...pago };
}

/** What somebody is paid by while he has no rule of his own: that of his role. */
export function reglaQueRige({ userId, roleId }: Fields, reglas: readonly Fields[]): Fields {
  if (!userId) return {};
  const deRol = reglas.find((una) => !una.userId && enMinusculas(una.roleId) === enMinusculas(roleId));
  const { id: _id, userId: _todas, roleId: _rol, ...pago } = deRol ?? {};
  return pago;
}

/** Why a rule can't stand with its commissions by goal; empty when it can. Whoever reached such a one would earn nothing. */
export function revisarTramos({ commissionTiers }: Fields): string {
  const tramos = recordsIn(commissionTiers);
  if (tramos.some(({ minPercentage }) => minPercentage === null)) {
    return "Escribe desde qué parte de la cuota vale cada tramo.";
  }
  const sinComision = tramos.find(({ rate }) => rate === null);
  if (!sinComision) return "";
  return `Falta la comisión del tramo desde el ${enCifras(aNumero(sinComision.minPercentage))} %.`;
}

const SI_LOS_HAY = ["includeSaturdays", "pagoReservado"] as const;

type Pago = Required<
  Omit<ReglaRemuneracion, "userId" | "roleId" | "visitBonus" | (typeof SI_LOS_HAY)[number]>
> &
  Pick<ReglaRemuneracion, (typeof SI_LOS_HAY)[number]>;

const SIN_PAGO: Pago = {
  baseSalary: 0,
  salesCommissionRate: 0,
  manualBonus: 0,
  challengesBonus: 0,
  salesQuota: 0,
  ordersQuota: 0,
  ordersQuotaHistory: [],
  quotaHistory: [],
  commissionTiers: [],
  monthlyGoals: {},
  excludedDates: [],
};

const CAMPOS_PAGO: ReadonlySet<string> = new Set([...Object.keys(SIN_PAGO), ...SI_LOS_HAY]);

/** What selling roles paid that somebody had before, each until its last day, the oldest first. */
export type PagosDeAntes = { pagosDeAntes?: readonly { hasta: Dia; pago: Pago }[] };

/** A person as the modules list him: with his name to show, his pay and his goals. */
export type UsuarioRemunerado<Persona extends Usuario = Usuario> = Persona &
  Pago &
  PagosDeAntes & { displayName: string };

const IDENTIDADES = [
  "id",
  "uid",
  "userId",
  "authUid",
  "authEmail",
  "email",
  "username",
  "displayName",
  "name",
  "nombre",
] as const satisfies readonly (keyof Usuario)[];

/** Everybody with the rule that pays him: his own, else that of his role. */
export function fusionarRemuneracionUsuarios<Persona extends Usuario>(
  usuarios: readonly Persona[],
  reglas: readonly ReglaRemuneracion[],
): UsuarioRemunerado<Persona>[] {
  const plegadas = reglas.map((una) => ({
    una,
    userId: enMinusculas(una.userId),
    roleId: enMinusculas(una.roleId),
  }));
  const pagoDeRol = (rol: string) =>
    pagoDe(plegadas.find(({ userId, roleId }) => userId === "" && roleId === enMinusculas(rol))?.una ?? {});
  return usuarios.map((usuario) => {
    const ids = new Set(IDENTIDADES.map((campo) => enMinusculas(usuario[campo])));
    const rol = rolDeVenta(usuario);
    const propia = plegadas.find(({ userId }) => userId !== "" && ids.has(userId));
    const anteriores = (usuario.etapasDeVenta ?? []).filter(({ hasta }) => hasta !== "");
    const tuvoOtro = !propia && anteriores.some(({ roleId }) => roleId !== rol);
    return {
      ...usuario,
      displayName: resolveUserDisplayName(usuario, usuario.id),
      ...(propia ? pagoDe(propia.una) : pagoDeRol(rol)),
      ...(tuvoOtro && {
        pagosDeAntes: anteriores.map(({ hasta, roleId }) => ({ hasta, pago: pagoDeRol(roleId) })),
      }),
    };
  });
}

/** A person with the pay and the goals that he had on a day. */
export function conPagoDelDia<Persona extends PagosDeAntes>(persona: Persona, dia: Dia): Persona {
  const antes = dia === "" ? undefined : persona.pagosDeAntes?.find(({ hasta }) => dia <= hasta);
  return antes ? { ...persona, ...antes.pago } : persona;
}

/** Only what pays: other fields of a rule must not take the place of the person's own. */
function pagoDe(una: ReglaRemuneracion): Pago {
  const dados = Object.entries(una).filter(([campo, valor]) => valor != null && CAMPOS_PAGO.has(campo));
  return Object.assign({ ...SIN_PAGO }, Object.fromEntries(dados));
}
