/*
 * Turns an order's sums into the rows under its lines, from the product subtotal down to the
 * amount to pay, and tells how a returned electronic invoice stands. Each row goes through
 * FilaTotal, which reads a context to become a table row or a block, so the other components
 * needn't know where they are drawn. An electronic document switches the source: its own base, tax
 * and credit note replace the discount, return and reward rows. The reward and balance rows also
 * carry the links that change them.
 */
import { createContext, type ReactNode, useContext } from "react";
import { formatCop } from "#domain/dinero";
import { aNumero } from "#domain/numero";
import { netoElectronico, notaCreditoDe } from "#domain/pedidos/documentoElectronico";
import type { SumasDeFactura } from "#domain/pedidos/filasFactura";
import { usePermissions } from "../../auth";
import styles from "./lineas.module.css";
import type { Factura } from "./useFactura";

/** Whether the totals end a table or stand under a list. */
export const EnTablaContext = createContext(false);

export function FilaTotal({
  etiqueta,
  valor,
  final = false,
  posible = false,
}: {
  etiqueta: ReactNode;
  /** Absent where the text says it all. */
  valor?: ReactNode;
  final?: boolean;
  /** What the client could still use: no part of the sum. */
  posible?: boolean;
}) {
  // Without a provider the context is false and the row is a block. Only an undefined valor is
  // left out; a 0 would still be drawn.
  if (!useContext(EnTablaContext)) {
    return (
      <div className={styles.total} data-final={final} data-posible={posible}>
        <span>{etiqueta}</span>
        {valor !== undefined && <strong>{valor}</strong>}
      </div>
    );
  }
  // Both forms fill eight columns: 6 for the label, 1 for the value and 1 empty, or 7 for the
  // label and 1 empty. A change in the table's columns has to be followed here.
  return (
    <tr className={styles.total} data-final={final} data-posible={posible}>
      <th scope="row" colSpan={valor === undefined ? 7 : 6}>
        {etiqueta}
      </th>
      {valor !== undefined && <td>{valor}</td>}
      <td />
    </tr>
  );
}

/**
 * Sums of fractions can leave a tiny remainder. Amounts up to this one, itself included, open no
 * row: 0.004 stays hidden, 0.02 shows.
 */
const DESPRECIABLE = 0.01;
const menos = (importe: number) => `− ${formatCop(importe)}`;

interface Props {
  factura: Factura;
  sumas: SumasDeFactura;
  /** The rewards that the client could use now. */
  recompensas: ReactNode;
}

/** From what the products cost to what there is to pay. */
export function Totales({ factura, sumas, recompensas }: Props) {
  const { documento, importeFinal, aFavor } = factura;
  const hayDescuento = sumas.descuento > DESPRECIABLE;
  // Returns are summed as a negative amount, hence the reversed comparison. It is also why their
  // row adds no minus sign, while the discount, a positive amount, gets one.
  const hayDevolucion = sumas.devoluciones < -DESPRECIABLE;
  return (
    <>
      {documento ? (
        <TotalesElectronicos factura={factura} />
      ) : (
        <>
          {(hayDescuento || hayDevolucion) && (
            <FilaTotal etiqueta="Subtotal Productos" valor={formatCop(sumas.bruto)} />
          )}
          {hayDescuento && <FilaTotal etiqueta="Descuento Total" valor={`- ${formatCop(sumas.descuento)}`} />}
          {hayDevolucion && <FilaTotal etiqueta="Desc. Devolución" valor={formatCop(sumas.devoluciones)} />}
        </>
      )}
      {recompensas}
      {!documento && <FilaRecompensa factura={factura} />}
      <FilaSaldo factura={factura} />
      <FilaTotal final etiqueta={documento ? "Total" : "Total Final"} valor={formatCop(importeFinal)} />
      {aFavor > 0 && (
        <FilaTotal etiqueta={`Al recibir la mercancía se abonan ${formatCop(aFavor)} al cliente`} />
      )}
    </>
  );
}

