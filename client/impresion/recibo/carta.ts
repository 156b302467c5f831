/*
 * Builds the letter-size document of an order as a title, a style sheet and a body. The order's
 * lines are worked out once and then feed the product table, the pickup section and the totals,
 * while the print options decide which pieces appear. An order tied to an electronic invoice takes
 * another path: its body is the provider's pages and none of the delivery note is built.
 */
import type { PrintLayout } from "#domain/configuracion/ajustesApp";
import { formatCop } from "#domain/dinero";
import { aNumero } from "#domain/numero";
import { formaDePagoDe } from "#domain/pedidos/formaDePago";
import { esKit, presentacionDe } from "#domain/pedidos/lineas";
import { aTexto, primerTexto } from "#domain/texto";
import { type Hueco, html, type Markup } from "../html";
import { buildElectronicInvoicePagesHtml } from "./electronica";
import { estilosCarta } from "./estilosCarta";
import { lineasDelDocumento, printableLines } from "./lineas";
import { escalaDelLogo, opcionesDe } from "./opciones";
import type { DatosRecibo, LineaImpresa, PedidoImpreso } from "./pedidoImpreso";
import {
  buildExchangePickupSectionHtml,
  cantidadDe,
  comentarioDe,
  filasDeTotales,
  logo,
  marcaDeCambio,
  marcasFinales,
  mismoNombre,
  numeroDe,
  vendedorDe,
} from "./piezas";

/** The delivery note on letter paper, which the client signs. */
function buildLetterBodyHtml(datos: DatosRecibo): Markup {
  const { pedido, ajustes } = datos;
  // Asked first, because these pages replace the whole note. The builder throws when the order is
  // tied to the provider but has no pages, so no delivery note is printed in their place.
  const original = buildElectronicInvoicePagesHtml(pedido);
  if (original) return original;
  const opciones = opcionesDe(ajustes, "letter");
  // For an order delivered in part these are the units that stayed with the client. Table, pickup
  // section and totals must share this one list, or the sums would not match the rows.
  const lineas = lineasDelDocumento(pedido);
  // Without printSettings the comments stay hidden, even if the order has some.
  const { showComments = false, footerText } = ajustes.printSettings ?? {};
  const comentario = comentarioDe(pedido);
  return html`<section class="remision" data-pie="${pieDeHoja(pedido, opciones)}">
${encabezado(datos, opciones)}
<div class="partes">
${datosDelCliente(datos, opciones)}
${datosDelDocumento(datos, opciones)}
</div>
${tablaDeProductos(lineas, opciones)}
${buildExchangePickupSectionHtml(lineas)}
<div class="cierre">
<table class="totales">${filasDeTotales(pedido, lineas).map(
    ({ etiqueta, importe, final }) =>
      html`<tr${final && html` class="total"`}><td>${etiqueta}</td><td>${importe}</td></tr>`,
  )}</table>
<div class="firmas"><p>ELABORADO POR</p><p>ACEPTADA, FIRMA Y/O SELLO Y FECHA</p></div>
<footer>
${showComments && comentario !== "" && html`<h2>Comentarios:</h2><p class="comentario">${comentario}</p>`}
<p>${footerText}</p>
</footer>
</div>
</section>`;
}

/**
 * The styles are those of the delivery note even when the body holds electronic pages. They don't
 * clash, since the note's page rules hang on the .remision class and each electronic sheet names a
 * page of its own.
 */
export function documentoCarta(datos: DatosRecibo) {
  const opciones = opcionesDe(datos.ajustes, "letter");
  return {
    titulo: `Factura ${numeroDe(datos.pedido)}`,
    estilos: estilosCarta(opciones, pieDeHoja(datos.pedido, opciones)),
    cuerpo: buildLetterBodyHtml(datos),
  };
}

