/*
 * Draws the bar with an order's total and the buttons that fit its state. BarraAcciones chooses
 * between selling, editing and reading by two flags, while PieOficina is the office's variant with
 * its own conditions. Both put their buttons inside Barra, so the total looks the same everywhere.
 * Saving goes through factura.guardarPedido in each case, and the label of the save button follows
 * the progress of that save.
 */
import { ArrowLeft, FilePlus2, Printer, Share2, SquarePen } from "lucide-react";
import type { ReactNode } from "react";
import { formatCop } from "#domain/dinero";
import { claseDeLinea } from "#domain/pedidos/lineas";
import { joinClasses } from "../../ui/joinClasses";
import styles from "./acciones.module.css";
import { sinDobleToque, soloAqui } from "./dobleToque";
import type { PropsPedidoFactura } from "./propiedades";
import type { Factura } from "./useFactura";

interface Props {
  props: PropsPedidoFactura;
  factura: Factura;
}

/**
 * Verifying is tested first and so wins over saving when both hold. The caller's own label appears
 * only when neither does.
 */
function textoDeGuardar({ props: { pedidoSaveStatus }, factura }: Props, enReposo: string): string {
  if (pedidoSaveStatus === "verifying") return "VERIFICANDO...";
  return factura.guardando ? "GUARDANDO..." : enReposo;
}

/** An order for nothing is a mistake, unless goods are exchanged: those cost nothing. */
function noHayQueGuardar({ totalFinal, detalleFinal }: PropsPedidoFactura): boolean {
  // One line of a class other than "venta" is enough to let a total of zero through. An order
  // without lines has none, so at zero it counts as nothing to save.
  return totalFinal === 0 && !detalleFinal.some((linea) => claseDeLinea(linea) !== "venta");
}

/** In sight however long the order is: what it comes to, and what can be done with it now. */
function Barra({
  factura,
  className,
  children,
}: {
  /**
   * The amount shown is factura.importeFinal, whereas the check for an empty order reads
   * totalFinal from the props.
   */
  factura: Factura;
  className?: string;
  children: ReactNode;
}) {
  return (
    <div className={joinClasses("no-print", styles.barra, className)}>
      <p className={styles.importe}>
        Total <strong>{formatCop(factura.importeFinal)}</strong>
      </p>
      {children}
    </div>
  );
}

/**
 * Exactly one of the three groups appears. The lock matters only while an invoice is being edited:
 * with isEditingFactura false the selling buttons show whatever isOrdenLocked says.
 */
export function BarraAcciones({ props, factura }: Props) {
  const { isEditingFactura = false, isOrdenLocked = false } = props;
  return (
    <Barra factura={factura} className="invoice-final-actions">
      {!isEditingFactura && <Venta props={props} factura={factura} />}
      {isEditingFactura && !isOrdenLocked && <Edicion props={props} factura={factura} />}
      {isEditingFactura && isOrdenLocked && <Lectura props={props} />}
    </Barra>
  );
}

function Venta({ props, factura }: Props) {
  // "NO VENTA" needs both a handler and a visit not yet completed today.
  const { onNoSaleClick, visitaCompletadaHoy = false } = props;
  // Used twice: it disables the button, and the callback tests it again, so that a callback which
  // still runs does not start a save. The busy reward is added only to the disabled state.
  const impedido = noHayQueGuardar(props) || factura.guardando;
  return (
    <>
      {onNoSaleClick && !visitaCompletadaHoy && (
        <button
          type="button"
          data-control-size="custom"
          className={styles.secundaria}
          onClick={sinDobleToque(onNoSaleClick)}
        >
          NO VENTA
        </button>
      )}
      <button
        type="button"
        data-control-size="custom"
        data-colores-fijos
        className={styles.principal}
        disabled={impedido || factura.recompensa.ocupada}
        onClick={sinDobleToque(() => !impedido && void factura.guardarPedido())}
      >
        {textoDeGuardar({ props, factura }, "FACTURAR")}
      </button>
    </>
  );
}

/**
 * Saves through the same guardarPedido as a new sale; the label at rest is what tells them apart.
 * The void marks that the click does not wait for the promise. CANCELAR stays usable during a
 * save.
 */
