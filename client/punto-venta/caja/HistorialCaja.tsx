/*
 * Lists the movements of the chosen register and offers on each row what may still be done with
 * it. Facts that need the whole list, such as which sales were returned and which closing is the
 * last, are worked out once above and handed down to the rows. Each row then combines them with
 * the shift, the permissions and the blocked state to pick its buttons. These print, or dispatch
 * an operation whose dialog is rendered elsewhere; older movements are loaded on request.
 */
import { Printer } from "lucide-react";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import type { MovimientoCaja } from "#domain/punto-venta/turno";
import { momentoEscrito } from "#domain/tiempo";
import { usePermissions } from "../../auth";
import { printHtmlDocument } from "../../impresion";
import { buildCashClosingReportHtml } from "../../impresion/arqueo";
import { useOperacion } from "../../services/useOperacion";
import { joinClasses } from "../../ui/joinClasses";
import { BotonAccion, BotonIcono } from "../../ui/toolbar";
import { textoErrorPos } from "../datos/llamar";
import styles from "./caja.module.css";
import { cargarMovimientosAnteriores } from "./carga";
import { estaOcupada, turnoActual, ventaBloqueada } from "./estado";
import { reimprimirComprobantePos } from "./flujo";
import { useMostrador, usePos } from "./mostrador";
import { seCorrigeEnCaja } from "./operaciones/CorregirMovimiento";

/**
 * One shared array, so that the selector below gives the same reference each time it finds
 * nothing.
 */
const SIN_MOVIMIENTOS: readonly MovimientoCaja[] = [];

/** All that has happened at the register, newest first. */
export function HistorialCaja() {
  const { mostrador } = usePos();
  // The history carries the id of its till: one that was loaded for another till counts as empty,
  // so its rows never appear under the new one.
  const movimientos = useMostrador(
    ({ historial, cajaId }) => (historial?.cajaId === cajaId && historial.movimientos) || SIN_MOVIMIENTOS,
  );
  const siguiente = useMostrador((estado) => estado.historial?.siguiente ?? null);
  const { ocupado, ejecutar } = useOperacion(textoErrorPos);
  // Either a load of the register or this button's own request disables it, so the same page isn't
  // asked for twice.
  const cargando = useMostrador((estado) => estado.cargando) || ocupado;
  // The list runs from newest to oldest, so the first closing found is the latest.
  const ultimoCierre = movimientos.find(({ tipo }) => tipo === "CIERRE");
  const turnoId = useMostrador((estado) => turnoActual(estado)?.id);
  // Orders that have a return in the list. If a DEVOLUCION and a VENTA both carry order 7, the set
  // holds 7 and the sale is marked as returned. Movements without an order are left out, so the
  // empty text that stands in for a missing id matches none. A return is newer than its sale, so
  // in this order it has been loaded by the time the sale is.
  const devueltas = new Set(
    movimientos.flatMap(({ tipo, pedidoId }) => (tipo === "DEVOLUCION" && pedidoId ? [pedidoId] : [])),
  );
  return (
    <section className={styles.historial} aria-label="Historial de la caja">
      {movimientos.length === 0 ? (
        <p className={styles.sinDatos}>No hay movimientos registrados en esta caja.</p>
      ) : (
        <table>
          <thead>
            <tr>
              <th scope="col">Fecha</th>
              <th scope="col">Operación</th>
              <th scope="col">Documento / detalle</th>
              <th scope="col">Cajero</th>
              <th scope="col" className={styles.cantidad}>
                Importe
              </th>
              <th scope="col">Acciones</th>
            </tr>
          </thead>
          <tbody>
            {movimientos.map((movimiento) => (
              <Movimiento
                key={movimiento.id}
                movimiento={movimiento}
                devuelta={devueltas.has(movimiento.pedidoId ?? "")}
                esUltimoCierre={movimiento === ultimoCierre}
                esDelTurno={movimiento.sesionId === turnoId}
                esDelUltimoCierre={movimiento.sesionId === ultimoCierre?.sesionId}
              />
            ))}
          </tbody>
        </table>
      )}
      {siguiente && (
        <BotonAccion
          disabled={cargando}
          onClick={() => void ejecutar({ hacer: () => cargarMovimientosAnteriores(mostrador) })}
        >
          Cargar movimientos anteriores
        </BotonAccion>
      )}
    </section>
  );
}

interface PropsMovimiento {
  movimiento: MovimientoCaja;
  /**
   * True on the row of the return as well, but read on sales alone.
   */
  devuelta: boolean;
  /**
   * Compared by reference with the closing found above, so an older closing doesn't pass for it.
   */
  esUltimoCierre: boolean;
  /** Of the shift that is open now, or of the last one that was closed. */
  esDelTurno: boolean;
  /**
   * Its shift is the one that the latest closing in the list ended; the closing itself belongs to
   * it too.
   */
  esDelUltimoCierre: boolean;
}

function Movimiento(props: PropsMovimiento) {
  const { movimiento } = props;
  // The first amount stays in sight beside the corrected one. The latter is compared with
  // undefined, so a correction to 0 is shown too.
  const { tipo, fecha, facturaNum, motivo, clienteNombre, usuarioNombre, importe, importeCorregido } =
    movimiento;
  return (
    <tr>
      <td data-titulo="Fecha">{momentoEscrito(fecha)}</td>
      <td data-titulo="Operación">
        <span className={styles.insignia} data-tipo={tipo}>
          {tipo}
        </span>
      </td>
      <td data-titulo="Detalle">
        {facturaNum || motivo || "—"}
        {clienteNombre && <small>{clienteNombre}</small>}
      </td>
      <td data-titulo="Cajero">{usuarioNombre}</td>
      <td data-titulo="Importe" className={styles.cantidad}>
        {formatoDineroPos(importe)}
        {importeCorregido !== undefined && <small>Corregido a {formatoDineroPos(importeCorregido)}</small>}
      </td>
      <td data-titulo="Acciones">
        <Acciones {...props} />
      </td>
    </tr>
  );
}

