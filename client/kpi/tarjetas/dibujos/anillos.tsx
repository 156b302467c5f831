/*
 * Draws a card's progress in round or radial forms: pie, liquid, radar, segmented and double
 * rings, thin circle and gauge. Each function sizes its drawing with medida and hands it, with the
 * figure and the goal line where it has one, to principalLayout, which arranges them. Shapes are
 * filled from modelo.parte, while the printed percentage comes from Porcentaje and so from
 * modelo.porcentaje. The geometry relies on parte lying between 0 and 100. Cuadro supplies the
 * common square and its rotation, and the donut drawings use it as well.
 */
import { type ReactNode, useId } from "react";
import type { ModeloDeTarjeta } from "#domain/kpi/tarjetas/modelo";
import type { CuerpoProps } from "../contenido";
import { DiaDeVentas, LineaDeMeta, medida, Porcentaje, principalLayout, Valor } from "../piezas";

/** The round presentations. Their arcs grow clockwise from the top. */

export function Cuadro({
  lado,
  unidades,
  centro,
  children,
}: {
  /**
   * The side in page pixels; it scales the drawing without changing any coordinate inside it.
   */
  lado: number;
  /**
   * The side of the viewBox. Children must place their shapes around half of this value, 60 for
   * 120, because the rotation turns about that point.
   */
  unidades: number;
  /**
   * Laid over the drawing as HTML outside the svg, so the rotation does not tilt its text.
   */
  centro?: ReactNode;
  children: ReactNode;
}) {
  // SVG circles, and angles taken from cosine and sine, begin at the right-hand side. The quarter
  // turn back moves that start to the top, so children can count from angle zero.
  return (
    <div className="kpi-ring" style={{ width: lado, height: lado }}>
      <svg viewBox={`0 0 ${unidades} ${unidades}`} aria-hidden>
        <g transform={`rotate(-90 ${unidades / 2} ${unidades / 2})`}>{children}</g>
      </svg>
      <div className="kpi-ring-center">{centro}</div>
    </div>
  );
}

const meta = (modelo: ModeloDeTarjeta) => <LineaDeMeta modelo={modelo} />;

export const metaYDia = (modelo: ModeloDeTarjeta) => (
  <>
    <LineaDeMeta modelo={modelo} />
    <DiaDeVentas modelo={modelo} />
  </>
);

export function Torta({ modelo }: CuerpoProps) {
  // The pathLength of 100 makes the dash a percentage: a parte of 30 draws 30 and then a gap that
  // covers the rest. The label shrinks with the pie, 1.8rem at 140 pixels, but stops at 1.1rem: at
  // 84 pixels the formula gives 1.08. It turns white once more than half is filled.
  const lado = medida(modelo, 140, 84);
  return principalLayout({
    modelo,
    dibujo: (
      <div className="kpi-pie" style={{ width: lado, height: lado }}>
        <svg viewBox="0 0 32 32" aria-hidden>
          <circle r="16" cx="16" cy="16" pathLength="100" strokeDasharray={`${modelo.parte} 100`} />
        </svg>
        <Porcentaje
          modelo={modelo}
          tamano={`${Math.max(1.1, (1.8 * lado) / 140)}rem`}
          color={modelo.parte > 50 ? "#ffffff" : undefined}
          peso={800}
        />
      </div>
    ),
    valor: <Valor modelo={modelo} tamano="1.5rem" />,
  });
}

export function Liquido({ modelo }: CuerpoProps) {
  const lado = medida(modelo, 140, 84);
  // The waves are placed by their distance from the top, so the level is inverted: a parte of 30
  // puts the front wave at 70% and the one behind it at 72%.
  const arriba = 100 - modelo.parte;
  return principalLayout({
    modelo,
    dibujo: (
      <div className="liquid-container" style={{ width: lado, height: lado }}>
        <i className="liquid-wave kpi-liquid-wave" style={{ top: `${arriba}%` }} />
        <i className="kpi-liquid-wave is-behind" style={{ top: `${arriba + 2}%` }} />
        <Porcentaje
          modelo={modelo}
          tamano={`${Math.max(1.1, (1.8 * lado) / 140)}rem`}
          color={modelo.parte > 50 ? "#ffffff" : undefined}
          peso={800}
        />
      </div>
    ),
    valor: <Valor modelo={modelo} tamano="1.5rem" />,
  });
}

/**
 * Returns the points attribute of a hexagon centred on 60,60, which fits the radar's viewBox of
 * 120. The corners are 60 degrees apart and the first points straight up: a radius of 52 starts at
 * 60.00,8.00.
 */
