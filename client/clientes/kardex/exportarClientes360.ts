/*
 * Builds the client workbook and saves it in the browser. The orders come either from the device
 * or from the host, the domain turns them into rows, and the column table decides header, cell
 * order and widths alike. Failures are logged in detail and rethrown as a sentence fit for the
 * screen.
 */
import { COLUMNAS_CLIENTES360, filasClientes360 } from "#domain/clientes/kardex/clientes360";
import type { ClienteConId, ClientIndex, PedidoKardex } from "#domain/clientes/kardex/indice";
import { diaEnBogota } from "#domain/tiempo";
import { serverNow } from "../../data";
import { exportLocalOrdersByDate, type LocalFirstOrders } from "../../data/pedidos";

interface Cartera {
  clientes: readonly ClienteConId[];
  indice: ClientIndex;
  /** Absent: the host's orders count. */
  localFirst?: { orders: LocalFirstOrders | null } | undefined;
  allPedidos: readonly PedidoKardex[];
}

/** Saves a sheet with every client, who needs attention first. Rejects with the sentence to show. */
export async function exportClientes360Workbook({
  clientes,
  indice,
  localFirst,
  allPedidos,
}: Cartera): Promise<void> {
  // Once localFirst is given, the host's orders are not a fallback: null orders make the export
  // reject.
  const pedidos = localFirst ? await pedidosLocales(localFirst.orders) : allPedidos;
  // One instant serves both the rows and the day in the file name, so the two can't disagree
  // around midnight.
  const ahora = serverNow();
  const filas = filasClientes360(clientes, pedidos, indice, ahora);
  try {
    // Loaded on demand, and inside the try so that a failed load ends in the same sentence as a
    // failed write.
    const { default: writeExcelFile } = await import("write-excel-file/browser");
    const encabezado = COLUMNAS_CLIENTES360.map(({ campo }) => campo);
    await writeExcelFile([encabezado, ...filas.map((fila) => encabezado.map((campo) => fila[campo]))], {
      sheet: "Clientes360",
      columns: COLUMNAS_CLIENTES360.map(({ ancho }) => ({ width: ancho })),
    }).toFile(`Clientes360_${diaEnBogota(ahora)}.xlsx`);
  } catch (fallo) {
    console.error("[KardexCliente] No se pudo crear el archivo de clientes:", fallo);
    throw new Error("No se pudo crear el archivo. Intenta de nuevo.");
  }
}

async function pedidosLocales(orders: LocalFirstOrders | null): Promise<readonly PedidoKardex[]> {
  try {
    const pedidos = orders && (await exportLocalOrdersByDate(orders.access.scope, orders.revision));
    // Caught just below: this text goes to the console, the other one to the user.
    if (!pedidos) throw new Error("Pedidos locales todavía no disponibles.");
    return pedidos;
  } catch (fallo) {
    console.error("[LocalFirst] No se pudo exportar inteligencia de clientes:", fallo);
    throw new Error("No se pudo consultar Pedidos locales para la exportación. Intenta de nuevo.");
  }
}
