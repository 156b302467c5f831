/*
 * Corrects orders that were already delivered and checks what each correction moves in cash, bank,
 * debt and stock. Most tests put an order on a route, deliver it with a certain payment and then
 * send a Correccion through editarPedidoSeguro. The books are read before and after, and several
 * tests also compare the change with the sentences that loQueSeAsienta foretells from the order as
 * it stood. The company is shared by all tests, so balances are compared by their difference.
 * After each test the relations between its records must still hold.
 */
import { randomUUID } from "node:crypto";
import { afterEach, describe, expect, test } from "vitest";
import type { FacturaCredito } from "#domain/cartera/registros";
import { CLIENTE_DE_MOSTRADOR } from "#domain/clientes/cliente";
import { summarizeClientReturns } from "#domain/clientes/kardex/devoluciones";
import { formatCopExacto } from "#domain/dinero";
import { type Correccion, corregirEntrega, loQueSeAsienta } from "#domain/pedidos/correccion";
import { CUENTA_BANCOS, CUENTA_CAJA_GENERAL } from "#domain/tesoreria/registros";
import { aMilisegundos, aTextoIso, DIA_MS, diaEnBogota, sumarDias } from "#domain/tiempo";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { unAbono } from "../../testing/cartera";
import { unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import { jornadaDe, openConRutas, unaEntrega } from "../../testing/jornadaDePrueba";
import { saldoDeCuenta } from "../../testing/saldoDeCuenta";
import type { Person } from "../../testing/testCompany";

const empresa = await forThisFile(openConRutas);
// Runs after every test here, so a correction that leaves records contradicting each other fails
// even where the test itself looks at something else.
afterEach(async () => expect(await relacionesRotas(empresa.store)).toEqual([]));

/**
 * enRuta gives the orders in the order of the clients named, each for ten units of ARROZ, 20,000
 * in all.
 */
const { enRuta, entregar, visitas } = jornadaDe(() => empresa);

/**
 * What differs from the usual correction; whatever is left out takes the default of unaCorreccion.
 */
interface Cambio {
  precio?: number;
  unidades?: number;
  efectivo?: number;
  transferencia?: number;
  quedaDebiendo?: boolean;
}

/** Ten units of rice at 2,000, paid with 15,000 in cash and 5,000 by transfer unless it says otherwise. */
function unaCorreccion(cambio: Cambio): Correccion {
  // A correction states how things should have been, not the difference: 10 × 2,000 is 20,000,
  // which is 15,000 and 5,000.
  const { precio = 2_000, unidades = 10, efectivo = 15_000, transferencia = 5_000 } = cambio;
  // Lines carry no sku, so they stand in the same sequence as those of the order.
  return {
    lineas: [{ precio, unidades }],
    recaudo: { montoEfectivo: efectivo, montoTransferencia: transferencia, banco: "Banco Uno" },
    quedaDebiendo: cambio.quedaDebiendo === true,
    motivo: "Se cobró mal",
  };
}

async function corregir(
  pedidoId: string,
  correccion: Correccion,
  quien: Person = empresa.admin,
  campos = {},
) {
  // Takes the latest updatedAt, so that a correction counts as made on the current state unless
  // campos, spread last, says otherwise.
  const { updatedAt } = await empresa.pedido(pedidoId);
  return empresa.call(quien, "editarPedidoSeguro", {
    pedidoId,
    patch: { correccion },
    opciones: { modo: "CORRECCION", expectedUpdatedAtMs: aMilisegundos(updatedAt), ...campos },
  });
}

/** What the company has, in the words in which a correction tells what it books. */
async function libros(pedidoId: string) {
  // The invoice has the id of its order. A client who has none owes 0.
  const factura = await empresa.store.get("cartera_facturas", pedidoId);
  return {
    Caja: await saldoDeCuenta(empresa.store, CUENTA_CAJA_GENERAL),
    Bancos: await saldoDeCuenta(empresa.store, CUENTA_BANCOS),
    deuda: Number(factura?.saldoPendiente ?? 0),
    arroz: Number((await empresa.read("productos", "ARROZ")).stock_disponible),
  };
}

type Libros = Awaited<ReturnType<typeof libros>>;

/**
 * Puts the difference between two states of the books into the sentences of loQueSeAsienta, in the
 * same sequence: cash, bank, debt, stock. The results are compared as lists, so the wording and
 * the long minus sign must match too.
 */
function loAsentado(antes: Libros, despues: Libros): string[] {
  const frases = (["Caja", "Bancos"] as const).flatMap((cuenta) => {
    const cambio = despues[cuenta] - antes[cuenta];
    const signo = cambio > 0 ? "+" : "−";
    return cambio === 0 ? [] : [`${cuenta}: ${signo} ${formatCopExacto(Math.abs(cambio))}`];
  });
  // Cash and bank tell what moved, but the debt tells what is owed in the end.
  if (despues.deuda !== antes.deuda) frases.push(`El cliente debe ${formatCopExacto(despues.deuda)}`);
  // Positive when goods come back, as in the cases that use this.
  const vuelven = despues.arroz - antes.arroz;
  return vuelven === 0 ? frases : [...frases, `Vuelven al inventario ${vuelven} de ARROZ`];
}

/**
 * Formatted amounts hold non-breaking spaces, which the expected texts below write as plain ones.
 */
const sinEspaciosDuros = (frases: readonly string[]) => frases.map((frase) => frase.replace(/\u00a0/g, " "));

test("a client's history tells what he didn't keep, not what somebody had miscounted", async () => {
  const { pedidos } = await enRuta("C1");
  const [pedidoId = ""] = pedidos;
  const noSeQuedo = async () => {
    return summarizeClientReturns([await empresa.pedido(pedidoId)], [], await visitas(pedidoId)).total;
  };
  // Two of ten stay behind: 2 × 2,000 is the 4,000 that he didn't keep.
  await entregar(unaEntrega(pedidoId, 8, { efectivo: 16_000 }));
  const informado = await noSeQuedo();
  // The figure must be the same while the delivery is only reported and once the order is settled
  // as delivered.
  await empresa.mover(pedidoId, "ENTREGADO");
  expect([informado, await noSeQuedo()]).toEqual([4_000, 4_000]);
  // All ten stayed after all, so nothing is left of the 4,000.
  await corregir(pedidoId, unaCorreccion({}));
  expect(await noSeQuedo()).toBe(0);
  // Now three came back, worth 6,000: the history follows the latest correction and doesn't add
  // them up.
  await corregir(pedidoId, unaCorreccion({ unidades: 7, efectivo: 14_000, transferencia: 0 }));
  expect(await noSeQuedo()).toBe(6_000);
});

describe.each(["abierta", "cerrada"])("on a route that is %s", (ruta) => {
  // C1 paid 15,000 in cash and 5,000 by transfer; CREDITO transferred 3,000. Ten at 1,500 are
  // 15,000, so C1 gets his 5,000 back and CREDITO owes 12,000. Eight at 2,000 are 16,000, which
  // leaves CREDITO owing 13,000. For him the default payment, sent without quedaDebiendo, books
  // nothing.
  test.each<[nombre: string, cliente: string, cambio: Cambio, frases: string[]]>([
    ["its price", "C1", { precio: 1_500, transferencia: 0 }, ["Bancos: − $ 5.000"]],
    [
      "how much stayed",
      "C1",
      { unidades: 8, efectivo: 11_000 },
      ["Caja: − $ 4.000", "Vuelven al inventario 2 de ARROZ"],
    ],
    [
      "the means of payment",
      "C1",
      { efectivo: 0, transferencia: 20_000 },
      ["Caja: − $ 15.000", "Bancos: + $ 15.000"],
    ],
    [
      "what he owes",
      "C1",
      { efectivo: 500, transferencia: 0, quedaDebiendo: true },
      ["Caja: − $ 14.500", "Bancos: − $ 5.000", "El cliente debe $ 19.500"],
    ],
    ["its price, on credit", "CREDITO", { precio: 1_500 }, ["El cliente debe $ 12.000"]],
    [
      "how much stayed, on credit",
      "CREDITO",
      { unidades: 8 },
      ["El cliente debe $ 13.000", "Vuelven al inventario 2 de ARROZ"],
    ],
  ])(
    "a delivered order is corrected where it is, as the dialog says: %s",
    async (_, cliente, cambio, frases) => {
      // The second order keeps the route open until cerrar delivers it.
      const { manifiestoId, pedidos } = await enRuta(cliente, "C2");
      const [pedidoId = "", otro = ""] = pedidos;
      const pagado =
        cliente === "CREDITO" ? { transferencia: 3_000 } : { efectivo: 15_000, transferencia: 5_000 };
      await entregar(unaEntrega(pedidoId, 10, pagado));
      // Called once in either case: before the correction on a closed route, after it on an open
      // one.
      const cerrar = async () => {
        await entregar(unaEntrega(otro, 10, { efectivo: 20_000 }));
        await empresa.call(empresa.entregador, "finalizarManifiestoSeguro", { manifiestoId });
      };
      if (ruta === "cerrada") await cerrar();

      // Read after the route may have been closed, so that the difference holds nothing but the
      // correction.
      const [antes, pedido] = [await libros(pedidoId), await empresa.pedido(pedidoId)];
      const correccion = unaCorreccion(cambio);
      // Worked out from the order as it was before, which is what the person correcting it sees.
      const dichas = loQueSeAsienta(pedido, corregirEntrega(pedido, correccion));
      expect(sinEspaciosDuros(dichas)).toEqual(frases);
      await corregir(pedidoId, correccion);
      // Neither side is stripped of its non-breaking spaces, so the sentences must be equal to the
      // character.
      expect(loAsentado(antes, await libros(pedidoId))).toEqual(dichas);

      const corregido = await empresa.pedido(pedidoId);
      // A correction doesn't send the order through its states again: it stays on its route, with
      // its driver and its day.
      const mismos = ["estado", "manifiestoId", "entregadorAsignadoId", "fecha", "entregaInfo"] as const;
      for (const campo of mismos) expect(corregido[campo]).toEqual(pedido[campo]);
      if (ruta === "abierta") await cerrar();
      // A closed route keeps the cash that was counted; an open one ends with what there is.
      const contado = ruta === "cerrada" ? pedido : corregido;
      // The 20,000 are the other order's. With a corrected price, for example, both routes end at
      // 35,000; with 11,000 in cash the closed one keeps 35,000 and the open one ends at 31,000.
      expect((await empresa.read("manifiestos_entrega", manifiestoId)).recaudoEfectivoTotal).toBe(
        20_000 + (contado.registroEntrega?.recaudo.montoEfectivo ?? 0),
      );
    },
  );
});

test("who is on his way hears that his cash has changed, and the client's log says why", async () => {
  const { pedidos } = await enRuta("C1", "C2");
  const [pedidoId = ""] = pedidos;
  await entregar(unaEntrega(pedidoId, 10, { efectivo: 20_000 }));
  // 16,500 and 3,500 are still 20,000: only the means of payment changes, and with it the cash
  // that the driver carries.
  await corregir(pedidoId, unaCorreccion({ efectivo: 16_500, transferencia: 3_500 }));
  const avisos = await empresa.store.query({ collection: "crm_notificaciones" });
  // Looked for among all notices, since other tests in the same company leave theirs too.
  expect(avisos.map(({ data }) => String(data.mensaje).replace(/\u00a0/g, " "))).toContainEqual(
    expect.stringContaining(
      "la oficina corrigió la entrega a Tienda C1. Tu efectivo de ese pedido es $ 16.500, no $ 20.000.",
    ),
  );
  const filters = [{ field: "pedidoId", operator: "==", value: pedidoId } as const];
  const [anotado] = await empresa.store.query({ collection: "clientes_comentarios", filters });
  // The reason comes first, then each booked movement, separated by bars.
  expect(String(anotado?.data.comentario).replace(/\u00a0/g, " ")).toBe(
    "Entrega corregida: Se cobró mal | Caja: − $ 3.500 | Bancos: + $ 3.500",
  );
});

// Here the cash changes through the payment's own record and not through a correction of the
// order, and the driver must be told all the same.
test("he hears it, too, when accounting puts right what he took for an order on credit", async () => {
  const { manifiestoId, pedidos } = await enRuta("CREDITO", "C2");
  const [pedidoId = ""] = pedidos;
  await entregar(unaEntrega(pedidoId, 10, { efectivo: 15_000 }));
  const filters = [{ field: "pedidoId", operator: "==", value: pedidoId } as const];
  // What a client on credit pays at the door is stored as a payment on his account, found by its
  // order.
  const [abono] = await empresa.store.query({ collection: "cartera_abonos", filters });
  const corregido = {
    metodo: "EFECTIVO",
    importe: 1_500,
    banco: "",
    observacion: "",
    motivo: "Un cero de más",
    requestId: randomUUID(),
  };
  // Names the state of the payment that is being edited: as first recorded.
  const version = { id: abono?.id, revision: 1, revisionCobro: 0 };
  await empresa.call(empresa.admin, "editarAbonoCliente", { ...version, ...corregido });
  // The notice refers to the route, not to the order or the payment.
  const deRuta = [{ field: "refId", operator: "==", value: manifiestoId } as const];
  const avisos = await empresa.store.query({ collection: "crm_notificaciones", filters: deRuta });
  expect(avisos.map(({ data }) => String(data.mensaje).replace(/\u00a0/g, " "))).toContainEqual(
    expect.stringContaining("Tu efectivo de ese pedido es $ 1.500, no $ 15.000."),
  );
});

test("what a client turns out to owe is owed from the day of his visit, whatever his limit", async () => {
  const { pedidos } = await enRuta("C1");
  const [pedidoId = ""] = pedidos;
  await entregar(unaEntrega(pedidoId, 10, { efectivo: 20_000 }));
  const visita = Date.now() - 5 * DIA_MS;
  // Written straight into the store, because a delivery made through the function would carry the
  // present moment.
  await empresa.store.commit(async (tx) =>
    tx.update("pedidos", pedidoId, { "registroEntrega.fecha": aTextoIso(visita) }),
  );
  // The whole 20,000 becomes a debt, though C1 had bought for cash.
  await corregir(pedidoId, unaCorreccion({ efectivo: 0, transferencia: 0, quedaDebiendo: true }));
  const dia = diaEnBogota(visita);
  const factura = (await empresa.read("cartera_facturas", pedidoId)) as unknown as FacturaCredito;
  expect(factura).toMatchObject({ estado: "ABIERTA", fechaEntrega: dia, saldoPendiente: 20_000 });
  // The term runs from the visit five days ago, not from the day of the correction.
  expect(factura.vencimiento).toBe(sumarDias(dia, factura.dias));
  // It can still be undone whole, and sold for cash again: nobody has given him credit.
  await empresa.mover(pedidoId, "ANULADO");
  // Paid in full this time, so the earlier debt must leave no credit on the order.
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: 20_000 } });
  expect(await empresa.pedido(pedidoId)).toMatchObject({ creditoUsar: false, creditoSaldoPendiente: 0 });
});

