/*
 * Lives through the same simulated company many times and compares how it ends. One run without
 * any mistake gives the reference account; then each row of a table, at each moment it names, is
 * played with its mistake and its correction, and must end with an equal account and no broken
 * relations. The rows supply the step concerned, a function that errs and one that puts it right,
 * while `vivir` runs the days and hands over the final account. What a mistake has to remember for
 * its correction travels on the shared `vida`, in `notas` or `ruta`.
 */
import { randomUUID } from "node:crypto";
import { beforeAll, expect, test } from "vitest";
import type { WriteFields } from "#domain/documents";
import { relacionesRotas } from "./demo/relaciones/relaciones";
import {
  abonar,
  abrirCaja,
  type Cuando,
  comprar,
  contarCaja,
  type Equivocacion,
  eliminarCompra,
  facturar,
  type Vida,
  venderEnCaja,
  vivir,
} from "./testing/diasDeEmpresa";

/**
 * A mistake that was put right leaves no trace: a company in which somebody made it ends like its twin, in which nobody did.
 */

type Cuenta = { [que: string]: unknown };

/**
 * Filled once before the tests and from then on just read: each comparison filters into a new
 * object and leaves this one as it is.
 */
let sinErrores: Cuenta;
beforeAll(async () => {
  sinErrores = await vivir(async (_vida, cuenta) => cuenta);
});

interface Fila extends Equivocacion {
  /** By default at every moment. */
  cuando?: readonly Cuando[];
  /** What may differ where it is noticed after the route has closed. */
  trasElCierre?: readonly string[];
}

/**
 * The moment "con la caja abierta otra vez" is not among these defaults, so a row that wants it
 * has to list its own moments.
 */
const SIEMPRE: readonly Cuando[] = ["enseguida", "al final del día", "tres días después"];

/** The office sets a delivered order to another state, notices, and says who had delivered it. */
function quitarYDevolver(
  cual: keyof typeof PAGADO,
  estado: string,
  en: "entregar" | "cerrarRuta" = "entregar",
): Fila {
  // For "ANULADO" with the default step the row also carries `trasElCierre`. With "cerrarRuta" the
  // spread adds nothing, so the accounts are then compared in full at every moment.
  return {
    en,
    // `loDebido` goes first: the order has to be delivered before the office can take that
    // delivery back.
    async hace({ mover, pedidos }, loDebido) {
      await loDebido();
      await mover(pedidos[cual], estado);
    },
    corrige: (vida) => entregoElRepartidor(vida, cual),
    ...(en === "entregar" && { trasElCierre: ["pago ener"] }),
  };
}

/** At the door, by each order of the first day. */
const PAGADO = { contado: 20_000, credito: 0, conSaldo: 15_000, otro: 20_000 };

/**
 * Delivers an order again on the strength of the visit on record. Without a third argument the
 * cash is what `PAGADO` lists, so "contado" brings 20,000 and "credito" 0. Pass an amount when the
 * visit had reported something else.
 */
async function entregoElRepartidor(
  { mover, pedidos, visitas }: Vida,
  cual: keyof typeof PAGADO,
  montoEfectivo = PAGADO[cual],
): Promise<void> {
  // Takes the first visit of the list, whoever made it. Where somebody else's may be among them,
  // the caller has to pick one itself.
  const [visita] = await visitas(pedidos[cual]);
  const recaudo = { montoEfectivo };
  await mover(pedidos[cual], "ENTREGADO", { registroEntregaId: visita?.id, recaudo });
}

/** Of the order of which only a part had been reported. */
async function seQuedoConTodo({ editar, pedidos }: Vida): Promise<void> {
  // 10 units at 2,000 make 20,000, the same as the cash below and as `PAGADO.otro`. Change one and
  // the others have to follow, or the twin's account is no longer reached.
  const lineas = [{ precio: 2_000, unidades: 10 }];
  const recaudo = { montoEfectivo: 20_000, montoTransferencia: 0 };
  const correccion = { lineas, recaudo, quedaDebiendo: false, motivo: "Se quedó con todo" };
  // A correction applies to a delivered order, so both callers bring the order to "ENTREGADO"
  // first.
  await editar(pedidos.otro, { correccion }, { modo: "CORRECCION" });
}

