import type { Cliente, CreditoConfiguracion, CuotaPlan } from "../clientes/cliente";
import { enCentavos } from "../dinero";
import { RuleFailure } from "../ruleFailure";
import { restarImporte } from "./saldoFavor";

export const CUPO_MAXIMO = 1_000_000_000_000;
/** From the delivery to the last instalment. */
export const DIAS_DE_CREDITO_MAXIMOS = 365;
export const CUOTAS_MAXIMAS = 12;
export const CUPO_NO_VALIDO = "El cupo o el plazo no es válido.";
export const CUOTAS_NO_VALIDAS = "Las cuotas deben sumar 100 % y tener días en orden.";

/** The credit settings of a client for whom nobody has made any. */
export const SIN_CREDITO: CreditoConfiguracion = { habilitado: false, cupo: 0, dias: 0, version: 0 };

export function creditoDeCliente(cliente: Pick<Cliente, "creditoConfiguracion">): CreditoConfiguracion {
  return cliente.creditoConfiguracion ?? SIN_CREDITO;
}

/** The limit that a client has: one that was taken from him is none, whatever it was. */
export function cupoAprobado(cliente: Pick<Cliente, "creditoConfiguracion">): number {
  const { habilitado, cupo } = creditoDeCliente(cliente);
  return habilitado ? cupo : 0;
}

/** What a client can still buy on credit. */
export function cupoDisponible(
  cliente: Pick<Cliente, "creditoConfiguracion" | "creditoComprometido">,
): number {
  return restarImporte(cupoAprobado(cliente), cliente.creditoComprometido);
}

/** Settings as a person saves them; `version` is that of the settings he saw. */
export type CreditoEnviado = Omit<CreditoConfiguracion, "updatedAt">;

/**
 * The credit settings to store. The stored ones themselves when the same save comes again after its answer was lost.
 * A limit below the credit in use is allowed: it only stops new sales.
 */
export function revisarConfiguracionCredito(
  enviada: CreditoEnviado,
  guardada: CreditoConfiguracion,
  updatedAt: string,
): CreditoConfiguracion {
  const { habilitado, cupo, planPagos } = enviada;
  if (planPagos) exigirPlan(planPagos);
  const dias = planPagos?.at(-1)?.dias ?? enviada.dias;
  // A plan may end on day 0: everything is due on delivery.
  const minimo = habilitado && !planPagos ? 1 : 0;
  if (!entero(cupo, 0, CUPO_MAXIMO) || !entero(dias, minimo, DIAS_DE_CREDITO_MAXIMOS)) {
    throw new RuleFailure(CUPO_NO_VALIDO, "invalid-argument");
  }

  const nueva = { habilitado, cupo, dias, ...(planPagos ? { planPagos } : {}) };
  if (enviada.version !== guardada.version) {
    if (mismosTerminos(nueva, guardada)) return guardada;
    throw new RuleFailure("El cupo cambió mientras lo editabas. Revisa los datos actuales.");
  }
  return { ...nueva, version: guardada.version + 1, updatedAt };
}

function entero(valor: number, minimo: number, maximo: number): boolean {
  return Number.isInteger(valor) && valor >= minimo && valor <= maximo;
}

function exigirPlan(plan: readonly CuotaPlan[]): void {
  const enOrden = plan.every(
    ({ dias, porcentaje }, i) =>
      entero(dias, 0, DIAS_DE_CREDITO_MAXIMOS) &&
      dias > (plan[i - 1]?.dias ?? -1) &&
      porcentaje >= 0.01 &&
      Math.round(porcentaje * 100) / 100 === porcentaje,
  );
  const total = plan.reduce((suma, { porcentaje }) => suma + enCentavos(porcentaje), 0);
  if (plan.length >= 1 && plan.length <= CUOTAS_MAXIMAS && enOrden && total === 10_000) return;
  throw new RuleFailure(CUOTAS_NO_VALIDAS, "invalid-argument");
}

/** What a client is given, whoever saved it and when. */
export function mismosTerminos(
  una: Omit<CreditoEnviado, "version">,
  otra: Omit<CreditoEnviado, "version">,
): boolean {
  const huella = ({ habilitado, cupo, dias, planPagos = [] }: Omit<CreditoEnviado, "version">) =>
    JSON.stringify([habilitado, cupo, dias, planPagos.map((cuota) => [cuota.dias, cuota.porcentaje])]);
  return huella(una) === huella(otra);
}