test.each([
  ["was sold on credit", "CREDITO", "abierta"],
  ["was said to be owed by mistake", "C1", "abierta"],
  ["was sold on credit", "CREDITO", "cerrada"],
])(
  "cash that its driver did take for an order that %s is in what he hands in (%s, route %s)",
  async (_, cliente, ruta) => {
    const { manifiestoId, pedidos } = await enRuta(cliente, "C2");
    const [pedidoId = "", otro = ""] = pedidos;
    const cerrar = async () => {
      await entregar(unaEntrega(otro, 10, { efectivo: 20_000 }));
      await empresa.call(empresa.entregador, "finalizarManifiestoSeguro", { manifiestoId });
    };
    await entregar(unaEntrega(pedidoId, 10, cliente === "CREDITO" ? {} : { efectivo: 20_000 }));
    // Brings C1 to where CREDITO starts: 20,000 owed and no cash taken.
    const debia = unaCorreccion({ efectivo: 0, transferencia: 0, quedaDebiendo: true });
    if (cliente !== "CREDITO") await corregir(pedidoId, debia);
    // Closing at this point counts none of this order's cash, so only the other order's 20,000 are
    // in the route's total.
    if (ruta === "cerrada") await cerrar();

    const [antes, pedido] = [await libros(pedidoId), await empresa.pedido(pedidoId)];
    // quedaDebiendo allows a debt but doesn't make one: 15,000 and 5,000 cover the 20,000, and
    // nothing is owed.
    const pago = unaCorreccion({ efectivo: 15_000, transferencia: 5_000, quedaDebiendo: true });
    const dichas = loQueSeAsienta(pedido, corregirEntrega(pedido, pago));
    expect(sinEspaciosDuros(dichas)).toEqual([
      "Caja: + $ 15.000",
      "Bancos: + $ 5.000",
      "El cliente no debe nada",
    ]);
    await corregir(pedidoId, pago);
    const despues = await libros(pedidoId);
    // The sentences promise it; this sees that the books have moved by the same amounts.
    expect([despues.Caja - antes.Caja, despues.Bancos - antes.Bancos, despues.deuda]).toEqual([
      15_000, 5_000, 0,
    ]);
    // A part of it turns out not to be there after all.
    await corregir(pedidoId, unaCorreccion({ efectivo: 12_000, transferencia: 0, quedaDebiendo: true }));
    // 20,000 less 12,000: lowering what was paid opens the debt again.
    expect((await libros(pedidoId)).deuda).toBe(8_000);
    // One peso above what the order costs, to hit the limit itself.
    const deMas = unaCorreccion({ efectivo: 20_001, transferencia: 0, quedaDebiendo: true });
    await expect(corregir(pedidoId, deMas)).rejects.toThrow("no puede superar");

    if (ruta === "abierta") await cerrar();
    // Closed only now, the open route counts the corrected 12,000 with the other 20,000. The one
    // closed earlier stays at 20,000, whatever was corrected since.
    expect((await empresa.read("manifiestos_entrega", manifiestoId)).recaudoEfectivoTotal).toBe(
      ruta === "abierta" ? 32_000 : 20_000,
    );
    // By now both routes are closed, and the debt can still be settled by a correction.
    await corregir(pedidoId, unaCorreccion({ efectivo: 20_000, transferencia: 0, quedaDebiendo: true }));
    expect((await libros(pedidoId)).deuda).toBe(0);
  },
);