/** Of the first shift. */
async function corregirEnCaja(
  { operar, supervisora, caja: cajaId }: Vida,
  tipo: "APERTURA" | "CIERRE",
  importe: number,
): Promise<void> {
  const { movimientos } = await operar(supervisora, { accion: "ESTADO", cajaId });
  // The last movement of that kind in the list is the one corrected, looked up afresh because the
  // caller knows no id.
  const movimientoId = movimientos.findLast((uno) => uno.tipo === tipo)?.id ?? "";
  // `importe` is the amount that should have been there, not the difference: 49,000 after a count
  // of 490,000.
  await operar(supervisora, { accion: "CORREGIR", cajaId, movimientoId, importe, motivo: "Un cero de más" });
}

/** The way to change of a delivered order what a correction doesn't: it is taken back, edited, and delivered as it was. */
async function editarEntregado(vida: Vida, cual: keyof typeof PAGADO, patch: object): Promise<void> {
  // The order of the three steps matters: out of "ENTREGADO", then the edit, then delivered again.
  // The cash still comes from `PAGADO`, so a patch that changes the total would not fit.
  await vida.mover(vida.pedidos[cual], "FACTURADO");
  await vida.editar(vida.pedidos[cual], patch);
  await entregoElRepartidor(vida, cual);
}

/**
 * Each key becomes part of a test's title. A `hace` that calls `loDebido` makes its mistake around
 * the proper step; one that doesn't puts a wrong step in its place, such as a purchase at 12,000
 * instead of 1,200.
 */
