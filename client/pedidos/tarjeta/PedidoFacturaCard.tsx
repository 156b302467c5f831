/*
 * Puts together the invoice card: header, client, product search, lines, offers, comment and
 * actions, with the client's subviews beside or instead of them. Data comes down from the host's
 * props and from useFactura; edits go up through the host's handlers, and the repriced lines
 * return as detalleFinal. Tarjeta keeps only what is local to the screen, such as the open
 * subview. Productos shares one stable mesa with the rows through context, which lets them skip
 * redrawing while another line is typed.
 */
import { TriangleAlert } from "lucide-react";
import { memo, type ReactNode, Suspense, useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { filasDeFactura, sumarFactura } from "#domain/pedidos/filasFactura";
import { esEmpaqueObsequio } from "#domain/pedidos/lineas";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { usePermissions } from "../../auth";
import { lazyView } from "../../shell/lazyView";
import { joinClasses } from "../../ui/joinClasses";
import { useViewportBelow } from "../../ui/viewport";
import { BuscadorProductos } from "../buscador/BuscadorProductos";
import { AccionesCliente } from "./AccionesCliente";
import { BarraAcciones, PieOficina } from "./BarraAcciones";
import { BloqueCliente } from "./BloqueCliente";
import { ComentarioVisitaInput } from "./ComentarioVisitaInput";
import { Encabezado, SinCliente } from "./Encabezado";
import { MesaContext, type MesaDeLineas } from "./filas";
import { LineasTelefono, TablaLineas } from "./Lineas";
import { Ofertas } from "./Ofertas";
import type { PropsPedidoFactura } from "./propiedades";
import { RecompensasOfrecidas, VistaCartera, VistaFidelizacion } from "./Subvistas";
import { AvisoNotaCredito, EnTablaContext, Totales } from "./Totales";
import "./papel.css";
import styles from "./tarjeta.module.css";
import { useBusquedaTomada } from "./useBusquedaTomada";
import { useEmpaquesAlAbrir } from "./useEmpaquesAlAbrir";
import { type Factura, useFactura } from "./useFactura";

/**
 * Its code is fetched only when first rendered, which Productos does once the document has a CUFE;
 * the Suspense there shows nothing meanwhile.
 */
const FacturaElectronica = lazyView(() => import("./FacturaElectronica"));

/** A client's order as an invoice: composed, read or edited. Its host prices and saves it. */
export const PedidoFacturaCard = memo(function PedidoFacturaCard(props: PropsPedidoFactura): ReactNode {
  // Runs before the early return to keep the order of hooks. The hooks that belong to an open card
  // live in Tarjeta, so they don't run while the office has no client. Outside the office Tarjeta
  // is drawn even without a client, hence its own checks of selected.
  const factura = useFactura(props);
  if (factura.esOficina && !props.selected) return <SinCliente />;
  return <Tarjeta props={props} factura={factura} />;
});

/**
 * The clave records which invoice or client the view was opened for.
 */
type Subvista = { vista: "fidelizacion" | "cartera"; clave: string };

function Tarjeta({ props, factura }: { props: PropsPedidoFactura; factura: Factura }) {
  const { selected, catalogo, isEditingFactura = false, hideAdminFooterActions = false } = props;
  const { bloqueada, esOficina, claveFactura, clienteId } = factura;
  const telefono = useViewportBelow(769);
  const { has } = usePermissions();
  // Kept until the catalogue changes, because the mesa depends on it: a new Map on each render
  // would redraw every line. If a sku is repeated, the last product wins.
  const porSku = useMemo(() => new Map(catalogo.map((producto) => [producto.sku, producto])), [catalogo]);
  useEmpaquesAlAbrir(props, porSku);
  // The key is one string made of the lock and the client's code. Equal values give an equal
  // string on each render, which a new array would not.
  const busqueda = useBusquedaTomada({
    telefono,
    clave: JSON.stringify([bloqueada, selected?.codigo]),
  });

  const [subvista, setSubvista] = useState<Subvista | null>(null);
  const claveDe = { fidelizacion: claveFactura, cartera: clienteId };
  // A subview shows only while its key is still the current one. If cartera was opened for client
  // 7 and client 8 is chosen, "7" no longer matches and the order is back in the same render, with
  // no effect needed to clear the state.
  const abierta = subvista && subvista.clave === claveDe[subvista.vista] ? subvista.vista : null;
  /** The client's buttons have words, and what they open stands in the card's place. */
  const amplia = esOficina && !telefono;
  // The right is checked on each render, not just on opening, so losing it hides the portfolio at
  // once.
  const visible = abierta === "cartera" && !has("contabilidad:ver_cartera") ? null : abierta;
  // True only in the office on a wide screen with a client: the subview then replaces the card's
  // content. Otherwise it is drawn in addition to the content, which stays mounted.
  const enLinea = visible !== null && amplia && selected !== null;
  useAvisoDeSubvista(enLinea, props.onClientSubviewChange);

  // An explicit showClientQuickActions decides, even when false; only if it is missing does
  // hideAdminFooterActions count. A client without a code gets no actions either way.
  const conAcciones = Boolean(selected?.codigo) && (props.showClientQuickActions ?? !hideAdminFooterActions);
  // Built once and placed in one of two spots: inside the client's block when there is room for
  // words, below it otherwise.
  const acciones = conAcciones && (
    <AccionesCliente
      props={props}
      factura={factura}
      conTexto={amplia}
      alAbrir={(vista) => setSubvista({ vista, clave: claveDe[vista] })}
    />
  );
  // With nothing open this still names VistaFidelizacion, but it is rendered only when visible is
  // set.
  const Vista = visible === "cartera" ? VistaCartera : VistaFidelizacion;
  return (
    <div
      className={joinClasses(
        "card pedido-factura-card",
        styles.tarjeta,
        esOficina && "admin-edit-mode",
        enLinea && "invoice-client-subview-open",
        busqueda.tomada && "mobile-product-search-focused",
        busqueda.tomada && busqueda.progreso > 0 && "mobile-product-search-pulling",
      )}
      style={{ "--progreso": busqueda.progreso }}
      {...busqueda.gestos}
    >
      {!enLinea && (
        <>
          <Encabezado props={props} factura={factura} />
          <div className={styles.contenido}>
            {selected && (
              <div className={styles.zonaCliente}>
                <BloqueCliente props={props} factura={factura}>
                  {amplia && acciones}
                </BloqueCliente>
                {!amplia && acciones}
              </div>
            )}
            {/* What is changed while the order is on its way would not be on it. */}
            <div className={styles.pedido} inert={factura.guardando}>
              {selected && !bloqueada && <Entrada props={props} alEnfocar={busqueda.alEnfocar} />}
              <Productos props={props} factura={factura} telefono={telefono} porSku={porSku} />
              {!(esOficina && bloqueada) && <Ofertas {...props} bloqueada={bloqueada} />}
              <Comentario
                props={props}
                bloqueada={bloqueada}
                editando={isEditingFactura}
                esOficina={esOficina}
              />
            </div>
            {esOficina ? (
              <PieOficina props={props} factura={factura} />
            ) : (
              <>
                <AvisoNoVenta {...props} />
                <BarraAcciones props={props} factura={factura} />
              </>
            )}
          </div>
        </>
      )}
      {visible && (
        <Vista props={props} factura={factura} enLinea={enLinea} alCerrar={() => setSubvista(null)} />
      )}
    </div>
  );
}

/** Tells the host whether something else stands in place of the order. */
function useAvisoDeSubvista(abierta: boolean, alCambiar: ((abierta: boolean) => void) | undefined): void {
  // Reaches the host's latest callback without being a dependency, so a new function from the host
  // doesn't send the notice again.
  const avisar = useEffectEvent((estado: boolean) => alCambiar?.(estado));
  useEffect(() => {
    avisar(abierta);
    // Also runs when the card is unmounted, so the host isn't left believing that a subview is
    // open. On a change it comes before the new value: opening sends false, then true.
    return () => avisar(false);
  }, [abierta]);
}

/** How lines come onto the order. */
function Entrada({
  props,
  alEnfocar,
}: {
  props: PropsPedidoFactura;
  alEnfocar: (tomada: boolean, progreso?: number) => void;
}) {
  const { catalogo, empaques, empaquesConfig, porLlegar, isAdminEditMode = false } = props;
  const { currentListaPrecios = "", handleAddManualLine, setOrdenActual } = props;

  function agregar(lineas: readonly LineaPedido[]) {
    for (const linea of lineas) {
      // Works on a copy, so the record from the search isn't altered, and any discount it brought
      // is reset to 0.
      const nueva = { ...linea, descuento: 0 };
      // The host's handler comes first and is called once per line. The fallback uses the updating
      // form of the setter: with two lines in one loop, the second is added after the first
      // instead of replacing it.
      if (handleAddManualLine) handleAddManualLine(nueva);
      else setOrdenActual((antes) => [...antes, nueva]);
    }
  }
  return (
    <div className={joinClasses("invoice-product-search no-print", styles.entrada)}>
      {!props.sinBuscador && (
        <BuscadorProductos
          catalogo={catalogo}
          {...(empaques && { empaques })}
          {...(empaquesConfig && { empaquesConfig })}
          listaPrecios={currentListaPrecios}
          {...(props.listasEnOrden && { listasEnOrden: props.listasEnOrden })}
          loading={porLlegar?.productos ?? false}
          puedeEditarPrecios={props.canEditPrice ?? false}
          variante={isAdminEditMode ? "administrador" : "vendedor"}
          onAdd={agregar}
          onMobileSearchFocusChange={alEnfocar}
        />
      )}
      {props.lineActions && <div className={styles.otrasEntradas}>{props.lineActions}</div>}
    </div>
  );
}

interface PropsProductos {
  props: PropsPedidoFactura;
  factura: Factura;
  telefono: boolean;
  porSku: MesaDeLineas["porSku"];
}

function Productos({ props, factura, telefono, porSku }: PropsProductos) {
  const { detalleFinal, totalFinal, fechaFactura = "", horaFactura = "" } = props;
  const { documento } = factura;
  const mesa = useMesaDeLineas(props, porSku);
  // Gives the two lists that are spread into Lineas, filas and porRecoger. Both this and the sums
  // start from the priced detalleFinal, not from the raw order.
  const filas = useMemo(() => filasDeFactura(detalleFinal), [detalleFinal]);
  const sumas = useMemo(() => sumarFactura(detalleFinal), [detalleFinal]);
  // Table and phone list are different components, so crossing 769 pixels mounts the other one and
  // drops local state such as an open units dialog. EnTablaContext carries the same choice to the
  // totals, which end up in a tfoot or in a plain div.
  const Lineas = telefono ? LineasTelefono : TablaLineas;
  return (
    <section className={joinClasses("pedido-detalle-productos-card", styles.productos)}>
      <MesaContext value={mesa}>
        <EnTablaContext value={!telefono}>
          <Lineas
            {...filas}
            totales={
              <Totales
                factura={factura}
                sumas={sumas}
                recompensas={<RecompensasOfrecidas props={props} factura={factura} />}
              />
            }
          />
        </EnTablaContext>
      </MesaContext>
      <AvisoNotaCredito factura={factura} totalFinal={totalFinal} />
      {documento?.cufe && (
        <Suspense fallback={null}>
          <FacturaElectronica documento={documento} generado={`${fechaFactura} ${horaFactura}`.trim()} />
        </Suspense>
      )}
    </section>
  );
}

/** The same one until a right or a list has changed: by it the rows know whether they must be drawn again. */
function useMesaDeLineas(props: PropsPedidoFactura, porSku: MesaDeLineas["porSku"]): MesaDeLineas {
  const {
    isOrdenLocked = false,
    canEditPrice = false,
    canEditDiscount = false,
    isAdminEditMode = false,
  } = props;
  const { ofertas, empaques, handleUpdateLine } = props;
  // The handlers are reached through this ref, so they can change on every render without making a
  // new mesa.
  const vigentes = useRef(props);
  // Has no dependency list on purpose: it runs after each commit, so a later press or edit finds
  // the handlers of the last drawn props.
  useEffect(() => {
    vigentes.current = props;
  });
  // Only whether a handler exists matters to the rows. If the host passes a new function each
  // time, this stays true and the memo below holds; if the handler goes away, the mesa is rebuilt
  // with cambiar undefined.
  const editable = handleUpdateLine !== undefined;
  return useMemo(
    () => ({
      derechos: {
        bloqueada: isOrdenLocked,
        puedeEditarPrecio: canEditPrice,
        puedeEditarDescuento: canEditDiscount,
      },
      esOficina: isAdminEditMode,
      porSku,
      ofertas,
      // Whoever gives no discounts gives nothing away either.
      empaques: (empaques ?? []).filter((nombre) => canEditDiscount || !esEmpaqueObsequio(nombre)),
      cambiar: editable
        ? (posicion, campo, valor) => vigentes.current.handleUpdateLine?.(posicion, campo, valor)
        : undefined,
      // Present even on a locked order; it is the row's controles.quitar that disables the button.
      quitar: (posicion) => vigentes.current.handleRemoveLine(posicion),
    }),
    [isOrdenLocked, canEditPrice, canEditDiscount, isAdminEditMode, porSku, ofertas, empaques, editable],
  );
}

interface PropsComentario {
  props: PropsPedidoFactura;
  bloqueada: boolean;
  editando: boolean;
  esOficina: boolean;
}

function Comentario({ props, bloqueada, editando, esOficina }: PropsComentario) {
  const { visitaComentario = "", setVisitaComentario } = props;
  // Plain text is only for a seller looking at a locked order that isn't being edited. The office,
  // or an invoice being edited, keeps the text box, disabled while locked.
  if (bloqueada && !editando && !esOficina) {
    // In the read-only case an empty comment leaves out the whole section, heading included.
    if (visitaComentario === "") return null;
    return (
      <section className={joinClasses("invoice-comment-card", styles.comentarios)}>
        <h3>Comentario de Visita/Edición (Solo Lectura)</h3>
        <p>{visitaComentario}</p>
      </section>
    );
  }
  return (
    <section className={joinClasses("invoice-comment-card", styles.comentarios)}>
      <h3>COMENTARIOS:</h3>
      <ComentarioVisitaInput
        value={visitaComentario}
        onChange={(texto) => setVisitaComentario?.(texto)}
        disabled={bloqueada}
        placeholder={
          bloqueada
            ? "Comentario de la visita registrada."
            : "Notas importantes sobre esta factura o visita..."
        }
      />
    </section>
  );
}

function AvisoNoVenta({ hasNoVentaToday = false, ordenActual }: PropsPedidoFactura) {
  // An empty order gives no warning, since there is nothing to invoice yet. This only shows the
  // notice; it disables nothing itself.
  if (!hasNoVentaToday || ordenActual.length === 0) return null;
  return (
    <p role="alert" className={styles.avisoNoVenta}>
      <TriangleAlert size={18} aria-hidden />
      Este cliente tiene una 'No Venta' registrada hoy. No le puedes facturar. Contacta al administrador si
      necesitas crear un pedido.
    </p>
  );
}