test("what he had paid at his door keeps no promise that he made afterwards for the rest", async () => {
  const { pedidos } = await enRuta("CREDITO");
  const [pedidoId = ""] = pedidos;
  await entregar(unaEntrega(pedidoId, 10, { transferencia: 2_000 }));
  // Promised after the visit, for part of the 18,000 still open at that point.
  const { id } = await empresa.call(empresa.admin, "guardarGestionCartera", {
    requestId: randomUUID(),
    clienteId: "CREDITO",
    pedidoId,
    tipo: "PROMESA",
    estado: "PENDIENTE",
    importe: 6_000,
    detalle: "Paga el viernes",
    responsable: empresa.admin.userId,
    proximaFecha: "2026-05-08",
    proximaHora: "09:00",
  });
  // Reads the promise anew at each call, as it is looked at before and after the payment.
  const promesa = () => empresa.read("cartera_gestiones", String(id));
  // 12,000 and 2,000 were paid at the door, which leaves 6,000.
  await corregir(pedidoId, unaCorreccion({ efectivo: 12_000, transferencia: 2_000, quedaDebiendo: true }));
  expect((await libros(pedidoId)).deuda).toBe(6_000);
  // The debt fell by 12,000, twice what was promised, yet none of it counts: that money was given
  // before the promise.
  expect(await promesa()).toMatchObject({ estado: "PENDIENTE", importeCumplido: 0 });
  // A payment made afterwards does count, and settles it exactly.
  await empresa.call(empresa.admin, "registrarAbonoCliente", { ...unAbono(6_000), pedidoId });
  expect(await promesa()).toMatchObject({ estado: "RESUELTO", importeCumplido: 6_000 });
});

