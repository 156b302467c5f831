import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import { tareasDeVencimiento, vencimientoPorCobrar } from "#domain/cartera/recordatorios";
import type { FacturaCredito } from "#domain/cartera/registros";
import { versionOf } from "#domain/documents";
import { claseDeLinea } from "#domain/pedidos/lineas";
import type { LineaPedido, Pedido } from "#domain/pedidos/pedido";
import { comoRegistro } from "#domain/registro";
import { aMilisegundos, DIA_MS, sumarDias } from "#domain/tiempo";
import { relacionesRotas } from "../demo/relaciones/relaciones";
import { recordarCobros } from "../jobs/recordarCobros";
import { serverTime } from "../serverClock";
import { leerRecordatorios } from "../steps/recordatorios";
import { cobroAlAzar, verCuentas } from "../testing/cobrosAlAzar";
import { Resultados } from "../testing/comoResulto";
import { conTodo } from "../testing/conTodo";
import { corregirAlAzar } from "../testing/correccionesAlAzar";
import { deshacerVentas, restosDeVentas } from "../testing/deshacerVentas";
import { estropear } from "../testing/disparates";
import { type Distribuidora, openDistribuidora } from "../testing/distribuidora";
import { PRECIOS_DE_PRUEBA, UNA_SOLA_VEZ } from "../testing/lineasAlAzar";
import { moveServerClock } from "../testing/moveServerClock";
import { mirar, type Operacion, operacionAlAzar, pedir, vueltaAlAzar } from "../testing/operacionesAlAzar";

/** One for the whole file: a history that has to be tried again must be another. */
const azar = azarCon(Number(process.env.SEED));

const OPERACIONES = 500;
/** So many people press their buttons at the same moment. */
const A_LA_VEZ = 5;

/** What a seller may ask for a line: the price of the list, or what the company offers everybody. */
function tienePrecioDebido(linea: LineaPedido, { items = [], ofertasAcordadas = [] }: Pedido): boolean {
  const { sku, precio, unidades, descuento = 0, subtotal, oferta_aplicada_id: oferta } = linea;
  if (claseDeLinea(linea) !== "venta") return subtotal <= 0;
  const dicha = ofertasAcordadas.find((una) => una.oferta.id === oferta)?.oferta.beneficio;
  if (oferta === UNA_SOLA_VEZ.id) return subtotal === 0 && unidades === 1;
  if (oferta === "combo") return precio === dicha?.precio_combo && descuento === 0;
  if (oferta === "docena") {
    const arroz = items.filter((una) => una.sku === "ARROZ" && claseDeLinea(una) === "venta");
    return unidades === Math.floor(arroz.reduce((suma, una) => suma + una.unidades, 0) / 6);
  }
  const deLista = Object.entries(PRECIOS_DE_PRUEBA).find(([uno]) => uno === sku)?.[1];
  return precio === deLista && descuento === (dicha?.descuento_agresivo ?? 0);
}

/** What people decide to do, each by what he sees at the time. */
type Decidir = () => Promise<() => Operacion>;

/** Lets people do so many things, some at the same moment; answers how often each went how. */
async function vivir(empresa: Distribuidora, decidir: Decidir): Promise<Map<string, number>> {
  const resultados = new Resultados(empresa.store);
  let anterior: Operacion | undefined;
  for (let n = 0; n < OPERACIONES; n += A_LA_VEZ) {
    const siguiente = await decidir();
    const operaciones = Array.from({ length: A_LA_VEZ }, () => {
      const operacion = siguiente();
      return azar(20) > 0 ? operacion : { ...operacion, solicitud: estropear(operacion.solicitud, azar) };
    });
    // A device that has lost its answer asks again.
    if (anterior && azar(4) === 0) operaciones[0] = anterior;
    anterior = operaciones[1];
    await resultados.hacerALaVez(
      operaciones.map((operacion) => [operacion.nombre, () => pedir(empresa, operacion), operacion]),
    );
  }
  if (process.env.PASO_A_PASO) console.info([...resultados].sort());
  expect(await relacionesRotas(empresa.store)).toEqual([]);
  return resultados;
}

test("whatever people do at once, goods, money, debts, points, routes and numbers agree", async () => {
  const empresa = await conTodo(await openDistribuidora());
  try {
    let suyos: Pedido[] = [];
    let entregas = 0;
    // Now and then most products are withdrawn early, and hardly anything is sold.
    while (suyos.length === 0 || entregas === 0) {
      const resultados = await vivir(empresa, async () => {
        const [vista, cuentas] = await Promise.all([mirar(empresa), verCuentas(empresa)]);
        return () => (azar(8) === 0 ? cobroAlAzar(cuentas, azar) : operacionAlAzar(vista, azar));
      });
      const { pedidos } = await mirar(empresa);
      suyos = pedidos.filter((pedido) => pedido.creadoPorId === "vera" && pedido.num_ediciones === 0);
      for (const pedido of suyos)
        expect(pedido.items?.filter((linea) => !tienePrecioDebido(linea, pedido))).toEqual([]);
      entregas += resultados.get("registrarEntregaSeguro: hecho") ?? 0;
    }
    // Whatever it was, somebody can take it back, and then it is as if it had never been.
    expect(await deshacerVentas(empresa)).toEqual([]);
    expect(await restosDeVentas(empresa)).toEqual([]);
    expect(await relacionesRotas(empresa.store)).toEqual([]);
  } finally {
    await empresa.stop();
  }
});

