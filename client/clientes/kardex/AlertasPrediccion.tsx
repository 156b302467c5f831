/*
 * Draws the kardex card with purchase prediction, returns, last contact, last comment and alerts.
 * Everything comes from one `Kardex` object, whose `cargas` holds a separate load state for
 * returns, visits and comments, so one source that fails leaves the other figures readable. Small
 * helpers turn such a state into the text shown. The last comment also measures its own box in the
 * page to decide whether a button for the whole text is needed. The alerts are left out altogether
 * while the purchase history counts as unknown.
 */
import { type ReactNode, useEffect, useRef, useState } from "react";
import {
  formatKardexCurrency,
  formatKardexDate,
  formatKardexShortDate,
} from "#domain/clientes/kardex/formato";
import { type KardexAlert, SIN_ULTIMA_COMPRA } from "#domain/clientes/kardex/prediccion";
import { diaEnBogota } from "#domain/tiempo";
import { SidePanelDialog } from "../../ui/frames/SidePanelDialog";
import { useViewportBelow } from "../../ui/viewport";
import { historialDesconocido, textoSinCompras } from "./historialDesconocido";
import styles from "./kardex.module.css";
import type { Carga, Kardex } from "./useKardex";

/** When the client is due, what came back from him, and what was last said about him. */
export function AlertasPrediccion({ kardex }: { kardex: Kardex }) {
  // `prediccion` may be missing: its four figures then drop out, while returns, contact and
  // comment stay.
  const { prediccion, resumen, devoluciones, interaccion, cargas } = kardex;
  // Stands in for both return figures while `devoluciones` is null: "…" until the load fails, "—"
  // afterwards. Numbers already there stay visible during a reload, because they are tested first.
  const sinDevoluciones = cargas.devoluciones.fallo ? "—" : "…";
  return (
    <section className={styles.tarjeta}>
      <h2 className={styles.titulo}>Alertas y predicción</h2>
      <dl className={styles.predicciones}>
        {prediccion && (
          <>
            <Figura
              nombre="Ultima Compra"
              valor={resumen.ultimaCompra ? formatKardexDate(resumen.ultimaCompra) : "Nunca"}
              detalle={
                prediccion.diasSinCompra < SIN_ULTIMA_COMPRA && `hace ${prediccion.diasSinCompra} dias`
              }
            />
            <Figura
              nombre="Frecuencia"
              valor={prediccion.frecuenciaPromedio > 0 ? `cada ${prediccion.frecuenciaPromedio} dias` : "-"}
              detalle="promedio historico"
            />
            <Figura
              nombre="Proxima Compra Est."
              valor={
                prediccion.proximaCompra
                  ? formatKardexShortDate(diaEnBogota(prediccion.proximaCompra))
                  : "N/A"
              }
              detalle="basado en frecuencia"
            />
            <Figura
              nombre="Compras/Semana"
              valor={formatKardexCurrency(prediccion.comprasSem)}
              detalle="ultimas 4 semanas"
            />
          </>
        )}
        <Figura
          nombre="Devoluciones"
          valor={devoluciones ? String(devoluciones.count) : sinDevoluciones}
          detalle={estadoDevoluciones(cargas.devoluciones, devoluciones !== null)}
        />
        <Figura
          nombre="Total devuelto"
          valor={devoluciones ? formatKardexCurrency(devoluciones.total) : sinDevoluciones}
          detalle="Devoluciones de pedidos y manuales aprobadas"
        />
        <Figura
          nombre="Última interacción"
          {...textoCargado(cargas.visitas, "No se pudo consultar la última interacción", {
            valor: interaccion.value,
            detalle: interaccion.hint,
          })}
        />
        <UltimoComentario kardex={kardex} />
      </dl>
      {!historialDesconocido(kardex) && <Alertas alertas={prediccion?.alertas ?? null} />}
    </section>
  );
}

/**
 * An empty, false or absent `detalle` leaves out the second `dd`, which lets callers pass a
 * condition joined with `&&`. A number 0 would be printed by React, so pass text instead.
 */
function Figura({ nombre, valor, detalle }: { nombre: string; valor: ReactNode; detalle?: ReactNode }) {
  return (
    <div>
      <dt>{nombre}</dt>
      <dd>{valor}</dd>
      {detalle && <dd className={styles.menor}>{detalle}</dd>}
    </div>
  );
}

