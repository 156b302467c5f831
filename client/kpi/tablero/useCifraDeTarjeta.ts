/*
 * Brings a card to the figure that is drawn, with its state and a way to try again. Records come
 * first because they give the context; from this follow the goals' text and then `firma`, under
 * which memory and answer are looked up. Until there is an answer, the remembered figure stands
 * in, and for the chart of monthly sales one built from the daily totals. A figure that fails
 * `sabeDeSusDias` is withheld and counts as a failure, whether it was answered or remembered.
 */
import { useEffect, useMemo } from "react";
import type { KpiMetricContext } from "#domain/kpi/contexto";
import { resolveKpiTarget } from "#domain/kpi/cuotas";
import { buildMonthlySalesSeries } from "#domain/kpi/local/ventasMensuales";
import type { KpiCardResult } from "#domain/kpi/resultadoDeTarjeta";
import {
  EMPTY_CARD_RESULT,
  type EstadoDeCifra,
  estadoDeCifra,
  sabeDeSusDias,
} from "#domain/kpi/tablero/cifraMostrada";
import { fichaDeRutas, firmaDeTarjeta } from "#domain/kpi/tablero/firmaDeTarjeta";
import type { MedidaDeTarjeta } from "#domain/kpi/tablero/medidaDeTarjeta";
import { type Disponibilidad, peorDe } from "#domain/kpi/tablero/necesidades";
import type { PlanDeTarjeta } from "#domain/kpi/tablero/planDeTarjeta";
import { preguntasDeTarjeta } from "#domain/kpi/tablero/preguntas";
import type { TarjetaDeTablero } from "#domain/kpi/tablero/tarjetasDeVista";
import { aTexto } from "#domain/texto";
import type { LocalFirstOrders } from "../../data/pedidos";
import type { DailySalesTotals } from "../local/useDailySalesTotals";
import type { OperationalKpiTotalsView } from "../local/useOperationalKpiTotals";
import type { EntornoDeTablero, OrigenDePedidos } from "./entorno";
import { useMemoriaDeTarjeta } from "./useMemoriaDeTarjeta";
import { useRegistrosDeTarjeta } from "./useRegistrosDeTarjeta";
import { useRespuestaDeTarjeta } from "./useRespuestaDeTarjeta";

/** What the dashboard has for a card besides what all cards share. */
export interface FuentesDeTarjeta {
  /** Whether the short lists have come that the card needs. */
  listas: Disponibilidad;
  /** A seller's running counts, on the card that goes by them. */
  contadores: OperationalKpiTotalsView | null;
  /** What was sold on each day, for the company's chart of months on a phone. */
  ventasPorDia: DailySalesTotals | null;
  reintentar: () => void;
}

export interface CifraDeTarjeta {
  contexto: KpiMetricContext;
  /**
   * `EMPTY_CARD_RESULT` where nothing usable is known, so readers needn't check for null; `estado`
   * tells the difference.
   */
  resultado: KpiCardResult;
  /** The figure, or while it is computed a chart that is newer than what is remembered. */
  valor: KpiCardResult["value"];
  estado: EstadoDeCifra;
  /** It was there when the card was first drawn. */
  yaEstaba: boolean;
  /** Present where another attempt may help. */
  reintentar: (() => void) | undefined;
  /** All records are there from which the device would compute it. */
  conRegistros: boolean;
}

