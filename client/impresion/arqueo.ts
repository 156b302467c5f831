/*
 * Builds the printable HTML of a cash closing from one record. The body is put together from small
 * helpers that return markup or nothing, and the html tag writes false, null and undefined as
 * nothing, so optional parts can be guarded with a plain &&. Names and remarks are escaped by that
 * same tag, while nested markup goes in as it is. Where the record holds a reconciliation by means
 * of payment, its table takes the place of the three single cash figures.
 */
import { formatCop } from "#domain/dinero";
import { MEDIOS_DE_PAGO } from "#domain/punto-venta/medios";
import {
  type ConteoDenominacion,
  type CuadresCierre,
  type MovimientoCaja,
  type RegistroCierre,
  sumarConteo,
} from "#domain/punto-venta/turno";
import { escribirDocumento } from "./documento";
import { type Hueco, html, type Markup } from "./html";

/**
 * Both extra fields may be absent: fecha stands in where the record has no closedAt, and anulado
 * adds the notice at the top.
 */
type CierreImpreso = RegistroCierre & Partial<Pick<MovimientoCaja, "fecha" | "anulado">>;

/** What a shift took in, what was counted and where the cash went. What the record doesn't tell is left out. */
export function buildCashClosingReportHtml(registro: CierreImpreso): string {
  return escribirDocumento({ titulo: "Arqueo de caja", estilos: ESTILOS, cuerpo: cuerpo(registro) });
}

function cuerpo(registro: CierreImpreso): Markup {
  const { cajaNombre, usuarioNombre, openedAt, closedAt, fecha, closedByNombre, anulado } = registro;
  const { base, totalVentas, totalDevoluciones, ingresos, retiros, esperado, contado, diferencia } = registro;
  const { cuadres, conteoApertura, conteoCierre, entrega, recepcion, revisionCierre, observacion } = registro;
  return html`<main class="arqueo">
<h1>Arqueo y cierre de caja</h1>
${anulado && html`<p><b>ARQUEO ANULADO: EL TURNO SE CONTÓ DE NUEVO</b></p>`}
${parrafo([
  cajaNombre || "Punto de venta",
  `Cajero: ${usuarioNombre ?? ""}`,
  openedAt && `Apertura: ${openedAt}`,
  `Cierre: ${closedAt || fecha || ""}`,
  closedByNombre && `Confirmado por: ${closedByNombre}`,
])}
${cifra("Base", base)}
${cifra("Ventas", totalVentas)}
${cifra("Devoluciones", totalDevoluciones)}
${cifra("Ingresos de efectivo", ingresos)}
${cifra("Retiros de efectivo", retiros)}
${
  cuadres
    ? seccion("Cuadre por medio de pago", tablaCuadres(cuadres))
    : [
        cifra("Efectivo esperado", esperado),
        cifra("Efectivo contado", contado),
        cifra("Diferencia", diferencia),
      ]
}
${conteo("Conteo de apertura", conteoApertura)}
${conteo("Conteo de cierre", conteoCierre)}
${entrega && seccion("Destino del efectivo", destino(entrega))}
${recepcion && parrafo([`Turno recibido de ${recepcion.entregadoPorNombre ?? ""} por ${recepcion.recibidoPorNombre ?? ""}.`])}
${
  revisionCierre &&
  seccion(
    "Revisión de supervisor",
    parrafo([
      revisionCierre.revisadoPorNombre,
      revisionCierre.revisadoAt,
      revisionCierre.motivo,
      revisionCierre.aprobado ? "Cierre aprobado" : "Nuevo conteo solicitado",
    ]),
  )
}
${observacion && parrafo([`Observación: ${observacion}`])}
${parrafo(["Talvo One · Registro de cierre"])}
</main>`;
}

function seccion(titulo: string, contenido: Hueco): Markup {
  return html`<h2>${titulo}</h2>${contenido}`;
}

/**
 * Missing and empty lines are dropped before the first is split off, so a break stands only
 * between lines that exist. Without closedByNombre the paragraph simply ends after the closing
 * time.
 */