/** Sheets get separated, and only the last one is signed: each bears the number of its invoice. */
function pieDeHoja(pedido: PedidoImpreso, { showOrderId }: PrintLayout): string {
  // The same text goes into the section's data-pie and into the style sheet's page margin. With
  // the number hidden it is empty, and the foot of the sheet stays blank.
  return showOrderId ? `No. ${numeroDe(pedido)}` : "";
}

function encabezado({ pedido, ajustes }: DatosRecibo, opciones: PrintLayout): Markup {
  const { companyName, companyNit, companyAddress, companyPhone, logoUrl } = ajustes;
  // The factor runs from 0.5 to 1.5 and applies to both sides of a 90 by 60 px box: a logoScale of
  // 150 gives 135 by 90 px.
  const escala = escalaDelLogo(ajustes);
  // The three div cells are written even when their contents are hidden, because the header is a
  // grid of three columns and a missing cell would shift the others. A company detail needs both
  // its option and a value.
  return html`<header>
<div>${opciones.showLogo && logo(logoUrl, { ancho: `${90 * escala}px`, alto: `${60 * escala}px` })}</div>
<div class="empresa">
${opciones.showCompanyName && companyName && html`<p class="nombre">${companyName}</p>`}
${opciones.showCompanyNit && companyNit && html`<p>NIT ${companyNit}</p>`}
${opciones.showCompanyAddress && companyAddress && html`<p>${companyAddress}</p>`}
${opciones.showCompanyPhone && companyPhone && html`<p>Tel: ${companyPhone}</p>`}
</div>
<div class="numero">
<h1>REMISIÓN</h1>
${opciones.showOrderId && html`<p>No. ${numeroDe(pedido)}</p>`}
</div>
</header>`;
}

function datosDelCliente({ pedido, ajustes, cliente }: DatosRecibo, opciones: PrintLayout): Markup {
  const { showClientAddress, showClientName, showClientId, showClientPhone } = opciones;
  const { showSeller = false } = ajustes.printSettings ?? {};
  // The name kept in the order is listed ahead of the client's business name and personal name.
  // The keys a, b and c only set that order.
  const negocio =
    primerTexto({ a: pedido.clienteNombre, b: cliente.nombre_negocio, c: cliente.nombre }, ["a", "b", "c"]) ||
    "N/A";
  // Printed under the business name only when it differs from it, so a client known by one name
  // isn't named twice.
  const persona = aTexto(cliente.nombre).trim();
  // The showClientAddress option hides street and district but not the city, which comes from the
  // client or else from the order. Empty parts are dropped before joining, so no stray commas
  // appear, and with nothing left the row is omitted.
  const direccion = [
    ...(showClientAddress ? [cliente.direccion, cliente.barrio] : []),
    cliente.ciudad || pedido.ciudad,
  ].filter(Boolean);
  const nit = aTexto(cliente.nit).trim() || "No registrado";
  // A hidden phone counts as a missing one. The tax number shares the phone's row when there is
  // one and gets its own row otherwise, so it is printed once either way.
  const telefono = showClientPhone ? cliente.celular : undefined;
  const recepcion = aTexto(cliente.horario_recepcion).trim();
  // Name and phone are joined by a dot, or stand alone if the other is missing. With both missing,
  // the seller's row is still printed, empty.
  const vendedor = [vendedorDe(pedido), pedido.vendedorCelular].filter(Boolean).join(" · ");
  return html`<table class="cliente">
${showClientName && fila("SEÑOR(ES)", [negocio, persona !== "" && !mismoNombre(persona, negocio) && html`<br>${persona}`])}
${direccion.length > 0 && fila("DIRECCIÓN", direccion.join(", "))}
${telefono && fila("TELÉFONO", [telefono, showClientId && html` <b>NIT</b> ${nit}`])}
${!telefono && showClientId && fila("NIT", nit)}
${recepcion !== "" && fila("RECEPCIÓN", recepcion)}
${showClientAddress && cliente.segmento && fila("SEGMENTO", cliente.segmento)}
${showSeller && fila("VENDEDOR", vendedor)}
</table>`;
}