test("what a client owed for a visit he doesn't get on credit when it comes to him again", async () => {
  const { pedidos } = await enRuta("C1", "C2");
  const [pedidoId = ""] = pedidos;
  await entregar(unaEntrega(pedidoId, 10, { efectivo: 20_000 }));
  // Leaves a debt of 15,000 on an order that was sold for cash.
  await corregir(pedidoId, unaCorreccion({ efectivo: 5_000, transferencia: 0, quedaDebiendo: true }));
  // The visit is undone and the order is to be delivered again, so the debt from it must not turn
  // into a credit sale.
  await empresa.mover(pedidoId, "FACTURADO");
  expect(await empresa.pedido(pedidoId)).toMatchObject({ estado: "FACTURADO", creditoUsar: false });
  // The invoice stays as a record but is cancelled and holds nothing of his credit.
  expect(await empresa.read("cartera_facturas", pedidoId)).toMatchObject({
    estado: "CANCELADO",
    comprometido: 0,
  });
});

test("nobody owes for what was sold without a name", async () => {
  // The nameless client has to exist in the company before anything can be sold to him.
  await empresa.write("clientes", CLIENTE_DE_MOSTRADOR, {
    codigo: CLIENTE_DE_MOSTRADOR,
    nombre: "Mostrador",
    activo: true,
    lista_precios: "lista-1",
  });
  const solicitud = unPedido([unaLinea("ARROZ", 10)], { clienteId: CLIENTE_DE_MOSTRADOR });
  const { pedidoId } = await empresa.call(empresa.admin, "crearPedidoSeguro", solicitud);
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: 20_000 } });
  // 5,000 of 20,000 would leave a debt with nobody to collect it from, so the correction is
  // refused.
  const correccion = unaCorreccion({ efectivo: 5_000, transferencia: 0, quedaDebiendo: true });
  await expect(corregir(String(pedidoId), correccion)).rejects.toThrow("no tiene el nombre de su cliente");
});

