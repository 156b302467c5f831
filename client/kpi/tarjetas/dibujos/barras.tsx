/*
 * Draws progress along a horizontal line: a pointer on a scale, blocks, columns, a bullet bar and
 * a solid bar. The first three go through principalLayout at full width and share one row for
 * value and percentage; the last two stack their own parts. In all of them modelo.parte decides
 * how much is filled, and medida scales the pixel sizes to the card with a lower limit.
 */
import { enteroPorCiento, type ModeloDeTarjeta } from "#domain/kpi/tarjetas/modelo";
import { aNumero } from "#domain/numero";
import { progressBarGradient } from "../colores";
import type { CuerpoProps } from "../contenido";
import { DiaDeVentas, LineaDeMeta, medida, Porcentaje, principalLayout, Valor } from "../piezas";

/** The presentations that fill from left to right. */

function ValorYPorcentaje({ modelo, tamano }: { modelo: ModeloDeTarjeta; tamano: string }) {
  return (
    <div className="kpi-value-row">
      <Valor modelo={modelo} tamano={tamano} />
      <Porcentaje modelo={modelo} tamano="1.16rem" peso={900} />
    </div>
  );
}

/**
 * Each number is both the printed label and its left position in percent, so the scale lines up
 * with the hand, which is placed by parte in the same way.
 */
const MARCAS = [0, 25, 50, 75, 100];

export function Puntero({ modelo }: CuerpoProps) {
  return principalLayout({
    modelo,
    ancho: true,
    dibujo: (
      <div className="kpi-pointer" style={{ "--alto": `${medida(modelo, 10, 7)}px` }}>
        <span className="kpi-pointer-track">
          <i style={{ width: `${modelo.parte}%` }} />
        </span>
        <b className="kpi-pointer-hand" style={{ left: `${modelo.parte}%` }} />
        {MARCAS.map((marca) => (
          <small key={marca} style={{ left: `${marca}%` }}>
            {marca}
          </small>
        ))}
      </div>
    ),
    valor: <ValorYPorcentaje modelo={modelo} tamano="1.08rem" />,
    extra: <LineaDeMeta modelo={modelo} />,
  });
}

const BLOQUES = 24;

export function Bloques({ modelo }: CuerpoProps) {
  // Each of the 24 blocks stands for a little over 4 points. A parte of 50 lights 12, while a
  // parte of 2 gives 0.48 and lights none.
  const encendidos = Math.round((modelo.parte / 100) * BLOQUES);
  return principalLayout({
    modelo,
    ancho: true,
    dibujo: (
      <div className="kpi-blocks" style={{ "--alto": `${medida(modelo, 13, 8)}px` }}>
        {Array.from({ length: BLOQUES }, (_, n) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the blocks are their places
          <i key={n} data-lit={n < encendidos} />
        ))}
      </div>
    ),
    valor: <ValorYPorcentaje modelo={modelo} tamano="1.04rem" />,
    extra: <LineaDeMeta modelo={modelo} />,
  });
}

const COLUMNAS = 14;

export function Columnas({ modelo }: CuerpoProps) {
  // At least one column stays lit, so even a parte of 0 shows a mark. Otherwise the count is
  // rounded: 50 lights 7 of 14.
  const encendidas = Math.max(1, Math.round((modelo.parte / 100) * COLUMNAS));
  return principalLayout({
    modelo,
    ancho: true,
    dibujo: (
      <div className="kpi-pulse" style={{ height: medida(modelo, 88, 56) }}>
        {Array.from({ length: COLUMNAS }, (_, n) => {
          const encendida = n < encendidas;
          // The uneven outline is decoration and carries no data; only the lit state does. The
          // remainder spreads the heights in a fixed pattern, so they do not jump between renders.
          // Column 3 gets 20 + 33 = 53, or 71 when lit, and column 4 gets 20 + 2 = 22, or 40. The
          // tallest lit column reaches 75, which fits the container's 88 before scaling.
          const alto = 20 + ((11 * n) % 42) + (encendida ? 18 : 0);
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: the columns are their places
            <i key={n} data-lit={encendida} style={{ height: medida(modelo, alto, 12) }} />
          );
        })}
      </div>
    ),
    valor: <ValorYPorcentaje modelo={modelo} tamano="1.04rem" />,
    extra: <LineaDeMeta modelo={modelo} />,
  });
}

export function Bala({ modelo }: CuerpoProps) {
  const { meta, parte, acento, cifras } = modelo;
  const alto = medida(modelo, 30, 18);
  // The band is thinner than its track and is centred by half the difference: with 30 and 12 its
  // top is at 9.
  const banda = medida(modelo, 12, 8);
  // The goal mark is placed on a scale that ends 10% above the larger of result and goal, which
  // keeps it off the right edge. A result of 80 with a goal of 100 ends the scale at 110 and puts
  // the mark near 91%; a result of 200 puts it near 45%. It is used only with a goal above zero,
  // so the divisor is not zero.
  const mayor = Math.max(aNumero(cifras.val), meta) * 1.1;
  return (
    <div className="kpi-stack">
      <Valor modelo={modelo} />
      <div className="kpi-bullet" style={{ height: alto }}>
        <i
          style={{
            width: `${parte}%`,
            height: banda,
            top: Math.round((alto - banda) / 2),
            background: acento,
          }}
        />
        {meta > 0 && <b style={{ left: `${Math.min(100, (meta / mayor) * 100)}%` }} />}
      </div>
      {meta > 0 && (
        <div className="kpi-value-row">
          <LineaDeMeta modelo={modelo} />
          <Porcentaje modelo={modelo} tamano="0.875rem" color={acento} />
        </div>
      )}
      <DiaDeVentas modelo={modelo} />
    </div>
  );
}

/**
 * The label lies over the bar instead of beside it. Above 90 the data-on-fill attribute tells the
 * stylesheet that the fill has reached the text, so its colour can change.
 */
export function BarraSolida({ modelo }: CuerpoProps) {
  return (
    <div className="kpi-stack">
      <Valor modelo={modelo} />
      <div className="kpi-solid-bar" style={{ height: medida(modelo, 18, 12) }}>
        <i style={{ width: `${modelo.parte}%`, background: progressBarGradient(modelo.acento) }} />
        <span className="kpi-percentage-text" data-on-fill={modelo.parte > 90}>
          {enteroPorCiento(modelo.porcentaje)}
        </span>
      </div>
      <LineaDeMeta modelo={modelo} />
    </div>
  );
}
