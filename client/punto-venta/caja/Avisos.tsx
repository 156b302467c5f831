/*
 * Tells the cashier what holds up the till, each notice with the buttons that can resolve it. The
 * notices read the shared state through selectors and render nothing when their case doesn't
 * apply, so they can be mounted at all times. They share one box for icon, text and buttons. The
 * connection and pending-operation notices are exported because an open dialog shows them in its
 * own place, and the header then leaves them out.
 */
import { CloudOff, TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";
import { usePermissions } from "../../auth";
import { joinClasses } from "../../ui/joinClasses";
import { BotonAccion } from "../../ui/toolbar";
import styles from "./caja.module.css";
import { cargarEstadoCaja, reintentarCarga } from "./carga";
import { cajaElegida, errorDeCarga, turnoActual, ventaBloqueada } from "./estado";
import { reintentarOperacion, verificarOperacionPendiente } from "./flujo";
import { useMostrador, usePos } from "./mostrador";

/** What stands in the way of selling, or must not be overlooked, with what can be done about it. */
export function Avisos() {
  // CONFIGURAR is the exception: with that operation open these two notices stay here. A load
  // error is shown in either case.
  const conDialogo = useMostrador(({ operacion }) => operacion !== null && operacion.tipo !== "CONFIGURAR");
  return (
    <>
      {!conDialogo && <SinInternet />}
      {!conDialogo && <OperacionPendiente />}
      <ErrorDeCarga />
    </>
  );
}

/** Nothing can be confirmed meanwhile: it says so where the cashier is, in the dialog as long as one is open. */
export function SinInternet() {
  const enLinea = useMostrador((estado) => estado.enLinea);
  if (enLinea) return null;
  return (
    <AvisoDeCaja icono={<CloudOff size={18} aria-hidden />} pasaSolo>
      Se necesita internet para confirmar ventas y movimientos. El carrito permanece abierto mientras
      recuperas la conexión.
    </AvisoDeCaja>
  );
}

export function AvisoDeCaja({
  titulo,
  children,
  acciones,
  icono = <TriangleAlert size={18} aria-hidden />,
  tono = "atencion",
  rol = "status",
  pasaSolo = false,
}: {
  /**
   * Title, text and buttons each get their element only when given, so a notice without buttons
   * leaves no empty row.
   */
  titulo?: string;
  children?: ReactNode;
  acciones?: ReactNode;
  icono?: ReactNode;
  /**
   * Picks the class of the same name in caja.module.css: a new tone needs its class there.
   */
  tono?: "atencion" | "error" | "pendiente";
  /**
   * A screen reader announces "alert" at once and lets "status" wait its turn.
   */
  rol?: "status" | "alert";
  /** It comes and goes with the network: below the sale, where it moves no product under a finger. */
  pasaSolo?: boolean;
}) {
  return (
    <div className={joinClasses(styles.aviso, styles[tono], pasaSolo && styles.pasaSolo)} role={rol}>
      {icono}
      <div className={styles.textoAviso}>
        {titulo && <strong>{titulo}</strong>}
        {children && <p>{children}</p>}
      </div>
      {acciones && <div className={styles.accionesAviso}>{acciones}</div>}
    </div>
  );
}

/**
 * Until it is known whether the last operation was carried out there are two ways on, and no third. They stand where the
 * cashier is: in the dialog that has sent it, as long as that is open.
 */
export function OperacionPendiente() {
  const pos = usePos();
  const pendiente = useMostrador((estado) => estado.pendiente);
  const confirmando = useMostrador((estado) => estado.confirmando);
  const enLinea = useMostrador((estado) => estado.enLinea);
  // While confirmando is set the notice is gone, and with it both buttons, so neither way on can
  // be started over the other.
  if (!pendiente || confirmando) return null;
  const { accion } = pendiente;
  // Changes the wording and nothing else: both buttons call the same functions for a sale, a
  // movement or a configuration.
  const configura = accion === "CONFIGURAR";
  return (
    <AvisoDeCaja
      tono="pendiente"
      rol="alert"
      titulo={
        configura
          ? "La configuración de la caja está pendiente de confirmar."
          : `Hay una operación pendiente de confirmar: ${accion.toLocaleLowerCase("es")}`
      }
      acciones={
        <>
          <BotonAccion disabled={!enLinea} onClick={() => void verificarOperacionPendiente(pos)}>
            Consultar resultado
          </BotonAccion>
          <BotonAccion disabled={!enLinea} onClick={() => void reintentarOperacion(pos)}>
            Reintentar {configura ? "guardado" : "operación"}
          </BotonAccion>
        </>
      }
    >
      Consulta el resultado o reintenta la misma {configura ? "configuración." : "operación."}
      {accion === "VENDER" && " No vuelvas a cobrar al cliente."}
    </AvisoDeCaja>
  );
}

function ErrorDeCarga() {
  const { mostrador } = usePos();
  const error = useMostrador(errorDeCarga);
  // Keeps the button disabled during a load, so that a second touch doesn't ask for another.
  const cargando = useMostrador((estado) => estado.cargando);
  if (error === "") return null;
  return (
    <AvisoDeCaja
      tono="error"
      rol="alert"
      pasaSolo
      acciones={
        <BotonAccion disabled={cargando} onClick={() => reintentarCarga(mostrador)}>
          Reintentar
        </BotonAccion>
      }
    >
      {error}
    </AvisoDeCaja>
  );
}

/** What the shift itself asks for. */
export function AvisosDeTurno() {
  const { mostrador, datos } = usePos();
  const { has } = usePermissions();
  const turno = useMostrador(turnoActual);
  const bloqueada = useMostrador(ventaBloqueada);
  // Asking for the result of the review goes over the network, so it also waits for a connection
  // and for a load to end. Opening the review dialog waits for bloqueada alone.
  const espera = useMostrador((estado) => ventaBloqueada(estado) || !estado.enLinea || estado.cargando);
  const entregadoPorId = useMostrador((estado) => cajaElegida(estado)?.relevoPendiente?.entregadoPorId);
  // Comes first, as whoever handed over has no shift and would fall through to nothing below. The
  // middle check keeps a missing id from matching a missing user.
  if (!turno && entregadoPorId && entregadoPorId === datos.currentUserId) {
    return (
      <AvisoDeCaja>
        Entregaste este turno: lo recibe otro cajero. Si nadie viene, un supervisor cancela el relevo.
      </AvisoDeCaja>
    );
  }
  // Also true without a shift, since undefined isn't CIERRE_PENDIENTE: then there is no
  // alertaEfectivo either and nothing shows. Below this block turno is known to exist. A count
  // under review goes before the warning of too much cash, which isn't shown together with it.
  if (turno?.estado !== "CIERRE_PENDIENTE") {
    if (!turno?.alertaEfectivo) return null;
    return (
      <AvisoDeCaja>
        El efectivo en caja supera el tope configurado.{" "}
        {has("pos:retiros") ? "Realiza un retiro de seguridad." : "Un supervisor tiene que retirarlo."}
      </AvisoDeCaja>
    );
  }
  return (
    <AvisoDeCaja
      titulo="Conteo enviado a revisión"
      acciones={
        <>
          <BotonAccion disabled={espera} onClick={() => void cargarEstadoCaja(mostrador, { forzar: true })}>
            Consultar revisión
          </BotonAccion>
          {has("pos:administrar") && (
            <BotonAccion
              disabled={bloqueada}
              onClick={() =>
                mostrador.despachar({ tipo: "operacionAbierta", operacion: { tipo: "REVISAR_CIERRE" } })
              }
            >
              Revisar cierre
            </BotonAccion>
          )}
        </>
      }
    >
      {turno.cierrePendiente?.sinOtroRevisor && has("pos:administrar")
        ? "No hay otro supervisor: revisa tú el cierre para desbloquear la caja."
        : "El turno está bloqueado hasta que otro supervisor revise el cierre."}
    </AvisoDeCaja>
  );
}