// The order costs 20,000, of which 5,000 come from his balance and 15,000 in cash. After the
// correction it costs 4,000, all paid in cash, so no part of the balance is needed and it isn't
// split.
test("a balance larger than what is left to pay goes back to the client whole", async () => {
  const saldo = {
    anticipo: 5_000,
    motivo: "Otro acuerdo",
    motivoTipo: "OTRO",
    explicacion: "",
    documentoOrigen: "",
  };
  const requestId = randomUUID();
  await empresa.call(empresa.admin, "registrarSaldoFavorCliente", { clienteId: "C3", requestId, ...saldo });
  // Without saldoFavorUsar the order would leave his balance alone; the maximum lets it take all
  // of it.
  const conSaldo = { clienteId: "C3", saldoFavorUsar: true, saldoFavorMaximo: 5_000 };
  const hecho = await empresa.call(
    empresa.admin,
    "crearPedidoSeguro",
    unPedido([unaLinea("ARROZ", 10)], conSaldo),
  );
  const pedidoId = String(hecho.pedidoId);
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: 15_000 } });
  // Two units are 4,000, so 11,000 of the cash goes back.
  const correccion = unaCorreccion({ unidades: 2, efectivo: 4_000, transferencia: 0 });
  const pedido = await empresa.pedido(pedidoId);
  expect(sinEspaciosDuros(loQueSeAsienta(pedido, corregirEntrega(pedido, correccion)))).toEqual([
    "Caja: − $ 11.000",
    "Vuelven $ 5.000 al saldo a favor del cliente",
    "Vuelven al inventario 8 de ARROZ",
  ]);
  await corregir(pedidoId, correccion);
  // His balance is again what it was before the order, neither less nor doubled.
  expect(await empresa.read("clientes", "C3")).toMatchObject({ saldoFavorDisponible: 5_000 });
  expect(await empresa.pedido(pedidoId)).toMatchObject({ saldoFavorAplicado: 0, total: 4_000 });
});

test("a correction that comes again is booked once, and one on an older state not at all", async () => {
  const { pedidos } = await enRuta("C1");
  const [pedidoId = ""] = pedidos;
  await entregar(unaEntrega(pedidoId, 10, { efectivo: 15_000, transferencia: 5_000 }));
  const { updatedAt } = await empresa.pedido(pedidoId);
  // Kept apart so that the same request can be sent twice with the same id and the same, by then
  // outdated, state.
  const envio = { requestId: randomUUID(), expectedUpdatedAtMs: aMilisegundos(updatedAt) };
  const correccion = unaCorreccion({ unidades: 8, efectivo: 11_000 });
  await corregir(pedidoId, correccion, empresa.admin, envio);
  const despues = await libros(pedidoId);
  // The repetition is recognised by its requestId and answered as such, although the order has
  // changed since expectedUpdatedAtMs.
  expect(await corregir(pedidoId, correccion, empresa.admin, envio)).toMatchObject({ repetido: true });
  // With a new id it is another correction, and now the outdated state has it refused.
  const nueva = { ...envio, requestId: randomUUID() };
  await expect(corregir(pedidoId, correccion, empresa.admin, nueva)).rejects.toThrow("Otro usuario modificó");
  // Neither of the two later attempts has moved anything.
  expect(await libros(pedidoId)).toEqual(despues);
});

