/*
 * Draws one card of a dashboard, from its figure to its place in the grid. Summary cards of the
 * home view take figures that were read once for all of them, while the others calculate their
 * own, then their goals, then the loader of their detail. Both kinds report through alAsentar when
 * they have something final to show, and both stand in the same place, which adds the edit bar and
 * the drag handlers while a view is arranged.
 */
import { type DragEvent, memo, type ReactNode, useCallback, useEffect, useMemo, useState } from "react";
import { resumenDeInicio } from "#domain/kpi/definiciones/inicio";
import type { MedidaDeTarjeta } from "#domain/kpi/tablero/medidaDeTarjeta";
import { metasDeTarjeta } from "#domain/kpi/tablero/metas";
import { periodoDe } from "#domain/kpi/tablero/planDeTarjeta";
import type { TarjetaDeTablero } from "#domain/kpi/tablero/tarjetasDeVista";
import {
  kpiCardTone,
  kpiPeriodLabel,
  type PeriodoMostrado,
  textoDeAntiguedad,
} from "#domain/kpi/tablero/textosDeTarjeta";
import { esDatoSimple } from "#domain/kpi/tarjetas/cuerpo";
import { diaEnBogota } from "#domain/tiempo";
import { joinClasses } from "../../ui/joinClasses";
import { InicioSummaryCards } from "../inicio/InicioSummaryCards";
import type { InicioSummaryStats } from "../inicio/resumenDeInicio";
import { kpiMetricEngine } from "../motor";
import { KpiCardContent } from "../tarjetas/KpiCardContent";
import { CabeceraDeTarjeta, MarcoDeTarjeta } from "../tarjetas/MarcoDeTarjeta";
import { LugarDeTarjeta } from "../tarjetas/Rejilla";
import { BarraDeTarjeta } from "./BarraDeTarjeta";
import type { EntornoDeTablero } from "./entorno";
import { type FuentesDeTarjeta, useCifraDeTarjeta } from "./useCifraDeTarjeta";
import { useDetalleDeTarjeta } from "./useDetalleDeTarjeta";

/** What somebody may do with a card while he arranges a view. The same record while nothing of it changes. */
export interface EdicionDeLugar {
  enCelular: boolean;
  arrastrable: boolean;
  puedeSubir: boolean;
  puedeBajar: boolean;
  /**
   * A step of -1 moves the card up and 1 moves it down, counted from its index among the cards
   * shown.
   */
  alMover: (indice: number, paso: number) => void;
  alEditar: (tarjeta: TarjetaDeTablero) => void;
  alEliminar: (tarjeta: TarjetaDeTablero) => void;
  /**
   * Only empezar and entrar need to know the card. The other handlers take the bare event and go
   * to the element as they are.
   */
  arrastre: {
    empezar: (evento: DragEvent, indice: number) => void;
    entrar: (evento: DragEvent, indice: number) => void;
    salir: (evento: DragEvent) => void;
    terminar: (evento: DragEvent) => void;
    sobre: (evento: DragEvent) => void;
    soltar: (evento: DragEvent) => void;
  };
}

/** The four figures of the home view, which all of its summary cards share. */
interface FigurasDeInicio {
  stats: InicioSummaryStats;
  ready: boolean;
  /**
   * Tells whether there are figures to draw. They can be there together with an error, and then
   * they stay on screen.
   */
  hasValue: boolean;
  error: boolean;
  appearance: unknown;
}

export interface TarjetaProps extends FuentesDeTarjeta {
  tarjeta: TarjetaDeTablero;
  medida: MedidaDeTarjeta;
  indice: number;
  entorno: EntornoDeTablero;
  /**
   * Null outside the home view.
   */
  inicio: FigurasDeInicio | null;
  edicion: EdicionDeLugar | null;
  /**
   * Takes the card's id and whether it is settled. Undefined when nobody waits for the cards.
   */
  alAsentar: ((id: string, asentada: boolean) => void) | undefined;
}

/**
 * Being memoised, a card is drawn again by its parent only when a prop changes identity, so the
 * records passed in must be kept stable. The two kinds are separate components because their hooks
 * differ: a summary card never starts a calculation of its own.
 */
