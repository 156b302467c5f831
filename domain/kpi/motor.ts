import { aTexto, enMinusculas } from "../texto";
import { reglasAuditorias } from "./calculo/auditorias";
import { esDeUnCliente, reglasCliente } from "./calculo/cliente";
import { reglasEntregas } from "./calculo/entregas";
import { graficos, graficosDeAnalisis } from "./calculo/graficos";
import { reglasInventario } from "./calculo/inventario";
import { type LoteOperaciones, type LoteVentas, prepararOperaciones, prepararVentas } from "./calculo/lote";
import { reglasMercaderistas } from "./calculo/mercaderistas";
import { reglasOperaciones } from "./calculo/operaciones";
import { reglasOpiniones } from "./calculo/opiniones";
import { reglasProductos } from "./calculo/productos";
import { type LoteGastos, prepararGastos, reglasProveedores } from "./calculo/proveedores";
import { reglasRemuneracion } from "./calculo/remuneracion";
import { deUnaVez, type EnPasos, type KpiMetricValue, type Regla } from "./calculo/tipos";
import { reglasVentas } from "./calculo/ventas";
import type { KpiMetricContext } from "./contexto";
import { type Calculador, type ClavesDe, calculadorDe } from "./indicadores";

export type { KpiMetricValue };

/** Figures of the records on the device, each computed once for the same records and settings. */
export interface KpiMetricEngine {
  calculate: (fieldKey: unknown, context: KpiMetricContext) => KpiMetricValue;
  /**
   * The same for charts of many orders: between its steps it waits for `pausar`, so that the page goes on answering.
   * Whoever asks for the same meanwhile waits for the same.
   */
  calculateInSteps: (
    fieldKey: unknown,
    context: KpiMetricContext,
    pausar: () => Promise<void>,
  ) => Promise<KpiMetricValue>;
}

/** A dashboard that stays open for hours asks for ever new windows, and with each sale all figures anew. */
const RESULTADOS_EN_MEMORIA = 4000;
/** The text of a chart may hold every day of every product: some of these are as much as thousands of numbers. */
const LETRAS_EN_MEMORIA = 60_000_000;

/** `onFailure` hears of a figure that couldn't be computed; its card shows 0, and all others their values. */
export function createKpiMetricEngine(onFailure: (clave: string, error: unknown) => void): KpiMetricEngine {
  const resultados = new Map<string, KpiMetricValue>();
  let letras = 0;
  const guardar = (memoria: string, resultado: KpiMetricValue) => {
    resultados.set(memoria, resultado);
    letras += largoDe(resultado);
    for (const [antigua, anterior] of resultados) {
      const cabe = resultados.size <= RESULTADOS_EN_MEMORIA && letras <= LETRAS_EN_MEMORIA;
      if (cabe || antigua === memoria) break;
      resultados.delete(antigua);
      letras -= largoDe(anterior);
    }
  };
  const fallar = (clave: string, error: unknown): KpiMetricValue => {
    onFailure(clave, error);
    return 0;
  };
  const enCurso = new Map<string, Promise<KpiMetricValue>>();
  return {
    calculate: (fieldKey, context) => {
      const { clave, memoria } = identificar(fieldKey, context);
      const conocido = resultados.get(memoria);
      if (conocido !== undefined) return conocido;
      let resultado: KpiMetricValue;
      try {
        resultado = calculateMetric(clave, context);
      } catch (error) {
        resultado = fallar(clave, error);
      }
      guardar(memoria, resultado);
      return resultado;
    },
    calculateInSteps: (fieldKey, context, pausar) => {
      const { clave, memoria } = identificar(fieldKey, context);
      const conocido = resultados.get(memoria);
      if (conocido !== undefined) return Promise.resolve(conocido);
      const empezado = enCurso.get(memoria);
      if (empezado) return empezado;
      const calculo = porPasos(clave, context, pausar)
        .catch((error: unknown) => fallar(clave, error))
        .then((resultado) => {
          guardar(memoria, resultado);
          return resultado;
        })
        .finally(() => enCurso.delete(memoria));
      enCurso.set(memoria, calculo);
      return calculo;
    },
  };
}

function identificar(fieldKey: unknown, context: KpiMetricContext): { clave: string; memoria: string } {
  const clave = enMinusculas(fieldKey);
  return { clave, memoria: [clave, metricContextKey(context), ademas(context)].join("|") };
}

async function porPasos(
  clave: string,
  context: KpiMetricContext,
  pausar: () => Promise<void>,
): Promise<KpiMetricValue> {
  const resultado = empezar(clave, context);
  if (typeof resultado !== "object") return resultado;
  for (;;) {
    const paso = resultado.next();
    if (paso.done) return paso.value;
    await pausar();
  }
}

function largoDe(resultado: KpiMetricValue): number {
  return typeof resultado === "string" ? resultado.length : 0;
}

type PorClave<Entrada> = { readonly [clave: string]: Regla<Entrada> | undefined };

/** Every indicator that names a family has its rule there. Without it the card would show 0. */
type Completas<Familia extends Calculador, Entrada> = {
  readonly [Clave in ClavesDe<Familia>]: Regla<Entrada>;
};

const deAuditorias: PorClave<KpiMetricContext> = reglasAuditorias satisfies Completas<
  "auditorias",
  KpiMetricContext
>;
const deCliente: PorClave<KpiMetricContext> = reglasCliente satisfies Completas<"cliente", KpiMetricContext>;
const deProductos: PorClave<KpiMetricContext> = reglasProductos satisfies Completas<
  "productos",
  KpiMetricContext