test("the bank of a transfer is put right alone, and no money moves", async () => {
  const { pedidos } = await enRuta("C1");
  const [pedidoId = ""] = pedidos;
  const entrega = unaEntrega(pedidoId, 10, { efectivo: 15_000, transferencia: 5_000 });
  // Same amounts as in the default correction, so that the bank's name is all that differs.
  await entregar({ ...entrega, recaudo: { ...entrega.recaudo, banco: "Banco Dos" } });
  const [antes, pedido] = [await libros(pedidoId), await empresa.pedido(pedidoId)];
  const correccion = unaCorreccion({});
  expect(loQueSeAsienta(pedido, corregirEntrega(pedido, correccion))).toEqual([
    "La transferencia fue a Banco Uno",
  ]);
  await corregir(pedidoId, correccion);
  expect(await empresa.pedido(pedidoId)).toMatchObject({
    registroEntrega: { recaudo: { banco: "Banco Uno" } },
  });
  expect(await libros(pedidoId)).toEqual(antes);
  // Sent again, it equals what is stored, and an empty correction is refused rather than recorded.
  await expect(corregir(pedidoId, correccion)).rejects.toThrow("No has corregido nada.");
});

// The limit is the ten units that were invoiced, not the last count: otherwise a count set too low
// could never be raised again.
test("a count that was corrected wrongly, or mistyped at the door, is put right up to what was invoiced", async () => {
  const { pedidos } = await enRuta("C1", "C2");
  const [entero = "", enParte = ""] = pedidos;
  await entregar(unaEntrega(entero, 10, { efectivo: 20_000 }));
  // The mistaken correction: nine units go back to stock and 18,000 out of the cash, which the
  // next one must reverse.
  await corregir(entero, unaCorreccion({ unidades: 1, efectivo: 2_000, transferencia: 0 }));
  const [antes, pedido] = [await libros(entero), await empresa.pedido(entero)];
  const todo = unaCorreccion({ unidades: 10, efectivo: 20_000, transferencia: 0 });
  const dichas = loQueSeAsienta(pedido, corregirEntrega(pedido, todo));
  expect(sinEspaciosDuros(dichas)).toEqual(["Caja: + $ 18.000", "Salen del inventario 9 de ARROZ"]);
  await corregir(entero, todo);
  const despues = await libros(entero);
  // Stock falls by the nine units that had wrongly come back.
  expect([despues.Caja - antes.Caja, despues.arroz - antes.arroz]).toEqual([18_000, -9]);
  expect(await empresa.pedido(entero)).toMatchObject({ total: 20_000, items: [{ unidades: 10 }] });

  // Here the mistake was made at the door, and the order was settled with one unit before anybody
  // noticed.
  await entregar(unaEntrega(enParte, 1, { efectivo: 2_000 }));
  await empresa.mover(enParte, "ENTREGADO");
  await corregir(enParte, unaCorreccion({ unidades: 8, efectivo: 16_000, transferencia: 0 }));
  // One more than was invoiced.
  const demas = unaCorreccion({ unidades: 11, efectivo: 22_000, transferencia: 0 });
  await expect(corregir(enParte, demas)).rejects.toThrow("se facturaron 10");
});

test("a product of which nothing was said to have stayed can be brought back", async () => {
  const solicitud = unPedido([unaLinea("ARROZ", 10), unaLinea("JABON", 4)], { clienteId: "C2" });
  const pedidoId = String((await empresa.call(empresa.admin, "crearPedidoSeguro", solicitud)).pedidoId);
  const { total = 0, items = [] } = await empresa.pedido(pedidoId);
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: total } });
  // The line as it was sold, kept to compare its price and subtotal once it is back.
  const [, jabon] = items;
  // Rice is the first line of the order and must stay the first in the correction; the others
  // follow it.
  const conArroz = (unidades: number, otros: Correccion["lineas"], efectivo: number) => {
    const correccion = unaCorreccion({ unidades, efectivo, transferencia: 0 });
    return { ...correccion, lineas: [...correccion.lineas, ...otros] };
  };
  const precio = Number(jabon?.precio);
  await corregir(pedidoId, conArroz(10, [{ precio, unidades: 3 }], 20_000 + 3 * precio));
  // With zero units the soap leaves the order's lines altogether, but later corrections go on
  // naming it in second place.
  await corregir(pedidoId, conArroz(10, [{ precio, unidades: 0 }], 20_000));
  expect((await empresa.pedido(pedidoId)).items).toHaveLength(1);
  // Another correction in between keeps the way back.
  await corregir(pedidoId, conArroz(9, [{ precio, unidades: 0 }], 18_000));

  const pedido = await empresa.pedido(pedidoId);
  // Asks for the full order again, although only the rice is among its lines now.
  const todo = conArroz(10, [{ precio, unidades: 4 }], total);
  // The order stood at 18,000, so the cash rises by the rest of the total: one unit of rice and
  // four of soap.
  expect(sinEspaciosDuros(loQueSeAsienta(pedido, corregirEntrega(pedido, todo)))).toEqual([
    `Caja: + ${sinEspaciosDuros([formatCopExacto(total - 18_000)])}`,
    "Salen del inventario 1 de ARROZ",
    "Salen del inventario 4 de JABON",
  ]);
  await corregir(pedidoId, todo);
  const { registroEntrega, ...corregido } = await empresa.pedido(pedidoId);
  expect(corregido).toMatchObject({
    total,
    items: [{ unidades: 10 }, { unidades: 4, subtotal: jabon?.subtotal }],
  });
  // Once each line is back, the order no longer keeps a list of removed ones.
  expect(registroEntrega).not.toHaveProperty("quitadas");
  // A line that was taken off and brought back still has its invoiced four as the limit.
  const demas = conArroz(10, [{ precio, unidades: 5 }], total + precio);
  await expect(corregir(pedidoId, demas)).rejects.toThrow("se facturaron 4");
});

