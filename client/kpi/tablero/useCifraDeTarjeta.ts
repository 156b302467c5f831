import { useEffect, useMemo, useRef } from "react";
import type { KpiMetricContext } from "#domain/kpi/contexto";
import { resolveKpiTarget } from "#domain/kpi/cuotas";
import type { KpiScopeType } from "#domain/kpi/indicadores";
import { buildMonthlySalesSeries } from "#domain/kpi/local/ventasMensuales";
import type { KpiCardResult } from "#domain/kpi/resultadoDeTarjeta";
import {
  EMPTY_CARD_RESULT,
  type EstadoDeCifra,
  estadoDeCifra,
  type FuentesDeCifra,
  resultadoMostrado,
} from "#domain/kpi/tablero/cifraMostrada";
import { coberturaDeResumenes } from "#domain/kpi/tablero/coberturaDeResumenes";
import { fichaDeRutas, firmaDeTarjeta } from "#domain/kpi/tablero/firmaDeTarjeta";
import type { PlanDeTarjeta } from "#domain/kpi/tablero/planDeTarjeta";
import type { TarjetaDeTablero } from "#domain/kpi/tablero/tarjetasDeVista";
import { aTexto } from "#domain/texto";
import type { DailySalesTotals } from "../local/useDailySalesTotals";
import type { OperationalKpiTotalsView } from "../local/useOperationalKpiTotals";
import { calcularAhora } from "./calcularCifra";
import type { EntornoDeTablero } from "./entorno";
import { useCifraConocida } from "./useCifraConocida";
import { useCifraVerdadera } from "./useCifraVerdadera";
import { type FuentesPropias, useRegistrosDeTarjeta } from "./useRegistrosDeTarjeta";

export interface CifraDeTarjeta {
  plan: PlanDeTarjeta;
  contexto: KpiMetricContext;
  resultado: KpiCardResult;
  /** The figure, or a chart that is newer than it. */
  valor: KpiCardResult["value"];
  estado: EstadoDeCifra;
  /** It was there when the card was first drawn. */
  yaEstaba: boolean;
  /** Present where another attempt may help. */
  reintentar: (() => void) | undefined;
  soloHistoria: boolean;
  /** The summaries answer the card's own figure. */
  deResumenes: boolean;
}

