import { useEffect, useEffectEvent, useState } from "react";
import type { SaldoComercial } from "#domain/cartera/consultas";
import { formatCop } from "#domain/dinero";
import { usePermissions } from "../../auth";
import { consultarSaldoComercialCliente, sessionScope } from "../../services";
import { mensajeErrorCartera } from "../../services/cartera/errores";
import { mirarReportes } from "../../services/cartera/reporteDinero";
import { leerReporteDineroPendiente } from "../../services/cartera/solicitudes";
import { useOperacion } from "../../services/useOperacion";
import { AdminModal } from "../../ui/frames/AdminModal";
import { Falla } from "../../ui/lists/Falla";
import { Vacia } from "../../ui/lists/Vacia";
import { VerMas } from "../../ui/lists/VerMas";
import { BotonAccion } from "../../ui/toolbar";
import { useLecturaPaginada } from "../../ui/useLecturaPaginada";
import { usePendiente } from "../usePendiente";
import { type FacturaPendiente, FacturasPendientes } from "./FacturasPendientes";
import { ReportarDinero } from "./ReportarDinero";
import styles from "./saldos.module.css";

const PERMISOS = ["pedidos:crear", "pedidos:editar", "contabilidad:ver_cartera"];

interface Props {
  clienteId: string;
  /** The client's `creditoUpdatedAt`: with another one the debt is read anew. */
  revision: string;
  /** Whether money that was received may be reported here. */
  permitirReporte: boolean;
}

/**
 * Tells whoever sells to a client that he still owes money, and takes note of what he pays on the spot. For a client who
 * owes nothing nothing shows, unless that couldn't be read at first.
 */
export function SaldoPendienteCliente(props: Props) {
  const puedeVer = usePermissions().hasAny(PERMISOS);
  const clave = `${sessionScope()}:${props.clienteId}`;
  return puedeVer && props.clienteId !== "" && <SaldoPendiente key={clave} {...props} />;
}

function SaldoPendiente({ clienteId, revision, permitirReporte }: Props) {
  const [abierto, setAbierto] = useState(false);
  const [reportada, setReportada] = useState<FacturaPendiente | null>(null);
  const [pendiente, releer] = usePendiente(leerReporteDineroPendiente);
  const { ocupado, ejecutar } = useOperacion(mensajeErrorCartera, releer);
  const deuda = useLecturaPaginada({
    key: clienteId,
    revision,
    ask: async (cursor) => {
      const saldo = await consultarSaldoComercialCliente(clienteId, cursor);
      return { ...saldo, filas: saldo.facturas.map((factura) => ({ ...factura, id: factura.pedidoId })) };
    },
    idDe: ({ id }) => id,
  });
  useAlVolver(deuda.retry);
  const { primera, filas, loading, error } = deuda;
  // Also while it is asked for once more.
  const [fallida, setFallida] = useState(false);
  if (!loading && fallida !== (error !== undefined)) setFallida(error !== undefined);
  const saldo = primera?.saldoPendiente ?? 0;
  // What was said once keeps its line: when the signal returns nothing moves under the seller's finger.
  const [conLinea, setConLinea] = useState(false);
  if (fallida && !primera && !conLinea) setConLinea(true);
  const reportando = permitirReporte && (pendiente !== null || reportada !== null);

  const reporte = {
    clienteId,
    operacion: { ocupado, ejecutar },
    alVolver: () => setReportada(null),
    alRechazar: deuda.retry,
  };

  useEffect(() => (abierto ? mirarReportes() : undefined), [abierto]);
  function abrir() {
    // What was left open here may have gone by itself since.
    releer();
    setAbierto(true);
  }
  function cerrar() {
    if (ocupado) return;
    setAbierto(false);
    setReportada(null);
  }

  return (
    <>
      {saldo > 0 && (
        <button
          type="button"
          className={styles.deuda}
          aria-label={`Ver saldo pendiente de ${formatCop(saldo)}`}
          onClick={abrir}
        >
          Saldo pendiente: {formatCop(saldo)}
        </button>
      )}
      {/* Where nothing stands the client owes nothing. A dialog would come between a seller without signal and his order. */}
      {fallida && !primera && (
        <div role="alert">
          <button type="button" className={styles.deuda} onClick={abrir}>
            {SIN_DEUDA}
          </button>
        </div>
      )}
      {conLinea && primera && saldo === 0 && <div>{NADA_PENDIENTE}</div>}
      <AdminModal open={abierto} onClose={cerrar} title="Saldo pendiente" maxWidth="850px" useSheetMobile>
        <div className={styles.dialogo}>
          {primera && <Totales saldo={primera} />}
          {error !== undefined && (
            <Falla texto={textoDeFallo(error)} ocupado={loading || ocupado} alReintentar={deuda.retry} />
          )}
          {permitirReporte && pendiente && (
            <ReportarDinero
              key={pendiente.requestId}
              {...reporte}
              factura={filas?.find(({ id }) => id === pendiente.pedidoId) ?? null}
              pendiente={pendiente}
              alReportar={deuda.retry}
            />
          )}
          {/* Another window may have left that one open: what is typed here waits for it, and stays. */}
          {reportada && (
            <div hidden={pendiente !== null}>
              <ReportarDinero
                key={reportada.id}
                {...reporte}
                factura={filas?.find(({ id }) => id === reportada.id) ?? reportada}
                pendiente={null}
                alReportar={() => {
                  setReportada(null);
                  deuda.retry();
                }}
              />
            </div>
          )}
          {!reportando && (
            <>
              {loading && !filas && <Vacia>Consultando saldo actual…</Vacia>}
              {primera?.cantidad === 0 && !loading && <Vacia>{NADA_PENDIENTE}</Vacia>}
              {filas && filas.length > 0 && (
                <FacturasPendientes
                  facturas={filas}
                  bloqueadas={ocupado || error !== undefined}
                  {...(permitirReporte && { alReportar: setReportada })}
                />
              )}
              <VerMas texto="Más facturas pendientes" lista={deuda} bloqueado={ocupado} />
              <BotonAccion disabled={loading || ocupado} onClick={deuda.retry}>
                Actualizar
              </BotonAccion>
            </>
          )}
        </div>
      </AdminModal>
    </>
  );
}

function Totales({ saldo }: { saldo: Pick<SaldoComercial, "saldoPendiente" | "saldoVencido"> }) {
  return (
    <p className={styles.totales}>
      Total: <strong>{formatCop(saldo.saldoPendiente)}</strong>
      {saldo.saldoVencido > 0 && (
        <>
          {" · "}Vencido: <strong className={styles.vencido}>{formatCop(saldo.saldoVencido)}</strong>
        </>
      )}
    </p>
  );
}

const NADA_PENDIENTE = "No hay saldo pendiente.";
const SIN_DEUDA = "No se pudo consultar la deuda del cliente.";

function textoDeFallo(error: unknown): string {
  return error instanceof Error ? `${SIN_DEUDA} ${error.message}` : SIN_DEUDA;
}

/** Somebody may have paid while the person looked at something else, or was without a network. */
function useAlVolver(mirar: () => void): void {
  const volver = useEffectEvent(mirar);
  useEffect(() => {
    const alVolver = () => volver();
    window.addEventListener("focus", alVolver);
    window.addEventListener("online", alVolver);
    return () => {
      window.removeEventListener("focus", alVolver);
      window.removeEventListener("online", alVolver);
    };
  }, []);
}