function fila(etiqueta: string, valor: Hueco): Markup {
  return html`<tr><th>${etiqueta}</th><td>${valor}</td></tr>`;
}

function datosDelDocumento(datos: DatosRecibo, { showDateTime }: PrintLayout): Markup {
  const { fecha, hora, estado } = datos.pedido;
  const momento = [fecha, hora].filter(Boolean).join(" ");
  return html`<dl>
${showDateTime && html`<dt>FECHA DEL DOCUMENTO</dt><dd>${momento}</dd>`}
<dt>FORMA DE PAGO</dt><dd>${formaDePagoDe(datos.pedido, datos.formasDePago)}</dd>
<dt>ESTADO</dt><dd>${estado}</dd>
</dl>`;
}

/**
 * Rows are numbered after printableLines has moved exchanged products to the end, so the numbers
 * run on without gaps. The fixed widths add up to 62% with all columns shown, which leaves 38% for
 * the item; without unit and price it gets 66%. Headings and cells must appear under the same
 * conditions, or the columns would slip.
 */
function tablaDeProductos(lineas: readonly LineaImpresa[], opciones: PrintLayout): Markup {
  const { showUnitPrice } = opciones;
  return html`<table class="productos">
<thead><tr>
<th style="width: 4%">#</th><th>Ítem</th>
${conUnidad(opciones) && html`<th style="width: 16%">Unidad</th>`}
${showUnitPrice && html`<th class="cifra" style="width: 12%">Precio Unit.</th>`}
<th class="cifra" style="width: 8%">Cantidad</th>
<th class="cifra" style="width: 9%">Descuento</th>
<th class="cifra" style="width: 13%">Subtotal</th>
</tr></thead>
<tbody>${printableLines(lineas).map((linea, posicion) => buildLetterItemRowHtml(linea, posicion + 1, opciones))}</tbody>
</table>`;
}

/**
 * Presentation and packaging share one column. Heading and rows both ask here, which keeps their
 * cell counts equal.
 */
function conUnidad({ showPresentation, showEmpaque }: PrintLayout): boolean {
  return showPresentation || showEmpaque;
}

function buildLetterItemRowHtml(linea: LineaImpresa, numero: number, opciones: PrintLayout): Markup {
  const { nombre, sku, empaque } = linea;
  const { showSku, showUnitPrice, showEmpaque } = opciones;
  const presentacion = presentacionDe(linea);
  const descuento = aNumero(linea.descuento);
  // Kits get no reference, even with showSku on.
  const referencia = showSku && sku && !esKit(linea) ? `Ref: ${sku}` : "";
  const detalle = [presentacion, referencia].filter(Boolean).join(" - ");
  // The dash sets a lone reference apart from the name: "Caja" with "A1" gives "Caja - Ref: A1",
  // and without a presentation "- Ref: A1".
  const nota = detalle && html` <small>${presentacion ? detalle : `- ${detalle}`}</small>`;
  // The unit cell prefers the packaging when showEmpaque is on, then the presentation, then "UN",
  // so it is never blank. A discount of zero or less is shown as a dash.
  return html`<tr>
<td>${numero}</td>
<td>${marcaDeCambio(linea)}${nombre}${marcasFinales(linea, opciones, nota)}</td>
${conUnidad(opciones) && html`<td>${(showEmpaque && empaque) || presentacion || "UN"}</td>`}
${showUnitPrice && html`<td class="cifra">${formatCop(linea.precio)}</td>`}
<td class="cifra"><b>${cantidadDe(linea)}</b></td>
<td class="cifra">${descuento > 0 ? html`<b>${descuento}%</b>` : "-"}</td>
<td class="cifra"><b>${formatCop(linea.subtotal)}</b></td>
</tr>`;
}