export const KpiDashboardCard = memo(function KpiDashboardCard(props: TarjetaProps) {
  const { tarjeta, inicio, entorno } = props;
  // A summary definition counts as one only in the home view and with its figures at hand;
  // anywhere else it is drawn as a live card.
  const deResumen = entorno.enInicio && inicio ? resumenDeInicio(tarjeta.definicion) : undefined;
  if (deResumen && inicio) return <TarjetaDeResumen {...props} inicio={inicio} deResumen={deResumen} />;
  return <TarjetaViva {...props} />;
});

function TarjetaDeResumen({
  inicio,
  deResumen,
  ...props
}: TarjetaProps & { inicio: FigurasDeInicio; deResumen: NonNullable<ReturnType<typeof resumenDeInicio>> }) {
  const { stats, ready, hasValue, error, appearance } = inicio;
  const { alAsentar, tarjeta, entorno } = props;
  const id = tarjeta.tarjeta.id;
  // Runs again whenever ready changes, so a card that goes back to loading is reported as
  // unsettled.
  useEffect(() => alAsentar?.(id, ready), [alAsentar, id, ready]);
  const { onNavigate } = entorno;
  // The error takes the place of the figures only when there are none. With earlier figures they
  // remain, and KpiDashboardView shows a notice above the grid.
  return (
    <Lugar {...props} resumen>
      {error && !hasValue ? (
        <MarcoDeTarjeta tarjeta={tarjeta.tarjeta}>
          <p className="kpi-card-error" role="alert">
            No se pudieron leer los indicadores locales.
          </p>
        </MarcoDeTarjeta>
      ) : (
        <InicioSummaryCards
          stats={stats}
          appearance={appearance}
          onlyId={deResumen}
          loading={!hasValue}
          onOpenDetail={deResumen === "visitas" && onNavigate ? () => onNavigate("KPI_VIEW") : undefined}
        />
      )}
    </Lugar>
  );
}

/**
 * The order of the hooks follows the data: the figure gives context and value, the goals are
 * worked out from these, and the detail loader receives the whole figure.
 */
function TarjetaViva(props: TarjetaProps) {
  const { tarjeta: presentada, medida, indice, entorno, alAsentar, edicion } = props;
  const { plan } = medida;
  const { tarjeta } = plan;
  const { hoy, ciclo, enAnalisis, datos } = entorno;
  const cifra = useCifraDeTarjeta(presentada, medida, indice, entorno, props);
  const { contexto, resultado, valor, estado, reintentar } = cifra;
  // Depends on resultado.antes and not on the whole result, so a new result object with the same
  // value and the same earlier figure does not calculate the goals again.
  const metas = useMemo(
    () =>
      metasDeTarjeta(plan, {
        contexto,
        ciclo,
        valor,
        antes: resultado.antes,
        calcular: (clave, suyo) => kpiMetricEngine.calculate(clave, suyo),
      }),
    [plan, contexto, ciclo, valor, resultado.antes],
  );
  const detalle = useDetalleDeTarjeta(presentada.definicion, medida, cifra, entorno);

  const id = tarjeta.id;
  // An error or a forbidden figure is settled too. Otherwise one failing card would hold back the
  // notice that the home view is ready.
  const asentada = estado !== "cargando";
  useEffect(() => alAsentar?.(id, asentada), [alAsentar, id, asentada]);

  // Without a time of calculation the figure counts as of today. Zero taken as a date would be 31
  // December 1969 in Bogotá, and the card would claim to be decades old.
  const diaDeCifra = resultado.updatedAt > 0 ? diaEnBogota(resultado.updatedAt) : hoy;
  // Null until the content reports, through onPeriodShown, which period it is showing; from then
  // on that one replaces the period of the plan in the header.
  const [mostrado, setMostrado] = useState<PeriodoMostrado | null>(null);
  // Empty parts are dropped before joining: "Hoy" and "" give "Hoy", with no separator left
  // hanging.
  const periodo = [kpiPeriodLabel(mostrado ?? periodoDe(plan), hoy), textoDeAntiguedad(diaDeCifra, hoy)]
    .filter(Boolean)
    .join(" · ");
  // Made once and placed once: above the content in ordinary views, and in the analysis view
  // either above the loading mark or inside the chart through chartHeader.
  const cabecera = <CabeceraDeTarjeta tarjeta={tarjeta} periodo={periodo} />;
  // diasHabiles is taken out because the content receives it under another name, as
  // cycleConfig.workingDays; the remaining goals are spread as props.
  const { diasHabiles, contributionTarget, ...cifras } = metas;
  return (
    <Lugar {...props}>
      <MarcoDeTarjeta
        tarjeta={tarjeta}
        className={joinClasses(
          !edicion && !entorno.prioritario && !esDatoSimple(tarjeta) && "kpi-card--lejana",
        )}
      >
        {!enAnalisis && cabecera}
        {estado === "cargando" ? (
          // Before the figure is there, no presentation has anything true to say.
          <>
            {enAnalisis && cabecera}
            <div className="kpi-card-loading" role="status" aria-label="Cargando indicador" />
          </>
        ) : (
          <KpiCardContent
            kpi={tarjeta}
            val={valor}
            {...cifras}
            contributionTarget={contributionTarget}
            challengeVal={resultado.challengeValue ?? 0}
            themeColor={tarjeta.cardIconColor ?? "#3b82f6"}
            subMetricsList={resultado.subMetrics}
            cycleConfig={{
              workingDays: diasHabiles,
              startDate: plan.rango.start,
              endDate: plan.rango.end,
              ...plan.regla,
            }}
            onNavigate={entorno.onNavigate}
            isChartsAnalysisView={enAnalisis}
            onLoadAnalysisDetail={detalle}
            chartHeader={enAnalisis && cabecera}
            onPeriodShown={setMostrado}
            zonasDistribucion={datos.zonasDistribucion ?? SIN_ZONAS}
            hasLoadError={estado === "error"}
            isForbidden={estado === "vedada"}
            skipInitialAnimation={cifra.yaEstaba}
          />
        )}
        {reintentar && (
          <button type="button" className="kpi-card-retry" data-control-size="compact" onClick={reintentar}>
            Reintentar
          </button>
        )}
      </MarcoDeTarjeta>
    </Lugar>
  );
}

