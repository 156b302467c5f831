/*
 * Takes a test company through four working days and answers what counts at their end, either
 * undisturbed or with one mistake that is put right at a chosen moment. vivir drives it: it opens
 * the company, plays the acts of PRIMERO in the order they are written, then lives a shorter day
 * three times. The acts share one mutable Vida, where earlier ones leave order ids, the route and
 * notes for later ones, so their order matters. The sums are constants that have to agree with the
 * list prices and with each other.
 */
import { randomUUID } from "node:crypto";
import type { Visita } from "#domain/entregas/visitas";
import { sumaDe } from "#domain/numero";
import { aMilisegundos, momentoEnBogota, sumarDias } from "#domain/tiempo";
import { conTodo } from "./conTodo";
import { unaLinea, unPedido } from "./distribuidora";
import { jornadaDe, unaEntrega, unaNovedad } from "./jornadaDePrueba";
import { loQueCuenta } from "./loQueCuenta";
import { enEfectivo, type Mostrador, openMostrador, unaVenta } from "./mostrador";
import { moveServerClock } from "./moveServerClock";
import { openTestCompany } from "./testCompany";

/** A Monday: nothing of the days that follow ends a month. */
const PRIMER_DIA = "2026-03-02";

/** A company that lives some days, with what its people have to name of them. */
export interface Vida extends Mostrador {
  /** By what they are for. */
  pedidos: { [cual: string]: string };
  /** Of the first day. */
  ruta: string;
  /**
   * Id of the one till: abrir sets it, and it stays the same however often the till is opened and
   * closed.
   */
  caja: string;
  /** What somebody needs later who makes a mistake now. */
  notas: { [que: string]: string };
  despachar(pedidosIds: string[], ruta?: object): Promise<string>;
  empezar(ruta: string, quien?: "entregador" | "relevo"): Promise<void>;
  entregar(pedidoId: string | undefined, efectivo: number, unidades?: number): Promise<void>;
  noEntregar(pedidoId: string | undefined, resultado?: "NO_ENTREGADO" | "RECHAZADO"): Promise<void>;
  /** As the office does, by what is stored now. */
  editar(pedidoId: string | undefined, patch: object, opciones?: object): Promise<void>;
  cerrarRuta(ruta: string): Promise<void>;
  /** To somebody else; answers the route that he has then. */
  pasarRuta(ruta: string, entregadorId: string): Promise<string>;
  /** To an order, the newest first. */
  visitas(pedidoId: string | undefined): Promise<Visita[]>;
}

type Acto = (vida: Vida) => Promise<unknown>;

/**
 * Ten units at 2,000, the order that facturar makes. If either changes, the cash handed over at
 * delivery no longer pays for it.
 */
const ARROZ = 20_000;
/** What a client pays with from what he has paid before. */
const SALDO = 5_000;

/** What happens on the first day, one after another. Cash is counted to the peso. */
const PRIMERO = {
  comprar: (vida) => comprar(vida, "FC-1", { ARROZ: 1_200 }),
  // The invoice comes without its goods; the third day saves FC-3 again with mercanciaRecibida
  // true.
  encargar: (vida) => comprar(vida, "FC-3", { JABON: 900 }, { mercanciaRecibida: false }),
  abrirCaja: (vida) => abrirCaja(vida, 40_000),
  // Four orders of 20,000 each, kept under names by which later acts and mistakes find them.
  // conSaldo may use 5,000 of the client's balance, which leaves 15,000 to pay in cash.
  async pedir(vida) {
    vida.pedidos = {
      contado: await facturar(vida, "C1"),
      credito: await facturar(vida, "CREDITO", { creditoUsar: true }),
      conSaldo: await facturar(vida, "C1", { saldoFavorUsar: true, saldoFavorMaximo: SALDO }),
      otro: await facturar(vida, "C2"),
    };
  },
  async despachar(vida) {
    vida.ruta = await vida.despachar(Object.values(vida.pedidos));
    await vida.empezar(vida.ruta);
  },
  // Methods are taken out of vida here, so those of Vida have to work without "this". The order
  // called otro waits for the next act, so a mistake can fall while the route is half done.
  async entregar({ entregar, pedidos }) {
    await entregar(pedidos.contado, ARROZ);
    await entregar(pedidos.credito, 0);
    await entregar(pedidos.conSaldo, ARROZ - SALDO);
  },
  entregarElResto: ({ entregar, pedidos }) => entregar(pedidos.otro, ARROZ),
  cerrarRuta: ({ cerrarRuta, ruta }) => cerrarRuta(ruta),
  abonar: (vida) => abonar(vida, 5_000),
  vender: (vida) => venderEnCaja(vida),
  // The base of 40,000 plus the 9,000 of venderEnCaja.
  cerrarCaja: (vida) => contarCaja(vida, 49_000),
} satisfies { [nombre: string]: Acto };