/**
 * The order decides. A barred load comes first, whatever else is set. "Actualizando" needs figures
 * from before, and a failure is reported only when there are none: with `fallo` and `conocidas`
 * both true the ordinary text stands beside the known numbers.
 */
function estadoDevoluciones(carga: Carga, conocidas: boolean): string {
  const { cargando, fallo, vedada } = carga;
  if (vedada) return textoSinCompras(carga, "");
  if (cargando && conocidas) return "Actualizando historial…";
  return fallo && !conocidas ? "No se pudo consultar el historial" : "Registros históricos válidos";
}

/**
 * A failure wins over a load in progress. Neither of the two returns a `detalle`, and
 * `UltimoComentario` relies on that to tell a real comment from a placeholder or an error text.
 */
function textoCargado(
  { cargando, fallo }: Carga,
  motivo: string,
  cargado: { valor: string; detalle: string },
): { valor: string; detalle?: string } {
  if (fallo) return { valor: motivo };
  return cargando ? { valor: "…" } : cargado;
}

/** Three lines of it; a longer one opens beside the page. */
function UltimoComentario({ kardex: { comentario, cargas } }: { kardex: Kardex }) {
  // Kept apart from the load state: the panel reads `comentario` itself, so it stays open with its
  // text while the card shows "…" during a reload.
  const [abierto, setAbierto] = useState(false);
  const { valor, detalle } = textoCargado(cargas.comentarios, "No se pudo consultar el último comentario", {
    valor: comentario.value,
    detalle: comentario.hint,
  });
  const caja = useRef<HTMLDivElement>(null);
  // The shown text goes in, not the raw comment, so the box is measured again when "…" gives way
  // to the comment.
  const cortado = useDesborde(caja, valor);
  return (
    <div>
      <dt>Último comentario</dt>
      <dd>
        <div ref={caja} className={styles.comentario}>
          {valor}
        </div>
        {cortado && detalle !== undefined && (
          <button
            type="button"
            className={styles.verMas}
            data-control-size="custom"
            onClick={() => setAbierto(true)}
          >
            Ver más
          </button>
        )}
      </dd>
      {detalle && <dd className={styles.menor}>{detalle}</dd>}
      {abierto && (
        <SidePanelDialog
          title="Último comentario"
          caption={<span className={styles.menor}>{comentario.hint}</span>}
          onClose={() => setAbierto(false)}
        >
          <p className={styles.completo}>{comentario.value}</p>
        </SidePanelDialog>
      )}
    </div>
  );
}

/**
 * Tells whether the text is taller than its box. This works only while the style limits the height
 * of the box; one that grows with its text never overflows.
 */
function useDesborde(caja: React.RefObject<HTMLElement | null>, texto: string): boolean {
  const [cortado, setCortado] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text may fit where the last one didn't
  useEffect(() => {
    const elemento = caja.current;
    if (!elemento) return;
    // Both heights are rounded to whole pixels, so one pixel of difference doesn't count: 61 in a
    // box of 60 fits, 62 is cut.
    const medir = () => setCortado(elemento.scrollHeight > elemento.clientHeight + 1);
    medir();
    // A narrower box breaks the text into more lines, so a change of size needs a new measurement
    // even when the text stays the same.
    const tamano = new ResizeObserver(medir);
    tamano.observe(elemento);
    // Runs before the effect repeats for another text and on unmount; without it old observers
    // would go on setting the state.
    return () => tamano.disconnect();
  }, [caja, texto]);
  return cortado;
}

/**
 * Null and an empty list differ: null means there is no prediction, an empty list means a
 * prediction that found nothing to warn about.
 */
function Alertas({ alertas }: { alertas: readonly KardexAlert[] | null }) {
  const estrecha = useViewportBelow();
  // The text is also the key of its list item, so alerts shown together must differ in it, in the
  // short wording for narrow screens too.
  const mostradas = alertas?.map(({ t, m, mobile }) => ({ tono: t, texto: estrecha ? mobile : m })) ?? [];
  // For null the optional chain gives undefined, not 0, so at most one of the two fallback lines
  // is added. The array is a new one, and pushing leaves the kardex's own list alone.
  if (alertas?.length === 0) mostradas.push({ tono: "success", texto: "Cliente activo - Sin alertas" });
  if (!alertas) mostradas.push({ tono: "success", texto: "Sin compras para predecir" });
  return (
    <ul className={styles.alertas}>
      {mostradas.map(({ tono, texto }) => (
        <li key={texto} data-tono={tono}>
          {texto}
        </li>
      ))}
    </ul>
  );
}
