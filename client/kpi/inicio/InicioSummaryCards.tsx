/*
 * Draws the summary cards of the home view, or a single one when onlyId is given, as the editor's
 * preview does. InicioSummaryCards normalises the stored looks once and gives each Resumen its own
 * part. Resumen gets its texts from inicioSummaryCardValue and passes colours to the stylesheet as
 * custom properties. While loading, placeholders stand where the figures will be.
 */
import { ArrowUpRight, ChartNoAxesCombined, CircleDollarSign, MapPin, ShoppingBag } from "lucide-react";
import type { ReactNode } from "react";
import type { TarjetaDeResumen } from "#domain/kpi/definiciones/inicio";
import { KPI_ICON_MAP } from "../iconos/catalogoIconos";
import {
  type AparienciaDeResumen,
  fondoDeResumen,
  IDS_DE_RESUMEN,
  INICIO_SUMMARY_CARDS,
  inicioSummaryCardValue,
  normalizeInicioSummaryAppearance,
} from "./apariencia";
import styles from "./inicio.module.css";
import type { InicioSummaryStats } from "./resumenDeInicio";

/**
 * Used by Resumen when the chosen key isn't in the catalogue, and by the editor as the option
 * "Icono original". The mapped type demands an icon for every card id.
 */
export const defaultInicioSummaryIcon: { readonly [Id in TarjetaDeResumen]: ReactNode } = {
  ventasMes: <ChartNoAxesCombined aria-hidden />,
  pedidosTotales: <ShoppingBag aria-hidden />,
  ventasHoy: <CircleDollarSign aria-hidden />,
  visitas: <MapPin aria-hidden />,
};

export interface InicioSummaryCardsProps {
  stats: InicioSummaryStats;
  /** As stored in the company's settings. */
  appearance: unknown;
  /**
   * Hides the figures but not the card: title, icon and colours are drawn already.
   */
  loading?: boolean;
  /** Only this one of the four. */
  onlyId?: TarjetaDeResumen;
  /** Opens the dashboard behind the visits. */
  onOpenDetail?: (() => void) | undefined;
}

export function InicioSummaryCards({
  stats,
  appearance,
  loading = false,
  onlyId,
  onOpenDetail,
}: InicioSummaryCardsProps) {
  // The stored value may have any shape; after this every id has a complete look, so the lookup
  // below needs no check.
  const apariencias = normalizeInicioSummaryAppearance(appearance);
  return (
    <div className={styles.resumenes} data-unica={onlyId !== undefined}>
      {(onlyId ? [onlyId] : IDS_DE_RESUMEN).map((id) => (
        <Resumen
          key={id}
          id={id}
          stats={stats}
          loading={loading}
          onOpenDetail={onOpenDetail}
          apariencia={apariencias[id]}
        />
      ))}
    </div>
  );
}

/**
 * Only the card "visitas" gets a real button, and only if onOpenDetail is given; elsewhere the
 * arrow is an ornament hidden from screen readers.
 */
function Resumen({
  id,
  stats,
  loading,
  apariencia,
  onOpenDetail,
}: {
  id: TarjetaDeResumen;
  stats: InicioSummaryStats;
  loading: boolean;
  apariencia: AparienciaDeResumen;
  onOpenDetail: (() => void) | undefined;
}) {
  const titulo = INICIO_SUMMARY_CARDS[id];
  // Worked out even while loading, because the length of value goes to the stylesheet as --letras:
  // a count of 1234 gives 4, the dash of a missing figure 1. An empty meta draws no line at all.
  const { value, meta, accent } = inicioSummaryCardValue(id, stats);
  return (
    <section
      className={styles.resumen}
      data-summary-id={id}
      aria-busy={loading}
      style={{
        "--fondo": fondoDeResumen(apariencia),
        "--icono": apariencia.iconColor,
        "--fondo-icono": apariencia.iconBackgroundColor,
        "--letras": value.length,
      }}
    >
      <header className={styles.cabecera}>
        <span className={styles.icono}>
          {KPI_ICON_MAP.get(apariencia.iconKey) ?? defaultInicioSummaryIcon[id]}
        </span>
        {id === "visitas" && onOpenDetail ? (
          <button
            type="button"
            className={styles.abrir}
            data-control-size="compact"
            data-control-kind="icon"
            aria-label="Ver tablero detallado"
            title="Ver tablero detallado"
            onClick={onOpenDetail}
          >
            <ArrowUpRight aria-hidden />
          </button>
        ) : (
          <span className={styles.flecha}>
            <ArrowUpRight size={16} aria-hidden />
          </span>
        )}
      </header>
      <h3 className={styles.titulo}>{titulo}</h3>
      {loading ? (
        <>
          <span className={styles.valorPendiente} role="status" aria-label={`Cargando ${titulo}`}>
            Cargando
          </span>
          <span className={styles.metaPendiente} aria-hidden>
            Cargando
          </span>
        </>
      ) : (
        <>
          <strong className={styles.valor}>{value}</strong>
          {meta && (
            <span className={styles.meta} data-accent={accent}>
              {meta}
            </span>
          )}
        </>
      )}
    </section>
  );
}