/** A card's figure: its answer, and until that is there what its source remembers. */
export function useCifraDeTarjeta(
  presentada: TarjetaDeTablero,
  medida: MedidaDeTarjeta,
  indice: number,
  entorno: EntornoDeTablero,
  { listas, contadores, ventasPorDia, reintentar }: FuentesDeTarjeta,
): CifraDeTarjeta {
  const { definicion } = presentada;
  const { plan, claves, cobertura } = medida;
  const { hoy, ciclo, datos, fuente, alcance, pedidos: origen } = entorno;
  const registros = useRegistrosDeTarjeta(medida, entorno, listas);
  const { contexto } = registros;

  // As text, equal goals stay equal even when the context is a new record, so `firma` isn't built
  // again for nothing.
  const firmaDeMeta = useMemo(() => {
    if (!plan.tarjeta.targetSource) return undefined;
    return JSON.stringify(
      ["meta_asignada", "op_pedidos_total"].map((meta) => resolveKpiTarget(meta, contexto)),
    );
  }, [plan, contexto]);
  const { achievements: incentivos = NADIE, adminUsers: personas = NADIE } = datos;
  const { clientes = NADIE, catalogo = NADIE } = datos;
  // Empty for published figures. On a device, each new revision of the orders has `firma` built
  // again.
  const revisionDePedidos = fuente.tipo === "local" ? revisionDe(origen.delDispositivo) : "";
  const fichas = useMemo(() => fichasDe(entorno, claves), [entorno, claves]);
  // Whatever can change the figure has to be in the call and in the dependencies. If it were
  // missing, an old figure would go on being found under the same signature.
  const firma = useMemo(
    () =>
      firmaDeTarjeta({
        definicion,
        plan,
        ciclo,
        indice,
        hoy,
        fichas,
        firmaDeMeta,
        revisionDePedidos,
        incentivos,
        personas,
        clientes,
        catalogo,
      }),
    [
      definicion,
      plan,
      ciclo,
      indice,
      hoy,
      fichas,
      firmaDeMeta,
      revisionDePedidos,
      incentivos,
      personas,
      clientes,
      catalogo,
    ],
  );

  const edicion = fuente.tipo === "publicada" ? fuente.edicion : null;
  // The record stays the same until one of its parts changes, new counts among them, so it can be
  // compared by identity.
  const consulta = useMemo(() => {
    const preguntas = preguntasDeTarjeta(plan, ciclo, contexto);
    return { plan, preguntas, firmaDeMeta, cobertura, alcance, edicion, contadores };
  }, [plan, ciclo, contexto, firmaDeMeta, cobertura, alcance, edicion, contadores]);
  // A card without counts has nothing to wait for here and passes as ready.
  const deContadores = contadores ? estadoDeContadores(contadores, origen) : "lista";
  const deRegistros = peorDe([registros.estado, deContadores]);
  const memoria = useMemoriaDeTarjeta(presentada, { indice, plan, firma, fichas }, fuente);
  // The question waits for the records and, where summaries are used, for their edition: with
  // `usa` true and `edicion` null nothing is asked, with `usa` false it goes ahead.
  const respondida = useRespuestaDeTarjeta(consulta, {
    firma,
    indice,
    memoria,
    pregunta: deRegistros === "lista" && (!cobertura.usa || edicion !== null),
  });

  const ultimo = respondida.respuesta ?? memoria.recordado;
  // Knowing nothing isn't falling behind: with `ultimo` null this is false, and the card may
  // simply be waiting.
  const seQuedoAtras = ultimo !== null && !sabeDeSusDias(ultimo, plan.rango.start, hoy);
  const conocido = seQuedoAtras ? null : ultimo;
  const resultado = conocido ?? EMPTY_CARD_RESULT;
  // Also true after a failed attempt without an answer, so the chart from the daily totals can
  // still be shown then.
  const seCalcula = respondida.respuesta === null;
  const historia = useMemo(
    () => (seCalcula ? historiaDeVentas(plan, resultado, ventasPorDia, entorno) : null),
    [seCalcula, plan, resultado, ventasPorDia, entorno],
  );
  // Without an edition the question above is never put. Once it is clear that none can be known
  // now, the card has to fail, or it would wait without end.
  const sinResumenes = cobertura.usa && !edicion && fuente.tipo === "publicada" && fuente.sinEdicion;
  const fallo = respondida.fallo || sinResumenes || seQuedoAtras;
  // A failure takes the place of the records' state: records that are ready still give "fallo" if
  // the answer failed. A history chart counts as something to show, just like a known figure.
  const estado = estadoDeCifra(conocido !== null || historia !== null, fallo ? "fallo" : deRegistros);
  const { reintentar: responderOtraVez } = respondida;
  // A figure that has fallen behind is asked for again when the browser is back online. The
  // listener exists only while that is so, and the cleanup removes the same function that was
  // added.
  useEffect(() => {
    if (!seQuedoAtras) return;
    window.addEventListener("online", responderOtraVez);
    return () => window.removeEventListener("online", responderOtraVez);
  }, [seQuedoAtras, responderOtraVez]);
  return {
    contexto,
    resultado,
    estado,
    valor: historia ?? resultado.value,
    yaEstaba: memoria.recordado !== null,
    conRegistros: deRegistros === "lista",
    reintentar:
      fallo || deRegistros === "fallo"
        ? () => {
            // The failure may lie in the answer, in the card's records or in the dashboard's
            // lists, so all three are asked again.
            responderOtraVez();
            registros.reintentar();
            reintentar();
          }
        : undefined,
  };
}

