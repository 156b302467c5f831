/*
 * Lays out the sections of a dashboard that is already complete; the figures come down as props
 * and nothing is fetched here. Two ways lead out of the sections: onDetalle opens the rows behind
 * a figure beside the summary, while navegar leaves for another view of the receivables. The
 * agenda and the promises are dropped for an earlier day, whereas the due dates stay and only
 * change the text of their buttons. Permissions are read inside the agenda and the promises, where
 * they decide what a row offers.
 */
import type { FilaCuota } from "#domain/cartera/consultas";
import { formatCopCentavos } from "#domain/dinero";
import { diaEscrito, horaEscrita } from "#domain/tiempo";
import { usePermissions } from "../../auth";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { Vacia } from "../../ui/lists/Vacia";
import { BotonAccion } from "../../ui/toolbar";
import type { DestinoCartera } from "../lugar";
import { useMesa } from "../mesa";
import { Apartado } from "../piezas/Apartado";
import { nombreDeUsuario } from "../piezas/usuarios";
import { ControlCupos } from "./ControlCupos";
import styles from "./dashboard.module.css";
import { EvolucionAbonos } from "./EvolucionAbonos";
import type { AbrirDetalle, DashboardListo } from "./Metricas";

interface Props {
  dashboard: DashboardListo;
  /**
   * The client that the whole summary is narrowed to. It serves the header buttons of the agenda
   * and the promises; their rows use the client of the row instead.
   */
  clienteId: string;
  /** Seen from an earlier day: nobody can be called then. */
  historico: boolean;
  onDetalle: AbrirDetalle;
}

/** How payments go, how much credit is left, and whom to talk to first. */
export function CarteraDashboard({ dashboard, clienteId, historico, onDetalle }: Props) {
  // Throws when there is no provider of MesaCarteraContext above, so this cannot be rendered on
  // its own.
  const { ir } = useMesa();
  // Wraps a destination in the step that ir expects. As ir does nothing while a payment is under
  // way or unverified, the buttons below may be pressed then without leaving the summary.
  const navegar = (destino: DestinoCartera) => ir({ tipo: "destino", destino });
  return (
    <div className={styles.dashboard}>
      <EvolucionAbonos pagos={dashboard.pagos} onDetalle={onDetalle} />
      <ControlCupos credito={dashboard.credito} onDetalle={onDetalle} />
      <ClientesPrioritarios
        clientes={dashboard.clientesPrioritarios}
        onDetalle={onDetalle}
        navegar={navegar}
      />
      <Vencimientos dashboard={dashboard} historico={historico} onDetalle={onDetalle} navegar={navegar} />
      {!historico && (
        <>
          <AgendaDeHoy agenda={dashboard.agenda} clienteId={clienteId} navegar={navegar} />
          <Promesas promesas={dashboard.promesas} clienteId={clienteId} navegar={navegar} />
        </>
      )}
    </div>
  );
}

type Navegar = (destino: DestinoCartera) => void;

/**
 * Shows the clients in the order in which they arrive, without sorting or cutting the list. The
 * header button asks for the same title, type and range as the overdue figure in Metricas, so both
 * open the same rows.
 */
function ClientesPrioritarios({
  clientes,
  onDetalle,
  navegar,
}: {
  clientes: DashboardListo["clientesPrioritarios"];
  onDetalle: AbrirDetalle;
  navegar: Navegar;
}) {
  const columnas: Columna<DashboardListo["clientesPrioritarios"][number]>[] = [
    { titulo: "Cliente", principal: true, celda: ({ clienteNombre }) => clienteNombre },
    {
      titulo: "Vencido",
      importe: true,
      celda: ({ vencido }) => <span className={styles.vencida}>{formatCopCentavos(vencido)}</span>,
    },
    { titulo: "Facturas", derecha: true, celda: ({ facturasVencidas }) => facturasVencidas },
    {
      titulo: "Acción",
      acciones: true,
      // Names the client but no order, unlike the row button in Vencimientos, which also passes
      // pedidoId to point at one invoice.
      celda: ({ clienteId }) => (
        <>
          <BotonAccion onClick={() => navegar({ vista: "FACTURAS", clienteId })}>Ver cliente</BotonAccion>
        </>
      ),
    },
  ];
  return (
    <Apartado
      superficie
      titulo="Clientes que requieren atención"
      acciones={
        <BotonAccion onClick={() => onDetalle("Cartera vencida", "CUOTAS", "VENCIDA")}>
          Ver vencidos
        </BotonAccion>
      }
    >
      {clientes.length === 0 ? (
        <Vacia>No hay clientes con cartera vencida.</Vacia>
      ) : (
        <Tabla etiqueta="Clientes que requieren atención" columnas={columnas} filas={clientes} />
      )}
    </Apartado>
  );
}

/**
 * Lists instalments by due date as of the cut-off. It is shown for earlier days too, but the
 * destination of a row carries no cut-off, which is why the button then reads "Ver actual": what
 * opens is not the invoice as it stood on that day.
 */
