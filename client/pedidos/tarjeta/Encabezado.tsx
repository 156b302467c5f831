/*
 * Draws the head of the invoice card: its title, its state in words, its number and its moment.
 * Everything is worked out from the props and the electronic document on each render, with no
 * state of its own. SinCliente is the stand-alone card for when there is no client, and needs no
 * data at all.
 */
import { FileText } from "lucide-react";
import { joinClasses } from "../../ui/joinClasses";
import type { PropsPedidoFactura } from "./propiedades";
import styles from "./tarjeta.module.css";
import type { Factura } from "./useFactura";

interface Props {
  props: PropsPedidoFactura;
  factura: Factura;
}

/** Which invoice this is. */
export function Encabezado({ props, factura: { documento } }: Props) {
  const { facturaNum = "", fechaFactura = "", horaFactura = "" } = props;
  const { isEditingFactura = false, isOrdenLocked = false, headerEyebrow } = props;
  // The host may send the word PENDIENTE in place of a number: " pendiente " is trimmed and raised
  // to PENDIENTE, so it counts as not numbered, just like an empty text.
  const numerada = facturaNum.trim() !== "" && facturaNum.trim().toUpperCase() !== "PENDIENTE";
  // A lock alone isn't enough to call the order invoiced: it needs a real number too, unless an
  // invoice is being edited.
  const facturada = isEditingFactura || (isOrdenLocked && numerada);
  // Empty parts drop out before joining: "F-12" with document number "FE-9" gives "F-12 / FE-9",
  // and without a document just "F-12".
  const numero = [facturaNum || "Nº Pendiente", documento?.numero].filter(Boolean).join(" / ");
  const momento = [fechaFactura, horaFactura].filter(Boolean).join(" ");
  const proveedor = `Proveedor tecnológico: ${documento?.proveedorTecnologico || "Alegra"}`;
  return (
    <header className={joinClasses("card-header", styles.encabezado)}>
      <span className={joinClasses("card-header-icon", styles.loseta)} aria-hidden>
        <FileText size={20} />
      </span>
      <div className={styles.tituloFactura}>
        <h2>{documento ? "FACTURA ELECTRÓNICA" : "FACTURA"}</h2>
        <span className={joinClasses("invoice-eyebrow", styles.sobretitulo)}>
          {headerEyebrow ?? (facturada ? "Pedido facturado" : "Nueva venta")}
        </span>
        <p>{documento ? proveedor : "Detalle del pedido"}</p>
      </div>
      <div className={joinClasses("invoice-number-block", styles.numeroFactura)}>
        <strong>{numero}</strong>
        <span>{momento || "--/--/---- --:--"}</span>
      </div>
    </header>
  );
}

/** The office hasn't chosen whom to sell to. */
export function SinCliente() {
  return (
    <div className={joinClasses("card pedido-factura-card", styles.tarjeta)}>
      <header className={joinClasses("card-header", styles.encabezado)}>
        <div className={styles.tituloFactura}>
          <h2>FACTURA</h2>
          <p>Detalle del pedido</p>
        </div>
      </header>
      <p className={styles.vacia}>Selecciona un cliente para iniciar la creación del pedido.</p>
    </div>
  );
}
