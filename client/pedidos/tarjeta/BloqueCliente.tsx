/*
 * Shows the client of an order on a coloured ground: names, address, price list, pending balance
 * and, where it is offered, the credit switch. The client's data come from the props, while the id
 * for the balance and all credit state come from factura. Rows without a value are mostly left
 * out, though phone and price list show "N/A" instead. The parent passes the quick actions as
 * children, which stand beside the data.
 */
import { type ReactNode, useId } from "react";
import { formatCop } from "#domain/dinero";
import { plegar } from "#domain/texto";
import { diaEscrito } from "#domain/tiempo";
import { SaldoPendienteCliente } from "../../cartera";
import { joinClasses } from "../../ui/joinClasses";
import { Casilla } from "../../ui/toolbar";
import type { PropsPedidoFactura } from "./propiedades";
import styles from "./tarjeta.module.css";
import type { Factura } from "./useFactura";

/** By the place of the client's order: two that follow each other differ. Each can be read in daylight. */
const TONOS_CLIENTE: readonly (readonly [fondo: string, texto: string])[] = [
  ["#EBF5FF", "#1F618D"],
  ["#E8F8F5", "#196F3D"],
  ["#F6EEF8", "#76448A"],
  ["#FEF9E7", "#7D6608"],
];

/**
 * Turns any whole position into one of the four tones: 5 gives 5 % 4 = 1, the second tone, and so
 * does -5. Fractions are cut off, and a missing position counts as 0. The pair after ?? covers an
 * index that finds nothing, such as NaN.
 */
function tonoDeCliente(orden = 0): { fondo: string; texto: string } {
  const [fondo, texto] = TONOS_CLIENTE[Math.abs(Math.trunc(orden)) % TONOS_CLIENTE.length] ?? ["", ""];
  return { fondo, texto };
}

interface Props {
  props: PropsPedidoFactura;
  factura: Factura;
  /** The quick actions where they stand beside the client. */
  children: ReactNode;
}

/** Who buys, at which prices and with how much credit. */
export function BloqueCliente({ props, factura, children }: Props) {
  const { selected, isAdminEditMode = false, currentListaPreciosDisplayName, currentListaPrecios } = props;
  // Without a client the whole block goes, the quick actions passed as children included.
  if (!selected) return null;
  const {
    nombre_negocio,
    nombre,
    nit,
    direccion = "",
    ciudad,
    barrio = "",
    celular,
    creditoUpdatedAt = "",
  } = selected;
  // The text colour is set on the outer element together with the background, since the two are
  // chosen as a pair.
  const { fondo, texto } = tonoDeCliente(props.clientOrderIndex);
  // Compared in folded form, so the constant has to stay in lower case and without the accent. Any
  // other demand of the client adds no row.
  const exigeElectronica = plegar(selected.exige) === "factura electronica";
  return (
    <div
      className={joinClasses("client-details-summary", styles.cliente)}
      style={{ background: fondo, color: texto }}
    >
      <div className={styles.datosCliente} data-colores-fijos>
        <strong>{nombre_negocio || nombre}</strong>
        {nombre_negocio && nombre && nombre !== nombre_negocio && <Dato nombre="Cliente">{nombre}</Dato>}
        {nit && <Dato nombre="NIT">{nit}</Dato>}
        <Dato nombre="Dirección">
          {direccion}
          {ciudad && ` (${ciudad})`}
        </Dato>
        {barrio.trim() && <Dato nombre="Barrio">{barrio.trim()}</Dato>}
        <Dato nombre="Celular">{celular || "N/A"}</Dato>
        <Dato nombre="Lista">{currentListaPreciosDisplayName || currentListaPrecios || "N/A"}</Dato>
        <SaldoPendienteCliente
          clienteId={factura.clienteId}
          revision={creditoUpdatedAt}
          permitirReporte={!isAdminEditMode}
        />
        {factura.credito.ofrecido && <Credito props={props} factura={factura} />}
        {selected.horario_recepcion?.trim() && (
          <Dato nombre="Horario recepción">{selected.horario_recepcion.trim()}</Dato>
        )}
        {exigeElectronica && <Dato nombre="Tipo factura">Factura electronica</Dato>}
      </div>
      {children}
    </div>
  );
}

/**
 * Keeps the bold label and its colon in one place for the rows that have a single value.
 */
function Dato({ nombre, children }: { nombre: string; children: ReactNode }) {
  return (
    <div>
      <b>{nombre}:</b> {children}
    </div>
  );
}

/**
 * Drawn only when credit is offered. A locked order hides the available credit but still shows the
 * switch, disabled, so that one can see how it was sold. During a save the switch is disabled too.
 * The due date and balance need both the switch on and a date.
 */
function Credito({ props, factura: { credito, bloqueada, guardando } }: Omit<Props, "children">) {
  const { creditoVencimiento, creditoSaldoPendiente = 0 } = props;
  // A generated id ties the label to its checkbox even if several cards stand on one page.
  const casilla = useId();
  return (
    <>
      {!bloqueada && <Dato nombre="Cupo disponible">{formatCop(credito.disponible)}</Dato>}
      <div className={styles.credito}>
        <label htmlFor={casilla}>
          <b>A crédito:</b> {credito.dias} días
        </label>
        <Casilla
          id={casilla}
          etiquetaAccesible="Venta a crédito"
          checked={credito.usar}
          disabled={bloqueada || guardando}
          onChange={({ target }) => credito.cambiar(target.checked)}
        />
      </div>
      {credito.usar && creditoVencimiento && (
        <div>
          <b>Vencimiento:</b> {diaEscrito(creditoVencimiento)} · <b>Saldo pendiente:</b>{" "}
          {formatCop(creditoSaldoPendiente)}
        </div>
      )}
    </>
  );
}