function Vencimientos({
  dashboard: { prioridades, fechaCorte },
  historico,
  onDetalle,
  navegar,
}: {
  dashboard: DashboardListo;
  historico: boolean;
  onDetalle: AbrirDetalle;
  navegar: Navegar;
}) {
  const columnas: Columna<FilaCuota>[] = [
    { titulo: "Cliente", principal: true, celda: ({ clienteNombre }) => clienteNombre },
    {
      titulo: "Factura",
      sola: true,
      // An empty invoice number counts as missing and gives way to the order id, then to a dash.
      // The instalment number stands below because one invoice can fill several rows.
      celda: ({ facturaNum, pedidoId, numero }) => (
        <>
          {facturaNum || pedidoId || "—"}
          <span className={styles.bajo}>Cuota {numero}</span>
        </>
      ),
    },
    {
      titulo: "Vencimiento",
      // Overdue is measured against the cut-off and not against today, and the due day itself does
      // not count: with a cut-off of 2027-01-31, an instalment due on 2027-01-30 is marked and one
      // due on 2027-01-31 is not.
      celda: ({ vencimiento }) => (
        <span className={vencimiento < fechaCorte ? styles.vencida : undefined}>
          {diaEscrito(vencimiento)}
        </span>
      ),
    },
    { titulo: "Pendiente", importe: true, celda: ({ saldo }) => formatCopCentavos(saldo) },
    {
      titulo: "Acción",
      acciones: true,
      celda: ({ clienteId, pedidoId }) => (
        <>
          <BotonAccion onClick={() => navegar({ vista: "FACTURAS", clienteId, pedidoId })}>
            {historico ? "Ver actual" : "Ver factura"}
          </BotonAccion>
        </>
      ),
    },
  ];
  return (
    <Apartado
      superficie
      titulo="Vencimientos prioritarios"
      acciones={<BotonAccion onClick={() => onDetalle("Vencimientos", "CUOTAS")}>Ver todos</BotonAccion>}
    >
      {prioridades.length === 0 ? (
        <Vacia>No hay vencimientos pendientes.</Vacia>
      ) : (
        <Tabla etiqueta="Vencimientos prioritarios" columnas={columnas} filas={prioridades} />
      )}
    </Apartado>
  );
}

/**
 * The empty message and the list are independent, so an empty agenda renders the message above a
 * list without items. In a row the client is renamed to suyo, since clienteId already means the
 * client of the summary, which may be a different one; mixing them up would open the wrong
 * person's contacts.
 */
function AgendaDeHoy({
  agenda,
  clienteId,
  navegar,
}: {
  agenda: DashboardListo["agenda"];
  clienteId: string;
  navegar: Navegar;
}) {
  const { adminUsers } = useMesa();
  // Without this permission a row still leads to the client's contacts, but its button says "Ver"
  // and gestionId is left out of the destination: spreading false into an object adds no property.
  const puedeGestionar = usePermissions().has("contabilidad:gestionar_cobranza");
  return (
    <Apartado
      superficie
      titulo="Agenda de cobranza"
      acciones={
        <BotonAccion onClick={() => navegar({ vista: "GESTIONES", clienteId })}>Ver agenda</BotonAccion>
      }
    >
      {agenda.length === 0 && <Vacia>No hay contactos pendientes para hoy ni atrasados.</Vacia>}
      <ul className={styles.pendientes}>
        {agenda.map(
          ({ id, clienteId: suyo, clienteNombre, tipo, proximaFecha, proximaHora, responsable }) => (
            <li key={id}>
              <div>
                <strong>{clienteNombre}</strong>
                <span>
                  {tipo} · {diaEscrito(proximaFecha)} {horaEscrita(proximaHora)}
                </span>
                <span>{nombreDeUsuario(adminUsers, responsable) || "Responsable asignado"}</span>
              </div>
              <BotonAccion
                onClick={() =>
                  navegar({ vista: "GESTIONES", clienteId: suyo, ...(puedeGestionar && { gestionId: id }) })
                }
              >
                {puedeGestionar ? "Gestionar" : "Ver"}
              </BotonAccion>
            </li>
          ),
        )}
      </ul>
    </Apartado>
  );
}

/**
 * Shows what is still missing from each promise, held at zero: 100 promised and 30 paid leaves 70,
 * while 120 paid leaves 0 and not -20. A promise in state POR_VERIFICAR gets a notice in place of
 * the confirmed amount, because no payments are linked to it.
 */
function Promesas({
  promesas,
  clienteId,
  navegar,
}: {
  promesas: DashboardListo["promesas"];
  clienteId: string;
  navegar: Navegar;
}) {
  // Here the permission removes the row button altogether, where the agenda only weakens it. The
  // button sends promesaId along with the promise's own client, so that the payment view knows
  // which promise is meant.
  const puedeCobrar = usePermissions().has("contabilidad:registrar_cobros");
  return (
    <Apartado
      superficie
      titulo="Promesas de pago"
      acciones={
        <BotonAccion onClick={() => navegar({ vista: "GESTIONES", clienteId })}>Ver gestiones</BotonAccion>
      }
    >
      {promesas.length === 0 && <Vacia>No hay promesas pendientes de pago.</Vacia>}
      <ul className={styles.pendientes}>
        {promesas.map((promesa) => (
          <li key={promesa.id}>
            <div>
              <strong>{promesa.clienteNombre}</strong>
              <span>
                {diaEscrito(promesa.proximaFecha)} ·{" "}
                {formatCopCentavos(Math.max(0, promesa.importe - promesa.importeCumplido))} por cumplir
              </span>
              <span>
                {promesa.estadoPago === "POR_VERIFICAR"
                  ? "Sin cobros vinculados: requiere verificación"
                  : `Confirmado: ${formatCopCentavos(promesa.importeCumplido)} de ${formatCopCentavos(promesa.importe)}`}
              </span>
            </div>
            {puedeCobrar && (
              <BotonAccion
                onClick={() =>
                  navegar({ vista: "COBROS", clienteId: promesa.clienteId, promesaId: promesa.id })
                }
              >
                Registrar cobro
              </BotonAccion>
            )}
          </li>
        ))}
      </ul>
    </Apartado>
  );
}