test("whatever comes back, is exchanged, voided and counts again, nothing comes back that wasn't sold", async () => {
  const empresa = await conTodo(await openDistribuidora());
  try {
    // Now and then all that had left something over for its client was undone in the end.
    while ((await sobrantesAbonados(empresa)) === 0) {
      const resultados = await vivir(empresa, async () => {
        const vista = await mirar(empresa);
        return () => vueltaAlAzar(vista, azar);
      });
      expect(resultados.get("crearPedidoSeguro: hecho")).toBeGreaterThan(5);
      expect(resultados.get("actualizarEstadoPedidoSeguro: hecho")).toBeGreaterThan(20);
    }
  } finally {
    await empresa.stop();
  }
});

test("whatever is sold on credit, paid, corrected, voided and delivered anew, money and debts agree", async () => {
  const empresa = await conTodo(await openDistribuidora());
  try {
    for (const clienteId of ["CREDITO", "MOROSO"]) {
      const credito = { clienteId, habilitado: true, cupo: 3_000_000, dias: 2, version: 0 };
      await empresa.call(empresa.admin, "configurarCreditoCliente", credito);
    }
    const recordatorios = { activa: true, dias: [0, 1, 3], responsable: "vera", hora: "00:00", version: 0 };
    await empresa.call(empresa.admin, "guardarAutomatizacionCartera", recordatorios);
    let noches = 0;
    // Rare, and what this is about: now and then a history has none.
    while ((await deshechasTrasAnular(empresa)) === 0) {
      const resultados = await vivir(empresa, async () => {
        // Now and then a night passes: invoices fall due, and somebody is to ask for their money.
        if (azar(10) === 0) {
          noches += 1;
          moveServerClock(noches * DIA_MS);
          await recordarCobros(empresa.store, serverTime());
        }
        const vistas = await verCuentas(empresa);
        return () => cobroAlAzar(vistas, azar);
      });
      for (const nombre of ["registrarAbonoCliente", "registrarCobroGrupo", "editarAbonoCliente"]) {
        expect(resultados.get(`${nombre}: hecho`), nombre).toBeGreaterThan(0);
      }
      expect(await deudasOlvidadas(empresa)).toEqual([]);
    }
  } finally {
    moveServerClock(0);
    await empresa.stop();
  }
});

test("whatever is corrected after it was delivered, each correction books what is missing", async () => {
  const empresa = await conTodo(await openDistribuidora());
  try {
    // Now and then little is delivered, and less corrected.
    while ((await entregasCorregidas(empresa)) <= 5) {
      await vivir(empresa, async () => {
        const [vista, cuentas] = await Promise.all([mirar(empresa), verCuentas(empresa)]);
        return () => {
          const suerte = azar(10);
          if (suerte < 4) return corregirAlAzar(vista.pedidos, azar);
          if (suerte < 6) return cobroAlAzar(cuentas, azar);
          return suerte < 8 ? vueltaAlAzar(vista, azar) : operacionAlAzar(vista, azar);
        };
      });
    }
  } finally {
    await empresa.stop();
  }
});

/** Overdue invoices of which nobody was ever reminded, however they came to be owed. */
async function deudasOlvidadas({ store }: Distribuidora): Promise<string[]> {
  const { dias, ultimaEjecucion = "" } = await leerRecordatorios(store);
  const tareas = (await store.query({ collection: "crm_actividades" })).map(({ id }) => id);
  const facturas = await store.query({ collection: "cartera_facturas" });
  return facturas.flatMap(({ id, data }) => {
    const factura = comoRegistro<FacturaCredito>(id, data);
    const vencimiento = vencimientoPorCobrar(factura);
    const tocaba = vencimiento !== "" && sumarDias(vencimiento, Math.min(...dias)) < ultimaEjecucion;
    const suya = tareasDeVencimiento(id, vencimiento);
    return tocaba && !tareas.some((tarea) => tarea.startsWith(suya)) ? [`${id} ${vencimiento}`] : [];
  });
}

async function entregasCorregidas({ store }: Distribuidora): Promise<number> {
  const anotadas = await store.query({ collection: "clientes_comentarios" });
  return anotadas.filter(({ data }) => String(data.comentario).startsWith("Entrega corregida")).length;
}

/** How many returns that sellers took were worth more than the rest of their order. */
async function sobrantesAbonados(empresa: Distribuidora): Promise<number> {
  const { pedidos } = await mirar(empresa);
  return pedidos.filter(({ creadoPorId, sobranteAbonado }) => creadoPorId === "vera" && sobranteAbonado)
    .length;
}

/** How many deliveries were undone after a payment at their door had been voided: their orders hold credit anew. */
async function deshechasTrasAnular({ store }: Distribuidora): Promise<number> {
  const enLaPuerta = { field: "origen", operator: "==", value: "ENTREGA" } as const;
  const abonos = await store.query({ collection: "cartera_abonos", filters: [enLaPuerta] });
  const anulados = abonos.filter(({ data }) => data.motivoAnulacion === "Al azar");
  const movimientos = await store.query({ collection: "cartera_movimientos" });
  return anulados.filter((abono) =>
    movimientos.some(
      ({ data }) =>
        data.tipo === "RESERVA" &&
        data.pedidoId === abono.data.pedidoId &&
        versionOf(data) > aMilisegundos(abono.data.createdAt),
    ),
  ).length;
}