/**
 * Goes by type: closings first, then what can be corrected at the till, then sales. Any other
 * movement has no buttons.
 */
function Acciones(props: PropsMovimiento) {
  const { movimiento, devuelta, esUltimoCierre } = props;
  const pos = usePos();
  const { has } = usePermissions();
  const { despachar } = pos.mostrador;
  // Until the next shift begins nobody has gone on from what was counted.
  const sinTurno = useMostrador((estado) => turnoActual(estado) === null && !estaOcupada(estado));
  // A sale is returned within an open shift: with the count pending, or with no shift, the button
  // isn't there at all.
  const abierta = useMostrador((estado) => turnoActual(estado)?.estado === "ABIERTA");
  const bloqueada = useMostrador(ventaBloqueada);
  const confirmando = useMostrador((estado) => estado.confirmando);
  // The number may be missing, and without the default the label of the print button would read
  // "undefined".
  const { tipo, pedidoId, facturaNum = "" } = movimiento;
  if (tipo === "CIERRE") {
    const imprimir = () => printHtmlDocument(buildCashClosingReportHtml(movimiento));
    // A new count is offered on the latest closing alone, to a supervisor, and as long as no
    // shift, one's own or another cashier's, has started since.
    const seRepite = esUltimoCierre && sinTurno && has("pos:administrar");
    return (
      <span className={joinClasses(styles.acciones, seRepite && styles.largas)}>
        <BotonAccion onClick={imprimir}>Arqueo</BotonAccion>
        {movimiento.anulado && <span className={styles.insignia}>Anulado</span>}
        {seRepite && (
          <BotonAccion
            disabled={bloqueada}
            onClick={() =>
              despachar({
                tipo: "operacionAbierta",
                operacion: { tipo: "CONTAR_DE_NUEVO", cierre: movimiento },
              })
            }
          >
            Solicitar nuevo conteo
          </BotonAccion>
        )}
        {esUltimoCierre && !movimiento.anulado && <Correccion {...props} />}
      </span>
    );
  }
  // Says just that this type can be corrected here; whether this person may do so now is decided
  // in Correccion.
  if (seCorrigeEnCaja(tipo)) return <Correccion {...props} />;
  if (tipo !== "VENTA") return null;
  return (
    <span className={styles.acciones}>
      {has("pos:reimprimir") && (
        <BotonIcono
          etiquetaAccesible={`Imprimir ${facturaNum}`}
          tono="neutro"
          disabled={confirmando}
          onClick={() => void reimprimirComprobantePos(pos, has, pedidoId)}
        >
          <Printer size={14} aria-hidden />
        </BotonIcono>
      )}
      {devuelta ? (
        <span className={styles.insignia} data-tipo="DEVOLUCION">
          Devuelta
        </span>
      ) : (
        abierta &&
        has("pos:devolver") && (
          <BotonAccion
            disabled={bloqueada}
            onClick={() =>
              despachar({
                tipo: "operacionAbierta",
                operacion: { tipo: "DEVOLVER", venta: movimiento },
              })
            }
          >
            Devolver
          </BotonAccion>
        )
      )}
    </span>
  );
}

/**
 * Whoever typed an amount corrects it in her shift; once that was counted, a supervisor does until the next count. The base
 * of an open shift is corrected when it is counted.
 */
function Correccion({ movimiento, esDelTurno, esDelUltimoCierre }: PropsMovimiento) {
  const { despachar } = usePos().mostrador;
  const { has } = usePermissions();
  // A correction needs the connection as well as an unblocked sale.
  const detenida = useMostrador((estado) => ventaBloqueada(estado) || !estado.enLinea);
  const abierta = useMostrador((estado) => turnoActual(estado)?.estado === "ABIERTA");
  const supervisa = has("pos:administrar");
  const deEfectivo = movimiento.tipo === "INGRESO" || movimiento.tipo === "RETIRO";
  // Cash in or out needs the permission for its direction. A cashier with pos:retiros corrects a
  // withdrawal of her shift while that is ABIERTA; once the count is pending she can't, but a
  // supervisor with the same permission still can, also after the closing. Other types, such as
  // the closing, are for the supervisor, and when their shift is the last one closed and not the
  // current one.
  const alcanza = deEfectivo
    ? has(movimiento.tipo === "INGRESO" ? "pos:ingresos" : "pos:retiros") &&
      (supervisa ? esDelTurno || esDelUltimoCierre : esDelTurno && abierta)
    : supervisa && esDelUltimoCierre && !esDelTurno;
  // A movement with corrige set gets no button, whoever looks at it.
  if (movimiento.corrige || !alcanza) return null;
  return (
    <span className={styles.acciones}>
      <BotonAccion
        disabled={detenida}
        onClick={() => despachar({ tipo: "operacionAbierta", operacion: { tipo: "CORREGIR", movimiento } })}
      >
        Corregir
      </BotonAccion>
    </span>
  );
}
