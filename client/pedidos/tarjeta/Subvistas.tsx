/*
 * Draws what belongs to the order's client next to the order itself: his credit account, his
 * loyalty rewards, and the rewards offered among the totals. The two subviews build their content
 * once and then frame it as an inline section or as a modal, and both leave through one hook that
 * refuses while an operation runs. The loyalty pieces keep no reward state of their own: they read
 * it from the invoice's shared recompensa object and report back to it, so a choice made in either
 * place shows in the other.
 */
import { Trophy } from "lucide-react";
import { type ReactNode, Suspense, useState } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import { formatCop } from "#domain/dinero";
import { conCategoria } from "#domain/fidelizacion/lineas";
import { calcularDescuentoRecompensa } from "#domain/fidelizacion/recompensa";
import type { RecompensaFidelizacion } from "#domain/fidelizacion/registros";
import { unlessForbidden } from "#domain/ruleFailure";
import { usePermissions } from "../../auth";
import { FidelizacionClientesView } from "../../fidelizacion";
import { lazyView } from "../../shell/lazyView";
import { useBackSteps } from "../../ui/floating/useBackCloses";
import { AdminModal } from "../../ui/frames/AdminModal";
import { AdminViewHeader } from "../../ui/frames/AdminViewHeader";
import { BotonAccion } from "../../ui/toolbar";
import { useLeaveDialog } from "../../ui/unsavedWork";
import type { PropsPedidoFactura, RecompensaElegida } from "./propiedades";
import { FilaTotal } from "./Totales";
import styles from "./tarjeta.module.css";
import type { Factura } from "./useFactura";
import { lineasParaCanje } from "./useRecompensa";

/**
 * The import runs on demand, which is why VistaCartera wraps the tab in a Suspense with a text for
 * the wait.
 */
const CarteraClientesTab = lazyView(() => import("../../cartera/CarteraClientesTab"));

interface Props {
  props: PropsPedidoFactura;
  factura: Factura;
  /** In place of the order, or over it. */
  enLinea: boolean;
  alCerrar: () => void;
}

/** What the client owes, without leaving his order. */
export function VistaCartera({ props, factura: { clienteId }, enLinea, alCerrar }: Props) {
  // Set by the tab through onOperacionChange. While it is true, volver does nothing and the inline
  // button is disabled, so the tab isn't unmounted in the middle of an operation.
  const [ocupada, setOcupada] = useState(false);
  const { selected, adminUsers = [] } = props;
  const volver = useVueltaAlPedido({ enLinea, ocupada, alCerrar });
  // Has to stay below the hooks: React needs the same hooks in the same order on every render,
  // also on those without a client.
  if (!selected) return null;
  // One element serves both frames below. Its key is the client, so another client mounts a fresh
  // tab and nothing typed for the former one carries over.
  const vista = (
    <Suspense fallback={<p className={styles.vacia}>Abriendo cartera…</p>}>
      <CarteraClientesTab
        key={clienteId}
        clientes={[selected]}
        adminUsers={adminUsers}
        clienteFijoId={clienteId}
        onOperacionChange={setOcupada}
      />
    </Suspense>
  );
  const negocio = nombreALaVista(selected, "");
  return enLinea ? (
    <section aria-label="Cartera del cliente" className={styles.subvista}>
      <div className={styles.volver}>
        <Volver ocupada={ocupada} alVolver={volver} />
      </div>
      {vista}
    </section>
  ) : (
    <AdminModal
      open
      onClose={volver}
      title="Cartera del cliente"
      subtitle={negocio}
      maxWidth="1600px"
      maxHeight="100dvh"
    >
      {vista}
    </AdminModal>
  );
}