function Edicion({ props, factura }: Props) {
  return (
    <>
      <button
        type="button"
        data-control-size="custom"
        className={styles.secundaria}
        onClick={props.handleCancelarEdicion}
      >
        CANCELAR
      </button>
      <button
        type="button"
        data-control-size="custom"
        data-colores-fijos
        className={styles.principal}
        disabled={factura.guardando || factura.recompensa.ocupada}
        onClick={() => void factura.guardarPedido()}
      >
        {textoDeGuardar({ props, factura }, "ACTUALIZAR")}
      </button>
    </>
  );
}

/**
 * Takes only the props, because nothing is saved from here: the order can be opened for editing,
 * or printed or shared.
 */
function Lectura({ props }: Pick<Props, "props">) {
  const { facturaNum = "", handlePrintFactura, editDisabledReason = "", handleEditarFactura } = props;
  const { shareFacturaInPwa = false, isSharingFactura = false } = props;
  // An invoice can be printed once it has a real number. " pendiente " is trimmed and put in
  // capitals, so it counts as unnumbered just like a blank, while "FV-10481" passes.
  const numerada = facturaNum.trim() !== "" && facturaNum.trim().toUpperCase() !== "PENDIENTE";
  // Sharing changes the icon, title and label only; both forms call handlePrintFactura, which has
  // to know for itself which one is meant.
  const Icono = shareFacturaInPwa ? Share2 : Printer;
  const titulo = shareFacturaInPwa ? "Compartir factura en PDF" : "Imprimir factura";
  const enReposo = shareFacturaInPwa ? "COMPARTIR" : "IMPRIMIR";
  // The reason does two jobs: any text disables EDITAR and at the same time becomes its title.
  return (
    <>
      <button
        type="button"
        data-control-size="custom"
        className={styles.secundaria}
        disabled={editDisabledReason !== ""}
        title={editDisabledReason || "Editar"}
        {...soloAqui(() => handleEditarFactura?.())}
      >
        <SquarePen size={16} aria-hidden /> EDITAR
      </button>
      {handlePrintFactura && numerada && (
        <button
          type="button"
          data-control-size="custom"
          data-colores-fijos
          className={styles.principal}
          disabled={isSharingFactura}
          aria-busy={isSharingFactura}
          aria-label={titulo}
          title={titulo}
          {...soloAqui(handlePrintFactura)}
        >
          <Icono size={16} aria-hidden /> {isSharingFactura ? "COMPARTIENDO…" : enReposo}
        </button>
      )}
    </>
  );
}

/** The office's own end of an order that it edits. */
export function PieOficina({ props, factura }: Props) {
  const { isOrdenLocked = false, hideAdminFooterActions = false, handleCancelarEdicion, selected } = props;
  // A locked order gets no bar here at all, not even the total.
  if (isOrdenLocked || hideAdminFooterActions) return null;
  const { adminUpdateText = "" } = props;
  // Whether the order is new is read from the label: "Actualizar pedido" means an existing one,
  // while an empty label means a new one and shows "FACTURAR". Only the icon depends on this, so a
  // reworded label changes the icon but not what is saved.
  const esNueva = !adminUpdateText.trim().toUpperCase().startsWith("ACTUALIZAR");
  return (
    <Barra factura={factura}>
      {handleCancelarEdicion && (
        <button
          type="button"
          data-control-size="custom"
          className={styles.secundaria}
          onClick={handleCancelarEdicion}
        >
          <ArrowLeft size={16} aria-hidden /> CANCELAR
        </button>
      )}
      <button
        type="button"
        data-control-size="custom"
        data-colores-fijos
        className={styles.principal}
        disabled={noHayQueGuardar(props) || !selected || factura.guardando || factura.recompensa.ocupada}
        onClick={() => void factura.guardarPedido()}
      >
        {esNueva && !factura.guardando && <FilePlus2 size={16} aria-hidden />}{" "}
        {textoDeGuardar({ props, factura }, adminUpdateText || "FACTURAR")}
      </button>
    </Barra>
  );
}
