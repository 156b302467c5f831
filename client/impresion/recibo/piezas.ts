import type { PrintLayout } from "#domain/configuracion/ajustesApp";
import { formatCop } from "#domain/dinero";
import { aNumero } from "#domain/numero";
import { claseDeLinea, deOtraBodega, presentacionDe } from "#domain/pedidos/lineas";
import { formatoCantidadPos } from "#domain/punto-venta/formato";
import { aTexto, plegar, primerTexto } from "#domain/texto";
import { type Hueco, html, type Markup } from "../html";
import { cobroEnParte, esLineaCambiada, hayImporte, sumarLineas, unidadesDe } from "./lineas";
import type { LineaImpresa, PedidoImpreso } from "./pedidoImpreso";

/** What the receipt and the letter have in common. */

export function numeroDe({ facturaNum, id }: PedidoImpreso): string {
  return aTexto(facturaNum) || aTexto(id);
}

/** Who sold it, as in every list of orders: a colleague may have typed it. */
export function vendedorDe(pedido: PedidoImpreso): string {
  return primerTexto(pedido, ["vendedorNombre", "creadoPor"]) || "N/A";
}

export function comentarioDe(pedido: PedidoImpreso): string {
  return primerTexto(pedido, ["comentario", "notas", "observaciones"]);
}

export function cantidadDe(linea: { unidades?: unknown; qty?: unknown }): string {
  return formatoCantidadPos(unidadesDe(linea));
}

/** How a line's description begins. */
export function marcaDeCambio({ cambioRol, tag }: LineaImpresa): Hueco {
  return cambioRol && html`<small class="cambio">${tag}</small> `;
}

const SIN_INTERES = ["reponer", "base"];

/** How it ends: what came of the line at the door, its label, from where it is loaded, and what happens to goods that come back. */
export function marcasFinales(
  linea: LineaImpresa,
  { showTags }: Pick<PrintLayout, "showTags">,
  /** What stands between the product and its label. */
  entretanto: Hueco = "",
): Hueco {
  const { entregaTag, tag, cambioRol, cambioRecibido, reintegrarInventario } = linea;
  const conEtiqueta = showTags && !cambioRol && tag && !SIN_INTERES.includes(tag.toLowerCase());
  const devuelta = claseDeLinea(linea) === "devolucion";
  const bodega = deOtraBodega(linea);
  return [
    entregaTag &&
      html`<small class="entrega ${entregaTag === "PARCIAL" ? "parcial" : "no-recibido"}">[${entregaTag}]</small>`,
    entretanto,
    conEtiqueta && html` <i>(${tag})</i>`,
    bodega && html` <small class="nota">${bodega}</small>`,
    devuelta && (conEtiqueta ? " " : html`<br>`),
    devuelta &&
      html`<span class="reintegro ${reintegrarInventario === false ? "no" : "si"}">${textoReintegro(reintegrarInventario !== false)}</span>`,
    cambioRol === "recoger" &&
      cambioRecibido &&
      html`<small class="nota">${textoReintegro(cambioRecibido.reintegrarInventario === true)}. Motivo: ${cambioRecibido.motivo}</small>`,
  ];
}

function textoReintegro(reintegra: boolean): string {
  return reintegra ? "SÍ REINTEGRA INVENTARIO" : "NO REINTEGRA INVENTARIO";
}

/** What the driver or the cashier takes back in exchange; nothing without exchanges. */
export function buildExchangePickupSectionHtml(lineas: readonly LineaImpresa[]): Hueco {
  const recibidos = lineas.flatMap((linea) =>
    esLineaCambiada(linea) && linea.cambioRecibido ? [linea.cambioRecibido] : [],
  );
  if (recibidos.length === 0) return "";
  return html`<table class="recoger">
<colgroup><col><col class="cuantos"></colgroup>
<thead><tr><th colspan="2">CAMBIOS A RECOGER</th></tr></thead>
<tbody>${recibidos.map(
    ({ nombre, sku, reintegrarInventario, motivo, unidades, ...recibido }) => html`<tr>
<td><b>${[nombre, presentacionDe(recibido)].filter(Boolean).join(" - ")}</b><br>SKU: ${sku}<br><b>${textoReintegro(reintegrarInventario === true)}</b><br>Motivo: ${motivo}</td>
<td class="cuantos">CANTIDAD<br><b>${formatoCantidadPos(aNumero(unidades))}</b></td>
</tr>`,
  )}</tbody>
</table>`;
}

export interface FilaTotal {
  etiqueta: string;
  importe: string;
  /** The line that the client looks for. */
  final?: boolean;
}

/** From what the goods cost to what is paid. Sums that tell nothing new are left out. */
export function filasDeTotales(pedido: PedidoImpreso, lineas: readonly LineaImpresa[]): FilaTotal[] {
  const { bruto, descuento, devoluciones, total } = sumarLineas(lineas);
  const cobro = cobroEnParte(pedido);
  const premio = cobro ? cobro.recompensa : aNumero(pedido.descuentoFidelizacion);
  const saldo = cobro ? cobro.saldoFavor : aNumero(pedido.saldoFavorAplicado);
  const conDescuento = descuento > 0 && hayImporte(descuento);
  const conDevoluciones = devoluciones < 0 && hayImporte(devoluciones);
  const aPagar = total - premio;
  const filas: (FilaTotal | false)[] = [
    (conDescuento || conDevoluciones) && { etiqueta: "SUBTOTAL PRODUCTOS:", importe: formatCop(bruto) },
    conDescuento && { etiqueta: "DESCUENTO:", importe: `-${formatCop(descuento)}` },
    conDevoluciones && { etiqueta: "DESC. DEVOLUCIÓN:", importe: formatCop(devoluciones) },
    premio > 0 && { etiqueta: "Beneficio de fidelización", importe: `− ${formatCop(premio)}` },
    saldo > 0 && { etiqueta: "Saldo a favor", importe: `− ${formatCop(saldo)}` },
    {
      etiqueta: "TOTAL:",
      importe: formatCop(saldo > 0 ? Math.max(0, aPagar - saldo) : aPagar),
      final: true,
    },
  ];
  return filas.filter((fila) => fila !== false);
}

/** Whether two names are one to the eye. */
export function mismoNombre(uno: string, otro: string): boolean {
  const visto = (texto: string) => texto.normalize("NFKC").replace(/\s+/g, " ").trim().toLowerCase();
  return visto(uno) === visto(otro);
}

export function exigeFacturaElectronica({ exige }: { exige?: string }): boolean {
  return plegar(exige) === "factura electronica";
}

/** A picture that is shown no larger than this; what isn't there leaves nothing. */
export function logo(url: string | undefined, maximo: { ancho: string; alto: string }): Markup | "" {
  if (!url) return "";
  return html`<img src="${url}" alt="" style="max-width: min(${maximo.ancho}, 100%); max-height: ${maximo.alto}">`;
}