/** The client's points and rewards; one that is chosen here lands on the order. */
export function VistaFidelizacion({ props, factura, enLinea, alCerrar }: Props) {
  const { has } = usePermissions();
  const { selected, catalogo, adminUsers = [], fidelizacionRecompensa = null } = props;
  const { recompensa, bloqueada, guardando, clienteId, claveFactura } = factura;
  // The busy flag comes from the shared reward state and not from a local one, because the view
  // reports its operations there with setOperacion.
  const volver = useVueltaAlPedido({ enLinea, ocupada: recompensa.ocupada, alCerrar });
  if (!selected) return null;
  const puedeCanjear = has("fidelizacion:canjear");

  // Closes only when aplicar resolves to something truthy. After a refusal the view stays open and
  // the person can pick another reward.
  async function alElegir(codigo: string, deCliente: string): Promise<void> {
    if (await recompensa.aplicar(codigo, deCliente)) alCerrar();
  }
  const lineas = conCategoria(lineasParaCanje(props.detalleFinal), catalogo);
  // A reward for which unlessForbidden hands back null or undefined counts as 0, so the view gets
  // a number to show. The lines are prepared once above and reused for each reward it asks about.
  const descuentoEnFactura = (una: RecompensaFidelizacion) =>
    unlessForbidden(() => calcularDescuentoRecompensa(una, lineas, props.totalFinal)) ?? 0;
  // The choosing handler and the discount preview are passed together or not at all: on a locked
  // order, or without the right to redeem, spreading false adds no props. The view also gets two
  // coupons, the one on the order now and the one it was stored with.
  const vista = (
    <Suspense fallback={<p className={styles.vacia}>Abriendo fidelización…</p>}>
      <FidelizacionClientesView
        key={claveFactura}
        clientes={[selected]}
        catalogo={catalogo}
        adminUsers={adminUsers}
        clienteFijoId={clienteId}
        aplicandoCupon={recompensa.verificando || guardando}
        onOperacionChange={recompensa.setOperacion}
        cuponesDeFactura={{
          puesto: cuponDe({ fidelizacionCupon: recompensa.codigo, fidelizacionRecompensa }),
          quitado: cuponDe(recompensa.guardada),
        }}
        {...(!bloqueada && puedeCanjear && { onSeleccionarCupon: alElegir, descuentoEnFactura })}
      />
    </Suspense>
  );
  // This is false when there is no discount. React draws nothing for false inline, while the modal
  // turns it into undefined to go without a footer.
  const aplicada = recompensa.descuento > 0 && (
    <div className={styles.beneficio}>
      <strong>Beneficio aplicado: − {formatCop(recompensa.descuento)}</strong>
      {!bloqueada && puedeCanjear && (
        <BotonAccion peligro disabled={guardando || recompensa.verificando} onClick={recompensa.quitar}>
          Quitar de esta factura
        </BotonAccion>
      )}
    </div>
  );
  const negocio = nombreALaVista(selected, "");
  return enLinea ? (
    <section aria-label="Fidelización del cliente" className={styles.subvista}>
      <AdminViewHeader
        title="Fidelización"
        subtitle={negocio}
        icon={<Trophy size={20} />}
        color="#ec4899"
        actions={<Volver ocupada={recompensa.ocupada} alVolver={volver} />}
      />
      {vista}
      {aplicada}
    </section>
  ) : (
    <AdminModal
      open
      onClose={volver}
      title="Fidelización"
      subtitle={selected.nombre || negocio}
      maxWidth="1600px"
      maxHeight="100dvh"
      contentClassName="invoice-loyalty-modal"
      footer={aplicada || undefined}
    >
      {vista}
    </AdminModal>
  );
}

/**
 * Needs both halves: a code whose reward is still null gives null, just as no choice at all does.
 */
function cuponDe(elegida: RecompensaElegida | null) {
  const { fidelizacionCupon: codigo = "", fidelizacionRecompensa: recompensa = null } = elegida ?? {};
  return codigo !== "" && recompensa ? { codigo, recompensa } : null;
}

/** Back to the order, also by the browser's button, and not without what was typed meanwhile. */
function useVueltaAlPedido({
  enLinea,
  ocupada,
  alCerrar,
}: Pick<Props, "enLinea" | "alCerrar"> & { ocupada: boolean }): () => void {
  // alCerrar is handed to the leave dialog and not called directly, so the dialog decides whether
  // and when the view closes.
  const dejarVista = useLeaveDialog();
  const volver = () => {
    if (!ocupada) dejarVista(alCerrar);
  };
  // A dialog has a step of its own.
  useBackSteps(enLinea ? 1 : 0, volver);
  // The same function serves the button, the modal's own closing and the back step, so the busy
  // check holds for all three.
  return volver;
}

function Volver({ ocupada, alVolver }: { ocupada: boolean; alVolver: () => void }) {
  return (
    <BotonAccion disabled={ocupada} onClick={alVolver}>
      Volver a la factura
    </BotonAccion>
  );
}

/** The rewards that the client can use on this very order, among its totals. */
export function RecompensasOfrecidas({ props, factura }: Pick<Props, "props" | "factura">): ReactNode {
  const { has } = usePermissions();
  const { selected, catalogo, detalleFinal, totalFinal, fidelizacionRecompensa = null } = props;
  const { recompensa, bloqueada, documento, guardando, clienteId, claveFactura } = factura;
  // Nothing is offered on a locked order or on one with an electronic document.
  if (!selected || bloqueada || documento) return null;
  // Both rights are needed here, whereas VistaFidelizacion still opens without the right to redeem
  // and merely leaves out the choosing.
  if (!has("fidelizacion:ver") || !has("fidelizacion:canjear")) return null;
  // The empty fallback keeps a loading text out of the totals. The code passed on falls back to
  // that of a reward just taken off, so the view still knows which one it was.
  return (
    <Suspense fallback={null}>
      <FidelizacionClientesView
        key={claveFactura}
        clientes={[selected]}
        catalogo={catalogo}
        clienteFijoId={clienteId}
        aplicandoCupon={recompensa.verificando || guardando}
        onOperacionChange={recompensa.setOperacion}
        onSeleccionarCupon={async (codigo, deCliente) => {
          // The result is dropped on purpose: there is no subview to close here.
          await recompensa.aplicar(codigo, deCliente);
        }}
        facturaParaCanje={{
          items: lineasParaCanje(detalleFinal),
          total: totalFinal,
          codigo: recompensa.codigo || (recompensa.quitada?.fidelizacionCupon ?? ""),
          rechazado: recompensa.rechazado,
          aplicado: recompensa.descuento > 0 || (recompensa.codigo !== "" && fidelizacionRecompensa !== null),
          recompensaPreparada: fidelizacionRecompensa ?? recompensa.quitada?.fidelizacionRecompensa,
          // Drawing with FilaTotal lets each offer take the shape of its surroundings, a table row
          // or a block.
          renderFila: (clave, etiqueta, valor) => (
            <FilaTotal key={clave} posible etiqueta={etiqueta} valor={valor} />
          ),
        }}
      />
    </Suspense>
  );
}
