/*
 * Shows reports of received money page by page and lets whoever holds the permission confirm or
 * reject each one. Readings come from the paginated hook, while both decisions run through the
 * mesa's ejecutar, whose ocupado flag holds back the buttons here. A failed reading and a failed
 * action share one message, and while it stands the row buttons are disabled until a refresh
 * clears it. The list is read again on request, and also when the window regains focus or the
 * connection returns.
 */
import { useEffect, useEffectEvent, useState } from "react";
import type { ReporteCobro } from "#domain/cartera/consultas";
import { formatCopExacto } from "#domain/dinero";
import { medioDe } from "#domain/tesoreria/medios";
import { momentoEscrito } from "#domain/tiempo";
import { usePermissions } from "../../auth";
import { consultarReportesCobro, resolverReporteCobro } from "../../services";
import { mensajeErrorCartera } from "../../services/cartera/errores";
import { invalidarCacheCartera } from "../../services/cartera/preparar";
import { Falla } from "../../ui/lists/Falla";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { VerMas } from "../../ui/lists/VerMas";
import { showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { useLecturaPaginada } from "../../ui/useLecturaPaginada";
import { useViewportBelow } from "../../ui/viewport";
import { CampoMotivo } from "../cobros/CampoMotivo";
import { useRevisionCartera } from "../consultas";
import { useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";
import { Formulario } from "../piezas/Formulario";
import styles from "./saldos.module.css";

/** So many stand over every section; the others show on request. More would hide the section itself on a phone. */
const A_LA_VISTA = { escritorio: 3, telefono: 1 };

/** Money that sellers say they have received. It pays nothing until somebody here has seen it. */
export function DineroPorConfirmarPanel({ clienteId }: { clienteId: string }) {
  const { ocupado, ejecutar } = useMesa();
  const puedeCobrar = usePermissions().has("contabilidad:registrar_cobros");
  /** The report that is being turned down, and why. */
  const [rechazo, setRechazo] = useState({ id: "", motivo: "" });
  // Kept apart from the reading's own error, because the paginated hook knows nothing of a
  // decision that failed.
  const [errorDeAccion, setErrorDeAccion] = useState("");
  const [todos, setTodos] = useState(false);
  const telefono = useViewportBelow(769);
  const lista = useLecturaPaginada<ReporteCobro>({
    key: clienteId,
    revision: useRevisionCartera(),
    // The service calls its rows reportes; the hook wants them as filas, with the cursor of the
    // next page beside them.
    ask: async (cursor) => {
      const { reportes, siguiente } = await consultarReportesCobro(clienteId, cursor);
      return { filas: reportes, siguiente };
    },
    idDe: ({ id }) => id,
  });
  const { filas, loading, error } = lista;
  // Somebody else may have settled the report meanwhile, and its form is gone.
  const dejarRechazo = useUnsavedWork(filas?.some(({ id }) => id === rechazo.id) && rechazo.motivo);
  // A failed reading goes before a failed action. Empty means that nothing failed, which the
  // checks below rely on.
  const falla = error === undefined ? errorDeAccion : mensajeErrorCartera(error);

  // The action's message has to be cleared here: a new reading alone would leave it standing, and
  // the row buttons disabled with it.
  function actualizar() {
    setErrorDeAccion("");
    lista.retry();
  }
  // As an effect event it sees the current ocupado although the listeners are registered only
  // once. While an action is running, coming back to the window doesn't start another reading.
  const alVolver = useEffectEvent(() => !ocupado && actualizar());
  // Removing a listener needs the very function that was added, so both events share one wrapper
  // made inside the effect.
  useEffect(() => {
    const mirar = () => alVolver();
    window.addEventListener("focus", mirar);
    window.addEventListener("online", mirar);
    return () => {
      window.removeEventListener("focus", mirar);
      window.removeEventListener("online", mirar);
    };
  }, []);

  // The empty id stands for no open rejection: the form is drawn only under the row whose id
  // equals this one.
  const cerrarRechazo = () => setRechazo({ id: "", motivo: "" });
  // Both decisions take this path. On success the rejection form closes, the cached receivables
  // are invalidated and the message fits the decision taken. On failure the rejection state isn't
  // touched, so the reason that was typed is still there for another try.
  const resolver = (id: string, accion: "CONFIRMAR" | "RECHAZAR", motivo = "") =>
    ejecutar({
      hacer: () => resolverReporteCobro(id, accion, motivo),
      alLograr: () => {
        cerrarRechazo();
        invalidarCacheCartera();
        showSuccess(
          accion === "CONFIRMAR"
            ? "Cobro confirmado y aplicado a la factura."
            : "Reporte rechazado. La deuda se conserva.",
        );
      },
      alFallar: (fallo) => setErrorDeAccion(mensajeErrorCartera(fallo)),
    });

  // Built once for both outcomes below: the short section without reports and the full list.
  const boton = (
    <BotonAccion disabled={ocupado || loading} onClick={actualizar}>
      {loading ? "Verificando reportes…" : "Actualizar reportes"}
    </BotonAccion>
  );
  // This covers the first reading, when filas is still undefined, as well as an empty result. The
  // text says that there are no reports only once rows have arrived and nothing is loading, so a
  // pending reading isn't taken for an empty one. With a failure and no rows the code goes on to
  // the full section, which can show the message and its retry.
  if (!falla && (!filas || filas.length === 0)) {
    return (
      <section
        className={styles.sinReportes}
        aria-label="Dinero reportado por confirmar"
        aria-busy={filas === undefined}
      >
        <p role="status">
          {filas && !loading
            ? `No hay reportes pendientes${clienteId ? " para este cliente" : ""}.`
            : "Dinero recibido por confirmar"}
        </p>
        {boton}
      </section>
    );
  }

  // Not while it is read anew: that happens by itself, and a press would go astray.
  const bloqueado = ocupado || falla !== "";
  const aLaVista = telefono ? A_LA_VISTA.telefono : A_LA_VISTA.escritorio;
  const hayOcultos = !todos && filas !== undefined && filas.length > aLaVista;
  // The action column is made on each render because its buttons depend on the permission, the
  // blocked state and the rejection in progress; the others are constant.
  const columnas: Columna<ReporteCobro>[] = [
    ...COLUMNAS,
    {
      titulo: "Acción",
      acciones: true,
      // Without the permission this gives false, which React draws as an empty cell. Rejecting
      // goes through dejarRechazo first, since opening another report's form replaces the reason
      // being typed.
      celda: ({ id }) =>
        puedeCobrar && (
          <>
            <BotonAccion disabled={bloqueado} onClick={() => resolver(id, "CONFIRMAR")}>
              Confirmar cobro
            </BotonAccion>
            <BotonAccion
              disabled={bloqueado}
              onClick={() => dejarRechazo(() => setRechazo({ id, motivo: "" }))}
            >
              Rechazar
            </BotonAccion>
          </>
        ),
    },
  ];
  return (
    <Apartado
      etiqueta="Dinero reportado por confirmar"
      titulo="Dinero recibido por confirmar"
      acciones={boton}
    >
      {falla && <Falla texto={falla} ocupado={loading} alReintentar={actualizar} />}
      {filas && filas.length > 0 && (
        <Tabla
          etiqueta="Reportes de dinero recibido"
          columnas={columnas}
          filas={hayOcultos ? filas.slice(0, aLaVista) : filas}
          bajoFila={({ id }) =>
            id === rechazo.id && (
              <div className={styles.rechazo}>
                <Formulario
                  etiqueta="Rechazar reporte"
                  ocupado={ocupado}
                  boton="Confirmar rechazo"
                  alCancelar={() => dejarRechazo(cerrarRechazo)}
                  alEnviar={() => void resolver(id, "RECHAZAR", rechazo.motivo)}
                >
                  <CampoMotivo
                    key={id}
                    autoFocus
                    etiqueta="Motivo *"
                    value={rechazo.motivo}
                    onValueChange={(motivo) => setRechazo({ id, motivo })}
                  />
                </Formulario>
              </div>
            )
          }
        />
      )}
      {hayOcultos ? (
        <VerMas
          texto="Ver todos los reportes"
          lista={{ ...lista, hayMas: true, loading: false, cargarMas: () => setTodos(true) }}
        />
      ) : (
        <VerMas texto="Más reportes" lista={lista} bloqueado={ocupado} />
      )}
    </Apartado>
  );
}

/**
 * Declared after the component that uses it, which works because it is read only when the panel
 * renders, after the module has been evaluated.
 */
const COLUMNAS: Columna<ReporteCobro>[] = [
  {
    titulo: "Cliente / factura",
    principal: true,
    celda: ({ clienteNombre, facturaNum }) => (
      <>
        {clienteNombre}
        <span className={styles.detalle}>{facturaNum}</span>
      </>
    ),
  },
  { titulo: "Recibido por", celda: ({ reportadoPorNombre }) => reportadoPorNombre },
  { titulo: "Fecha", sola: true, celda: ({ createdAt }) => momentoEscrito(createdAt) },
  { titulo: "Importe", importe: true, celda: ({ importe }) => formatCopExacto(importe) },
  {
    titulo: "Medio / comprobante",
    sola: true,
    // Filtering out empty parts keeps a stray blank from following the method's name when there is
    // no bank.
    celda: ({ metodo, banco, observacion }) => (
      <>
        {[medioDe(metodo).nombre, banco].filter(Boolean).join(" ")}
        {observacion && <span className={styles.detalle}>{observacion}</span>}
      </>
    ),
  },
];