test("what is brought back onto a corrected order costs what its purchase says by then", async () => {
  const facturaId = "FC-CERO-DE-MAS";
  // Saves the purchase under one fixed id, so that a second call corrects the first, and then
  // carries its cost over to the orders sold from it.
  const comprar = async (precioUnitario: number) => {
    const lineas = [{ sku: "JABON", cantidad: 10, precioUnitario, ivaPorcentaje: 0 }];
    const factura = { lineas, total: 10 * precioUnitario, mercanciaRecibida: true };
    const solicitud = { requestId: randomUUID(), accion: "GUARDAR_COMPRA", facturaId, factura };
    await empresa.call(empresa.admin, "operarComprasInventario", solicitud);
    const reconciliar = { facturaCompraId: facturaId };
    await empresa.call(empresa.admin, "reconciliarAjustesCostoPedidoSeguro", reconciliar);
  };
  await comprar(8_000);
  const solicitud = unPedido([unaLinea("ARROZ", 10), unaLinea("JABON", 4)], { clienteId: "C2" });
  const pedidoId = String((await empresa.call(empresa.admin, "crearPedidoSeguro", solicitud)).pedidoId);
  const { total = 0 } = await empresa.pedido(pedidoId);
  await empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: total } });
  // Rice stays at 20,000; each soap adds 1,500 to what was paid, so that payment and lines agree.
  const conJabon = (unidades: number) => {
    const correccion = unaCorreccion({ efectivo: 20_000 + unidades * 1_500, transferencia: 0 });
    return { ...correccion, lineas: [...correccion.lineas, { precio: 1_500, unidades }] };
  };
  // Takes the soap off, so that it isn't on the order while its purchase is being corrected.
  await corregir(pedidoId, conJabon(0));
  // The cost falls from 8,000 to 800 at a time when the order has no soap line to carry it over
  // to.
  await comprar(800);
  await corregir(pedidoId, conJabon(4));
  // A line restored as it was set aside would bring back the old 8,000.
  expect((await empresa.pedido(pedidoId)).items?.[1]).toMatchObject({
    unidades: 4,
    costoContableSnapshot: 800,
  });
});

test("of what is weighed the client keeps a part by weight, of what is counted whole units", async () => {
  const vender = async (unidades: number) => {
    const solicitud = unPedido([unaLinea("ARROZ", unidades)], { clienteId: "C2" });
    const pedidoId = String((await empresa.call(empresa.admin, "crearPedidoSeguro", solicitud)).pedidoId);
    await empresa.mover(pedidoId, "ENTREGADO", { recaudo: { montoEfectivo: 2_000 * unidades } });
    return pedidoId;
  };
  // Invoiced with a fraction, so any part of it can stay.
  const pesado = await vender(2.5);
  await corregir(pesado, unaCorreccion({ unidades: 2, efectivo: 4_000, transferencia: 0 }));
  // Raised again from 2 to 2.35, still below the 2.5 that were invoiced; at 2,000 that is 4,700.
  await corregir(pesado, unaCorreccion({ unidades: 2.35, efectivo: 4_700, transferencia: 0 }));
  expect(await empresa.pedido(pesado)).toMatchObject({ total: 4_700, inventarioFuera: { ARROZ: 2.35 } });
  // The product is the same, but three whole units were invoiced, so half a unit can't have stayed
  // even though 2.5 is less than 3.
  const contado = unaCorreccion({ unidades: 2.5, efectivo: 5_000, transferencia: 0 });
  await expect(corregir(await vender(3), contado)).rejects.toThrow("se facturaron 3");
});

test("a delivery of old says how it was paid by its means alone: only what changes is booked", async () => {
  const { pedidos } = await enRuta("C1");
  const [pedidoId = ""] = pedidos;
  await entregar(unaEntrega(pedidoId, 10, { efectivo: 20_000 }));
  // Replaces the payment by one amount with its method, without the separate sums for cash and
  // transfer.
  await empresa.store.commit(async (tx) =>
    tx.update("pedidos", pedidoId, { "registroEntrega.recaudo": { monto: 20_000, metodo: "EFECTIVO" } }),
  );
  const [antes, pedido] = [await libros(pedidoId), await empresa.pedido(pedidoId)];
  const correccion = unaCorreccion({ unidades: 8, efectivo: 16_000, transferencia: 0 });
  const dichas = loQueSeAsienta(pedido, corregirEntrega(pedido, correccion));
  // The old 20,000 must be read as cash. Taken for nothing paid, the correction would book 16,000
  // coming in instead of 4,000 going out.
  expect(sinEspaciosDuros(dichas)).toEqual(["Caja: − $ 4.000", "Vuelven al inventario 2 de ARROZ"]);
  await corregir(pedidoId, correccion);
  expect(loAsentado(antes, await libros(pedidoId))).toEqual(dichas);
});

