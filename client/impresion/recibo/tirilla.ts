/*
 * Turns a sale into the narrow receipt of the till: title, styles and body, which the caller
 * writes out as a document. The body is put together from top to bottom out of header, sale data,
 * products, goods to take back, totals and footer. The print options for "receipt" decide which
 * parts appear, and the same options set the column widths, so that the tables for products and
 * totals line up. An order with electronic pages skips all of this and shows those pages instead.
 */
import type { PrintLayout } from "#domain/configuracion/ajustesApp";
import { formatCop } from "#domain/dinero";
import { aNumero, enCifras } from "#domain/numero";
import { formaDePagoDe } from "#domain/pedidos/formaDePago";
import { claseDeLinea, presentacionDe } from "#domain/pedidos/lineas";
import { MEDIOS_DE_PAGO } from "#domain/punto-venta/medios";
import { importesDePago } from "#domain/punto-venta/pago";
import type { PagoPuntoVenta } from "#domain/punto-venta/turno";
import { aTexto } from "#domain/texto";
import { type Hueco, html, type Markup } from "../html";
import { receiptColumnWidths } from "./anchosTirilla";
import { type ColumnaDeCifras, colocarCifras } from "./cifrasTirilla";
import { buildElectronicInvoicePagesHtml } from "./electronica";
import { estilosTirilla } from "./estilosTirilla";
import { lineasDelDocumento, printableLines } from "./lineas";
import { escalaDelLogo, opcionesDe } from "./opciones";
import type { DatosRecibo, LineaImpresa } from "./pedidoImpreso";
import {
  buildExchangePickupSectionHtml,
  cantidadDe,
  comentarioDe,
  exigeFacturaElectronica,
  filasDeTotales,
  logo,
  marcaDeCambio,
  marcasFinales,
  numeroDe,
  vendedorDe,
} from "./piezas";

/** The receipt of the till: paper of 72 mm. */
function buildReceiptBodyHtml(datos: DatosRecibo): Markup {
  const { pedido, ajustes } = datos;
  // This comes before anything else: when the order has its issued pages, they are the whole body,
  // and neither options nor lines are consulted.
  const original = buildElectronicInvoicePagesHtml(pedido);
  if (original) return original;
  const opciones = opcionesDe(ajustes, "receipt");
  // One list feeds products, exchanges and totals, so they speak of the same quantities. Only the
  // product table passes it through printableLines.
  const lineas = lineasDelDocumento(pedido);
  // In the totals the label spans 3 columns with a unit price and 2 without, and the amount spans
  // 2. That makes 5 or 4, as many as the product table has; change both together.
  return html`<main class="tirilla">
${encabezado(datos, opciones)}
<hr>
${datosDeLaVenta(datos, opciones)}
${tablaDeProductos(lineas, opciones)}
${buildExchangePickupSectionHtml(lineas)}
<table class="totales">
${columnas(opciones)}
${filasDeTotales(pedido, lineas).map(
  ({ etiqueta, importe, final }) => html`<tr${final && html` class="total"`}>
<td colspan="${opciones.showUnitPrice ? 3 : 2}">${etiqueta}</td>
<td colspan="2" class="cifra"><span>${importe}</span></td></tr>`,
)}</table>
${pie(datos)}
</main>`;
}

export function documentoTirilla(datos: DatosRecibo) {
  return {
    titulo: `Recibo Pedido ${numeroDe(datos.pedido)}`,
    estilos: estilosTirilla(opcionesDe(datos.ajustes, "receipt")),
    cuerpo: buildReceiptBodyHtml(datos),
  };
}

function encabezado({ ajustes }: DatosRecibo, opciones: PrintLayout): Markup {
  const { companyName, companyNit, companyAddress, companyPhone, logoUrl, printSettings } = ajustes;
  // The scale shrinks or widens both limits alike: at 0.5 the logo may take up 30mm by 35px.
  const escala = escalaDelLogo(ajustes);
  return html`<header>
${opciones.showLogo && logo(logoUrl, { ancho: `${60 * escala}mm`, alto: `${70 * escala}px` })}
<h1>${printSettings?.title || "Recibo de Pedido"}</h1>
${opciones.showCompanyName && companyName && html`<p class="empresa">${companyName}</p>`}
${opciones.showCompanyNit && companyNit && html`<p>NIT: ${companyNit}</p>`}
${opciones.showCompanyAddress && companyAddress && html`<p>${companyAddress}</p>`}
${opciones.showCompanyPhone && companyPhone && html`<p>Celular: ${companyPhone}</p>`}
</header>`;
}