/** Each of the days that follow: whatever the first one has left goes on. */
async function unDiaMas(vida: Vida): Promise<void> {
  const pedido = await facturar(vida, "C3");
  const ruta = await vida.despachar([pedido]);
  await vida.empezar(ruta);
  await vida.entregar(pedido, ARROZ);
  await vida.cerrarRuta(ruta);
  // The till has to be open by now: vivir opens it before it calls this function.
  await venderEnCaja(vida);
  await contarCaja(vida, 49_000);
}

/** A hundred of each, at these prices. Saved again, a purchase is corrected. */
export async function comprar(
  { call, admin }: Vida,
  facturaId: string,
  precios: { [sku: string]: number },
  campos: object = {},
): Promise<void> {
  const lineas = Object.entries(precios).map(([sku, precioUnitario]) => {
    return { sku, cantidad: 100, precioUnitario, ivaPorcentaje: 0 };
  });
  // With { ARROZ: 1_200 } this is 100 x 1,200 = 120,000, the same as the sum of the lines because
  // IVA is 0.
  const total = 100 * sumaDe(Object.values(precios));
  const factura = { numeroFactura: facturaId, proveedor: "Molino", mercanciaRecibida: true, total, lineas };
  await call(admin, "operarComprasInventario", {
    accion: "GUARDAR_COMPRA",
    requestId: randomUUID(),
    facturaId,
    factura: { ...factura, ...campos },
  });
  await call(admin, "reconciliarAjustesCostoPedidoSeguro", { facturaCompraId: facturaId });
}

/**
 * Goes the way of comprar backwards in the same two steps: first the purchase, then the cost
 * adjustments, with soloRevertir.
 */
export async function eliminarCompra({ call, admin }: Vida, facturaId: string): Promise<void> {
  await call(admin, "operarComprasInventario", {
    accion: "ELIMINAR_COMPRA",
    requestId: randomUUID(),
    facturaId,
  });
  const borrada = { facturaCompraId: facturaId, soloRevertir: true };
  await call(admin, "reconciliarAjustesCostoPedidoSeguro", borrada);
}

/** A client fetches his order, and brings some money for it. */
export async function abonar(vida: Vida, importe: number): Promise<void> {
  const { call, admin, mover, notas } = vida;
  // A credit order of 20,000 that goes straight to ENTREGADO without a route; with 5,000 the
  // client pays a quarter of it.
  const pedidoId = await facturar(vida, "MOROSO", { creditoUsar: true });
  await mover(pedidoId, "ENTREGADO");
  const abono = { requestId: randomUUID(), pedidoId, importe, metodo: "EFECTIVO" };
  const { abonoId } = await call(admin, "registrarAbonoCliente", { ...abono, banco: "", observacion: "" });
  // A correction that comes days later can still name the payment by this id.
  notas.abono = String(abonoId);
}

/**
 * The goods are fixed and only client and payment vary. unPedido draws a new requestId, so two
 * calls with the same arguments are two requests.
 */
export async function facturar(
  { call, vendedora }: Vida,
  clienteId: string,
  pago: object = {},
): Promise<string> {
  const solicitud = unPedido([unaLinea("ARROZ", 10)], { clienteId, ...pago });
  return String((await call(vendedora, "crearPedidoSeguro", solicitud)).pedidoId);
}

export async function venderEnCaja({ operar, cajera, caja: cajaId }: Vida): Promise<void> {
  // 3 x 2,000 + 2 x 1,500 = 9,000, which is exactly the cash handed over below.
  const items = [unaVenta("ARROZ", 3), unaVenta("JABON", 2)];
  await operar(cajera, {
    accion: "VENDER",
    cajaId,
    listaPrecioId: "lista-1",
    items,
    pago: enEfectivo(9_000),
  });
}

export async function abrirCaja({ operar, cajera, caja: cajaId }: Vida, base: number): Promise<void> {
  await operar(cajera, { accion: "ABRIR", cajaId, base, aceptarRelevo: false });
}

/**
 * The count is taken as given, not computed, so a mistake can pass a wrong one. The 40,000 kept
 * back is what abrirCaja starts the next day with.
 */
export async function contarCaja({ operar, cajera, caja: cajaId }: Vida, contado: number): Promise<void> {
  const cierre = { contado, observacion: "Contado", paraRelevo: false, baseConservar: 40_000 };
  await operar(cajera, { accion: "CERRAR", cajaId, ...cierre });
}

/** What somebody gets wrong on the first day, and how he puts it right. */
export interface Equivocacion {
  /** What he does in place of the right act; he may still do that, or more. */
  en: keyof typeof PRIMERO;
  /**
   * loDebido runs the act that this replaces. If it is never called, later acts miss what that act
   * would have put into vida, unless this method puts it there.
   */
  hace(vida: Vida, loDebido: () => Promise<unknown>): Promise<unknown>;
  corrige(vida: Vida): Promise<unknown>;
}

/**
 * In the order vivir reaches them: right after the act, after the last act of the first day, on
 * the second day before its work, and after the work of the fourth.
 */
