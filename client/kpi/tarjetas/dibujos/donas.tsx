/*
 * Draws the thick-stroke rings: two donuts that differ only in their arc, and the perfect delivery
 * ring. The donuts share one component, which first settles whether the figure is itself a
 * percentage, is measured against a goal, or has neither; centre, arc and captions follow from
 * that. The rings use the rotated square from Cuadro, so arc angles count from the top. Circles
 * here have radius 40 around 50,50, and the shared circumference holds only for that radius.
 */
import { useId } from "react";
import { DE_LA_META } from "#domain/kpi/tablero/metas";
import { enteroPorCiento, type ModeloDeTarjeta } from "#domain/kpi/tarjetas/modelo";
import type { CuerpoProps } from "../contenido";
import { DiaDeVentas, LineaDeMeta, medida, Porcentaje, principalLayout, Valor } from "../piezas";
import { Cuadro, metaYDia } from "./anillos";

/** The rings drawn with one thick stroke: the donuts and the perfect delivery. */

const VUELTA_DE_DONA = 80 * Math.PI;

export function Dona({ modelo }: CuerpoProps) {
  return <AnilloDeDona modelo={modelo} />;
}

export function DonaSimple({ modelo }: CuerpoProps) {
  return <AnilloDeDona modelo={modelo} simple />;
}

function AnilloDeDona({ modelo, simple = false }: { modelo: ModeloDeTarjeta; simple?: boolean }) {
  const { tarjeta, cifras, meta: objetivo, texto, valor } = modelo;
  const dePorcentaje =
    cifras.isPct || tarjeta.type === "PERCENTAGE" || tarjeta.fieldKey === "des_entrega_perfecta";
  const conPorcentaje = dePorcentaje || objetivo > 0;
  // A percentage figure fills the ring by its own value, clamped here; any other uses the model's
  // share of the goal. The centre prints this same number, so a value of 104 shows as 100 in both
  // arc and text.
  const parte = dePorcentaje ? Math.min(100, Math.max(0, valor)) : modelo.parte;
  const lado = medida(modelo, 140, 84);
  const centro = conPorcentaje ? enteroPorCiento(parte) : texto;
  // The text starts from 1.8rem at 140 pixels and shrinks once it passes 6 characters, so long
  // amounts stay inside the ring: 12 characters at 140 pixels give 0.9rem.
  const tamano = (lado / 140) * 1.8 * Math.min(1, 6 / centro.length);
  // The separate value is added only when the centre shows fulfilment of a goal. In the other
  // cases the centre already holds the figure, and it would appear twice.
  return principalLayout({
    modelo,
    dibujo: (
      <Cuadro
        lado={lado}
        unidades={100}
        centro={
          <strong
            className={conPorcentaje ? "kpi-percentage-text" : "kpi-ring-figure"}
            style={{ fontSize: `${tamano}rem` }}
          >
            {centro}
          </strong>
        }
      >
        <circle className="kpi-arc-track" cx="50" cy="50" r="40" strokeWidth="12" />
        {simple ? <ArcoDesvanecido parte={parte} color={modelo.acento} /> : <ArcoDeDona parte={parte} />}
      </Cuadro>
    ),
    valor: conPorcentaje && !dePorcentaje ? <Valor modelo={modelo} tamano="1.5rem" /> : undefined,
    extra: (
      <>
        {!conPorcentaje && !DE_LA_META.has(tarjeta.fieldKey) && (
          <span className="kpi-target-line">Sin meta configurada</span>
        )}
        {!dePorcentaje && <LineaDeMeta modelo={modelo} />}
        <DiaDeVentas modelo={modelo} />
      </>
    ),
  });
}

/**
 * Takes arc and percentage straight from the model, without the donut's case analysis, and passes
 * no separate value.
 */
export function EntregaPerfecta({ modelo }: CuerpoProps) {
  return principalLayout({
    modelo,
    dibujo: (
      <Cuadro
        lado={medida(modelo, 140, 84)}
        unidades={100}
        centro={<Porcentaje modelo={modelo} tamano="1.8rem" peso={800} />}
      >
        <circle className="kpi-arc-track" cx="50" cy="50" r="40" strokeWidth="12" />
        <ArcoDeDona parte={modelo.parte} />
      </Cuadro>
    ),
    extra: metaYDia(modelo),
  });
}

/**
 * The dash is as long as the circumference, about 251.3, and the offset hides the missing share: a
 * parte of 75 gives about 62.8. At zero the cap is flat, because a round one could leave a dot on
 * the empty ring.
 */
function ArcoDeDona({ parte }: { parte: number }) {
  return (
    <circle
      className="kpi-arc"
      cx="50"
      cy="50"
      r="40"
      strokeWidth="12"
      strokeLinecap={parte > 0 ? "round" : "butt"}
      strokeDasharray={VUELTA_DE_DONA}
      strokeDashoffset={VUELTA_DE_DONA * (1 - parte / 100)}
    />
  );
}

/** A solid arc whose last part fades away. */
function ArcoDesvanecido({ parte, color }: { parte: number; color: string }) {
  const id = useId();
  // With nothing to draw there is no direction for the gradient either. The return comes after
  // useId because hooks must run in the same order on each render.
  if (parte <= 0) return null;
  const final = (parte / 100) * 2 * Math.PI;
  // The fade covers the last eighth of a turn, or half of the arc when that is shorter. A parte of
  // 50 ends at 180 degrees and fades from 135; a parte of 10 ends at 36 and fades from 18, so some
  // solid colour remains.
  const desde = final - Math.min(Math.PI / 4, final / 2);
  const punto = (angulo: number) => [50 + 40 * Math.cos(angulo), 50 + 40 * Math.sin(angulo)] as const;
  const [x1, y1] = punto(desde);
  const [x2, y2] = punto(final);
  // The solid part is a dash of radius times angle, and the path continues from the point where it
  // stops. The gradient uses the same two points in the drawing's own coordinates, so it fades
  // along the arc. The path asks for the short arc, which holds because the fade never exceeds 45
  // degrees.
  return (
    <g fill="none" strokeWidth="12">
      <linearGradient id={id} gradientUnits="userSpaceOnUse" x1={x1} y1={y1} x2={x2} y2={y2}>
        <stop offset="0%" stopColor={color} />
        <stop offset="100%" stopColor={color} stopOpacity="0" />
      </linearGradient>
      <circle cx="50" cy="50" r="40" stroke={color} strokeDasharray={`${40 * desde} ${VUELTA_DE_DONA}`} />
      <path d={`M ${x1} ${y1} A 40 40 0 0 1 ${x2} ${y2}`} stroke={`url(#${id})`} />
    </g>
  );
}