/** A card's figure: whatever is known at once, and behind it the true one. */
export function useCifraDeTarjeta(
  presentada: TarjetaDeTablero,
  indice: number,
  entorno: EntornoDeTablero,
  fuentesPropias: FuentesPropias,
  { listo, fallo, reintentar }: { listo: boolean; fallo: boolean; reintentar: () => void },
): CifraDeTarjeta {
  const { definicion } = presentada;
  const { contadores, ventasPorDia } = fuentesPropias;
  const { hoy, usuario, datos, fuente, activo, contexto: deQuien, prioritario } = entorno;
  const local = fuente.tipo === "local" ? fuente : null;
  const registros = useRegistrosDeTarjeta(presentada, entorno, fuentesPropias, listo);
  const { claves, plan, contexto, propios, listos: datosListos } = registros;

  const firmaDeMeta = useMemo(() => {
    if (!plan.tarjeta.targetSource) return undefined;
    return JSON.stringify(
      ["meta_asignada", "op_pedidos_total"].map((meta) => resolveKpiTarget(meta, contexto)),
    );
  }, [plan, contexto]);
  const incentivos = datos.achievements ?? SIN_INCENTIVOS;
  const revisionDePedidos = local ? revisionDe(local.pedidos) : "";
  const fichas = useMemo(() => fichasDe(entorno, claves), [entorno, claves]);
  const firma = useMemo(
    () =>
      firmaDeTarjeta({
        definicion,
        plan,
        indice,
        hoy,
        fichas,
        firmaDeMeta,
        revisionDePedidos,
        incentivos,
      }),
    [definicion, plan, indice, hoy, fichas, firmaDeMeta, revisionDePedidos, incentivos],
  );

  const enPersona = deQuien === "USER" && entorno.ambito === "PERSONAL";
  const ambito: KpiScopeType = deQuien === "CLIENT" ? "CLIENT" : enPersona ? "VENDOR" : "GLOBAL";
  const ambitoId = ambito === "CLIENT" ? entorno.contextoId : ambito === "VENDOR" ? aTexto(usuario?.id) : "";
  const disponibles = fuente.tipo === "publicada" && fuente.conResumenes && deQuien !== "PROVIDER";
  const cobertura = useMemo(
    () => coberturaDeResumenes(plan, claves, { ambito, disponibles, incentivos }),
    [plan, claves, ambito, disponibles, incentivos],
  );
  const edicion = fuente.tipo === "publicada" ? fuente.edicion : null;

  const porUsuario = deQuien === "USER";
  const pregunta = { indice, plan, contexto, firma, firmaDeMeta, cobertura, edicion, ambito, ambitoId };
  const { guardadaLocal, deInicio, recordado } = useCifraConocida(pregunta, presentada, entorno, fichas);

  const inmediato = useMemo(() => {
    if (!contadores?.days) return null;
    return calcularAhora({ plan, contexto, firmaDeMeta, contadores });
  }, [contadores, plan, contexto, firmaDeMeta]);

  const verdadera = useCifraVerdadera(pregunta, {
    calcula: activo && !cobertura.usa && datosListos && !inmediato,
    local: local !== null,
    porUsuario,
    activo,
    datosListos,
    recordado,
  });
  const { calculado } = verdadera;

  const ultima = useRef<KpiCardResult | null>(null);
  const conservaUltima = fichas.rutas === "" && revisionDePedidos === "";
  const fuentes: FuentesDeCifra = {
    inmediato,
    calculado,
    recordado,
    deInicio: deInicio.resultado,
    local: guardadaLocal.result,
    anterior: conservaUltima && ultima.current?.goalSignature === firmaDeMeta ? ultima.current : null,
  };
  const resultado = resultadoMostrado(fuentes, prioritario);
  if (resultado !== EMPTY_CARD_RESULT) ultima.current = resultado;

  const historia = useMemo(
    () => historiaDeVentas(plan, resultado, ventasPorDia, entorno),
    [plan, resultado, ventasPorDia, entorno],
  );
  const soloHistoria =
    historia !== null && !plan.reto && claves.every((clave) => clave === "chart_historico_ventas");
  const sinRespuesta = fuente.tipo === "publicada" && fuente.sinEdicion;
  const estado = estadoDeCifra({
    ...fuentes,
    usaResumenes: cobertura.usa,
    fallaronResumenes: verdadera.fallo || (sinRespuesta && !edicion),
    fallaronPedidos: propios.supported && propios.error != null,
    contadores: contadores ? estadoDeContadores(contadores) : "no",
    fallaronVisitas: registros.fallaronVisitas,
    fallaronDatos: fallo,
    soloHistoria,
    hayHistoria: historia !== null,
  });

  // What is shown is kept for the next opening.
  const { persist } = guardadaLocal;
  const { guardar, leido } = deInicio;
  const nueva = inmediato ?? calculado;
  useEffect(() => {
    if (!nueva || estado !== "lista") return;
    if (local) {
      persist(nueva).catch((error: unknown) =>
        console.warn("[KPI] No fue posible guardar la tarjeta local:", error),
      );
    }
    if (leido) guardar(nueva);
  }, [nueva, estado, local, persist, leido, guardar]);

  const puedeReintentar = estado === "error" || (propios.supported && propios.error != null);
  return {
    plan,
    contexto,
    resultado,
    estado,
    soloHistoria,
    deResumenes: cobertura.principal,
    valor: historia ?? resultado.value,
    yaEstaba: recordado !== null || guardadaLocal.result !== null,
    reintentar: puedeReintentar
      ? () => {
          verdadera.reintentar();
          propios.retry();
          reintentar();
        }
      : undefined,
  };
}

const SIN_INCENTIVOS: readonly never[] = [];

function revisionDe(
  pedidos: { access: { scopeHash: string }; generationId: string; revision: number } | null,
) {
  return pedidos ? [pedidos.access.scopeHash, pedidos.generationId, pedidos.revision].join(":") : "";
}

function fichasDe(entorno: EntornoDeTablero, claves: readonly string[]) {
  const { contexto, contextoId, contextoNombre, usuario, ambito, fuente, enAnalisis, firmaDeRutas } = entorno;
  const persona = aTexto(usuario?.id) || aTexto(usuario?.username);
  return {
    usuario: contexto === "USER" ? `user:${contextoId || persona}` : persona ? `user:${persona}` : "global",
    cliente: contexto === "CLIENT" ? `client:${contextoId}` : "",
    proveedor: contexto === "PROVIDER" ? `provider:${contextoId || contextoNombre}` : "",
    ambito: `scope:${ambito}`,
    fuente: fuente.tipo === "publicada" && fuente.conResumenes ? "source:materialized" : "source:local",
    rutas: fichaDeRutas(claves, { enAnalisis, firmaDeRutas }),
  };
}

function estadoDeContadores({ days, error }: OperationalKpiTotalsView): "listos" | "fallaron" | "cargando" {
  if (days) return "listos";
  return error == null ? "cargando" : "fallaron";
}

/** The chart of the months' sales, drawn from the totals that the device keeps of each day. */
function historiaDeVentas(
  plan: PlanDeTarjeta,
  resultado: KpiCardResult,
  ventas: DailySalesTotals | null,
  { fuente, enAnalisis, hoy }: EntornoDeTablero,
): string | null {
  if (!ventas || ventas.error || fuente.tipo !== "local" || !fuente.pedidos) return null;
  if (plan.clave !== "chart_historico_ventas") return null;
  const { access, generationId, revision } = fuente.pedidos;
  if (ventas.key !== `${access.scopeHash}:${generationId}` || ventas.revision !== revision) return null;
  const { start, end } = enAnalisis ? { start: "GLOBAL_START", end: hoy } : plan.rango;
  return buildMonthlySalesSeries(ventas.days, start, end, aTexto(resultado.value));
}
