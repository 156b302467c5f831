/*
 * Runs the offers of the counter from end to end against one shared store: a supervisor saves
 * them, a cashier sells with them, and the tests read back totals, stock, limits, goals and
 * refusals. unaOferta and vender do the saving and selling for nearly all tests. Products,
 * clients, tills and the server clock are shared too, so a test that withdraws a product or
 * empties its stock has to put it back, and progress at the first till adds up from test to test.
 * At the end the relations in the store have to be whole.
 */
import { afterAll, expect, test } from "vitest";
import { Timestamp } from "#domain/documents";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { productoPosNuevo } from "#domain/punto-venta/catalogo";
import { type OfertaPosEditada, ofertaPosNueva } from "#domain/punto-venta/ofertaEditada";
import { DIA_MS, diaEnBogota, horaEnBogota, sumarDias } from "#domain/tiempo";
import { type CarritoLleno, valorarCarrito } from "../../demo/carrito";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { serverTime } from "../../serverClock";
import { PRECIOS, unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import { enEfectivo, openMostrador } from "../../testing/mostrador";
import { moveServerClock } from "../../testing/moveServerClock";

const tienda = await forThisFile(openMostrador);
const meta = { activo: true, metrica: "UNIDADES", meta: 20 } as const;
/**
 * This till has a daily goal of 20 units, which the tests on goals find as the objective of type
 * PUNTO.
 */
const cajaId = await tienda.configurar({ configuracion: { metas: { DIARIO: meta } } });
/** There a customer looks for his money while others buy. */
const otraCajaId = await tienda.configurar({ nombre: "Caja 2", cuentaEfectivo: "110511" });
const abrir = { accion: "ABRIR", base: 0, aceptarRelevo: false } as const;
// A sale needs an open shift, so both tills are opened once here, with an empty drawer, and stay
// open for the whole run.
await tienda.operar(tienda.cajera, { ...abrir, cajaId });
await tienda.operar(tienda.cajera, { ...abrir, cajaId: otraCajaId });
// The clock is put back first. The check on relations then covers what all tests left behind, so
// rows written by hand have to be cleaned up by their own test.
afterAll(async () => {
  moveServerClock(0);
  expect(await relacionesRotas(tienda.store)).toEqual([]);
});

/** The clock only goes on: each sale at a till is later than the one before. */
let adelanto = 0;
/**
 * The offset is counted from the real time, so it adds up: two calls leave the server two minutes
 * ahead, not one.
 */
const pasaUnMinuto = () => {
  adelanto += 60_000;
  moveServerClock(adelanto);
};

/** Saves an offer as its editor would; answers its id. */
async function unaOferta(
  campos: Partial<OfertaPosEditada>,
  editada: { id?: string; revision?: number } = {},
) {
  // Later spreads win: the defaults of a new offer, then a name made from the class, then the
  // caller's fields. An edit therefore sends a whole offer, and a limit that isn't repeated falls
  // back to its default. The made-up name, such as "Oferta DESCUENTO", is what the refusals quote.
  const { comercial } = await tienda.operar(tienda.supervisora, {
    accion: "GUARDAR_OFERTA_POS",
    revision: 0,
    ...editada,
    ...ofertaPosNueva(Date.now()),
    nombre: `Oferta ${campos.clase}`,
    ...campos,
  });
  return comercial?.oferta?.id ?? "";
}

/** Sells a cart at the price that the till shows for it. */
async function vender(
  carrito: Partial<CarritoLleno> & Pick<CarritoLleno, "lineas">,
  cuando: { acordadaMs?: number } = {},
) {
  // Without a client the sale names a price list; with one it is left empty. The caller's cart
  // comes last and may set till, moment and list itself.
  const lleno = {
    cajaId,
    ahora: Date.now(),
    listaPrecioId: carrito.clienteId ? "" : "lista-1",
    ...carrito,
  };
  // The cart is valued afresh at each call, so an offer edited beforehand is already in the price.
  // A test that needs an outdated price has to value the cart itself and send the sale later.
  const { total, ...venta } = await valorarCarrito(tienda.store, lleno);
  const respuesta = await tienda.operar(tienda.cajera, {
    accion: "VENDER",
    cajaId: lleno.cajaId,
    ...venta,
    ...cuando,
    pago: enEfectivo(total),
  });
  return { ...respuesta, total };
}

/**
 * Two at 2,000 make 4,000 before any offer, the figure behind most totals below.
 */
const ARROZ_2 = [{ sku: "ARROZ", qty: 2 }];

test.each<[Partial<OfertaPosEditada>, CarritoLleno["lineas"], total: number, fuera: object, combos?: number]>(
  [
    [{ clase: "DESCUENTO", skus: ["ARROZ"], porcentaje: 25 }, ARROZ_2, 3_000, { ARROZ: 2 }],
    [
      { clase: "VOLUMEN", sku: "JABON", niveles: [{ cantidad: 6, descuento: 10 }] },
      [{ sku: "JABON", qty: 6 }],
      8_100,
      { JABON: 6 },
    ],
    [
      { clase: "BONIFICACION", sku: "ARROZ", skuRegalo: "JABON", cadaUnidades: 2, unidadesRegalo: 1 },
      [{ sku: "ARROZ", qty: 5 }],
      ...([10_000, { ARROZ: 5, JABON: 2 }] as const),
    ],
    [
      {
        clase: "COMBO",
        precioCombo: 12_500,
        componentes: [
          { sku: "ARROZ", cantidad: 2 },
          { sku: "ACEITE", cantidad: 1 },
        ],
      },
      ...([ARROZ_2, 41_500, { ARROZ: 8, ACEITE: 3 }, 3] as const),
    ],
    [
      {
        clase: "KIT",
        precioCombo: 3_000.5,
        componentes: [
          { sku: "ARROZ", cantidad: 1 },
          { sku: "JABON", cantidad: 1 },
        ],
      },
      ...([[], 6_001, { ARROZ: 2, JABON: 2 }, 2] as const),
    ],
    [{ clase: "MADRUGON", horaLimite: "23:59", porcentaje: 3 }, ARROZ_2, 3_880, { ARROZ: 2 }],
  ],
)(
  "an offer is sold at the price that the till shows: $clase",
  async (campos, lineas, total, fuera, combos = 0) => {
    const id = await unaOferta(campos);
    // Combos are counted by offer id; for the classes that have none the count is 0.
    const vendida = await vender({ lineas, ofertas: [id], combos: { [id]: combos } });
    expect(vendida.pedido).toMatchObject({ total, inventarioFuera: fuera });
  },
);

test("combos and kits stay as many as they are beside a discount on the whole sale", async () => {
  const componentes = [
    { sku: "ARROZ", cantidad: 1 },
    { sku: "JABON", cantidad: 1 },
  ];
  const combo = await unaOferta({ clase: "COMBO", precioCombo: 3_000, componentes });
  const madrugon = await unaOferta({ clase: "MADRUGON", horaLimite: "23:59", porcentaje: 10 });
  // Both orders are tried, because the outcome mustn't depend on which offer was picked first.
  for (const ofertas of [
    [combo, madrugon],
    [madrugon, combo],
  ]) {
    // The 10 % touches the loose goods only: 3 × 3,000 + 4,000 × 0.9 = 12,600. Three ARROZ go out
    // in combos and two loose, which makes 5.
    const { pedido } = await vender({ lineas: ARROZ_2, ofertas, combos: { [combo]: 3 } });
    expect(pedido).toMatchObject({ total: 12_600, inventarioFuera: { ARROZ: 5, JABON: 3 } });
  }
});

test("a client who stayed away gets his offer once, and again where that sale was returned", async () => {
  const id = await unaOferta({ clase: "REACTIVACION", diasSinCompra: 30, porcentaje: 10 });
  // Forty days without a purchase is past the 30 that the offer asks for. The date is written
  // straight to the client, as no sale could be that old.
  const last_order_date = Timestamp.fromMillis(Date.now() - 40 * DIA_MS);
  await tienda.store.commit(async (tx) => tx.update("clientes", "C2", { last_order_date }));
  const comprar = () => vender({ lineas: ARROZ_2, ofertas: [id], clienteId: "C2" });
  const equivocada = await comprar();
  expect(equivocada.total).toBe(3_600);
  // Returning the sale undoes the purchase that ended the absence, so the next one gets 10 % off
  // again. The one after that follows a sale that stands, and costs the full 4,000.
  await tienda.operar(tienda.supervisora, {
    accion: "DEVOLVER",
    cajaId,
    pedidoId: equivocada.pedido?.id ?? "",
    motivo: "Era otro producto",
    confirmarReembolso: true,
  });
  expect(await comprar()).toMatchObject({ total: 3_600 });
  expect(await comprar()).toMatchObject({ total: 4_000 });
});

test("an early hour holds while the cashier counts the change, and no longer", async () => {
  // A moment so many minutes ago, used both for the hour of the offer and for the moment at which
  // the till priced the cart.
  const hace = (minutos: number) => Date.now() - minutos * 60_000;
  const id = await unaOferta({ clase: "MADRUGON", horaLimite: horaEnBogota(hace(1)), porcentaje: 50 });
  // Hours are compared as text within one day. If ten minutes ago reads later than now, midnight
  // lies between them and the test has nothing to say.
  if (horaEnBogota(hace(10)) > horaEnBogota(Date.now())) return; // Around midnight there is no earlier hour.
  // The limit passed a minute ago, yet the sale priced at that minute still gets half off: 2,000
  // instead of 4,000.
  await expect(vender({ lineas: ARROZ_2, ofertas: [id], ahora: hace(1) })).resolves.toMatchObject({
    total: 2_000,
  });
  // Five minutes is more than the cashier is given. The offer no longer counts, so the sale fails
  // on its price and not on the offer's name.
  const vencida = await unaOferta({ clase: "MADRUGON", horaLimite: horaEnBogota(hace(5)), porcentaje: 50 });
  await expect(vender({ lineas: ARROZ_2, ofertas: [vencida], ahora: hace(5) })).rejects.toThrow(
    "cambió de precio",
  );
});

test("an offer is marked when its uses are made, and until one comes back", async () => {
  const id = await unaOferta({ clase: "DESCUENTO", skus: ["ARROZ"], porcentaje: 10, maxDia: 1 });
  const oferta = () => tienda.read("pos_ofertas", id);
  // Read from the store at each call, since sales and returns change the mark without saving the
  // offer.
  expect(await oferta()).toMatchObject({ agotada: null, revision: 1 });
  const { pedidoId } = await vender({ lineas: ARROZ_2, ofertas: [id] });
  // A daily limit marks the offer with the day on which it was reached. The revision stays 1: a
  // sale isn't an edit, and an editor opened before it can still save.
  expect(await oferta()).toMatchObject({ agotada: diaEnBogota(Date.now()), revision: 1 });
  const parametros: Partial<OfertaPosEditada> = { clase: "DESCUENTO", skus: ["ARROZ"], porcentaje: 10 };
  // The daily limit is dropped and one of a single sale set instead. The sale already made counts
  // against it, so the save itself marks the offer, this time for good and not for a day.
  await unaOferta({ ...parametros, maxPedidos: 1 }, { id, revision: 1 });
  expect(await oferta()).toMatchObject({ agotada: "SIEMPRE" });
  // The only counted sale comes back, and with it the mark goes.
  await tienda.operar(tienda.cajera, {
    accion: "DEVOLVER",
    cajaId,
    pedidoId,
    motivo: "Se arrepintió",
    confirmarReembolso: true,
  });
  expect(await oferta()).toMatchObject({ agotada: null });
});

test("a till can ask before anybody pays what a sale would be refused for", async () => {
  const id = await unaOferta({ clase: "DESCUENTO", skus: ["ARROZ"], porcentaje: 10, maxCliente: 1 });
  const carrito = { lineas: ARROZ_2, ofertas: [id], clienteId: "C2", listaPrecioId: "", ahora: Date.now() };
  // The total is taken off, because a question carries no payment; the rest is what a sale would
  // send.
  const { total: _total, ...venta } = await valorarCarrito(tienda.store, { cajaId, ...carrito });
  const preguntar = () => tienda.operar(tienda.cajera, { accion: "REVISAR_VENTA", cajaId, ...venta });
  // Asked twice on purpose: if asking took up a use, the second question would already be refused
  // with a limit of one per client.
  await preguntar();
  await preguntar();
  await vender(carrito);
  await expect(preguntar()).rejects.toThrow("La oferta Oferta DESCUENTO alcanzó su límite.");
});

test("limits count what was sold, and a return gives it back", async () => {
  const id = await unaOferta({
    clase: "DESCUENTO",
    skus: ["ARROZ"],
    porcentaje: 10,
    maxPedidos: 2,
    maxCliente: 1,
  });
  const comprar = (clienteId?: string) =>
    vender({ lineas: ARROZ_2, ofertas: [id], ...(clienteId && { clienteId }) });
  // A limit per client can't be counted for somebody unknown, so a sale without a client is
  // refused outright.
  await expect(comprar()).rejects.toThrow("necesita un cliente registrado");
  // Two limits are at work here. C1 is refused a second time by his own limit of 1, while C3 may
  // still buy; that is the second sale of 2, so C2 is refused by the limit on the whole offer.
  const { pedidoId } = await comprar("C1");
  await expect(comprar("C1")).rejects.toThrow("La oferta Oferta DESCUENTO alcanzó su límite.");
  await comprar("C3");
  await expect(comprar("C2")).rejects.toThrow("alcanzó su límite");
  // The return frees both counts at once, the client's and the offer's, or C1 couldn't buy again
  // below.
  await tienda.operar(tienda.cajera, {
    accion: "DEVOLVER",
    cajaId,
    pedidoId,
    motivo: "Se arrepintió",
    confirmarReembolso: true,
  });
  await comprar("C1");
});

test("the last use of an offer is everybody's who was told his price before, and nobody's after", async () => {
  const id = await unaOferta({
    clase: "DESCUENTO",
    skus: ["ARROZ"],
    porcentaje: 10,
    maxDia: 1,
    maxCliente: 1,
  });
  // The default moment is worked out at each call, so after pasaUnMinuto it is the later one. The
  // other till is the default, because the use is taken at the first.
  const comprar = (clienteId: string, acordadaMs = serverTime(), caja = otraCajaId) =>
    vender({ cajaId: caja, lineas: ARROZ_2, ofertas: [id], clienteId }, { acordadaMs });
  // The moment at which the customers were told their price, a minute before C1 takes the only use
  // of the day.
  const antes = serverTime();
  pasaUnMinuto();
  await comprar("C1", serverTime(), cajaId);
  pasaUnMinuto();
  await expect(comprar("C2")).rejects.toThrow("alcanzó su límite");
  // An earlier moment helps against the uses of others, not against one's own: C1 has already had
  // his one.
  await expect(comprar("C1", antes)).rejects.toThrow("alcanzó su límite");
  // C2 was told 3,600 before the last use went, and his till has sold nothing since, so he still
  // gets it.
  expect((await comprar("C2", antes)).pedido).toMatchObject({ total: 3_600 });
  // That till has served him: whoever is next there was told his price later.
  await expect(comprar("C3", antes)).rejects.toThrow("alcanzó su límite");
});

test("a budget is spent in the pesos that an offer gives", async () => {
  // Each sale gives 10 % of 4,000, so 400. The first leaves 300 of the 700, which is less than the
  // second would need, and it is refused whole instead of being discounted in part.
  const id = await unaOferta({ clase: "DESCUENTO", skus: ["ARROZ"], porcentaje: 10, presupuesto: 700 });
  await vender({ lineas: ARROZ_2, ofertas: [id] });
  await expect(vender({ lineas: ARROZ_2, ofertas: [id] })).rejects.toThrow("alcanzó su límite");
});

test("an offer that ended or belongs to other tills is refused by its name", async () => {
  const ayer = sumarDias(diaEnBogota(Date.now()), -1);
  const campos = { clase: "DESCUENTO" as const, skus: ["ARROZ"], nombre: "Vieja", porcentaje: 10 };
  const id = await unaOferta(campos);
  // Valued while the offer still runs, and sent only after it was ended. vender would value the
  // cart after the edit and so miss the case.
  const venta = await valorarCarrito(tienda.store, {
    cajaId,
    lineas: ARROZ_2,
    ofertas: [id],
    listaPrecioId: "lista-1",
    ahora: Date.now(),
  });
  // Starting and ending yesterday is valid to save; it simply no longer runs today.
  await unaOferta({ ...campos, fecha_inicio: ayer, fecha_fin: ayer }, { id, revision: 1 });
  const cobrada = tienda.operar(tienda.cajera, {
    accion: "VENDER",
    cajaId,
    listaPrecioId: "lista-1",
    items: venta.items,
    pago: enEfectivo(venta.total),
  });
  await expect(cobrada).rejects.toThrow("La oferta Vieja ya no está disponible. Ajusta la venta.");
  // The edit above made the revision 2, so an editor still holding 1 is refused.
  await expect(unaOferta(campos, { id, revision: 1 })).rejects.toThrow("cambió mientras la editabas");
});

test("an offer whose product was withdrawn can be switched off, and not on again", async () => {
  const campos = { nombre: "Aceite barato", clase: "DESCUENTO", skus: ["ACEITE"] } as const;
  // The list is copied because the constant is read-only and the editor's type wants one that can
  // change.
  const id = await unaOferta({ ...campos, skus: [...campos.skus] });
  // Withdrawn behind the offer's back, straight in the store: the offer itself isn't saved and
  // stays at revision 1.
  await tienda.store.commit(async (tx) => tx.merge("productos", "ACEITE", { activo: false }));
  const poner = (activo: boolean, revision: number) =>
    unaOferta({ ...campos, skus: [...campos.skus], activo }, { id, revision });
  // A refused save leaves the revision at 1, which is why switching off can use the same number
  // and ends at 2.
  await expect(poner(true, 1)).rejects.toThrow("Selecciona los productos de la oferta.");
  await poner(false, 1);
  expect(await tienda.read("pos_ofertas", id)).toMatchObject({ activo: false, revision: 2 });
  // Later tests sell ACEITE again.
  await tienda.store.commit(async (tx) => tx.merge("productos", "ACEITE", { activo: true }));
});

// The rows fail at different layers: 30 February already in the schema, an hour of 25:00 or two
// levels at 6 in the checks of the class, the unknown "NADA" only when products are looked up.
// "ARROZ" and "arroz" are one product named twice.
test.each<[Partial<OfertaPosEditada>, string]>([
  [{ clase: "DESCUENTO", skus: [] }, "Selecciona los productos de la oferta."],
  [{ clase: "DESCUENTO", skus: ["ARROZ", "arroz"] }, "Selecciona los productos de la oferta."],
  [{ clase: "VOLUMEN", sku: "NADA" }, "Selecciona los productos de la oferta."],
  [
    {
      clase: "VOLUMEN",
      sku: "ARROZ",
      niveles: [
        { cantidad: 6, descuento: 1 },
        { cantidad: 6, descuento: 2 },
      ],
    },
    "cantidad distinta",
  ],
  [{ clase: "MADRUGON", fecha_inicio: "2026-02-30" }, "Selecciona la fecha de inicio."],
  [{ clase: "MADRUGON", fecha_fin: "2020-01-01" }, "La fecha final no puede ser anterior"],
  [{ clase: "MADRUGON", horaLimite: "25:00" }, "Selecciona la hora límite."],
  [{ clase: "MADRUGON", porcentaje: 101 }, "El descuento va de 0,01 a 100 %."],
  [{ clase: "COMBO", precioCombo: 0.001 }, "Revisa las cantidades y los valores"],
  [{ clase: "REACTIVACION", diasSinCompra: 1.5 }, "Revisa las cantidades y los valores"],
])("an offer that could never be sold isn't kept: %j", async (campos, mensaje) => {
  await expect(unaOferta(campos)).rejects.toThrow(mensaje);
});

test("what the office takes back of a counter sale counts for no goal and no offer, until it isn't taken back after all", async () => {
  const reto = {
    cajero: { activo: true, metrica: "UNIDADES" as const, meta: 10 },
    cliente: { activo: true, metrica: "VENTAS" as const, meta: 2 },
  };
  const campos = { clase: "BONIFICACION", sku: "ACEITE", skuRegalo: "JABON", cadaUnidades: 2 } as const;
  // A name of its own keeps its progress apart from the other offers of the same class that are
  // still active.
  const id = await unaOferta({ ...campos, nombre: "Aceite con jabón", maxPedidos: 1, retos: reto });
  // Answers three numbers in order: units towards the till's daily goal, units towards the
  // cashier's challenge, and sales towards the client's.
  const metas = async () => {
    const consulta = { accion: "CONSULTAR_METAS", cajaId, clienteId: "C2" } as const;
    const { objetivos } = await tienda.operar(tienda.cajera, consulta);
    return objetivos
      .filter(({ tipo, nombre }) => tipo === "PUNTO" || nombre === "Aceite con jabón")
      .map(({ avance }) => avance);
  };
  // Earlier tests have sold at this till today, so the daily goal is measured from where it stands
  // and not from 0.
  const [deAntes = 0] = await metas();
  const lineas = [
    { sku: "ACEITE", qty: 4 },
    { sku: "ARROZ", qty: 5 },
  ];
  const { pedidoId: pedidoOrigenId } = await vender({ lineas, ofertas: [id], clienteId: "C2" });
  // The office takes goods back by an order of its own that points to the sale. It is moved to
  // ENTREGADO before the goals are read again.
  const devolver = async (...items: LineaPedido[]) => {
    const solicitud = unPedido(items, { pedidoOrigenId, clienteId: "C2" });
    const { pedidoId } = await tienda.call(tienda.admin, "crearPedidoSeguro", solicitud);
    await tienda.mover(pedidoId, "ENTREGADO");
    return pedidoId;
  };
  // Lines of a return carry negative money and a positive number of units. The price can be given
  // because gifts come back at 0.
  const vuelve = (sku: keyof typeof PRECIOS, unidades: number, precio: number = PRECIOS[sku]) =>
    unaLinea(sku, unidades, { clase: "devolucion", precio: -precio, subtotal: -precio * unidades });
  // The daily goal counts 4 ACEITE and 5 ARROZ, the challenge only the 4 units of its own product,
  // the client one sale. The 2 JABON are gifts and count nowhere.
  expect(await metas()).toEqual([deAntes + 9, 4, 1]);
  // Three units go off both counts, but the client's sale still stands, as part of it was kept.
  await devolver(vuelve("ACEITE", 3));
  expect(await metas()).toEqual([deAntes + 6, 1, 1]);
  // With the rest everything is back, so the sale no longer counts for the client either, and the
  // offer's single use is free again.
  const resto = await devolver(vuelve("ACEITE", 1), vuelve("ARROZ", 5), vuelve("JABON", 2, 0));
  expect(await metas()).toEqual([deAntes, 0, 0]);
  const agotada = async () => (await tienda.read("pos_ofertas", id)).agotada;
  expect(await agotada()).toBeNull();
  // Whoever was to fetch them didn't find the client: he goes again.
  await tienda.mover(resto, "NO ENTREGADO");
  // Only the second return is undone: its 6 units and the sale count again, while the 3 ACEITE of
  // the first stay off. The offer's one use is taken once more.
  expect(await metas()).toEqual([deAntes + 6, 1, 1]);
  expect(await agotada()).toBe("SIEMPRE");
  expect(await relacionesRotas(tienda.store)).toEqual([]);
  // A return that failed and is then annulled mustn't be undone twice, so the numbers stay as they
  // are.
  await tienda.mover(resto, "ANULADO");
  expect(await metas()).toEqual([deAntes + 6, 1, 1]);
});

test("challenges and goals count from the day on which they are set, and returns take off again", async () => {
  const reto = (meta: number) => ({
    cajero: { activo: true, metrica: "UNIDADES" as const, meta },
    cliente: { activo: true, metrica: "VENTAS" as const, meta: 2 },
  });
  // Four ACEITE bring 2 JABON as gifts, so a count that took gifts in would show 12 after two
  // sales and not 8.
  const campos = { clase: "BONIFICACION", sku: "ACEITE", skuRegalo: "JABON", cadaUnidades: 2 } as const;
  const id = await unaOferta({ ...campos, retos: reto(10) });
  const metas = async () => {
    const { objetivos } = await tienda.operar(tienda.cajera, {
      accion: "CONSULTAR_METAS",
      cajaId,
      clienteId: "C1",
    });
    const suyos = objetivos.filter(({ nombre }) => nombre === "Oferta BONIFICACION");
    return suyos.map(({ tipo, avance, cumplido }) => [tipo, avance, cumplido]);
  };
  const comprar = () => vender({ lineas: [{ sku: "ACEITE", qty: 4 }], ofertas: [id], clienteId: "C1" });
  const { pedidoId } = await comprar();
  await comprar();
  // Gifts are no units sold.
  expect(await metas()).toEqual([
    ["CAJERO", 8, false],
    ["CLIENTE", 2, true],
  ]);
  // One of the two sales goes back: 4 units are left, and the client falls from 2 sales, where his
  // goal was met, to 1.
  await tienda.operar(tienda.cajera, {
    accion: "DEVOLVER",
    cajaId,
    pedidoId,
    motivo: "Llegó roto",
    confirmarReembolso: true,
  });
  expect(await metas()).toEqual([
    ["CAJERO", 4, false],
    ["CLIENTE", 1, false],
  ]);
  // The cashier's goal goes from 10 to 12 and so counts from 0 under a new version. The client's
  // stays at 2 sales and keeps its progress.
  await unaOferta({ ...campos, retos: reto(12) }, { id, revision: 1 });
  expect(await metas()).toEqual([
    ["CAJERO", 0, false],
    ["CLIENTE", 1, false],
  ]);

  const { objetivos } = await tienda.operar(tienda.supervisora, {
    accion: "CONSULTAR_SEGUIMIENTO_ADMIN",
    cajaId,
    desde: "",
    hasta: "",
    tipo: "",
    cajero: "",
    estado: "",
  });
  // The cashier's old challenge is still listed, as a former one: 4 of 10 is 40 %. The changed one
  // has no progress yet and no row. The client's runs on at 1 of 2. Rows are sorted because their
  // order isn't the point here.
  const filas = objetivos.filter(({ nombre }) => nombre === "Oferta BONIFICACION");
  expect(
    filas.map(({ tipo, estado, avance, porcentaje }) => [tipo, estado, avance, porcentaje]).sort(),
  ).toEqual([
    ["CAJERO", "ANTERIOR", 4, 40],
    ["CLIENTE", "EN_CURSO", 1, 50],
  ]);
  expect(objetivos.find(({ tipo }) => tipo === "PUNTO")).toMatchObject({ nombre: "Meta diaria", meta: 20 });
});

test("a goal shows the rewards that hang on it, those of today and of whoever asks", async () => {
  const meta = { activo: true, metrica: "VENTAS", meta: 5 } as const;
  const datos = { nombre: "Caja 3", cuentaEfectivo: "110512", configuracion: { metas: { DIARIO: meta } } };
  // A till of its own with a goal in sales, so that a reward measured in pesos has something to
  // differ from.
  const conMeta = await tienda.configurar(datos);
  // A reward for everybody that fits the goal; the rows below change one thing at a time. Its till
  // is written "CAJA 3" while the till is "Caja 3", so the match mustn't hang on capitals.
  const premio = (id: string, campos: object) => ({
    id,
    metricType: "POS_TARGET",
    assignedUserId: "ALL",
    bonusAmount: 5_000,
    pos: { cajaNombre: "CAJA 3", metrica: "VENTAS" },
    ...campos,
  });
  const items = [
    premio("de-todos", {}),
    premio("de-ella", { assignedUserId: "caro", posPaid: { amount: 5_000 } }),
    // Whatever isn't measured in pesos or units counts sales.
    premio("sin-medida", { pos: { cajaNombre: "Caja 3" } }),
    premio("de-otra", { assignedUserId: "cira" }),
    premio("terminado", { endDate: "2020-01-01" }),
    premio("en-pesos", { pos: { cajaNombre: "Caja 3", metrica: "IMPORTE" } }),
    premio("de-otra-caja", { pos: { cajaNombre: "Caja 1", metrica: "VENTAS" } }),
  ];
  await tienda.write("configuracion", "incentivosLista", { items });
  const { objetivos } = await tienda.operar(tienda.cajera, {
    accion: "CONSULTAR_METAS",
    cajaId: conMeta,
    clienteId: "",
  });
  const premios = objetivos.find(({ tipo }) => tipo === "PUNTO")?.incentivos ?? [];
  // Left out are the rewards of another cashier, of a past date, of another measure and of another
  // till. A reward that was paid is still shown, marked as such.
  expect(premios.map(({ id, pagado }) => [id, pagado])).toEqual([
    ["de-todos", false],
    ["de-ella", true],
    ["sin-medida", false],
  ]);
});

test("the next page of the goals goes on after the last one shown, also where that is reached meanwhile", async () => {
  const reto = { activo: true, metrica: "UNIDADES" as const, meta: 10 };
  const id = await unaOferta({
    clase: "DESCUENTO",
    skus: ["JABON"],
    retos: { cajero: reto, cliente: { ...reto, activo: false } },
  });
  // Progress is written by hand, as 55 cashiers would be a lot of sales. The version is 1 because
  // a new offer's challenge starts there, and the till of its own keeps the other tests' rows out
  // of the pages.
  const avances = { objetivoId: `oferta:${id}:cajero`, version: 1, tipo: "CAJERO", cajasIds: ["caja-9"] };
  const guardar = (cajero: number, avance: number) =>
    tienda.write("pos_metas_avance", `${id}-${cajero}`, {
      ...avances,
      sujetoId: `c${cajero}`,
      sujetoNombre: `Cajero ${cajero}`,
      nombre: "Reto",
      cajaNombre: "Caja 9",
      metrica: "UNIDADES",
      meta: 10,
      avance,
    });
  // Three digits throughout, so ids sorted as text are also in the order of their numbers.
  for (let cajero = 101; cajero <= 155; cajero += 1) await guardar(cajero, 1);
  const pagina = async (cursor?: string | null) => {
    const filtros = { cajaId: "caja-9", desde: "", hasta: "", tipo: "", cajero: "", estado: "EN_CURSO" };
    const { objetivos, siguiente } = await tienda.operar(tienda.supervisora, {
      accion: "CONSULTAR_SEGUIMIENTO_ADMIN",
      ...filtros,
      ...(cursor && { cursor }),
    });
    return { cajeros: objetivos.map(({ sujetoNombre }) => sujetoNombre), siguiente };
  };
  const primera = await pagina();
  // A full page is 50 rows, here the cashiers 101 to 150.
  expect(primera.cajeros).toHaveLength(50);
  // The last one shown reaches 10 of 10 and drops out of the filter for goals still running. A
  // page that merely skipped 50 rows would now start at 152 and lose 151.
  await guardar(150, 10);
  const segunda = await pagina(primera.siguiente);
  // null says that nothing follows, so the caller can stop asking.
  expect(segunda).toEqual({
    cajeros: [151, 152, 153, 154, 155].map((uno) => `Cajero ${uno}`),
    siguiente: null,
  });
  // These rows name a till and cashiers made up for this test, and the relations of the whole
  // store are checked at the end. The prefix spares the progress of other offers.
  await tienda.store.commit(async (tx) => {
    for (const uno of await tx.query({ collection: "pos_metas_avance" })) {
      if (uno.id.startsWith(`${id}-`)) tx.delete("pos_metas_avance", uno.id);
    }
  });
});

const ACEITE_1 = [{ sku: "ACEITE", qty: 1 }];
const ACEITE_BARATO: Partial<OfertaPosEditada> = { clase: "DESCUENTO", skus: ["ACEITE"], porcentaje: 10 };

/**
 * Written as the office does it, on the product itself; true puts it back.
 */
const retirarAceite = (activo: boolean) =>
  tienda.writeAs(tienda.admin, { type: "merge", collection: "productos", id: "ACEITE", data: { activo } });

/**
 * Withdraws the product from the counter alone. The entry has a revision of its own: 0 for the
 * first save, 1 for the one that undoes it.
 */
const quitarDelMostrador = (activo: boolean, revision: number) =>
  tienda.operar(tienda.supervisora, {
    accion: "GUARDAR_PRODUCTO_POS",
    ...productoPosNuevo("ACEITE"),
    activo,
    revision,
  });

/** What others do while a sale is on its way whose customer has left, and how they undo it. */
const MIENTRAS_LLEGA: [
  que: string,
  pasa: (ofertaId: string) => Promise<() => Promise<unknown>>,
  negativa: string,
  oferta?: Partial<OfertaPosEditada>,
][] = [
  [
    "the last one was sold elsewhere",
    async () => {
      // Whatever earlier tests left in stock is bought up, so the number is read and not assumed.
      // Returning that sale restores it for the next case.
      const { stock_disponible: quedan } = await tienda.read("productos", "ACEITE");
      const { pedidoId } = await vender({ lineas: [{ sku: "ACEITE", qty: Number(quedan) }] });
      const vuelve = { cajaId, pedidoId, motivo: "Eran muchos", confirmarReembolso: true } as const;
      return () => tienda.operar(tienda.cajera, { accion: "DEVOLVER", ...vuelve });
    },
    "No hay existencias suficientes para ACEITE",
  ],
  [
    "the office has withdrawn the product",
    async () => {
      await retirarAceite(false);
      return () => retirarAceite(true);
    },
    "El producto ACEITE ya no está disponible",
  ],
  [
    "the counter sells the product no more",
    async () => {
      // The undo has to send revision 1, because taking the product out was already a save.
      await quitarDelMostrador(false, 0);
      return () => quitarDelMostrador(true, 1);
    },
    "El producto ACEITE ya no está disponible",
  ],
  [
    "its offer was switched off",
    async (id) => {
      // Nothing to undo: each case saves an offer of its own, and a dead one harms nobody later.
      await unaOferta({ ...ACEITE_BARATO, activo: false }, { id, revision: 1 });
      return async () => undefined;
    },
    "La oferta Oferta DESCUENTO ya no está disponible",
  ],
  [
    "its offer was switched off, and then given another name",
    async (id) => {
      await unaOferta({ ...ACEITE_BARATO, activo: false }, { id, revision: 1 });
      // The second edit needs revision 2. The refusal has to use the name the offer bears now, not
      // the one it had when the goods left.
      await unaOferta({ ...ACEITE_BARATO, activo: false, nombre: "Vieja" }, { id, revision: 2 });
      return async () => undefined;
    },
    "La oferta Vieja ya no está disponible",
  ],
  [
    "its offer gives less by now",
    async (id) => {
      // At 5 % the price is 9,500 and no longer the 9,000 that the customer was told.
      await unaOferta({ ...ACEITE_BARATO, porcentaje: 5 }, { id, revision: 1 });
      return async () => undefined;
    },
    "La venta cambió de precio",
  ],
  [
    "its offer has a limit by now that others have reached",
    async (id) => {
      // Sold first and limited afterwards: no sale meets the limit, the save itself finds it
      // reached.
      await vender({ lineas: ACEITE_1, ofertas: [id] });
      await unaOferta({ ...ACEITE_BARATO, maxPedidos: 1 }, { id, revision: 1 });
      return async () => undefined;
    },
    "La oferta Oferta DESCUENTO alcanzó su límite",
  ],
  [
    "the last use of its offer was taken, and that offer was saved anew",
    async (id) => {
      await unaOferta({ ...ACEITE_BARATO, maxPedidos: 1 }, { id, revision: 1 });
      await vender({ lineas: ACEITE_1, ofertas: [id] });
      // Saved again with the same limit, so the mark doesn't change and keeps the moment of the
      // sale that caused it.
      await unaOferta({ ...ACEITE_BARATO, maxPedidos: 1 }, { id, revision: 2 });
      return async () => undefined;
    },
    "La oferta Oferta DESCUENTO alcanzó su límite",
  ],
  [
    "its offer gives less by now, and so its last use was taken",
    async (id) => {
      // The offer already has its limit when the cart is valued. Two things stand in the way
      // afterwards, the price and the limit, and the price is what gets named.
      await unaOferta({ ...ACEITE_BARATO, maxPedidos: 1, porcentaje: 5 }, { id, revision: 1 });
      await vender({ lineas: ACEITE_1, ofertas: [id] });
      return async () => undefined;
    },
    "La venta cambió de precio",
    { maxPedidos: 1 },
  ],
];

test.each(MIENTRAS_LLEGA)(
  "goods that left with their customer are sold, although %s",
  async (_que, pasa, negativa, oferta = {}) => {
    // Saved anew for each case, so its revision is 1 when the case starts to edit it; a case may
    // add fields of its own.
    const id = await unaOferta({ ...ACEITE_BARATO, ...oferta });
    const lugar = { cajaId: otraCajaId, listaPrecioId: "lista-1", ahora: Date.now() };
    const carrito = { ...lugar, lineas: ACEITE_1, ofertas: [id] };
    // Priced before anything happens: 10,000 less 10 % is 9,000. The same cart and payment are
    // then sent three times, and only the moment differs.
    const { total, ...venta } = await valorarCarrito(tienda.store, carrito);
    const llega = (cuando: number) =>
      tienda.operar(tienda.cajera, {
        accion: "VENDER",
        cajaId: otraCajaId,
        ...venta,
        pago: enEfectivo(total),
        acordadaMs: cuando,
        pagadaMs: cuando,
      });
    // Taken before the clock moves on, so that whatever the case does comes clearly after the
    // payment.
    const alPagar = serverTime();
    pasaUnMinuto();
    const deshacer = await pasa(id);
    pasaUnMinuto();
    // Whoever comes now is told so.
    await expect(llega(serverTime())).rejects.toThrow(negativa);
    // Paid before the change, so the sale stands at the old price and takes its unit out of stock,
    // even where none was left.
    expect((await llega(alPagar)).pedido).toMatchObject({ total: 9_000, inventarioFuera: { ACEITE: 1 } });
    // One good moment doesn't sell all day.
    await expect(llega(alPagar)).rejects.toThrow(negativa);
    // Puts stock and product back for the next case, after the last refusal has been seen.
    await deshacer();
  },
);