function parrafo(renglones: readonly (string | undefined)[]): Markup {
  const [primero, ...otros] = renglones.filter(Boolean);
  return html`<p>${primero}${otros.map((renglon) => html`<br>${renglon}`)}</p>`;
}

/** Nothing where the figure isn't known: a zero would be believed. */
function cifra(etiqueta: string, importe: number | null | undefined): Markup | "" {
  // Compares with undefined and null instead of testing for a falsy value, so that a base of 0
  // still prints as $ 0.
  if (importe === undefined || importe === null) return "";
  return html`<div class="cifra"><span>${etiqueta}</span><b>${formatCop(importe)}</b></div>`;
}

function tabla(titulos: readonly string[], filas: readonly (readonly Hueco[])[]): Markup {
  return html`<table>
<thead><tr>${titulos.map((titulo) => html`<th>${titulo}</th>`)}</tr></thead>
<tbody>${filas.map((celdas) => html`<tr>${celdas.map((celda) => html`<td>${celda}</td>`)}</tr>`)}</tbody>
</table>`;
}

/**
 * The order and the names of the rows come from MEDIOS_DE_PAGO, not from the record. A means
 * without a reconciliation gives an empty list, which flatMap turns into no row.
 */
function tablaCuadres(cuadres: CuadresCierre): Markup {
  return tabla(
    ["Medio", "Registrado", "Contado", "Diferencia"],
    MEDIOS_DE_PAGO.flatMap(({ medio, nombre }) => {
      const cuadre = cuadres[medio];
      if (!cuadre) return [];
      return [[nombre, ...[cuadre.esperado, cuadre.contado, cuadre.diferencia].map(formatCop)]];
    }),
  );
}

/**
 * No count or an empty one leaves out the whole section; a count of nothing but zeros keeps its
 * heading over an empty table. Two notes of 50.000 give the row $ 50.000, 2, $ 100.000.
 */
function conteo(titulo: string, contado: readonly ConteoDenominacion[] | null | undefined): Markup | "" {
  if (!contado?.length) return "";
  const filas = contado
    .filter(({ cantidad }) => cantidad > 0)
    .map(({ valor, cantidad }) => [
      formatCop(valor),
      cantidad,
      formatCop(sumarConteo([{ valor, cantidad }])),
    ]);
  return seccion(titulo, tabla(["Denominación", "Cantidad", "Subtotal"], filas));
}

/**
 * The comparison importe > 0 yields false when nothing was handed over; a bare importe && would
 * print the number 0. The amount itself still shows as $ 0, without a destination.
 */
function destino(entrega: NonNullable<RegistroCierre["entrega"]>): Hueco {
  const { baseConservada, importe, cuentaDestinoNombre, cuentaDestino, paraRelevo } = entrega;
  return [
    cifra("Base conservada", baseConservada),
    cifra("Efectivo entregado", importe),
    importe > 0 && parrafo([`Destino: ${cuentaDestinoNombre || cuentaDestino || ""}`]),
    paraRelevo && parrafo(["Entrega de turno pendiente de aceptación por el siguiente cajero."]),
  ];
}

/**
 * The page has no margin of its own; the padding of .arqueo gives the distance to the edge. Long
 * words in a remark may break, amounts may not, and a row or figure stays whole at a page end.
 */
const ESTILOS = `
@page { margin: 0; }
* { box-sizing: border-box; }
body { margin: 0; }
.arqueo { width: 72mm; padding: 3mm; font: 11px Arial, sans-serif; color: black; }
h1 { margin: 0 0 8px; font-size: 17px; }
h2 { margin: 18px 0 4px; font-size: 12px; }
p { margin: 8px 0; line-height: 1.5; overflow-wrap: anywhere; }
.cifra { display: flex; justify-content: space-between; gap: 8px; padding: 4px 0; border-bottom: 1px dashed #666; }
.cifra b { white-space: nowrap; }
table { width: 100%; border-collapse: collapse; font-size: 10px; }
th, td { padding: 3px 0; border-bottom: 1px dashed #999; text-align: right; }
th:first-child, td:first-child { text-align: left; }
tr, .cifra { break-inside: avoid; }
`;