/**
 * Shared by every card without zones, so that the prop keeps its identity between renders.
 */
const SIN_ZONAS: readonly never[] = [];

/** The card's place in the grid; while a view is arranged, with its frame and its buttons. */
function Lugar({
  tarjeta,
  indice,
  edicion,
  resumen = false,
  children,
}: Pick<TarjetaProps, "tarjeta" | "indice" | "edicion"> & { resumen?: boolean; children: ReactNode }) {
  const ancho = tarjeta.tarjeta.gridSpan;
  const empezar = edicion?.arrastre.empezar;
  const entrar = edicion?.arrastre.entrar;
  // These hooks stand before the early return on purpose: edicion goes from null to a record when
  // arranging starts, and React needs the same hooks in the same order on both sides of that
  // change. They depend on the single functions and not on the whole record, so they stay the same
  // while those do.
  const alEmpezar = useCallback((evento: DragEvent) => empezar?.(evento, indice), [empezar, indice]);
  const alEntrar = useCallback((evento: DragEvent) => entrar?.(evento, indice), [entrar, indice]);
  if (!edicion) {
    return (
      <LugarDeTarjeta ancho={ancho} resumen={resumen}>
        {children}
      </LugarDeTarjeta>
    );
  }
  // A card that cannot be dragged keeps its bar and its tone, but gets none of the drag handlers.
  const { arrastrable, arrastre } = edicion;
  return (
    <LugarDeTarjeta
      ancho={ancho}
      resumen={resumen}
      data-edicion
      data-tone={kpiCardTone(tarjeta.definicion)}
      draggable={arrastrable}
      {...(arrastrable && {
        onDragStart: alEmpezar,
        onDragEnter: alEntrar,
        onDragLeave: arrastre.salir,
        onDragEnd: arrastre.terminar,
        onDragOver: arrastre.sobre,
        onDrop: arrastre.soltar,
      })}
    >
      <BarraDeTarjeta tarjeta={tarjeta} indice={indice} edicion={edicion} resumen={resumen} />
      {children}
    </LugarDeTarjeta>
  );
}
