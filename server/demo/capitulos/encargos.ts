/*
 * Places the special orders of the demo company, such as returns, exchanges, purchases on credit
 * and redeemed rewards, and takes them to their planned end. Each row of the data names a day, a
 * client, a class and an outcome; jornada picks the rows of the day and cumplir carries them out.
 * The class decides both the lines and the extra fields of the order, which are prepared before it
 * is placed because some need a payment or a coupon first. The outcome is applied afterwards to
 * the saved order.
 */
import { getNetOrderTotal } from "#domain/dinero";
import { comoPedido, type EstadoPedido, type LineaPedido, type Pedido } from "#domain/pedidos/pedido";
import { diasEntre } from "#domain/tiempo";
import { canjear, recibirAnticipo } from "../beneficios";
import type { CrearCapitulo } from "../capitulo";
import type { FilaEncargo } from "../datos/encargos";
import type { Empresa } from "../empresa";
import { cambiarEstado, elegirLineas, hacerPedido, leerPedido, type PedidoDemo } from "../pedido";

const ANTICIPO = 25_000;
const PLAZO_PROPIO_DIAS = 20;

const MOTIVOS: Partial<Record<EstadoPedido, string>> = {
  ANULADO: "El cliente desistió.",
  ENVIADO: "Entregado a la transportadora.",
  "EN TRANSITO": "La transportadora confirma que va en camino.",
  RECHAZADO: "El cliente devolvió todo el pedido.",
  REVISION: "Falta confirmar la dirección con el cliente.",
  "EN ESPERA": "El cliente pidió entregar la próxima semana.",
};

/** Orders with something particular about them. */
export const encargos: CrearCapitulo = (empresa) => ({
  jornada(dia) {
    const hace = diasEntre(dia, empresa.hoy);
    // The position counts only the orders of this day, so they start at 15:30, one minute apart.
    // The minutes stay valid for up to 30 orders a day.
    return empresa.datos.encargos
      .filter(([cuando]) => cuando === hace)
      .map((encargo, i) => ({ hora: `15:${30 + i}`, ocurrir: () => cumplir(empresa, encargo) }));
  },
});

async function cumplir(empresa: Empresa, [, codigo, clase, fin]: FilaEncargo): Promise<void> {
  const items = await lineasDeEncargo(empresa, codigo, clase);
  const campos = await camposDeEncargo(empresa, codigo, clase);
  // What a return is worth that names no invoice, and how long a client may take to pay, only the office can say.
  const esDeOficina = clase === "sinFactura" || clase === "plazo";
  const quien = esDeOficina ? empresa.usuario("administrador") : undefined;
  const pedidoId = await hacerPedido(empresa, codigo, items, campos, quien);
  // The outcome has three forms: none leaves the order as it was placed, a text is the state to
  // move it to, and a number is the percentage that the client pays on delivery.
  if (fin === undefined) return;
  if (typeof fin === "string") return cambiarEstado(empresa, pedidoId, fin, MOTIVOS[fin] ?? "Revisado");
  // The order is read back because the amount is worked out from what was saved. With 80,000 net
  // and an outcome of 50, 40,000 is collected in cash; an outcome of 0 delivers it with nothing
  // paid.
  const porCobrar = getNetOrderTotal(await leerPedido(empresa, pedidoId));
  const montoEfectivo = Math.round((porCobrar * fin) / 100);
  await cambiarEstado(empresa, pedidoId, "ENTREGADO", "El cliente lo recogió en la bodega.", {
    montoEfectivo,
    montoTransferencia: 0,
  });
}

async function lineasDeEncargo(
  empresa: Empresa,
  codigo: string,
  clase: FilaEncargo[2],
): Promise<LineaPedido[]> {
  // An order meant to fill the credit limit asks for more lines, which hastaElCupo then cuts down.
  const lineas = await elegirLineas(empresa, codigo, clase === "cupo" ? 20 : 4);
  switch (clase) {
    case "cupo":
      return hastaElCupo(empresa, codigo, lineas);
    case "devolucion":
    case "sinFactura":
    case "cambio":
      return [...lineas, ...(await vueltas(empresa, codigo, clase))];
    default:
      return lineas;
  }
}

