/*
 * Reads all invoices page by page and writes them as a spreadsheet or a PDF. Both formats start
 * from the same list and the same helper for reserved credit, so their figures agree. The session
 * is noted at the start and compared again after each page and right before saving, as every wait
 * in between gives time for another sign-in.
 */
import { situacionDeFactura, vencimientoEscrito } from "#domain/cartera/cobros";
import type { FilaFactura } from "#domain/cartera/consultas";
import { formatCopCentavos } from "#domain/dinero";
import { type Dia, diaEnBogota, diaEscrito } from "#domain/tiempo";
import { serverNow } from "../../data";
import { consultarCarteraClientes, sessionScope } from "../../services";
import { nuevaHoja } from "../piezas/hojaPdf";

/**
 * Title, width and value stand together, so the heading, the column widths and the cells can't
 * fall out of step. The order here is that of the sheet.
 */
const COLUMNAS = [
  ["Factura", 16, ({ facturaNum }) => facturaNum],
  ["Cliente", 34, ({ clienteNombre }) => clienteNombre],
  ["Estado", 14, ({ estado }) => estado],
  ["Entrega", 13, ({ fechaEntrega }) => fechaEntrega],
  ["Vencimiento", 13, ({ vencimiento }) => vencimiento],
  ["Valor", 15, ({ importe }) => importe],
  ["Pagado", 15, ({ abonado }) => abonado],
  ["Pendiente", 15, ({ saldoPendiente }) => saldoPendiente],
  ["Reservado", 15, reservado],
] satisfies [titulo: string, ancho: number, valor: (factura: FilaFactura) => string | number][];

/**
 * Saves the account statement of a client, or of all: every invoice in every state, as the server has them now. Nothing
 * is saved when somebody else has signed in meanwhile.
 */
export async function exportarEstadoCuenta(
  clienteId: string,
  nombre: string,
  formato: "EXCEL" | "PDF",
): Promise<void> {
  const sesion = sessionScope();
  const esOtraSesion = () => sesion !== sessionScope();
  const facturas: FilaFactura[] = [];
  // The empty cursor asks for the first page and, coming back as siguiente, also marks the last
  // one. The loop therefore runs at least once.
  let cursor = "";
  do {
    const pagina = await consultarCarteraClientes(clienteId, cursor, "TODAS");
    // Checked before the page is added, so invoices read under another session never join the
    // list.
    if (esOtraSesion()) return;
    facturas.push(...pagina.facturas);
    cursor = pagina.siguiente;
  } while (cursor !== "");

  // The server's clock and the day in Bogotá decide, not the device. The same day goes into the
  // file name, the heading and the test for overdue invoices.
  const hoy = diaEnBogota(serverNow());
  const archivo = `Estado_cuenta_${hoy}`;
  if (formato === "EXCEL") {
    const { default: writeExcelFile } = await import("write-excel-file/browser");
    const hoja = writeExcelFile(filasDeEstadoCuenta(facturas), {
      sheet: "Estado de cuenta",
      columns: COLUMNAS.map(([, width]) => ({ width })),
    });
    // Loading the library was one more wait, hence one more check before the file leaves.
    if (!esOtraSesion()) await hoja.toFile(`${archivo}.xlsx`);
    return;
  }
  const hoja = await nuevaHoja("Estado de cuenta");
  hoja.escribir([`${nombre || "Todos los clientes"} · Corte ${diaEscrito(hoy)}`], 29);
  // Each invoice is handed over as one block, so its three lines stay a unit for the sheet.
  for (const factura of facturas) hoja.escribirBloque(bloqueDe(factura, hoy));
  if (!esOtraSesion()) hoja.guardar(`${archivo}.pdf`);
}

/**
 * The heading comes first, then one row for each invoice in the order given. Amounts stay numbers,
 * so the spreadsheet can calculate with them.
 */
export function filasDeEstadoCuenta(facturas: readonly FilaFactura[]): (string | number)[][] {
  return [
    COLUMNAS.map(([titulo]) => titulo),
    ...facturas.map((factura) => COLUMNAS.map(([, , valor]) => valor(factura))),
  ];
}

/** As the client reads it, who gets this sheet. */
export function bloqueDe(factura: FilaFactura, hoy: Dia): string[] {
  const { facturaNum, clienteNombre, importe, abonado, saldoPendiente } = factura;
  // The reserved amount is named only when there is one; a delivered invoice gets three amounts, a
  // reserved one four.
  const importes = [
    `Valor: ${formatCopCentavos(importe)}`,
    `Pagado: ${formatCopCentavos(abonado)}`,
    `Pendiente: ${formatCopCentavos(saldoPendiente)}`,
    ...(reservado(factura) === 0 ? [] : [`Reservado: ${formatCopCentavos(reservado(factura))}`]),
  ];
  return [
    `${facturaNum} · ${clienteNombre}`,
    `Vence: ${vencimientoEscrito(factura)} · ${situacionDeFactura(factura, hoy)}`,
    importes.join(" · "),
  ];
}

/** Credit that is held for goods still to come; later it is owed, and stands there. */
function reservado({ estado, comprometido }: FilaFactura): number {
  // Depends on the state because comprometido is filled in both cases: RESERVADO with 100 gives
  // 100, PARCIAL with 59.5 gives 0, as that sum already stands under what is pending.
  return estado === "RESERVADO" ? comprometido : 0;
}