const EQUIVOCACIONES: { [que: string]: Fila } = {
  "una entrega anulada": quitarYDevolver("contado", "ANULADO"),
  "una entrega facturada otra vez": quitarYDevolver("contado", "FACTURADO"),
  "una entrega marcada como no entregada": quitarYDevolver("contado", "NO ENTREGADO"),
  // Its route can't be closed before that.
  "una entrega mandada otra vez a la ruta": {
    ...quitarYDevolver("contado", "EN RUTA"),
    cuando: ["enseguida"],
  },
  "una entrega anulada con la ruta cerrada": quitarYDevolver("contado", "ANULADO", "cerrarRuta"),
  "una entrega mandada otra vez con la ruta cerrada": quitarYDevolver("credito", "EN RUTA", "cerrarRuta"),
  "una entrega a crédito anulada": quitarYDevolver("credito", "ANULADO"),
  "una entrega a crédito facturada otra vez": quitarYDevolver("credito", "FACTURADO"),
  "todas las entregas de una ruta": {
    en: "entregarElResto",
    async hace({ mover, pedidos }, loDebido) {
      await loDebido();
      // One after another, so that each order leaves the route on the state that the one before
      // has left behind.
      for (const id of Object.values(pedidos)) await mover(id, "ANULADO");
    },
    async corrige(vida) {
      for (const cual of ["contado", "credito", "conSaldo", "otro"] as const) {
        await entregoElRepartidor(vida, cual);
      }
      // It had ended by itself, and runs again.
      await vida.cerrarRuta(vida.ruta);
    },
    // Without an order it has closed, and its driver has another one by then.
    trasElCierre: ["pago ener"],
  },
  "una entrega anulada dos veces": {
    en: "entregar",
    async hace(vida, loDebido) {
      await loDebido();
      // Two full rounds of taking back and delivering again, the second by way of "PENDIENTE". The
      // last "ANULADO" after the loop is what `corrige` finds.
      for (const estado of ["ANULADO", "PENDIENTE"]) {
        await vida.mover(vida.pedidos.credito, estado);
        await entregoElRepartidor(vida, "credito");
      }
      await vida.mover(vida.pedidos.credito, "ANULADO");
    },
    corrige: (vida) => entregoElRepartidor(vida, "credito"),
    trasElCierre: ["pago ener"],
  },
  "una entrega que la oficina anotó como suya": {
    en: "entregar",
    async hace({ mover, pedidos }, loDebido) {
      await loDebido();
      await mover(pedidos.credito, "ANULADO");
      // Delivered without naming a visit, which is what makes it the office's own and not the
      // driver's.
      await mover(pedidos.credito, "ENTREGADO");
    },
    async corrige(vida) {
      await vida.mover(vida.pedidos.credito, "FACTURADO");
      // Searches by driver instead of taking the first visit, since the office's delivery must not
      // be mistaken for that of "ener".
      const visita = (await vida.visitas(vida.pedidos.credito)).find(
        ({ entregadorId }) => entregadorId === "ener",
      );
      await vida.mover(vida.pedidos.credito, "ENTREGADO", { registroEntregaId: visita?.id });
    },
    trasElCierre: ["pago ener"],
  },
  "un pedido en ruta que la oficina dio por entregado": {
    en: "despachar",
    async hace({ mover, pedidos }, loDebido) {
      await loDebido();
      await mover(pedidos.otro, "ENTREGADO", { recaudo: { montoEfectivo: 20_000 } });
    },
    corrige: ({ mover, pedidos }) => mover(pedidos.otro, "EN RUTA"),
    cuando: ["enseguida"],
  },
  "un pedido de otro cliente": {
    en: "pedir",
    async hace(vida, loDebido) {
      await loDebido();
      await vida.editar(vida.pedidos.otro, { clienteId: "C3" });
    },
    corrige: (vida) => vida.editar(vida.pedidos.otro, { clienteId: "C2" }),
    cuando: ["enseguida"],
  },
  "una entrega que el entregador reportó como no hecha": {
    en: "entregarElResto",
    hace: ({ noEntregar, pedidos }) => noEntregar(pedidos.otro),
    corrige: (vida) => entregoElRepartidor(vida, "otro"),
    trasElCierre: ["pago ener"],
  },
  "una entrega pagada con saldo a favor, anulada": quitarYDevolver("conSaldo", "ANULADO"),
  "una entrega que el entregador reportó como rechazada": {
    en: "entregarElResto",
    hace: ({ noEntregar, pedidos }) => noEntregar(pedidos.otro, "RECHAZADO"),
    corrige: (vida) => entregoElRepartidor(vida, "otro"),
    trasElCierre: ["pago ener"],
  },
  "una entrega que el entregador reportó a medias": {
    en: "entregarElResto",
    // Half of it: 10,000 of the 20,000 and 5 of the 10 units.
    hace: ({ entregar, pedidos }) => entregar(pedidos.otro, 10_000, 5),
    async corrige(vida) {
      await vida.mover(vida.pedidos.otro, "ENTREGADO");
      await seQuedoConTodo(vida);
    },
    trasElCierre: ["pago ener"],
  },
  "una entrega reportada a medias y anulada": {
    en: "entregarElResto",
    async hace({ entregar, mover, pedidos }) {
      await entregar(pedidos.otro, 10_000, 5);
      await mover(pedidos.otro, "ANULADO");
    },
    async corrige(vida) {
      // Delivered with the 10,000 that the visit had reported, not the 20,000 of `PAGADO`; the
      // correction that follows raises it to the whole.
      await entregoElRepartidor(vida, "otro", 10_000);
      await seQuedoConTodo(vida);
    },
    trasElCierre: ["pago ener"],
  },
  "una venta a nombre de otro vendedor": {
    en: "entregarElResto",
    async hace(vida, loDebido) {
      await loDebido();
      await editarEntregado(vida, "contado", { vendedorId: "otto" });
    },
    corrige: (vida) => editarEntregado(vida, "contado", { vendedorId: "vera" }),
  },
  "una venta a crédito con otro plazo": {
    en: "cerrarRuta",
    async hace(vida, loDebido) {
      await loDebido();
      await editarEntregado(vida, "credito", { creditoModalidad: "PLAZO_FACTURA", creditoPlazoDias: 5 });
    },
    corrige: (vida) =>
      editarEntregado(vida, "credito", { creditoModalidad: "PLAZO_CLIENTE", creditoPlazoDias: 0 }),
  },
  "un abono con otro importe": {
    en: "abonar",
    hace: (vida) => abonar(vida, 15_000),
    // Addresses the payment through `notas.abono` and brings it from 15,000 down to 5,000. The
    // revisions are those of a payment that nobody has edited yet; an earlier edit in this row
    // would call for other numbers.
    corrige: ({ call, admin, notas }) =>
      call(admin, "editarAbonoCliente", {
        requestId: randomUUID(),
        id: notas.abono,
        revision: 1,
        revisionCobro: 0,
        importe: 5_000,
        metodo: "EFECTIVO",
        banco: "",
        observacion: "",
        motivo: "Eran menos",
      }),
  },
  "un abono anotado dos veces": {
    en: "abonar",
    async hace({ call, admin, notas, read }, loDebido) {
      await loDebido();
      // Copies the fields of the payment that `loDebido` has just noted, so this can't be read any
      // earlier. The copy gets a `requestId` of its own, and its id is kept for `corrige` to
      // annul.
      const { pedidoId, metodo, banco, observacion } = await read("cartera_abonos", notas.abono ?? "");
      const repetido = { requestId: randomUUID(), pedidoId, importe: 5_000, metodo, banco, observacion };
      notas.repetido = String((await call(admin, "registrarAbonoCliente", repetido)).abonoId);
    },
    corrige: ({ call, admin, notas }) =>
      call(admin, "anularAbonoCliente", { id: notas.repetido, motivo: "Repetido" }),
  },
  "una venta de caja cobrada dos veces": {
    en: "vender",
    async hace(vida, loDebido) {
      await loDebido();
      await venderEnCaja(vida);
    },
    async corrige({ operar, cajera, caja: cajaId }) {
      const { movimientos } = await operar(cajera, { accion: "ESTADO", cajaId });
      // Both sales are alike, so it makes no difference to the account which of them is found and
      // returned.
      const { pedidoId = "" } = movimientos.find(({ tipo }) => tipo === "VENTA") ?? {};
      const motivo = { motivo: "Se cobró dos veces", confirmarReembolso: true } as const;
      await operar(cajera, { accion: "DEVOLVER", cajaId, pedidoId, ...motivo });
    },
    cuando: ["enseguida"],
  },
  "un pedido tomado dos veces": {
    en: "pedir",
    async hace(vida, loDebido) {
      await loDebido();
      vida.notas.repetido = await facturar(vida, "CREDITO", { creditoUsar: true });
    },
    corrige: ({ mover, notas }) => mover(notas.repetido, "ANULADO"),
  },
  "una ruta dada a quien no era": {
    en: "despachar",
    async hace(vida) {
      // This replaces the proper dispatch, so the new route has to be put into `vida.ruta` here:
      // `corrige` reads it from there.
      vida.ruta = await vida.despachar(Object.values(vida.pedidos), { entregadorId: "rosa" });
      await vida.empezar(vida.ruta, "relevo");
    },
    async corrige(vida) {
      await vida.pasarRuta(vida.ruta, "ener");
      await vida.empezar(vida.ruta);
    },
    cuando: ["enseguida"],
  },
  "un pedido sacado de su ruta": {
    en: "despachar",
    async hace({ mover, pedidos }, loDebido) {
      await loDebido();
      await mover(pedidos.otro, "FACTURADO");
    },
    // The route is named again explicitly, because the order had been taken off it.
    corrige: ({ mover, pedidos, ruta: manifiestoId }) =>
      mover(pedidos.otro, "EN RUTA", { camposAdicionales: { manifiestoId } }),
    cuando: ["enseguida"],
  },
  "una ruta que pasó a otro a mitad de camino": {
    en: "entregar",
    async hace(vida, loDebido) {
      await loDebido();
      vida.ruta = await vida.pasarRuta(vida.ruta, "rosa");
    },
    async corrige(vida) {
      await vida.pasarRuta(vida.ruta, "ener");
      await vida.empezar(vida.ruta);
    },
    cuando: ["enseguida"],
  },
  "un conteo con un cero de más": {
    en: "cerrarCaja",
    hace: (vida) => contarCaja(vida, 490_000),
    corrige: (vida) => corregirEnCaja(vida, "CIERRE", 49_000),
    cuando: ["enseguida", "con la caja abierta otra vez"],
  },
  "una base con un cero de más": {
    en: "abrirCaja",
    hace: (vida) => abrirCaja(vida, 400_000),
    corrige: (vida) => corregirEnCaja(vida, "APERTURA", 40_000),
    cuando: ["al final del día", "con la caja abierta otra vez"],
  },
  "una compra con un cero de más": {
    en: "comprar",
    hace: (vida) => comprar(vida, "FC-1", { ARROZ: 12_000 }),
    corrige: (vida) => comprar(vida, "FC-1", { ARROZ: 1_200 }),
  },
  "una compra de otro producto": {
    en: "comprar",
    hace: (vida) => comprar(vida, "FC-1", { JABON: 1_200 }),
    corrige: (vida) => comprar(vida, "FC-1", { ARROZ: 1_200 }),
  },
  "una compra repetida, sin número y con otro precio": {
    en: "comprar",
    async hace(vida, loDebido) {
      await loDebido();
      // "FC-X" is the name by which `corrige` finds the purchase again; the invoice number itself
      // stays empty.
      await comprar(vida, "FC-X", { ARROZ: 1_250, JABON: 900 }, { numeroFactura: "" });
    },
    corrige: (vida) => eliminarCompra(vida, "FC-X"),
  },
  "una compra que no había llegado": {
    en: "encargar",
    hace: (vida) => comprar(vida, "FC-3", { JABON: 950 }),
    corrige: (vida) => comprar(vida, "FC-3", { JABON: 900 }, { mercanciaRecibida: false }),
    cuando: ["enseguida", "al final del día"],
  },
  "una compra eliminada y entrada otra vez": {
    en: "comprar",
    async hace(vida, loDebido) {
      await loDebido();
      await eliminarCompra(vida, "FC-1");
    },
    // Entered under another name but with the invoice number "FC-1", as the purchase of that name
    // has been eliminated.
    corrige: (vida) => comprar(vida, "FC-OTRA", { ARROZ: 1_200 }, { numeroFactura: "FC-1" }),
  },
  "una compra anulada por error": {
    en: "comprar",
    async hace(vida, loDebido) {
      await loDebido();
      await comprar(vida, "FC-1", { ARROZ: 1_200 }, { estado: "ANULADO" });
    },
    corrige: (vida) => comprar(vida, "FC-1", { ARROZ: 1_200 }, { estado: "PENDIENTE" }),
  },
  "una ruta pagada por diez veces cada punto": {
    en: "despachar",
    async hace({ read, write }, loDebido) {
      const tarifas = await read("configuracion", "esquemaTarifasEntrega");
      const escribir = (valorPunto: number) =>
        write("configuracion", "esquemaTarifasEntrega", { ...tarifas, valorPunto } as WriteFields);
      // The order is the point: the rate is 15,000 while `loDebido` dispatches the route and back
      // at 1,500 afterwards. The route alone is left with the wrong rate, and `corrige` asks for
      // today's.
      await escribir(15_000);
      await loDebido();
      await escribir(1_500);
    },
    corrige: ({ call, admin, ruta: manifiestoId }) =>
      call(admin, "editarManifiestoSeguro", { requestId: randomUUID(), manifiestoId, tarifasDeHoy: true }),
  },
};

/**
 * One test for each row and moment: a row without `cuando` gives three, one that lists two gives
 * two. The list is taken out of `fila`, and the single moment is put back when the test runs.
 */
const FILAS = Object.entries(EQUIVOCACIONES).flatMap(([que, { cuando = SIEMPRE, ...fila }]) =>
  cuando.map((uno) => ({ que, cuando: uno, fila })),
);

test.each(FILAS)("$que, corregida $cuando", async ({ cuando, fila }) => {
  await vivir(
    async ({ store }, cuenta) => {
      // A mistake corrected at once may leave no difference at all, so `trasElCierre` is ignored
      // then. At later moments its entries are left out.
      const cambia = cuando === "enseguida" ? [] : (fila.trasElCierre ?? []);
      const sin = (lista: Cuenta) =>
        Object.fromEntries(Object.entries(lista).filter(([que]) => !cambia.includes(que)));
      // The same entries are removed on both sides; otherwise one that is allowed to differ would
      // fail as missing.
      expect(sin(cuenta)).toEqual(sin(sinErrores));
      // Checked for the whole store, including what the comparison above has left out.
      expect(await relacionesRotas(store)).toEqual([]);
    },
    { ...fila, cuando },
  );
});
