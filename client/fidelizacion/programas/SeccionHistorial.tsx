/*
 * Lists the movements held in the view's historia and offers what can still be done with each.
 * SeccionHistorial chooses between notice, progress bar, empty text and list, Movimiento writes
 * one entry, and Acciones decides on its buttons. Nothing is stored here: reviews are opened
 * through cambiar, cancellations go to operacionesDeCanje, and further pages are fetched through
 * the view's operation runner.
 */
import { Check } from "lucide-react";
import type { MovimientoMostrado } from "#domain/fidelizacion/consultas";
import type { TipoMovimientoFidelizacion } from "#domain/fidelizacion/registros";
import { revisionesAbiertas } from "#domain/fidelizacion/revisiones";
import { momentoEscrito } from "#domain/tiempo";
import { newClientRequestId } from "../../services";
import { BotonAccion } from "../../ui/toolbar";
import { operacionesDeCanje } from "../canjes/operacionesDeCanje";
import styles from "../fidelizacion.module.css";
import type { VistaFidelizacion } from "./vista";

/**
 * Partial on purpose of its type: a kind without a title here is shown by its raw name in
 * Movimiento.
 */
const TITULOS: { readonly [Tipo in TipoMovimientoFidelizacion]?: string } = {
  INSCRIPCION: "Inscripción",
  ACUMULACION: "Puntos ganados",
  REVERSION: "Reversión de puntos",
  CANJE: "Recompensa canjeada",
  ANULACION_CANJE: "Canje anulado",
  REVISION_DEVOLUCION: "Revisión de devolución",
  REVISION_RESUELTA: "Devolución revisada",
};

/** What has happened to the client's points, newest first. */
export function SeccionHistorial({ vista }: { vista: VistaFidelizacion }) {
  const { historia, cargando, cargandoHistoria, errorHistoria, clienteId, ocupada, masMovimientos } = vista;
  // A historia of null means not read yet, which is different from one that was read and is empty.
  // Both give an empty list here, so the texts below test historia as well. After a failed reload
  // the movements already held stay on show under the notice.
  const movimientos = historia?.movimientos ?? [];
  return (
    <section className={styles.panel}>
      <h2>Historial de puntos y canjes</h2>
      {errorHistoria !== "" && (
        <div role="status" className={styles.aviso}>
          No pudimos actualizar el historial.{" "}
          <BotonAccion
            disabled={cargando || cargandoHistoria}
            onClick={() => void vista.recargarFidelizacion()}
          >
            Reintentar historial
          </BotonAccion>
        </div>
      )}
      {clienteId === "" && <p>Selecciona un cliente para consultar sus movimientos.</p>}
      {clienteId !== "" && cargandoHistoria && !historia && (
        <progress className={styles.progreso} aria-label="Consultando historial de fidelización" />
      )}
      {clienteId !== "" && historia && movimientos.length === 0 && (
        <p>El cliente todavía no tiene movimientos de fidelización.</p>
      )}
      {movimientos.length > 0 && (
        <ol className={styles.linea}>
          {movimientos.map((movimiento) => (
            <Movimiento key={movimiento.id} vista={vista} movimiento={movimiento} />
          ))}
        </ol>
      )}
      {historia?.siguiente && (
        <div className={styles.botones}>
          <BotonAccion
            disabled={ocupada}
            onClick={() => void vista.ejecutarOperacionFidelizacion(masMovimientos)}
          >
            Más movimientos
          </BotonAccion>
        </div>
      )}
    </section>
  );
}

function Movimiento({ vista, movimiento }: { vista: VistaFidelizacion; movimiento: MovimientoMostrado }) {
  // Missing points count as 0. Only gains need a sign put before them: 50 gives "+50 puntos",
  // while -50 brings its own minus and 0 has none.
  const { tipo, puntos = 0, programaId, detalle, pedidoId, codigo, createdByName, createdAt } = movimiento;
  // An empty invoice number also falls back to the order's id, which ?? would not do.
  const factura = movimiento.facturaNum || pedidoId;
  const programa = vista.programas.find(({ id }) => id === programaId);
  // Parts that are missing, empty or false drop out before the join, so no separator is left
  // without text. With only a detail "Compra" and an order "12" the line reads "Compra · Factura:
  // 12". The coupon code is withheld in the view of a fixed client.
  const datos = [
    programa?.nombre,
    detalle,
    factura && `Factura: ${factura}`,
    !vista.fijo && codigo,
    createdByName,
  ].filter(Boolean);
  return (
    <li className={styles.movimiento}>
      <Check size={24} aria-hidden />
      <div className={styles.titular}>
        <strong className={styles.fuerte}>{TITULOS[tipo] ?? tipo}</strong>
        <span className={styles.fuerte}>
          {puntos > 0 && "+"}
          {puntos} puntos
        </span>
      </div>
      <div className={styles.cuerpo}>
        <span>
          <time dateTime={createdAt}>{momentoEscrito(createdAt)}</time> · {datos.join(" · ")}
        </span>
        <Acciones vista={vista} movimiento={movimiento} />
      </div>
    </li>
  );
}

/**
 * A returned order leads to a review, a redemption to its coupon, and any other kind of movement
 * to nothing.
 */
function Acciones({ vista, movimiento }: { vista: VistaFidelizacion; movimiento: MovimientoMostrado }) {
  const { historia, clienteId, ocupada, puedeGestionar, puedeCanjear, cambiar } = vista;
  const { onSeleccionarCupon, aplicandoCupon } = vista.props;
  const { tipo, programaId, pedidoId, codigo } = movimiento;
  if (tipo === "REVISION_DEVOLUCION" && pedidoId && puedeGestionar) {
    // The search with includes goes by identity. It relies on movimiento being an object out of
    // this same historia, as SeccionHistorial passes it; a copy with equal fields would not be
    // found.
    if (!revisionesAbiertas(historia?.movimientos ?? []).includes(movimiento)) return null;
    // The request id is made at the click and kept in the view's state with the draft, so drawing
    // the view again doesn't change it.
    const revisar = () =>
      cambiar({ revision: { programaId, pedidoId, puntos: 0, motivo: "", requestId: newClientRequestId() } });
    return (
      <BotonAccion disabled={ocupada} onClick={revisar}>
        Revisar devolución
      </BotonAccion>
    );
  }
  // Whether a coupon was cancelled is read from the movements loaded so far, by an ANULACION_CANJE
  // with the same code.
  if (tipo !== "CANJE" || !codigo || !puedeCanjear || vista.estaAnulado(codigo)) return null;
  return (
    <div className={styles.acciones}>
      {onSeleccionarCupon && (
        <BotonAccion disabled={ocupada} onClick={() => void onSeleccionarCupon(codigo, clienteId)}>
          {aplicandoCupon ? "Aplicando…" : "Aplicar a esta factura"}
        </BotonAccion>
      )}
      <BotonAccion
        peligro
        disabled={ocupada}
        onClick={() => void operacionesDeCanje(vista).anularCanje(codigo)}
      >
        Anular canje
      </BotonAccion>
    </div>
  );
}
