/*
 * Draws a card's progress bars, one for the commercial goal and one for the challenge. The domain
 * functions decide whether each bar exists and supply its texts and measures; both bars then share
 * one layout component, to which the challenge adds its status and daily goal.
 */
import type { ReactNode } from "react";
import {
  type BarraDeTarjeta,
  barraDeMeta,
  barraDeReto,
  type EstadoDeReto,
} from "#domain/kpi/tarjetas/barras";
import type { ModeloDeTarjeta } from "#domain/kpi/tarjetas/modelo";
import { UiIcons } from "../../ui/icons/UiIcons";
import { joinClasses } from "../../ui/joinClasses";

/**
 * The mapped type demands an icon for each state, so a state added to the domain won't compile
 * until it has one here.
 */
const ICONOS: { readonly [Estado in EstadoDeReto]: () => ReactNode } = {
  logrado: UiIcons.CheckCircle,
  urgente: UiIcons.AlertTriangle,
  "en curso": UiIcons.Time,
};

/** The goal of the commercial cycle and the card's own challenge; nothing for a card with neither. */
export function BarrasDeMeta({ modelo }: { modelo: ModeloDeTarjeta }) {
  // An empty string also falls through to the next colour, because || is used rather than ??.
  const color = modelo.cifras.themeColor || modelo.tarjeta.cardIconColor || "#3b82f6";
  // Keeps an empty wrapper out of the card when both bars are missing.
  if (!tieneBarras(modelo)) return null;
  return (
    <div className="kpi-goal-bars" style={{ "--reto": color }}>
      <KpiCommercialGoalBar modelo={modelo} />
      <KpiChallengeBar modelo={modelo} />
    </div>
  );
}

/**
 * Lets a caller know beforehand whether BarrasDeMeta will draw anything. It must ask the same two
 * functions as the bars below, or the wrapper and its content would disagree.
 */
export function tieneBarras(modelo: ModeloDeTarjeta): boolean {
  return barraDeMeta(modelo) !== null || barraDeReto(modelo) !== null;
}

function KpiCommercialGoalBar({ modelo }: { modelo: ModeloDeTarjeta }) {
  const barra = barraDeMeta(modelo);
  return barra && <Barra barra={barra} />;
}

function KpiChallengeBar({ modelo }: { modelo: ModeloDeTarjeta }) {
  const barra = barraDeReto(modelo);
  if (!barra) return null;
  const { estado, metaDiaria, logrado } = barra;
  // Without a state there is no icon either, and the bar is drawn without a status. The stripes
  // mark a challenge that hasn't been reached yet.
  const Icono = estado && ICONOS[estado.tipo];
  return (
    <Barra
      barra={barra}
      rayada={!logrado}
      estado={
        estado &&
        Icono && (
          <span className="kpi-goal-status" style={{ color: estado.color }}>
            <Icono /> {estado.texto}
          </span>
        )
      }
    >
      {metaDiaria && (
        <p className="kpi-goal-daily">
          <span className="kpi-goal-values">Meta diaria del reto</span>
          <strong className="kpi-goal-figure">{metaDiaria}</strong>
        </p>
      )}
    </Barra>
  );
}

function Barra({
  barra,
  estado,
  rayada = false,
  children,
}: {
  barra: BarraDeTarjeta;
  estado?: ReactNode;
  rayada?: boolean;
  children?: ReactNode;
}) {
  // The compact form moves valores from above the track into the footer. With "80 / 100", "80%"
  // and no falta, the footer reads "80 / 100" on the left and "80%" on the right; a falta text
  // would take the place of "80%". In the full form the percentage stands on the left and falta on
  // the right. parte is the filled width in percent.
  const { titulo, compacta, alineacion, alto, parte, valores, porcentaje, falta } = barra;
  return (
    <section className="kpi-goal-bar" data-align={alineacion} data-compact={compacta}>
      <header>
        <h4>{titulo}</h4>
        {estado}
      </header>
      {!compacta && valores && <p className="kpi-goal-values">{valores}</p>}
      <div className="kpi-goal-track" style={{ height: alto }}>
        <span className={joinClasses(rayada && "progress-striped")} style={{ width: `${parte}%` }} />
      </div>
      {(porcentaje || falta || (compacta && valores)) && (
        <footer>
          {compacta && valores ? (
            <span className="kpi-goal-values">{valores}</span>
          ) : (
            <strong className="kpi-goal-figure">{porcentaje}</strong>
          )}
          <strong className="kpi-goal-figure">{falta || (compacta && valores ? porcentaje : "")}</strong>
        </footer>
      )}
      {children}
    </section>
  );
}
