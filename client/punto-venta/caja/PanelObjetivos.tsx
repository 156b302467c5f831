/*
 * Shows the goals of the panel that is open, either the register's or the challenges, with their
 * rewards and progress. The open panel comes from the store; the list below it then settles
 * whether there is a failure, a wait, nothing to show or goals to draw. Both panels are cut from
 * the same `metas` answer, so they share its error and its retry.
 */
import { formatoCantidadPos, formatoDineroPos } from "#domain/punto-venta/formato";
import type { IncentivoObjetivo, ObjetivoPos } from "#domain/punto-venta/objetivos";
import { BarraAvance } from "../../ui/lists/BarraAvance";
import { BotonAccion } from "../../ui/toolbar";
import { AvisoDeCaja } from "./Avisos";
import styles from "./caja.module.css";
import type { PanelMetas } from "./estado";
import { useMostrador, usePos } from "./mostrador";

const TEXTOS: Readonly<Record<PanelMetas, { titulo: string; etiqueta: string; vacio: string }>> = {
  METAS: {
    titulo: "Metas",
    etiqueta: "Metas de la caja",
    vacio: "No hay metas activas para esta caja.",
  },
  RETOS: {
    titulo: "Retos",
    etiqueta: "Retos del POS",
    vacio: "No hay retos activos para esta caja y el cliente seleccionado.",
  },
};

/** How far the register, its cashier and the client have come. */
export function PanelObjetivos() {
  const panel = useMostrador((estado) => estado.panelMetas);
  if (!panel) return null;
  const { titulo, etiqueta } = TEXTOS[panel];
  return (
    <section id="pos-objetivos" className={styles.panel} aria-label={etiqueta}>
      <h2>{titulo}</h2>
      <Objetivos panel={panel} />
    </section>
  );
}

/**
 * The order of the checks matters: an error wins over goals that may still be held from an earlier
 * answer, and `metas` must be there before it can be filtered.
 */
function Objetivos({ panel }: { panel: PanelMetas }) {
  const { despachar } = usePos().mostrador;
  const metas = useMostrador((estado) => estado.metas);
  const error = useMostrador((estado) => estado.errorMetas);
  if (error !== "") {
    return (
      <AvisoDeCaja
        tono="error"
        acciones={
          <BotonAccion onClick={() => despachar({ tipo: "reintentoMetasPedido" })}>Reintentar</BotonAccion>
        }
      >
        {error}
      </AvisoDeCaja>
    );
  }
  if (!metas) return <p role="status">Cargando avances…</p>;
  // Both comparisons must agree. A "PUNTO" goal gives true and stays only under METAS; any other
  // type gives false and stays only under RETOS. So a goal is in exactly one of the panels.
  const propios = metas.objetivos.filter(({ tipo }) => (tipo === "PUNTO") === (panel === "METAS"));
  if (propios.length === 0) return <p>{TEXTOS[panel].vacio}</p>;
  return (
    <ul className={styles.objetivos}>
      {propios.map((objetivo) => (
        <Objetivo key={`${objetivo.id}:${objetivo.inicio}`} objetivo={objetivo} />
      ))}
    </ul>
  );
}

/**
 * Whether the goal is reached is taken from `cumplido`, not worked out from the percentage. An
 * advance of 3 towards 8 is 37.5 and reads "38 %"; 0 of 0 is NaN, which `|| 0` turns into "0 %".
 * For a hidden goal neither figures nor bar are drawn, since both would give the amount away.
 */
function Objetivo({ objetivo }: { objetivo: ObjetivoPos }) {
  const { nombre, inicio, fin, metrica, meta, avance = 0, cumplido, oculto, incentivos = [] } = objetivo;
  const escribir = metrica === "IMPORTE" ? formatoDineroPos : formatoCantidadPos;
  return (
    <li className={styles.objetivo}>
      <strong>{nombre}</strong>
      <span className={styles.menor}>
        {inicio} — {fin}
      </span>
      {incentivos.map((incentivo) => (
        <span key={incentivo.id} className={styles.recompensa}>
          {textoDeIncentivo(incentivo)}
        </span>
      ))}
      {oculto ? (
        <span>Importe protegido por arqueo ciego.</span>
      ) : (
        <>
          <span>
            {escribir(avance)} / {escribir(meta)}
          </span>
          <BarraAvance nombre={nombre} avance={avance} meta={meta} />
          <span className={styles.menor}>
            {cumplido ? "Meta alcanzada" : `${Math.round((avance / meta) * 100) || 0} %`}
          </span>
        </>
      )}
    </li>
  );
}

function textoDeIncentivo({ pagado, rewardType, bonusAmount, rewardDescription }: IncentivoObjetivo): string {
  const premio = rewardType === "MONEY" ? formatoDineroPos(bonusAmount) : rewardDescription;
  return `${pagado ? "Recompensa confirmada" : "Recompensa"}: ${premio}`;
}