>;
const deProveedores: PorClave<LoteGastos> = reglasProveedores satisfies Completas<"proveedores", LoteGastos>;
const deVentas: PorClave<LoteVentas> = {
  ...reglasVentas,
  ...reglasRemuneracion,
  ...graficos,
} satisfies Completas<"ventas", LoteVentas>;
const deOperaciones: PorClave<LoteOperaciones> = {
  ...reglasOperaciones,
  ...reglasOpiniones,
  ...reglasInventario,
  ...reglasMercaderistas,
  ...reglasEntregas,
} satisfies Completas<"operaciones", LoteOperaciones>;
/** Some charts have another form for those who explore them. */
const deAnalisis: PorClave<LoteVentas> = graficosDeAnalisis;

/** Computes a figure anew; fails where a record can't be read. Keys that nobody answers are 0. */
export function calculateMetric(clave: string, context: KpiMetricContext): KpiMetricValue {
  return deUnaVez(empezar(clave, context));
}

function empezar(clave: string, context: KpiMetricContext): KpiMetricValue | EnPasos {
  // A client's segment is his own; on other dashboards it is the one that buys most.
  const calculador =
    clave === "cli_segmento" && !esDeUnCliente(context) ? "operaciones" : calculadorDe(clave);
  switch (calculador) {
    case "auditorias":
      return deAuditorias[clave]?.(context, clave) ?? 0;
    case "cliente":
      return deCliente[clave]?.(context, clave) ?? 0;
    case "productos":
      return deProductos[clave]?.(context, clave) ?? 0;
    case "proveedores":
      return deProveedores[clave]?.(prepararGastos(context), clave) ?? 0;
    case "operaciones":
      return deOperaciones[clave]?.(prepararOperaciones(context), clave) ?? 0;
    case "ventas": {
      const regla = (context.chartAnalysis ? deAnalisis[clave] : undefined) ?? deVentas[clave];
      return regla?.(prepararVentas(context, clave), clave) ?? 0;
    }
    case undefined:
      return 0;
  }
}

const identidades = new WeakMap<object, number>();
let ultimaIdentidad = 0;

/** Lists and records enter a key by what they are, not by what they hold: 10,000 orders cost as much as ten. */
function identidadDe(valor: unknown): string {
  if (typeof valor !== "object" || valor === null) return "0";
  if (Array.isArray(valor) && valor.length === 0) return "empty-array";
  const conocida = identidades.get(valor);
  if (conocida !== undefined) return String(conocida);
  identidades.set(valor, ++ultimaIdentidad);
  return String(ultimaIdentidad);
}

/** What figures are told apart by: two contexts over the same records and settings have one key. */
export function metricContextKey(contexto: KpiMetricContext): string {
  const lista = (valores: readonly unknown[] | undefined) => (valores ?? []).join(",");
  const marca = (valor: boolean | undefined) => (valor ? 1 : 0);
  const { clientData, cliente, currentClient, userContext } = contexto;
  const partes: readonly (readonly [nombre: string, valor: unknown])[] = [
    ["analysis", marca(contexto.chartAnalysis)],
    ["p", identidadDe(contexto.peds)],
    ["gp", identidadDe(contexto.globalPeds)],
    ["v", identidadDe(contexto.visits)],
    ["gv", identidadDe(contexto.globalVisits)],
    ["m", identidadDe(contexto.manifiestos)],
    ["ad", identidadDe(contexto.auditorias)],
    ["g", identidadDe(contexto.gastos)],
    ["c", identidadDe(contexto.catalogo)],
    ["cl", identidadDe(contexto.clientes)],
    ["z", identidadDe(contexto.zonasDistribucion)],
    ["u", identidadDe(contexto.adminUsers)],
    ["a", identidadDe(contexto.achievements)],
    ["r", identidadDe(contexto.remuneracionRules)],
    ["co", identidadDe(contexto.allComentarios)],
    ["cd", identidadDe(clientData ?? cliente ?? currentClient)],
    ["sd", contexto.startDate],
    ["ed", contexto.endDate],
    ["tv", contexto.targetValue],
    ["ts", contexto.targetSource],
    ["tm", contexto.targetMetricKey],
    ["wd", contexto.workingDays],
    ["sat", marca(contexto.includeSaturdays)],
    ["ex", lista(contexto.excludedDates)],
    ["ucr", identidadDe(userContext)],
    ["uid", userContext?.id],
    ["fc", contexto.forcedContextId],
    ["fcn", contexto.forcedContextName],
    ["pn", contexto.providerName],
    ["pi", contexto.providerId],
    ["cseg", contexto.clientSegment],
    ["ccha", contexto.clientChannel],
    ["cloc", contexto.clientLocation],
    ["per", contexto.kpiPeriod],
    ["cs", contexto.kpiCustomStartDate],
    ["ce", contexto.kpiCustomEndDate],
    ["cum", marca(contexto.challengeUseManualDates)],
    ["csd", lista(contexto.challengeSelectedDates)],
    ["day", contexto.hoy],
  ];
  return partes.map(([nombre, valor]) => `${nombre}:${aTexto(valor)}`).join("|");
}

/** The rest of what some figure reads: routes arrive after the orders, and a cycle is edited while its cards are open. */
function ademas(contexto: KpiMetricContext): string {
  const { routeAssignments, clientData, cliente, currentClient, period } = contexto;
  return JSON.stringify([
    ...[routeAssignments, clientData, cliente, currentClient].map(identidadDe),
    period,
    contexto.commercialCycleStartDate,
    contexto.commercialCycleEndDate,
  ]);
}