function datosDeLaVenta({ pedido, ajustes, cliente }: DatosRecibo, opciones: PrintLayout): Markup {
  // This switch belongs to the print settings as a whole, not to the receipt's own options, and
  // counts as off when there are no settings.
  const { showSeller = false } = ajustes.printSettings ?? {};
  const { showClientName, showClientAddress, showClientId, showClientPhone } = opciones;
  const celular = pedido.vendedorCelular && ` - Cel: ${pedido.vendedorCelular}`;
  // Prints a row only if its option is on and there is a value, so no label stands alone. Rows
  // that pass true, such as the town, depend on the value alone.
  const siHay = (mostrar: boolean, etiqueta: string, valor: string | undefined) =>
    mostrar && valor ? renglon(etiqueta, valor) : "";
  // The name on the order goes before the one in the client's record. Business name and NIT show a
  // substitute text when empty, unlike the rows of siHay, which disappear.
  return html`<section class="datos">
${opciones.showOrderId && renglon("Factura #:", numeroDe(pedido))}
${opciones.showDateTime && renglon("Fecha:", [pedido.fecha, pedido.hora].filter(Boolean).join(" "))}
${showSeller && renglon("Vendedor:", [vendedorDe(pedido), celular])}
${showClientName && renglon("Negocio:", pedido.clienteNombre || cliente.nombre_negocio || "N/A")}
${siHay(showClientName, "Cliente:", cliente.nombre)}
${showClientId && renglon("NIT:", aTexto(cliente.nit).trim() || "No registrado")}
${siHay(showClientAddress, "Dir:", cliente.direccion)}
${siHay(showClientAddress, "Barrio:", cliente.barrio)}
${siHay(true, "Municipio:", cliente.ciudad || pedido.ciudad)}
${siHay(true, "Horario recepción:", aTexto(cliente.horario_recepcion).trim())}
${exigeFacturaElectronica(cliente) && renglon("Tipo factura:", "Factura electronica")}
${siHay(showClientAddress, "Segmento:", cliente.segmento)}
${siHay(showClientPhone, "Celular:", cliente.celular)}
</section>`;
}

function renglon(etiqueta: string, valor: Hueco): Markup {
  return html`<p><b>${etiqueta}</b> ${valor}</p>`;
}

function columnas(opciones: PrintLayout): Markup {
  const { producto, precio, cantidad, descuento, total } = receiptColumnWidths(opciones);
  // A column of width 0 gets no col element; otherwise the widths after it would shift to the
  // wrong cells.
  const anchos = [producto, precio, cantidad, descuento, total].filter((ancho) => ancho > 0);
  return html`<colgroup>${anchos.map((ancho) => html`<col style="width: ${ancho}%">`)}</colgroup>`;
}

function tablaDeProductos(lineas: readonly LineaImpresa[], opciones: PrintLayout): Markup {
  return html`<table class="productos">
${columnas(opciones)}
<thead><tr>
<th>Producto</th>${opciones.showUnitPrice && html`<th class="cifra">P.U.</th>`}
<th class="cantidad">Cant</th><th class="cifra">Desc.%</th><th class="cifra">Total</th>
</tr></thead>
${printableLines(lineas).map((linea) => buildReceiptItemHtml(linea, opciones))}
</table>`;
}

