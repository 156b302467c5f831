import type { ReactNode } from "react";
import { enteroPorCiento, type ModeloDeTarjeta } from "#domain/kpi/tarjetas/modelo";
import { escalaDeTamano } from "../graficos/medidas";
import { progressBarGradient } from "./colores";

/** The parts that the bodies of cards share. */

/**
 * The figure, or who leads with the amount underneath. `tamano` replaces the card's own size. A number is never
 * broken: it gets smaller until it fits.
 */
export function Valor({ modelo, tamano }: { modelo: ModeloDeTarjeta; tamano?: string }) {
  const { texto, lider, cifras } = modelo;
  const estilo = {
    ...(tamano && { "--kpi-value-size": tamano }),
    ...(typeof cifras.val !== "string" && { "--letras": texto.length, whiteSpace: "nowrap" }),
  };
  return (
    <div className="kpi-value-text" style={estilo}>
      {lider ? (
        <>
          <span className="kpi-ranking-name" title={lider.nombre}>
            {lider.nombre}
          </span>
          <span className="kpi-ranking-amount">{lider.importe}</span>
        </>
      ) : (
        texto
      )}
    </div>
  );
}

export function Porcentaje({
  modelo,
  tamano,
  color,
  peso,
}: {
  modelo: ModeloDeTarjeta;
  tamano: string;
  color?: string | undefined;
  peso?: number;
}) {
  return (
    <strong className="kpi-percentage-text" style={{ fontSize: tamano, color, fontWeight: peso }}>
      {enteroPorCiento(modelo.porcentaje)}
    </strong>
  );
}

export function LineaDeMeta({ modelo: { meta, ciclo, textoMeta } }: { modelo: ModeloDeTarjeta }) {
  if (meta <= 0 || ciclo) return null;
  return <span className="kpi-target-line">Meta: {textoMeta}</span>;
}

export function DiaDeVentas({ modelo }: { modelo: ModeloDeTarjeta }) {
  if (modelo.diaDeVentas === "") return null;
  return <span className="kpi-sales-day">{modelo.diaDeVentas}</span>;
}

export function BarraDeProgreso({ modelo }: { modelo: ModeloDeTarjeta }) {
  return (
    <div className="kpi-progress">
      <span className="kpi-progress-track">
        <span style={{ width: `${modelo.parte}%`, background: progressBarGradient(modelo.acento) }} />
      </span>
      <span className="kpi-progress-label">{enteroPorCiento(modelo.porcentaje)}</span>
    </div>
  );
}

/** A measure of a drawing in pixels, as large as the card wants it but never below its least. */
export function medida({ tarjeta }: ModeloDeTarjeta, pixeles: number, minimo: number): number {
  return Math.max(minimo, Math.round(pixeles * escalaDeTamano(tarjeta.chartSize)));
}

/** A drawing, its figure and what is said about it: one below the other, or in the card's columns. */
export function principalLayout({
  modelo,
  dibujo,
  valor,
  extra,
  ancho = false,
}: {
  modelo: ModeloDeTarjeta;
  dibujo: ReactNode;
  valor?: ReactNode;
  extra?: ReactNode;
  /** The drawing takes the whole width. */
  ancho?: boolean;
}) {
  return (
    <div
      className="kpi-principal-layout"
      data-internal-columns={modelo.tarjeta.internalGridCols}
      data-align={modelo.tarjeta.textAlign}
    >
      <div className={ancho ? "kpi-principal-chart is-wide" : "kpi-principal-chart"}>{dibujo}</div>
      {valor && <div className="kpi-principal-value">{valor}</div>}
      {extra && <div className="kpi-principal-extra">{extra}</div>}
    </div>
  );
}