/** One unit of the client's last purchase comes back: it lowers the invoice, or is replaced. */
async function vueltas(
  empresa: Empresa,
  codigo: string,
  clase: "devolucion" | "sinFactura" | "cambio",
): Promise<LineaPedido[]> {
  const [vendida] = (await ultimaCompra(empresa, codigo))?.items ?? [];
  // A client without a delivered order has nothing to bring back, and the order goes on with its
  // ordinary lines alone.
  if (!vendida) return [];
  const { sku, nombre, presentacion, empaque, precio } = vendida;
  const linea = { sku, nombre, presentacion, empaque, unidades: 1 };
  // An exchange costs nothing and describes the broken unit in cambioRecibido. A return carries a
  // negative price instead, which lowers the total of the order.
  if (clase === "cambio") {
    const cambioRecibido = { sku, nombre, presentacion, unidades: 1, motivo: "Empaque roto" };
    return [
      {
        ...linea,
        tag: "Cambio",
        precio: 0,
        subtotal: 0,
        cambioRecibido: { ...cambioRecibido, reintegrarInventario: false },
      },
    ];
  }
  return [
    {
      ...linea,
      tag: "Devolución",
      precio: -precio,
      subtotal: -precio,
      oferta_detalle: "Producto averiado",
      reintegrarInventario: false,
    },
  ];
}

async function ultimaCompra({ store }: Empresa, codigo: string): Promise<PedidoDemo | undefined> {
  // Only delivered orders count, so an order still on its way is never taken as the origin of a
  // return.
  const [ultima] = await store.query({
    collection: "pedidos",
    filters: [
      { field: "clienteId", operator: "==", value: codigo },
      { field: "estado", operator: "==", value: "ENTREGADO" },
    ],
    orderBy: { field: "createdAt", direction: "desc" },
    limit: 1,
  });
  return ultima && comoPedido(ultima.id, ultima.data);
}

async function hastaElCupo(
  empresa: Empresa,
  codigo: string,
  lineas: readonly LineaPedido[],
): Promise<LineaPedido[]> {
  const cupo = empresa.datos.creditos.find(([cliente]) => cliente === codigo)?.[1] ?? 0;
  const elegidas: LineaPedido[] = [];
  let total = 0;
  for (const linea of lineas) {
    // Units are cut to stay within 97% of the limit. With a limit of 100,000, two units at 30,000
    // take 60,000; of three at 20,000 only one fits in the remaining 37,000.
    const unidades = Math.min(linea.unidades, Math.floor((cupo * 0.97 - total) / linea.precio));
    // A line that doesn't fit is skipped without ending the search, as a cheaper one further on
    // may still fit. A client without a limit gets no lines at all.
    if (unidades <= 0) continue;
    total += linea.precio * unidades;
    elegidas.push({ ...linea, unidades, subtotal: linea.precio * unidades });
  }
  return elegidas;
}

async function camposDeEncargo(
  empresa: Empresa,
  codigo: string,
  clase: FilaEncargo[2],
): Promise<Partial<Pedido>> {
  switch (clase) {
    case "credito":
    case "cupo":
      return { creditoUsar: true };
    case "plazo":
      return { creditoUsar: true, creditoModalidad: "PLAZO_FACTURA", creditoPlazoDias: PLAZO_PROPIO_DIAS };
    case "saldo":
      // The advance is received before the order is placed, so that there is a balance to use, and
      // the order may use exactly that amount.
      await recibirAnticipo(empresa, codigo, ANTICIPO);
      return { saldoFavorUsar: true, saldoFavorMaximo: ANTICIPO };
    case "recompensa":
      return { fidelizacionCupon: await canjear(empresa, codigo) };
    case "devolucion":
    case "cambio":
      // This looks up the same purchase that vueltas took the unit from. The class "sinFactura"
      // has the same return line but falls to the default, so its order names no origin.
      return { pedidoOrigenId: (await ultimaCompra(empresa, codigo))?.id };
    default:
      return {};
  }
}