function buildReceiptItemHtml(linea: LineaImpresa, opciones: PrintLayout): Markup {
  const { nombre, sku } = linea;
  const { showPresentation, showSku, showEmpaque } = opciones;
  const todas = opciones.showUnitPrice ? 5 : 4;
  // Both a switched-off option and a line without packaging end up as an empty string, which is
  // what cifras needs as text.
  const empaque = (showEmpaque && linea.empaque) || "";
  const presentacion = presentacionDe(linea);
  const producto = html`${marcaDeCambio(linea)}<b>${nombre}</b>${showPresentation && presentacion && ` - ${presentacion}`}`;

  if (claseDeLinea(linea) === "devolucion") {
    // For a return, packaging and SKU go into the product's own row, between the name and the
    // marks. "UN" isn't worth printing there.
    const detalles = html`${empaque && empaque !== "UN" && ` (${empaque})`}${showSku && sku && html` <span class="sku">SKU: ${sku}</span>`}`;
    // The first cell of the second row stays empty, so the figures are placed as beside no
    // packaging.
    return html`<tbody>
<tr><td colspan="${todas}">${producto}${marcasFinales(linea, opciones, detalles)}</td></tr>
<tr><td></td>${cifras(linea, opciones, "")}</tr>
</tbody>`;
  }
  // Here packaging stands to the left of the figures and the SKU has a row of its own. The spans
  // of 5 or 4 must match the cells that cifras returns plus this first one.
  return html`<tbody>
<tr><td colspan="${todas}">${producto}${marcasFinales(linea, opciones)}</td></tr>
<tr><td class="empaque">${empaque}</td>${cifras(linea, opciones, empaque)}</tr>
${showSku && sku && html`<tr><td colspan="${todas}" class="sku">SKU: ${sku}</td></tr>`}
</tbody>`;
}

/** The numbers of a line, beside its packaging. */
function cifras(linea: LineaImpresa, opciones: PrintLayout, empaque: string): Markup {
  // A discount of 0 or less leaves its cell empty; 12.5 prints as "12,5%".
  const descuento = aNumero(linea.descuento);
  const textos = {
    precio: opciones.showUnitPrice ? formatCop(linea.precio) : "",
    cantidad: cantidadDe(linea),
    descuento: descuento > 0 ? `${enCifras(descuento, 2)}%` : "",
    total: formatCop(linea.subtotal),
  };
  // Size and shift of each figure come from colocarCifras, which is told the packaging because it
  // shares the row. Without unit prices that cell is left out altogether, not just emptied, to
  // keep the row at 4 cells.
  return html`${colocarCifras(textos, opciones, empaque).map(
    ({ columna, texto, tamano, corridaMm }) =>
      (columna !== "precio" || opciones.showUnitPrice) &&
      html`<td class="cifra ${CLASES[columna]}"><span style="font-size: ${tamano}em; right: ${corridaMm}mm">${texto}</span></td>
`,
  )}`;
}

/**
 * Being a Record over the column type, this stops compiling if a column is added without its
 * class.
 */
const CLASES: Readonly<Record<ColumnaDeCifras, string>> = {
  precio: "",
  cantidad: "cantidad negrita",
  descuento: "",
  total: "negrita",
};

function pie(datos: DatosRecibo): Markup {
  const { pedido, ajustes } = datos;
  // Without print settings comments stay hidden, even if the order has one.
  const { showComments = false, footerText } = ajustes.printSettings ?? {};
  const comentario = comentarioDe(pedido);
  // The cancelled notice is tied to puntoVenta: an order with that state but from outside the till
  // doesn't show it.
  return html`<footer>
<p>Forma de Pago: ${formaDePagoDe(datos.pedido, datos.formasDePago)}</p>
${pedido.puntoVenta && pagoEnCaja(pedido.puntoVenta)}
${pedido.puntoVenta && pedido.estado === "ANULADO" && html`<p><b>VENTA DEVUELTA / ANULADA</b></p>`}
${showComments && comentario !== "" && html`<p class="comentario">Comentarios: ${comentario}</p>`}
<p>${footerText}</p>
</footer>`;
}

function pagoEnCaja({ cajaNombre, usuarioNombre, pago }: PagoPuntoVenta): Markup {
  const { efectivoEntregado, cambio, referencia } = pago;
  const importes = importesDePago(pago);
  // Each means of payment gets its row, also one with an amount of zero, in the order of
  // MEDIOS_DE_PAGO.
  return html`<p>Caja: ${cajaNombre} · ${usuarioNombre}</p>
${MEDIOS_DE_PAGO.map(
  ({ medio, nombre }) => html`<p>${nombre}: ${formatCop(importes[medio])}</p>
`,
)}
<p>Entregado: ${formatCop(efectivoEntregado)}</p>
<p><b>Cambio: ${formatCop(cambio)}</b></p>
${referencia && html`<p>Referencia: ${referencia}</p>`}`;
}
