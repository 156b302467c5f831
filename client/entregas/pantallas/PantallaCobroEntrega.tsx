/*
 * Gathers what happens at one client's door: the goods handed over, the amount due, the payment,
 * the remarks, and the ways out when delivery fails. The amounts are worked out from the cobro at
 * each render, and every edit goes to the panel as a dispatch. CONTINUAR only moves on to the
 * survey, where the delivery is booked. Reenvío and Anular set tipoNovedad, and that value opens
 * DialogoNovedad.
 */
import { CircleAlert, CircleX, X } from "lucide-react";
import { motivoDeCobrarRegalo } from "#domain/pedidos/reparto";
import type { CuentasTesoreria } from "../../services";
import { importe } from "../importe";
import { nombresDeCliente } from "../nombres";
import { type Cobro, cobroInvalido, desgloseDeCobro, esACredito } from "../panel/cobro";
import { clienteDe, vaEnCamino } from "../panel/estado";
import { useEstadoPanel, usePanel } from "../panel/PanelContext";
import { Boton } from "../piezas/Boton";
import { Tarjeta } from "../piezas/Tarjeta";
import styles from "./cobro.module.css";
import { DialogoNovedad } from "./DialogoNovedad";
import { FilaProductoEntrega } from "./FilaProductoEntrega";
import { MetodoPago } from "./MetodoPago";

interface Props {
  cobro: Cobro;
  cuentasRecaudo: CuentasTesoreria;
}

/** One order at its client's door. */
export function PantallaCobroEntrega({ cobro, cuentasRecaudo }: Props) {
  const { panel } = usePanel();
  // lineas, cobro.lineasEntrega and the order's items are read by one shared index, so all three
  // must keep the same order. A missing value is shown as 0, and a missing item reaches the row as
  // undefined. The rebajas are keyed by nombre, so their names must differ.
  const { lineas, rebajas, total, aFavor, saldoSinUsar } = desgloseDeCobro(cobro);
  // Weighs the order as it was placed against what is now handed over. An empty text means there
  // is nothing to say, and with a total of 0 the text isn't shown either.
  const regalo = motivoDeCobrarRegalo(cobro.pedidoEnEntrega.items, cobro.lineasEntrega);
  // The disabled fieldset shuts the form controls inside it at once while this delivery is on its
  // way, those of MetodoPago included. The heading and the dialog stand outside: he can still
  // leave the screen, and DialogoNovedad has to check vaEnCamino for itself.
  return (
    <>
      <Encabezado cobro={cobro} />
      <fieldset className={styles.entrega} disabled={useEstadoPanel(vaEnCamino)}>
        <Tarjeta className={styles.productos}>
          <table>
            <thead>
              <tr>
                <th>PRODUCTO</th>
                <th>CANT</th>
                <th>PRECIO</th>
              </tr>
            </thead>
            <tbody>
              {cobro.lineasEntrega.map((linea, posicion) => (
                <FilaProductoEntrega
                  // biome-ignore lint/suspicious/noArrayIndexKey: a product may stand on two lines, and lines never move
                  key={posicion}
                  linea={linea}
                  posicion={posicion}
                  pedida={cobro.pedidoEnEntrega.items?.[posicion]}
                  valor={lineas[posicion] ?? 0}
                />
              ))}
            </tbody>
            {rebajas.length > 0 && (
              <tfoot>
                {rebajas.map(({ nombre, valor }) => (
                  <tr key={nombre}>
                    <th scope="row" colSpan={2}>
                      {nombre}
                    </th>
                    <td>−{importe(valor)}</td>
                  </tr>
                ))}
              </tfoot>
            )}
          </table>
        </Tarjeta>
        <Tarjeta oscura className={styles.total}>
          <span>{esACredito(cobro) ? "Valor a crédito" : "Total a cobrar"}</span>
          <strong>{importe(total)}</strong>
        </Tarjeta>
        {total > 0 && regalo !== "" && <p className={styles.regalos}>{regalo}</p>}
        {aFavor > 0 && (
          <p className={styles.aFavor}>Al recibir la mercancía se abonan {importe(aFavor)} al cliente</p>
        )}
        {/* He was told to pay less, and for more goods. */}
        {total > 0 && saldoSinUsar > 0 && (
          <p className={styles.aFavor}>
            Su saldo a favor de {importe(saldoSinUsar)} supera esta entrega: le queda completo para otra
            compra
          </p>
        )}
        <MetodoPago cobro={cobro} cuentasRecaudo={cuentasRecaudo} />
        <Tarjeta className={styles.observaciones}>
          <label>
            Observaciones
            <textarea
              data-control-size="standard"
              placeholder="Comentario opcional..."
              value={cobro.observacionesEntrega}
              onChange={({ target }) =>
                panel.despachar({ tipo: "cobroCambiado", cambio: { observacionesEntrega: target.value } })
              }
            />
          </label>
        </Tarjeta>
        <Boton
          variante="principal"
          className={styles.continuar}
          disabled={cobroInvalido(cobro, cuentasRecaudo)}
          onClick={() => panel.despachar({ tipo: "vistaElegida", vista: "ENCUESTA_NPS" })}
        >
          CONTINUAR
        </Boton>
        <Problemas />
      </fieldset>
      {cobro.tipoNovedad && <DialogoNovedad cobro={cobro} tipo={cobro.tipoNovedad} />}
    </>
  );
}