function TotalesElectronicos({ factura: { documento } }: { factura: Factura }) {
  // Totales has already checked this; the test here narrows the type for the calls below.
  if (!documento) return null;
  // The note takes a row only once it is issued and worth more than 0. One without a number is
  // labelled as pending.
  const nota = notaCreditoDe(documento);
  return (
    <>
      <FilaTotal etiqueta="Subtotal" valor={formatCop(aNumero(documento.baseTotal))} />
      <FilaTotal etiqueta="IVA" valor={formatCop(aNumero(documento.ivaTotal))} />
      {nota.emitida && nota.total > 0 && (
        <FilaTotal
          etiqueta={`Nota crédito ${nota.numero || "pendiente de emisión"}`}
          valor={`- ${formatCop(nota.total)}`}
        />
      )}
    </>
  );
}

function FilaRecompensa({ factura: { recompensa, bloqueada, guardando } }: { factura: Factura }) {
  const { has } = usePermissions();
  const { descuento, codigo } = recompensa;
  // One that gives nothing on these products stays in sight: the order can't go with it.
  if (descuento <= 0 && (bloqueada || codigo === "")) return null;
  // With a discount of 8000 the value is that amount after a minus; with a code but a discount of
  // 0 it reads "No aplica", and the link to remove it remains while the order is open.
  return (
    <FilaTotal
      etiqueta={
        <>
          ★ Recompensa
          {!bloqueada && has("fidelizacion:canjear") && (
            <Enlace
              etiqueta="Quitar recompensa"
              disabled={guardando || recompensa.verificando}
              onClick={recompensa.quitar}
            >
              Quitar
            </Enlace>
          )}
        </>
      }
      valor={descuento > 0 ? menos(descuento) : "No aplica"}
    />
  );
}

function FilaSaldo({ factura: { saldo } }: { factura: Factura }) {
  if (!saldo.visible) return null;
  // Names the opposite of the present state: with the balance in use the link says "Quitar" and
  // its click passes false to cambiarUso.
  const accion = saldo.usar ? "Quitar" : "Aplicar";
  // An applied balance is shown as a deduction. With nothing applied the value is what is
  // available, without a minus, since it takes nothing off the total.
  return (
    <FilaTotal
      etiqueta={
        <>
          Saldo a favor
          {saldo.ajustable && (
            <Enlace etiqueta={`${accion} saldo a favor`} onClick={() => saldo.cambiarUso(!saldo.usar)}>
              {accion}
            </Enlace>
          )}
        </>
      }
      valor={saldo.aplicado > 0 ? menos(saldo.aplicado) : formatCop(saldo.disponible)}
    />
  );
}

function Enlace({
  etiqueta,
  ...boton
}: {
  etiqueta: string;
  disabled?: boolean;
  onClick: () => void;
  children: ReactNode;
}) {
  // The spread comes first, so the fixed attributes win over it; it also brings the children. The
  // label tells assistive technology what a bare "Quitar" refers to.
  return (
    <button
      {...boton}
      type="button"
      data-control-size="custom"
      data-thumb-room
      className={styles.enlace}
      aria-label={etiqueta}
    />
  );
}

/** Where the return of goods on an electronic invoice stands. */
export function AvisoNotaCredito({
  factura: { documento },
  totalFinal,
}: {
  factura: Factura;
  totalFinal: number;
}) {
  if (!documento) return null;
  const nota = notaCreditoDe(documento);
  // A document without a returned amount gets no notice.
  if (nota.total <= 0) return null;
  const valor = formatCop(nota.total);
  const neto = formatCop(netoElectronico(documento, totalFinal));
  // The keys have to match the values of nota.estado, which picks one below. A note to be looked
  // into ends with its error if there is one, otherwise with a full stop.
  const mensajes = {
    "por-revisar": `La devolución está registrada, pero la nota crédito requiere revisión${nota.error ? `: ${nota.error}` : "."}`,
    emitida: `Devolución aplicada por ${valor}. El cliente queda con un neto de ${neto}.`,
    "en-proceso": `El entregador registró la devolución por ${valor}. La nota crédito está en proceso y el neto esperado del cliente es ${neto}.`,
  };
  return (
    <div className={styles.notaCredito} data-estado={nota.estado}>
      <strong>
        Factura {documento.numero} → Nota crédito {nota.numero || "pendiente"}
      </strong>
      <p>{mensajes[nota.estado]}</p>
    </div>
  );
}