test("only who may change its state corrects a delivered order, and its prices only who may set them", async () => {
  const { pedidos } = await enRuta("C1");
  const [pedidoId = ""] = pedidos;
  const sinPermiso = { code: "permission-denied" };
  // Before the delivery there is nothing to correct, not even for the administrator.
  await expect(corregir(pedidoId, unaCorreccion({ unidades: 8 }))).rejects.toThrow("ya se entregó");
  await entregar(unaEntrega(pedidoId, 10, { efectivo: 20_000 }));
  // May edit orders and change their state, but has no permission that concerns prices.
  const oficina = await empresa.addPerson({
    userId: "olga",
    roleId: "oficina",
    permissions: ["pedidos:editar", "pedidos:cambiar_estado"],
  });
  const menos = unaCorreccion({ unidades: 8, efectivo: 16_000, transferencia: 0 });
  // The seller lacks the right to change the state, and is refused even though no price is
  // touched.
  await expect(corregir(pedidoId, menos, empresa.vendedora)).rejects.toMatchObject(sinPermiso);
  // The same ten units at half the price: here the price alone makes the difference.
  const masBarato = unaCorreccion({ precio: 1_000, efectivo: 10_000, transferencia: 0 });
  await expect(corregir(pedidoId, masBarato, oficina)).rejects.toMatchObject(sinPermiso);
  await corregir(pedidoId, menos, oficina);
});

test("a debt isn't corrected below what the client has paid, nor a price at which he gave goods back", async () => {
  const { pedidos } = await enRuta("CREDITO", "C1");
  const [aCredito = "", deContado = ""] = pedidos;
  await entregar(unaEntrega(aCredito, 10, { efectivo: 15_000 }));
  // Ten at 1,000 would be 10,000, less than the 15,000 he has already paid.
  await expect(corregir(aCredito, unaCorreccion({ precio: 1_000 }))).rejects.toThrow(
    "ya pagó o devolvió más",
  );
  await entregar(unaEntrega(deContado, 10, { efectivo: 20_000 }));
  // One unit given back at the 2,000 that it was sold for, tied to its order by pedidoOrigenId.
  const vuelta = unaLinea("ARROZ", 1, { clase: "devolucion", tag: "Devolución", subtotal: -2_000 });
  const devolucion = unPedido([vuelta], { clienteId: "C1", pedidoOrigenId: deContado });
  await empresa.call(empresa.admin, "crearPedidoSeguro", devolucion);
  // At 1,000 the return would have paid him back more than the unit had cost him, so the price
  // stays.
  const masBarato = unaCorreccion({ precio: 1_000, efectivo: 10_000, transferencia: 0 });
  await expect(corregir(deContado, masBarato)).rejects.toThrow("al precio anterior");
  // How much stayed can still be said, as long as what came back fits in it.
  await corregir(deContado, unaCorreccion({ unidades: 1, efectivo: 2_000, transferencia: 0 }));
});

test("what a client turns out to have can be entered after somebody else has bought it", async () => {
  const { pedidos } = await enRuta("C1", "C2");
  const [contado = "", rechazado = ""] = pedidos;
  await entregar(unaEntrega(contado, 1, { efectivo: 2_000 }));
  await empresa.mover(contado, "ENTREGADO");
  // The whole order goes back, which puts its ten units on sale again.
  await empresa.mover(rechazado, "RECHAZADO");

  // Changes the product directly in the store, with the stock check on unless campos turns it off.
  const arroz = (campos: object) =>
    empresa.store.commit(async (tx) => tx.update("productos", "ARROZ", { validar_stock: true, ...campos }));
  await arroz({});
  const hay = Number((await empresa.read("productos", "ARROZ")).stock_disponible);
  // Buys all that is left, so the stock stands at 0 before the two corrections of the facts.
  await empresa.call(empresa.admin, "crearPedidoSeguro", unPedido([unaLinea("ARROZ", hay)]));
  // From one unit to five: four more leave a stock that has none.
  await corregir(contado, unaCorreccion({ unidades: 5, efectivo: 10_000, transferencia: 0 }));
  // The client who was said to have refused has all ten after all: 0 − 4 − 10 is −14.
  await empresa.mover(rechazado, "ENTREGADO", { recaudo: { montoEfectivo: 20_000 } });
  // Below nothing: it says that somebody is to count.
  expect((await empresa.read("productos", "ARROZ")).stock_disponible).toBe(-14);
  const nuevo = unPedido([unaLinea("ARROZ", 1)]);
  // A new sale is still held to the stock; only what has already happened may go below it.
  await expect(empresa.call(empresa.admin, "crearPedidoSeguro", nuevo)).rejects.toThrow("Stock insuficiente");
  // The company is shared, and with the check on this negative stock would stop further orders for
  // rice.
  await arroz({ validar_stock: false });
});