/**
 * Names the client and gives the way back to the manifest. Closing dispatches a change of view and
 * nothing else.
 */
function Encabezado({ cobro: { pedidoEnEntrega } }: { cobro: Cobro }) {
  const { panel } = usePanel();
  // Selected from the panel's state and not from the order, so the heading follows a client record
  // that changes while the screen is open.
  const cliente = useEstadoPanel((estado) => clienteDe(estado.clientesPorCodigo, pedidoEnEntrega.clienteId));
  // nombre can be empty, and then the second line is left out.
  const { titulo, nombre } = nombresDeCliente(pedidoEnEntrega, cliente, ["nombre_negocio", "nombre"]);
  return (
    <Tarjeta className={styles.encabezado}>
      <small>Entregando a</small>
      <h1>{titulo}</h1>
      {nombre && <p>{nombre}</p>}
      <button
        type="button"
        className={styles.cerrar}
        data-control-size="standard"
        data-control-kind="icon"
        aria-label="Cerrar entrega"
        onClick={() => panel.despachar({ tipo: "vistaElegida", vista: "MANIFIESTO_VIEW" })}
      >
        <X aria-hidden="true" />
      </button>
    </Tarjeta>
  );
}

/**
 * The two ways to leave the order undelivered. A button only opens the dialog of its kind; nothing
 * is registered until a reason is confirmed there.
 */
function Problemas() {
  const { panel } = usePanel();
  // Returns the click handler for one kind. The reason is blanked together with the change of kind
  // because both kinds share motivoNovedad: one picked under Reenvío and then called off would
  // still be there when Anular opens, and Confirmar would be open with no fitting reason marked.
  const abrir = (tipoNovedad: "REENVIO" | "ANULAR") => () =>
    panel.despachar({ tipo: "cobroCambiado", cambio: { tipoNovedad, motivoNovedad: "" } });
  return (
    <div className={styles.problemas}>
      <p>¿Problemas con la entrega?</p>
      <div className={styles.decision}>
        <Boton variante="claro" onClick={abrir("REENVIO")}>
          <CircleAlert size={18} aria-hidden="true" />
          Reenvío
        </Boton>
        <Boton variante="peligro" onClick={abrir("ANULAR")}>
          <CircleX size={18} aria-hidden="true" />
          Anular
        </Boton>
      </div>
    </div>
  );
}