function hexagono(radio: number): string {
  return Array.from({ length: 6 }, (_, i) => {
    const angulo = (Math.PI / 3) * i - Math.PI / 2;
    return `${(60 + radio * Math.cos(angulo)).toFixed(2)},${(60 + radio * Math.sin(angulo)).toFixed(2)}`;
  }).join(" ");
}

/**
 * Kept in ascending order, because a level's index also sets how strong its tint is.
 */
const NIVELES = [0.2, 0.4, 0.6, 0.8, 1];

export function Radar({ modelo }: CuerpoProps) {
  // Gradient ids are shared by the whole page, so each radar needs its own; with a fixed id, one
  // card could take the colours of another.
  const id = useId();
  // As a fraction it compares directly with the levels. A parte of 65 gives 0.65, which tints the
  // levels 0.2, 0.4 and 0.6 with opacities 0.12, 0.20 and 0.28 and leaves the two outer ones grey.
  // The levels are painted from largest to smallest, since a large hexagon painted later would
  // cover the small ones; toReversed copies, so the shared list keeps its order.
  const alcanzado = modelo.parte / 100;
  const lado = medida(modelo, 120, 82);
  return principalLayout({
    modelo,
    dibujo: (
      <svg className="kpi-radar" viewBox="0 0 120 120" width={lado} height={lado} aria-hidden>
        <linearGradient id={id} x2="1" y2="1">
          <stop offset="0%" stopColor={modelo.acento} stopOpacity="0.65" />
          <stop offset="100%" stopColor={modelo.acento} stopOpacity="0.2" />
        </linearGradient>
        {NIVELES.toReversed().map((nivel) => (
          <polygon
            key={nivel}
            points={hexagono(52 * nivel)}
            fill={alcanzado >= nivel ? modelo.acento : "#e2e8f0"}
            fillOpacity={alcanzado >= nivel ? 0.12 + 0.08 * NIVELES.indexOf(nivel) : 0.3}
          />
        ))}
        {alcanzado > 0 && <polygon points={hexagono(52 * alcanzado)} fill={`url(#${id})`} />}
      </svg>
    ),
    valor: (
      <>
        <Porcentaje modelo={modelo} tamano="1.9rem" peso={900} />
        <Valor modelo={modelo} tamano="1.05rem" />
      </>
    ),
    extra: meta(modelo),
  });
}

const TRAZOS = 32;

/**
 * Font sizes for the percentage in the centre and the value beside the ring, in that order. A size
 * without an entry takes the fallback pair where the table is read.
 */
const TAMANOS_DE_ANILLO: ReadonlyMap<string, readonly [porcentaje: string, valor: string]> = new Map([
  ["xsmall", ["1.4rem", "0.88rem"]],
  ["small", ["1.6rem", "1rem"]],
  ["large", ["2.25rem", "1.35rem"]],
  ["huge", ["2.65rem", "1.55rem"]],
]);

export function AnilloSegmentado({ modelo }: CuerpoProps) {
  // Rounded to whole strokes: a parte of 50 lights 16 of 32, and a parte of 1 gives 0.32 and
  // lights none.
  const encendidos = Math.round((modelo.parte / 100) * TRAZOS);
  const [deCentro, deValor] = TAMANOS_DE_ANILLO.get(modelo.tarjeta.valueFontSize) ?? ["1.9rem", "1.15rem"];
  return principalLayout({
    modelo,
    dibujo: (
      <Cuadro
        lado={medida(modelo, 170, 98)}
        unidades={120}
        centro={<Porcentaje modelo={modelo} tamano={deCentro} />}
      >
        {Array.from({ length: TRAZOS }, (_, n) => {
          // Each stroke is a radial line from radius 43 to 58 around 60,60, at n/32 of a turn. Lit
          // strokes gain opacity along the arc: with 16 lit, the first has 0.64 and the last about
          // 0.98.
          const angulo = (n / TRAZOS) * 2 * Math.PI;
          const punto = (radio: number) => [60 + radio * Math.cos(angulo), 60 + radio * Math.sin(angulo)];
          const [x1, y1] = punto(43);
          const [x2, y2] = punto(58);
          const encendido = n < encendidos;
          return (
            <line
              // biome-ignore lint/suspicious/noArrayIndexKey: the strokes of a ring are its places
              key={n}
              x1={x1}
              y1={y1}
              x2={x2}
              y2={y2}
              stroke={encendido ? modelo.acento : "#edf1f5"}
              strokeOpacity={encendido ? 0.64 + (n / Math.max(1, encendidos)) * 0.36 : 0.8}
              strokeWidth="4.6"
              strokeLinecap="round"
            />
          );
        })}
      </Cuadro>
    ),
    valor: <Valor modelo={modelo} tamano={deValor} />,
    extra: meta(modelo),
  });
}

