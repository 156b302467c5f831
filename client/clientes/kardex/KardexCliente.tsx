/*
 * Frames the view of one client with a header, a search bar, export and close buttons, and the
 * place where errors are told. All props go to useKardex, which returns the selection, with its
 * listed clients and index, and the kardex of the chosen client. Choosing in the bar goes back
 * through seleccion.elegir, and the new kardex then reaches ContenidoKardex. The width of the
 * viewport and the flags hideHeader and fixedClient decide which controls appear and where.
 */
import { type ReactNode, useState } from "react";
import type { ClienteConId, PedidoKardex } from "#domain/clientes/kardex/indice";
import type { Usuario } from "#domain/identidad/usuario";
import type { Producto } from "#domain/productos/producto";
import { type LocalFirstOrders, porQueNoLlegan, usePedidosDelDispositivo } from "../../data/pedidos";
import { Aviso } from "../../ui/forms/Aviso";
import { AdminViewHeader } from "../../ui/frames/AdminViewHeader";
import { joinClasses } from "../../ui/joinClasses";
import { BotonAccion, BotonAccionFlecha, BotonIcono, iconX as Cross } from "../../ui/toolbar";
import { useViewportBelow } from "../../ui/viewport";
import { BarraKardex } from "./BarraKardex";
import { ContenidoKardex } from "./ContenidoKardex";
import { exportClientes360Workbook } from "./exportarClientes360";
import { KardexIcon } from "./iconos";
import type { RegistroActividad } from "./instantanea";
import styles from "./kardex.module.css";
import { useKardex } from "./useKardex";

export interface KardexClienteProps {
  /**
   * Called by the close button, whose presence depends on showCloseButton and not on this.
   */
  onBack?: () => void;
  clientes?: readonly ClienteConId[];
  /** Of all clients, for a host that holds them. */
  allPedidos?: readonly PedidoKardex[];
  /**
   * Null and absent are the same to the export, which gets orders: null in both cases. It is
   * passed on only with localFirstEnabled.
   */
  localFirstOrders?: LocalFirstOrders | null;
  /** Orders come from the device and not from the host. */
  localFirstEnabled?: boolean;
  /** Which orders the stored history belongs to while there is no handle. */
  localFirstCardScopeHash?: string | null;
  catalogo?: readonly (Producto & { sku?: string })[];
  /** These two receive the client's key. */
  onViewClienteFacturas?: (clave: string) => void;
  /**
   * Left out, the client card has no edit button.
   */
  onEditCliente?: (clave: string) => void;
  /** Stands in a view that has a header of its own. */
  hideHeader?: boolean;
  initialClientId?: string;
  /** About this client and no other. */
  fixedClient?: boolean;
  showCloseButton?: boolean;
  adminUsers?: readonly Usuario[];
  allVisitas?: readonly RegistroActividad[];
  allComentarios?: readonly RegistroActividad[];
  /**
   * While false with no orders at hand, purchases count as still on their way: their figures read
   * as dashes and not as zeros.
   */
  historicalDataReady?: boolean;
}

/** What a client has bought, how he buys, and what should be done about it. */
export function KardexCliente(props: KardexClienteProps): ReactNode {
  const { hideHeader = false, fixedClient = false, showCloseButton = false } = props;
  // Without a kardex the page shows an invitation to search. That happens, for one, when a fixed
  // client isn't among those listed: nobody else is shown in his place.
  const { seleccion, kardex } = useKardex(props);
  const [error, setError] = useState("");
  const nuncaLlegan = porQueNoLlegan(usePedidosDelDispositivo());
  const estrecha = useViewportBelow();

  async function exportar() {
    // Where orders should come from the device and never will, the export stops before it starts
    // and the reason becomes the error. If the host supplies the orders, the same reason doesn't
    // matter and the export goes on.
    if (nuncaLlegan && props.localFirstEnabled) return setError(nuncaLlegan);
    // Clears the message of an earlier attempt, so that an old error doesn't stand beside a new
    // export.
    setError("");
    try {
      // Covers the listed clients, not just the one on screen. An undefined localFirst means that
      // the orders are those in allPedidos.
      await exportClientes360Workbook({
        clientes: seleccion.listados,
        indice: seleccion.indice,
        localFirst: props.localFirstEnabled ? { orders: props.localFirstOrders ?? null } : undefined,
        allPedidos: props.allPedidos ?? [],
      });
    } catch (fallo) {
      if (fallo instanceof Error) setError(fallo.message);
    }
  }

  // Built once and placed in one of two spots: in the bar on a wide screen, among the header's
  // actions on a narrow one.
  const cerrar = showCloseButton && <BotonCerrar estrecha={estrecha} onCerrar={props.onBack} />;
  // Dropped on a narrow screen with a fixed client, where it would have neither a search nor
  // buttons to offer. On a wide screen a fixed client keeps the bar for its buttons, but without
  // onElegir there is no search box.
  const barra = !(fixedClient && estrecha) && (
    <BarraKardex
      clientes={seleccion.listados}
      onElegir={fixedClient ? undefined : seleccion.elegir}
      expandir={estrecha}
      acciones={
        !estrecha && (
          <>
            <BotonAccionFlecha etiqueta="Exportar" tono="verde" onClick={exportar} />
            {cerrar}
          </>
        )
      }
    />
  );

  // The bar and the close button live inside the header, so hideHeader removes them too, while the
  // error notice stays. The key on ContenidoKardex makes React start it anew for each client,
  // which resets the tab and the fold.
  return (
    <div
      className={joinClasses(
        "ic-container pareto-client-kardex",
        hideHeader ? "ic-kpi-embed" : "global-view-container layout-page",
        styles.kardex,
      )}
    >
      {error && <Aviso>{error}</Aviso>}
      {!hideHeader && (
        <AdminViewHeader
          title="Kardex de cliente"
          subtitle="Compras, devoluciones y seguimiento del cliente."
          icon={<KardexIcon />}
          color="linear-gradient(135deg, #22C55E, #16A34A)"
          controles={barra}
          controlsOverflowVisible
          mobileControlsInline={fixedClient}
          actions={estrecha && cerrar}
        />
      )}
      {kardex ? (
        <ContenidoKardex
          key={kardex.clave}
          kardex={kardex}
          onFacturas={props.onViewClienteFacturas}
          onEditar={props.onEditCliente}
        />
      ) : (
        <div className={styles.sinCliente}>
          <KardexIcon size={34} />
          <h2>Busca un cliente</h2>
          <p>Usa el buscador para ver la inteligencia 360</p>
        </div>
      )}
    </div>
  );
}

function BotonCerrar({ estrecha, onCerrar }: { estrecha: boolean; onCerrar: (() => void) | undefined }) {
  // Wide screens get a button with text; on narrow ones only the cross fits, so its accessible
  // label carries the meaning.
  if (!estrecha) return <BotonAccion onClick={onCerrar}>Cerrar</BotonAccion>;
  return (
    <BotonIcono tono="neutro" etiquetaAccesible="Cerrar Kardex" onClick={onCerrar}>
      <Cross aria-hidden />
    </BotonIcono>
  );
}