/**
 * One shared list: a `[]` written in the defaults would be new on every drawing and would have the
 * signature built again each time.
 */
const NADIE: readonly never[] = [];

/**
 * Scope, generation and revision, joined as in "s:g:7"; empty while there are no orders to name.
 */
function revisionDe(pedidos: LocalFirstOrders | null) {
  return pedidos ? [pedidos.access.scopeHash, pedidos.generationId, pedidos.revision].join(":") : "";
}

/**
 * Names whose figures they are and where they come from. In the context "USER" with the id "ana"
 * the user's part is "user:ana"; elsewhere it names the person if there is one, and is "global" if
 * not. The prefixes keep a user and a provider with the same id apart.
 */
function fichasDe(entorno: EntornoDeTablero, claves: readonly string[]) {
  const { contexto, contextoId, contextoNombre, usuario, ambito, fuente, enAnalisis, firmaDeRutas } = entorno;
  // An empty id falls back to the username.
  const persona = aTexto(usuario?.id) || aTexto(usuario?.username);
  return {
    usuario: contexto === "USER" ? `user:${contextoId || persona}` : persona ? `user:${persona}` : "global",
    proveedor: contexto === "PROVIDER" ? `provider:${contextoId || contextoNombre}` : "",
    ambito: `scope:${ambito}`,
    fuente: fuente.tipo === "publicada" ? "source:materialized" : "source:local",
    rutas: fichaDeRutas(claves, { enAnalisis, firmaDeRutas }),
  };
}

/** They are counted from the device's orders: without these they never come. */
function estadoDeContadores(
  { days, error }: OperationalKpiTotalsView,
  pedidos: OrigenDePedidos,
): Disponibilidad {
  // Days already counted serve even if an error came later.
  if (days) return "lista";
  // Without an error the counts wait, unless the orders themselves are worse off: if these have
  // failed, so have the counts.
  return error == null ? peorDe(["espera", pedidos.estado]) : "fallo";
}

/** The chart of the months' sales while it is computed, from the totals that the device keeps of each day. */
function historiaDeVentas(
  { clave, rango }: PlanDeTarjeta,
  resultado: KpiCardResult,
  ventas: DailySalesTotals | null,
  { pedidos, enAnalisis, hoy }: EntornoDeTablero,
): string | null {
  if (!ventas || ventas.error || !pedidos.delDispositivo || clave !== "chart_historico_ventas") return null;
  const { access, generationId, revision } = pedidos.delDispositivo;
  // The totals must belong to the same scope, generation and revision as the orders now open.
  // While they lag behind, no chart is built, as it would show sums of other orders.
  if (ventas.key !== `${access.scopeHash}:${generationId}` || ventas.revision !== revision) return null;
  // In the analysis view the chart runs from the start marker to today, whatever range the card
  // has. The value known so far goes along as text.
  const { start, end } = enAnalisis ? { start: "GLOBAL_START", end: hoy } : rango;
  return buildMonthlySalesSeries(ventas.days, start, end, aTexto(resultado.value));
}