export function ArcoDoble({ modelo }: CuerpoProps) {
  const id = useId();
  const { acento, parte } = modelo;
  // The inner ring shows what the outer one lacks: a parte of 70 covers 70 outside and 30 inside.
  // The radii also serve as React keys and as part of the gradient ids, so they must stay
  // different.
  const arcos = [
    { radio: 46, grosor: 9, fondo: 0.16, parte, desde: 1, hasta: 0.55 },
    { radio: 33, grosor: 8, fondo: 0.1, parte: 100 - parte, desde: 0.78, hasta: 0.42 },
  ];
  return principalLayout({
    modelo,
    dibujo: (
      <Cuadro
        lado={medida(modelo, 172, 98)}
        unidades={120}
        centro={<Porcentaje modelo={modelo} tamano="1.84rem" peso={900} />}
      >
        {arcos.map(({ radio, grosor, fondo, parte: cubierta, desde, hasta }) => {
          // One dash as long as the circumference is pushed back by the uncovered share. For
          // radius 46 the circumference is about 289, so 70 covered gives an offset of about 86.7.
          // An arc of zero is left out, because its round cap could still show as a dot.
          const vuelta = 2 * Math.PI * radio;
          return (
            <g key={radio} fill="none" strokeWidth={grosor}>
              <linearGradient id={`${id}-${radio}`} x2="1" y2="1">
                <stop offset="0%" stopColor={acento} stopOpacity={desde} />
                <stop offset="100%" stopColor={acento} stopOpacity={hasta} />
              </linearGradient>
              <circle cx="60" cy="60" r={radio} stroke={acento} strokeOpacity={fondo} />
              {cubierta > 0 && (
                <circle
                  cx="60"
                  cy="60"
                  r={radio}
                  stroke={`url(#${id}-${radio})`}
                  strokeLinecap="round"
                  strokeDasharray={vuelta}
                  strokeDashoffset={vuelta * (1 - cubierta / 100)}
                />
              )}
            </g>
          );
        })}
      </Cuadro>
    ),
    valor: <Valor modelo={modelo} tamano="1.14rem" />,
    extra: meta(modelo),
  });
}

/** A thin full ring beside a large figure. */
export function Circulo({ modelo }: CuerpoProps) {
  // A radius of 15.9155 has a circumference of almost exactly 100, so parte serves as the dash
  // length without conversion. Changing the radius would break that match.
  return principalLayout({
    modelo,
    dibujo: (
      <Cuadro
        lado={medida(modelo, 80, 54)}
        unidades={36}
        centro={<Porcentaje modelo={modelo} tamano="0.9rem" peso={800} />}
      >
        <circle className="kpi-arc-track" cx="18" cy="18" r="15.9155" strokeWidth="4" />
        <circle
          className="kpi-arc"
          cx="18"
          cy="18"
          r="15.9155"
          strokeWidth="4"
          strokeDasharray={`${modelo.parte} 100`}
        />
      </Cuadro>
    ),
    valor: <Valor modelo={modelo} />,
    extra: metaYDia(modelo),
  });
}

/** A speedometer: the ring's upper half. */
export function Medidor({ modelo }: CuerpoProps) {
  // The path is a half circle running from left to right, so it needs no rotation. Its pathLength
  // of 100 makes parte the dash length, and the gap of 200 is longer than the path, so no second
  // dash can appear.
  const ancho = medida(modelo, 160, 104);
  return principalLayout({
    modelo,
    dibujo: (
      <div className="kpi-gauge" style={{ width: ancho }}>
        <svg viewBox="0 0 120 66" aria-hidden>
          <path
            className="kpi-arc-track"
            d="M 10 60 A 50 50 0 0 1 110 60"
            strokeWidth="12"
            pathLength="100"
          />
          <path
            className="kpi-arc"
            d="M 10 60 A 50 50 0 0 1 110 60"
            strokeWidth="12"
            pathLength="100"
            strokeDasharray={`${modelo.parte} 200`}
          />
        </svg>
        <Porcentaje modelo={modelo} tamano="1.4rem" peso={800} />
      </div>
    ),
    valor: <Valor modelo={modelo} />,
    extra: metaYDia(modelo),
  });
}