export type Cuando = "enseguida" | "al final del día" | "con la caja abierta otra vez" | "tres días después";

/** Lives some days of a company, with a mistake and without. Answers what counts at their end. */
export async function vivir<Resultado>(
  leer: (vida: Vida, cuenta: { [que: string]: unknown }) => Promise<Resultado>,
  error?: Equivocacion & { cuando: Cuando },
): Promise<Resultado> {
  const empresa = await openTestCompany();
  try {
    ponerDia(0);
    const vida = await abrir(empresa);
    for (const [nombre, acto] of Object.entries<Acto>(PRIMERO)) {
      // Without an error no act is left out, since no name equals undefined.
      if (nombre !== error?.en) {
        await acto(vida);
        continue;
      }
      await error.hace(vida, () => acto(vida));
      if (error.cuando === "enseguida") await error.corrige(vida);
    }
    if (error?.cuando === "al final del día") await error.corrige(vida);
    for (const dia of [1, 2, 3]) {
      ponerDia(dia);
      if (dia === 2) {
        // On the third day, before the till opens, rice is bought at 1,300 instead of 1,200 and
        // the goods of FC-3 arrive.
        await comprar(vida, "FC-2", { ARROZ: 1_300 });
        await comprar(vida, "FC-3", { JABON: 900 });
      }
      await abrirCaja(vida, 40_000);
      if (dia === 1 && error?.cuando === "con la caja abierta otra vez") await error.corrige(vida);
      await unDiaMas(vida);
    }
    if (error?.cuando === "tres días después") await error.corrige(vida);
    // Awaited here, not merely returned: otherwise the company would be stopped while leer is
    // still reading from it.
    return await leer(vida, await loQueCuenta(empresa.store, empresa.database));
  } finally {
    // Also after a failure, or the moved clock would outlast this company.
    moveServerClock(0);
    await empresa.stop();
  }
}

function ponerDia(dia: number): void {
  // Each day begins an hour later: day 0 at 08:00, day 3 at 11:00. The clock is moved by a
  // distance from now, not set to a time.
  const hora = `${String(8 + dia).padStart(2, "0")}:00` as const;
  moveServerClock(momentoEnBogota(sumarDias(PRIMER_DIA, dia), hora) - Date.now());
}

async function abrir(vacia: Parameters<typeof openMostrador>[0]): Promise<Vida> {
  const empresa = await conTodo(await openMostrador(vacia));
  const { call, admin, store } = empresa;
  // The methods below that bear these names call these helpers, not themselves.
  const { despachar, entregar, visitas } = jornadaDe(() => empresa);
  await empresa.write("tesoreria_cuentas", "1199", {
    codigo: "1199",
    nombre: "Cajón",
    tipo: "CAJA",
    activa: true,
  });
  const controlCaja = { entregaCierre: true, cuentaEntrega: "1105", baseConservar: 40_000 };
  const caja = await empresa.configurar({ cuentaEfectivo: "1199", configuracion: { controlCaja } });
  return {
    ...empresa,
    pedidos: {},
    ruta: "",
    caja,
    notas: {},
    async despachar(pedidosIds, ruta = {}) {
      return String((await despachar(pedidosIds, { fecha: PRIMER_DIA, ...ruta })).manifiestoId);
    },
    async empezar(ruta, quien = "entregador") {
      const data = { estado: "EN_CURSO" };
      const inicio = { type: "update", collection: "manifiestos_entrega", id: ruta, data } as const;
      await empresa.writeAs(empresa[quien], inicio);
    },
    // Ten units are the whole order of facturar; fewer make it a partial delivery.
    async entregar(pedidoId = "", efectivo, unidades = 10) {
      await entregar(unaEntrega(pedidoId, unidades, { efectivo }));
    },
    async noEntregar(pedidoId = "", resultado = "NO_ENTREGADO") {
      await entregar(unaNovedad(pedidoId, resultado, "Local cerrado"));
    },
    async editar(pedidoId = "", patch, opciones = {}) {
      // Read just before the edit, so the expected version is the stored one. opciones is spread
      // last, so a caller can claim an older version.
      const { updatedAt } = await empresa.read("pedidos", pedidoId);
      const version = { expectedUpdatedAtMs: aMilisegundos(updatedAt) };
      await call(admin, "editarPedidoSeguro", { pedidoId, patch, opciones: { ...version, ...opciones } });
    },
    visitas: (pedidoId = "") => visitas(pedidoId),
    async pasarRuta(manifiestoId, entregadorId) {
      const cambio = { requestId: randomUUID(), manifiestoId, entregadorId };
      return String((await call(admin, "actualizarEntregadorManifiestoSeguro", cambio)).manifiestoId);
    },
    async cerrarRuta(manifiestoId) {
      const ruta = await store.get("manifiestos_entrega", manifiestoId);
      // A route that a mistake has already ended is left as it is.
      if (ruta?.estado === "EN_CURSO") await call(admin, "finalizarManifiestoSeguro", { manifiestoId });
    },
  };
}
