/*
 * Lets a supervisor decide on a closing that waits for approval: it asks for a fresh till state,
 * shows the pending count in detail and sends RESOLVER_CIERRE with the decision. Both outcomes run
 * through resolver: submitting the form approves, the extra button asks for a new count. The
 * closing is read live from the shared state, so it may appear, change or vanish while the dialog
 * is open, and the content follows.
 */
import { useEffect, useState } from "react";
import type { Caja } from "#domain/punto-venta/caja";
import { formatoDineroPos } from "#domain/punto-venta/formato";
import { MEDIOS_DE_PAGO } from "#domain/punto-venta/medios";
import type { CierrePendiente, CuadresCierre } from "#domain/punto-venta/turno";
import { usePermissions } from "../../../auth";
import { joinClasses } from "../../../ui/joinClasses";
import { showWarning } from "../../../ui/notifier";
import { BotonAccion } from "../../../ui/toolbar";
import { cargarEstadoCaja } from "../carga";
import { turnoActual, ventaBloqueada } from "../estado";
import { ejecutarOperacionCaja } from "../flujo";
import { useMostrador, usePos } from "../mostrador";
import { Cifra } from "./Cifra";
import { TablaConteo } from "./ConteoDenominaciones";
import { CampoMotivo, esMotivo } from "./campos";
import { MarcoOperacion } from "./MarcoOperacion";
import styles from "./operaciones.module.css";

/** A count whose difference another supervisor has to accept. */
export function RevisarCierre({ caja }: { caja: Caja }) {
  const pos = usePos();
  const { has } = usePermissions();
  const cargando = useMostrador((estado) => estado.cargando);
  // Serves the button for a new count, which doesn't pass through the submit of MarcoOperacion,
  // where the same two conditions are checked for approval.
  const bloqueada = useMostrador((estado) => ventaBloqueada(estado) || !estado.enLinea);
  const cierre = useMostrador((estado) => turnoActual(estado)?.cierrePendiente);
  const [motivo, setMotivo] = useState("");

  // The state at hand may predate the closing or a decision on it, so a load is requested on
  // opening. Until cargando is false again, revisa keeps both decisions out of reach.
  useEffect(() => {
    void cargarEstadoCaja(pos.mostrador, { forzar: true });
  }, [pos.mostrador]);

  // The permission alone isn't enough: whoever requested the closing can't accept it, unless
  // sinOtroRevisor is exactly true. With the permission and the load finished, user A gets false
  // for a closing requested by A and true for one requested by B.
  const revisa =
    has("pos:administrar") &&
    cierre !== undefined &&
    (cierre.sinOtroRevisor === true || cierre.solicitadoPorId !== pos.datos.currentUserId) &&
    !cargando;

  function resolver(aprobar: boolean) {
    if (!cierre) return;
    // The button for a new count doesn't submit the form, so the browser never checks the field on
    // that path. This also catches a reason of three blanks, which satisfies minLength but trims
    // to nothing.
    if (!esMotivo(motivo)) {
      showWarning("Escribe el motivo de la revisión, entre 3 y 500 caracteres.");
      return;
    }
    // Ties the decision to the closing shown in this render, not merely to the register.
    const { solicitudId } = cierre;
    void ejecutarOperacionCaja(pos, { accion: "RESOLVER_CIERRE", aprobar, motivo, solicitudId });
  }

  return (
    <MarcoOperacion
      titulo="Revisar cierre de caja"
      confirmar="Aprobar cierre"
      valida={revisa}
      onConfirmar={() => resolver(true)}
      otrasAcciones={
        revisa && (
          <BotonAccion disabled={bloqueada} onClick={() => resolver(false)}>
            Solicitar nuevo conteo
          </BotonAccion>
        )
      }
    >
      {cierre ? (
        <>
          <DetalleCierre nombre={caja.nombre} cierre={cierre} />
          {revisa ? (
            <CampoMotivo etiqueta="Motivo de la revisión" value={motivo} onValueChange={setMotivo} />
          ) : (
            !cargando && (
              <p className={styles.nota}>
                Otro usuario con permiso de administrar POS debe revisar este cierre.
              </p>
            )
          )}
        </>
      ) : (
        <p className={styles.nota} role="status">
          {cargando ? "Consultando el cierre…" : "Esta caja no tiene un cierre pendiente de revisión."}
        </p>
      )}
    </MarcoOperacion>
  );
}

/**
 * Drawn also for users who may not decide, so they see what is waiting. cuadres, entrega and
 * conteo are optional, and each part appears only when its data is there; an empty observacion
 * prints a dash.
 */
function DetalleCierre({ nombre, cierre }: { nombre: string; cierre: CierrePendiente }) {
  const { esperado, contado, diferencia, cuadres, entrega, conteo, observacion } = cierre;
  return (
    <>
      <p className={styles.nota}>
        {nombre} · Conteo registrado por {cierre.solicitadoPorNombre}
      </p>
      <div className={styles.cifras}>
        <Cifra etiqueta="Efectivo esperado" valor={formatoDineroPos(esperado)} />
        <Cifra etiqueta="Efectivo contado" valor={formatoDineroPos(contado)} />
        <Cifra
          etiqueta="Diferencia"
          valor={formatoDineroPos(diferencia)}
          tono={diferencia ? "error" : "neutro"}
        />
      </div>
      {cuadres && <TablaCuadres cuadres={cuadres} />}
      {entrega && (
        <p className={styles.nota}>
          Base conservada: {formatoDineroPos(entrega.baseConservada)} · Entrega:{" "}
          {formatoDineroPos(entrega.importe)}
          {entrega.paraRelevo && " · Con relevo de cajero"}
        </p>
      )}
      {conteo && <TablaConteo conteo={conteo} />}
      <p className={styles.nota}>Observación del cajero: {observacion || "—"}</p>
    </>
  );
}

/**
 * Rows follow the order of MEDIOS_DE_PAGO, not that of the keys in cuadres, so the methods keep
 * their places from one closing to the next.
 */
function TablaCuadres({ cuadres }: { cuadres: CuadresCierre }) {
  return (
    <table className={joinClasses(styles.tabla, styles.cuadres)}>
      <thead>
        <tr>
          <th scope="col">Medio</th>
          <th scope="col">Registrado</th>
          <th scope="col">Verificado</th>
          <th scope="col">Diferencia</th>
        </tr>
      </thead>
      <tbody>
        {MEDIOS_DE_PAGO.map(({ medio, enTotal }) => {
          const cuadre = cuadres[medio];
          // A method without figures gets no row, since a row of zeros would read as an amount
          // that was verified.
          if (!cuadre) return null;
          return (
            <tr key={medio}>
              <th scope="row">{enTotal}</th>
              <td>{formatoDineroPos(cuadre.esperado)}</td>
              <td>{formatoDineroPos(cuadre.contado)}</td>
              <td>{formatoDineroPos(cuadre.diferencia)}</td>
            </tr>
          );
        })}
      </tbody>
    </table>
  );
}
