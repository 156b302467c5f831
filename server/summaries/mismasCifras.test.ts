/*
 * Runs a test server, writes made-up companies into it week by week, and compares what the
 * published files answer with what the device's calculators make of the same records. One helper
 * writes, publishes and gathers both sides; another puts a card's question to each of them. The
 * tests compare figures, pay with the sum over the sellers, the choice among equal bests, sales
 * charts with total sales, and chart points with the facts behind them. All tests share one server
 * and its store, so records of earlier companies stay until they are overwritten.
 */
import { gunzipSync } from "node:zlib";
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import type { DocumentRecord } from "#domain/documents";
import { haVendido } from "#domain/identidad/etapasDeVenta";
import type { KpiMetricContext, ProductoKpi } from "#domain/kpi/contexto";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import { leerTarjeta } from "#domain/kpi/definiciones/lectura";
import type { DefinicionKpi, KpiCardDefinition } from "#domain/kpi/definiciones/tarjeta";
import { analyzeSelectionCustomers } from "#domain/kpi/detalle/compradores";
import type { SelectionFacts } from "#domain/kpi/detalle/hechos";
import { computeSelectionFacts } from "#domain/kpi/detalle/hechosDePedidos";
import { claveDeGrafico } from "#domain/kpi/graficos/clavesDeGrafico";
import { mesDeEtiqueta } from "#domain/kpi/graficos/etiquetas";
import { contarPuntos, porValor, prepararPuntos, totalesDeGrafico } from "#domain/kpi/graficos/preparacion";
import type { ChartSelection } from "#domain/kpi/graficos/punto";
import { buildSelection } from "#domain/kpi/graficos/seleccion";
import { calculadorDe, canonicalMetricKey, SNAPSHOT_METRIC_KEYS } from "#domain/kpi/indicadores";
import type { ClienteKpi } from "#domain/kpi/lectura/clientes";
import { esVendido } from "#domain/kpi/lectura/estados";
import { esPedidoDePersona, personaConId } from "#domain/kpi/lectura/personas";
import { filterOrdersBySeller } from "#domain/kpi/local/consultaDePedidos";
import { calculateMetric, type KpiMetricValue } from "#domain/kpi/motor";
import { normalizeKpiValueRequest } from "#domain/kpi/resumenes/claveDePeticion";
import { ConsultasDeResumenes } from "#domain/kpi/resumenes/consultas";
import { materializedChartDetail } from "#domain/kpi/resumenes/detalle";
import type { FuenteDeResumenes } from "#domain/kpi/resumenes/fuente";
import type { KpiSummary } from "#domain/kpi/resumenes/registros";
import { resolveMaterializedKpiValue } from "#domain/kpi/resumenes/valores";
import { medirTarjeta } from "#domain/kpi/tablero/medidaDeTarjeta";
import { type AlcanceDeCifra, peticionDeResumen } from "#domain/kpi/tablero/peticionDeResumen";
import { contextoDeTarjeta } from "#domain/kpi/tablero/planDeTarjeta";
import { esRankingDeVendedores, parseChartResultText } from "#domain/kpi/tarjetas/graficoDeTarjeta";
import { comoRegistro } from "#domain/registro";
import { plegar } from "#domain/texto";
import {
  type Cambio,
  HOY,
  incentivoAlAzar,
  rutaCerradaAlAzar,
  semanasAlAzar,
} from "../testing/empresaAlAzar";
import { forThisFile } from "../testing/forThisFile";
import { CICLO, consultar, PERIODOS } from "../testing/tarjetasDePrueba";
import { startTestServer } from "../testing/testServer";

/**
 * A question has one answer: a card shows the same whether it reads the published figures or computes from the records
 * that it asks the device for. Names and numbers are compared as they are drawn.
 */

const server = await forThisFile(startTestServer);
const admin = await server.addPerson({ permissions: ["admin:full_access"] });

/**
 * Fetches one published file with the admin's token. The body itself is gzip data and has to be
 * unpacked before it is parsed. The name goes into the status check, so a missing file is told by
 * its name.
 */
async function leer(nombre: string) {
  const response = await fetch(
    `${server.base()}/files/historical_snapshots/default/kpi_analytics/${nombre}.json`,
    {
      headers: { Authorization: `Bearer ${admin.token}` },
    },
  );
  expect(response.status, nombre).toBe(200);
  return JSON.parse(gunzipSync(Buffer.from(await response.arrayBuffer())).toString());
}

async function listar<Registro extends object>(documentos: Promise<DocumentRecord<Registro>[]>) {
  return (await documentos).map(({ id, data }) => comoRegistro(id, data));
}

/** The published files, read as a device reads them. */
async function publicadas(
  clientes: readonly ClienteKpi[],
  catalogo: readonly ProductoKpi[],
  usuarios: readonly UsuarioKpi[],
) {
  const { months, collections } = await leer("dashboard");
  const registros = (lista: { data: KpiSummary }[]) => lista.map(({ data }) => data);
  // Scopes and skus become segments of a path, so a slash or a space in them must not change which
  // file is asked for.
  const enRuta = encodeURIComponent;
  const fuente: FuenteDeResumenes = {
    // The company's own summaries came with the dashboard file, which is read once at the start;
    // any other scope has a file of its own, fetched when it is asked for.
    resumenes: async (ambito) =>
      registros(ambito === "GLOBAL" ? collections.summaries : await leer(`summaries/${enRuta(ambito)}`)),
    meses: async () => Object.keys(months),
    contactos: (ambito, periodo) => leer(`contacts/${enRuta(ambito)}/${periodo}`),
    productos: (ambito, periodo) => leer(`products/${enRuta(ambito)}/${periodo}`),
    dimensiones: (mes) => leer(`dimensions/GLOBAL/${mes}`),
    compradores: (ambito, mes) => leer(`buyers/${enRuta(ambito)}/${mes}`),
    compradoresDe: (ambito, sku) => leer(`buyersOf/${enRuta(ambito)}/${enRuta(sku)}`),
    // Clients, catalogue and users aren't fetched: the caller hands in what it read from the
    // store, the same lists that the device side computes with.
    clientes: async () => clientes,
    catalogo: async () => catalogo,
    usuarios: async () => usuarios,
  };
  return new ConsultasDeResumenes(fuente, Date.now);
}

interface Alcance extends AlcanceDeCifra {
  deAmbito: Partial<KpiMetricContext>;
}

const PRIMEROS = 10;

/** What the reader of a card sees of its figure: names with their numbers, a progress, or a single number. */
function dibujada(
  { fieldKey, period, customStartDate, customEndDate }: KpiCardDefinition,
  valor: KpiMetricValue,
) {
  // Four decimals hide the noise of adding fractions in another order: 0.1 + 0.2 gives
  // 0.30000000000000004, which becomes 0.3 here.
  if (typeof valor === "number") return Number(valor.toFixed(4));
  const esGrafico = fieldKey.startsWith("chart_") || esRankingDeVendedores(fieldKey);
  // A single best one comes as a name and an amount, parted by a line break or a dash: "Ana -
  // $1200.50" gives the name "Ana" and "1200.50". Text that doesn't fit the pattern is all name,
  // with an empty amount.
  if (!esGrafico && !valor.includes("::")) {
    const [, nombre = valor, importe = ""] =
      /^(.*?)(?:\n| - )\$?\s*([\d.]+)$/.exec(valor.replaceAll("\u00a0", " ")) ?? [];
    return [plegar(nombre), importe];
  }
  const { allDataPoints } = parseChartResultText(valor);
  const periodo = { period, customStartDate, customEndDate, hoy: HOY };
  const clave = claveDeGrafico(fieldKey);
  const puntos = prepararPuntos(allDataPoints, { clave, periodo, analisis: false });
  // A chart over time keeps all its points; of any other only the ten highest count. Zeros are
  // dropped after that choice, so fewer than ten may be left.
  const elegidos = clave.isTemporalKey ? puntos : porValor(puntos, "desc").slice(0, PRIMEROS);
  return elegidos
    .filter(({ numericValue }) => numericValue !== 0)
    .map(({ label, numericValue, details }) => {
      // Labels are cut to 15 characters, so two long names that differ only after that count as
      // the same text.
      const nombre = (mesDeEtiqueta(label) || plegar(label)).slice(0, 15);
      // Amounts are compared in whole units, so 1200.4 and 1199.8 both read 1200. Only rankings of
      // sellers add how far the goal was met. The texts are sorted afterwards, which leaves the
      // order of the bars out of the comparison.
      return [
        nombre,
        Math.round(numericValue),
        esRankingDeVendedores(fieldKey) ? details[0]?.cumplimiento : "",
      ].join(" · ");
    })
    .sort();
}

async function escribir(cambios: readonly Cambio[]) {
  const { store, summaries } = server.host();
  // All changes go in as one transaction, and those without data are passed over. Publishing has
  // to wait for the commit, since it takes in only what is already written.
  await store.commit(async (tx) => {
    for (const [collection, id, data] of cambios) if (data) tx.set(collection, id, data);
  });
  await summaries.publisher.publish();
}

/** A company after some months of work, as its devices know it and as it is published. */
async function companiaAlAzar(seed: number) {
  const azar = azarCon(seed);
  // Each week is published before the next is written, so the sums come about by taking in changes
  // step by step, not by one count at the end.
  for (const cambios of semanasAlAzar(azar)) await escribir(cambios);
  // Seeds 1, 2 and 3 give one, two and no incentives, then the same again from 4 to 6, so the case
  // without incentives is met too.
  const achievements = Array.from({ length: seed % 3 }, (_, numero) => incentivoAlAzar(azar, numero));
  const manifiestos = Array.from({ length: 3 }, () => rutaCerradaAlAzar(azar));
  const { store } = server.host();
  // Read only after the last week was published, and from the whole store, so both sides start
  // from the same state, including what earlier tests left there.
  const [pedidos, visitas, clientes, catalogo, adminUsers, zonasDistribucion] = await Promise.all([
    listar(store.query({ collection: "pedidos" })),
    listar(store.query({ collection: "clientes_visitas" })),
    listar(store.query({ collection: "clientes" })),
    listar(store.query({ collection: "productos" })),
    listar(store.query({ collection: "usuarios" })),
    listar(store.query({ collection: "zonas_distribucion" })),
  ]);
  const consultas = await publicadas(clientes, catalogo, adminUsers);
  // Each scope brings the orders and visits that a device in it would hold: all of them, those of
  // seller v1, or those of client C2. The seller's scope also names its user, or null if v1
  // doesn't exist.
  const alcances: Alcance[] = [
    { ambito: "GLOBAL", ambitoId: "", deAmbito: { peds: pedidos, visits: visitas } },
    {
      ambito: "VENDOR",
      ambitoId: "v1",
      deAmbito: {
        userContext: adminUsers.find(({ id }) => id === "v1") ?? null,
        peds: filterOrdersBySeller(pedidos, "v1"),
        visits: visitas.filter((visita) => visita.usuario === "v1"),
      },
    },
    {
      ambito: "CLIENT",
      ambitoId: "C2",
      deAmbito: {
        forcedContextId: "C2",
        peds: pedidos.filter(({ clienteId }) => clienteId === "C2"),
        visits: visitas.filter(({ clienteCodigo }) => clienteCodigo === "C2"),
      },
    },
  ];
  const listas = { catalogo, clientes, adminUsers, zonasDistribucion, achievements, manifiestos };
  return { pedidos, consultas, alcances, listas };
}

type Compania = Awaited<ReturnType<typeof companiaAlAzar>>;

/** A card's answers, from the published sums and from the device; null where the sums don't answer. */
async function responder(
  { pedidos, consultas, listas }: Compania,
  { deAmbito, ...alcance }: Alcance,
  definicion: DefinicionKpi & { fieldKey: string },
  enAnalisis = false,
) {
  const tarjeta = leerTarjeta(definicion);
  // The card is measured twice. With summaries the measure tells whether the sums cover the
  // figure, and gives the plan; without them it tells which orders the card would ask the device
  // for.
  const medir = (conResumenes: boolean) =>
    medirTarjeta(
      { definicion, tarjeta },
      {
        hoy: HOY,
        ciclo: CICLO,
        usuario: deAmbito.userContext ?? null,
        remuneracionRules: [],
        ambito: alcance.ambito,
        conResumenes,
        conContadores: false,
        incentivos: listas.achievements,
        enAnalisis,
      },
    );
  const { plan, cobertura } = medir(true);
  // Null means that the sums don't cover the card's main figure. Most tests pass over such a case,
  // but the one about pay takes it for an error.
  if (!cobertura.principal) return null;
  const { pedidos: consulta } = medir(false).necesidades;
  // The narrowed orders come after deAmbito, because they must replace its full list. If the
  // card's query left out an order that counts, the device's figure would fall short here and the
  // comparison would show it.
  const contexto = contextoDeTarjeta(plan, CICLO, {
    hoy: HOY,
    chartAnalysis: enAnalisis,
    ...listas,
    ...deAmbito,
    peds: consultar(deAmbito.peds ?? [], consulta),
    globalPeds: consultar(pedidos, consulta),
    globalVisits: deAmbito.visits ?? [],
  });
  const { fieldKey } = definicion;
  const peticion = normalizeKpiValueRequest(peticionDeResumen(fieldKey, contexto, alcance), HOY);
  // A covered figure without an answer becomes the text "null", not null itself, so callers don't
  // mistake it for one that isn't covered and skip it.
  const publicada = (await resolveMaterializedKpiValue(peticion, consultas, HOY)) ?? "null";
  return { tarjeta, contexto, peticion, publicada, propia: calculateMetric(fieldKey, contexto) };
}

/**
 * Only keys that are both published and have a calculator can be answered from both sides.
 */
const COMUNES = [...SNAPSHOT_METRIC_KEYS].filter((clave) => calculadorDe(clave) !== undefined);

test("a figure is the same from the records of the device and from the published ones", {
  timeout: 240_000,
}, async () => {
  // Keys that get an answer at least once are gathered here. One that was skipped in every
  // company, scope and period would otherwise pass unseen; at the end only ven_top_zona may be
  // missing, and if it were compared after all, its name would stand twice and the check would
  // fail.
  const comparadas = new Set<string>();
  for (let seed = 1; seed <= 6; seed++) {
    const compania = await companiaAlAzar(seed);
    for (const alcance of compania.alcances) {
      for (const periodo of PERIODOS) {
        for (const fieldKey of COMUNES) {
          const respuesta = await responder(compania, alcance, { ...periodo, fieldKey });
          if (!respuesta) continue;
          const { tarjeta, publicada, propia } = respuesta;
          const caso = `${fieldKey} of ${alcance.ambito}, ${periodo.period}, company ${seed}`;
          expect.soft(dibujada(tarjeta, publicada), caso).toEqual(dibujada(tarjeta, propia));
          comparadas.add(fieldKey);
        }
      }
    }
  }
  // Zones follow where the clients are now: no card asks the sums for the best one.
  expect([...comparadas, "ven_top_zona"].sort()).toEqual([...COMUNES].sort());
});

/** When somebody came, and whether he has left since, on a day that was noted or not, or was away for some days. */
function historiaAlAzar(azar: ReturnType<typeof azarCon>) {
  const createdAt = ["2026-01-10", "2026-03-05"][azar(2)] ?? "";
  const inactivoDesde = ["", "2026-02-27", "2026-03-08"][azar(3)] ?? "";
  // The first stage ends on the day that was noted, or on a fixed earlier one if none was. The
  // second begins later and is still open, so there is a gap between them in which he didn't sell.
  const seFue = { desde: "", hasta: inactivoDesde || "2026-02-12", roleId: "vendedor" };
  const volvio = { desde: "2026-03-10", hasta: "", roleId: "vendedor" };
  // One who came back is active although inactivoDesde may still hold a day. Without stages,
  // activo is drawn apart from that day, so all mixtures of the two can turn up.
  if (azar(3) === 0) return { createdAt, inactivoDesde, activo: true, etapasDeVenta: [seFue, volvio] };
  return { createdAt, inactivoDesde, activo: azar(2) > 0 };
}

test("the company pays what its sellers read on their phones", { timeout: 240_000 }, async () => {
  const dePago = ["ven_comisiones", "ven_sueldo_actual", "ven_sueldo_proyectado", "inc_bonos_ganados"];
  const pagado = new Set<string>();
  for (let seed = 1; seed <= 6; seed++) {
    const azar = azarCon(seed);
    // Twelve incentives replace the none to two that companiaAlAzar draws, so that bonuses are
    // earned by more than one seller.
    const achievements = Array.from({ length: 12 }, (_, numero) => incentivoAlAzar(azar, numero));
    const sinBonos = await companiaAlAzar(seed);
    // The histories are laid over the list after publishing, and neither the store nor consultas
    // holds them. The published answer can learn of them only through the request that responder
    // makes from the context.
    const adminUsers = sinBonos.listas.adminUsers.map((persona) => ({ ...persona, ...historiaAlAzar(azar) }));
    const compania = { ...sinBonos, listas: { ...sinBonos.listas, achievements, adminUsers } };
    const { pedidos, listas } = compania;
    const [empresa] = compania.alcances;
    if (!empresa) throw new Error("There is no company.");
    const vendedores = listas.adminUsers.filter(haVendido);
    for (const periodo of PERIODOS) {
      for (const fieldKey of dePago) {
        const deLaEmpresa = await responder(compania, empresa, { ...periodo, fieldKey });
        // Pay must be answered from the sums in every period, so a missing answer stops the test
        // instead of being skipped.
        if (!deLaEmpresa) throw new Error(`Nobody publishes ${fieldKey}.`);
        // Each seller is computed as on his own phone: the company's context with himself as the
        // user, and his own orders in place of everybody's, also where the calculator looks at the
        // whole company.
        const suyos = vendedores.map((userContext) => {
          const peds = filterOrdersBySeller(pedidos, userContext.id);
          return calculateMetric(fieldKey, { ...deLaEmpresa.contexto, userContext, peds, globalPeds: peds });
        });
        const suma = suyos.reduce<number>((total, suyo) => total + Number(suyo), 0);
        const caso = `${fieldKey}, ${periodo.period}, company ${seed}`;
        expect.soft(deLaEmpresa.propia, caso).toBeCloseTo(suma, 2);
        expect.soft(deLaEmpresa.publicada, caso).toBeCloseTo(suma, 2);
        // With a single paid seller the sum would be just his figure and prove little. A key
        // counts as tested only once two or more sellers have something other than 0 in the same
        // period.
        if (suyos.filter(Boolean).length > 1) pagado.add(fieldKey);
      }
    }
  }
  expect([...pagado].sort()).toEqual([...dePago].sort());
});

test("of equal ones both name the same as the best", { timeout: 240_000 }, async () => {
  const junio: DefinicionKpi = {
    period: "CUSTOM",
    customStartDate: "2025-06-01",
    customEndDate: "2025-06-30",
  };
  // The place in this list sets the day of sale: b sells on day 9 of the month, c on day 8 and a
  // on day 7.
  const letras = ["b", "c", "a"];
  await escribir(
    letras.flatMap((letra, numero): Cambio[] => {
      const [codigo, sku, vendedorId] = [`E${letra}`, `SE${letra}`, `ve${letra}`];
      const nombre = `Igual ${letra}`;
      // Who comes first by name, by code and by day of sale differ.
      const pedido = { fecha: `2025-06-0${9 - numero}`, estado: "ENTREGADO", vendedorId, clienteId: codigo };
      return [
        ["clientes", codigo, { codigo, nombre, ruta: nombre, segmento: nombre }],
        ["productos", sku, { sku, nombre, categoria: nombre, activo: true }],
        ["usuarios", vendedorId, { displayName: nombre, username: vendedorId, roleId: "vendedor" }],
        ...[0.1, 0.2, 0.3].map((centavos, vez): Cambio => {
          // Each letter sells for 1000.1, 1000.2 and 1000.3, so all three come to 3000.6. Such
          // fractions aren't exact in binary, and adding them in another order may change the last
          // digits; that must not decide who is the best.
          const precio = 1000 + centavos;
          const items = [{ sku, nombre, precio, unidades: 1, subtotal: precio }];
          return [
            "pedidos",
            `igual-${numero}-${vez}`,
            { ...pedido, clienteNombre: nombre, total: precio, items },
          ];
        }),
      ];
    }),
  );
  // The equal ones have to be in the store before this call, because it reads the lists and the
  // published dashboard for both sides.
  const compania = await companiaAlAzar(1);
  const [empresa] = compania.alcances;
  if (!empresa) throw new Error("There is no company.");
  let comparadas = 0;
  for (const fieldKey of COMUNES) {
    const respuesta = await responder(compania, empresa, { ...junio, fieldKey });
    // The first of the three names in an answer is taken as its best. A missing answer, or one
    // that names none of them, gives undefined and is passed over below.
    const primero = (valor: KpiMetricValue) => String(valor).match(/igual [abc]/gi)?.[0];
    const [propia, publicada] = [respuesta?.propia ?? "", respuesta?.publicada ?? ""].map(primero);
    // Some tell only on one side who is behind a month.
    if (!propia || !publicada) continue;
    expect.soft(publicada, fieldKey).toBe(propia);
    comparadas++;
  }
  // Skipped keys would let the test pass with nothing compared, so at least nine must have named
  // somebody on both sides.
  expect(comparadas).toBeGreaterThan(8);
});

test("a chart of sales comes to what was sold, with all that was brought back", {
  timeout: 240_000,
}, async () => {
  const deVentas = [
    ...["chart_historico_ventas", "chart_clientes_top", "chart_productos_top", "chart_categorias_venta"],
    "chart_segmentos",
  ];
  for (let seed = 1; seed <= 3; seed++) {
    const compania = await companiaAlAzar(seed);
    for (const alcance of compania.alcances) {
      for (const periodo of PERIODOS) {
        // Only the figure from the records is used from this answer, so charts from either side
        // are held to one and the same total.
        const ventas = await responder(compania, alcance, { ...periodo, fieldKey: "ventas_totales" });
        for (const fieldKey of deVentas) {
          const respuesta = await responder(compania, alcance, { ...periodo, fieldKey });
          if (!respuesta) continue;
          const { tarjeta, publicada, propia } = respuesta;
          const { period, customStartDate, customEndDate } = tarjeta;
          const preparacion = {
            clave: claveDeGrafico(fieldKey),
            periodo: { period, customStartDate, customEndDate, hoy: HOY },
            analisis: false,
          };
          for (const valor of [publicada, propia]) {
            const { allDataPoints } = parseChartResultText(valor);
            const contados = contarPuntos(allDataPoints, preparacion);
            const { headlineValue } = totalesDeGrafico(allDataPoints, contados, contados, preparacion);
            const caso = `${fieldKey} of ${alcance.ambito}, ${period}, company ${seed}`;
            // No decimals are asked for, which allows a difference below 0.5. Where the total is
            // missing, Number gives NaN, which is close to nothing, so the check fails instead of
            // passing.
            expect.soft(headlineValue, caso).toBeCloseTo(Number(ventas?.propia), 0);
          }
        }
      }
    }
  }
});

/** A seller's bar is of his own orders. */
function suyosDe({ category, details }: ChartSelection, { peds = [], adminUsers = [] }: KpiMetricContext) {
  // Other charts get all orders of the context, since computeSelectionFacts receives the selection
  // as well. For a seller's bar only sold orders of the person behind vendorId are left.
  if (category !== "vendedores") return peds;
  const persona = personaConId(String(details.vendorId), adminUsers);
  return peds.filter((pedido) => esVendido(pedido) && esPedidoDePersona(pedido, persona));
}

/** What the bars of a chart measure, where it isn't what was sold. */
const MEDIDAS: { readonly [clave: string]: (hechos: SelectionFacts) => number | undefined } = {
  chart_clientes_activos: ({ customers }) => customers,
  chart_frecuencia_compra: ({ customers }) => customers,
  chart_clientes_compras: ({ orders }) => orders,
  // A count that is missing adds 0: three delivered and none noted as dispatched make 3.
  chart_historico_entregas: ({ delivered = 0, dispatched = 0 }) => delivered + dispatched,
};

/** As the panel of a chart tells it from the orders. */
function conCompradores(
  seleccion: ChartSelection,
  hechos: SelectionFacts,
  contexto: KpiMetricContext,
  fieldKey: string,
): SelectionFacts {
  // A seller's customers all count as effective ones. Behind a client's bar the buyers are worked
  // out from all orders of the context; any other selection keeps its facts as they are.
  if (seleccion.category === "vendedores") return { ...hechos, effectiveCustomers: hechos.customers };
  if (seleccion.category !== "clientes") return hechos;
  return analyzeSelectionCustomers(seleccion, contexto.peds ?? [], contexto, fieldKey, hechos);
}

/** What is counted behind a point, each under its name; buyers each with his orders. */
function cuentasDe({ listTitle = "", rows = [], ...hechos }: SelectionFacts) {
  // Rows count only if the list is one of clients, and those without orders are left out, so a
  // client whom just one side lists with 0 makes no difference.
  const deClientes = listTitle.startsWith("Clientes") ? rows.filter(({ orders }) => orders) : [];
  const cuentas = Object.entries(hechos).filter(([nombre]) => CUENTAS.has(nombre));
  // Everything ends up in one flat object, for example orders 5, customers 2, C1 3 and C2 2, which
  // can be compared key by key.
  return Object.fromEntries([...cuentas, ...deClientes.map(({ id, orders }) => [id, orders])]);
}
const CUENTAS = new Set([
  ...["orders", "customers", "effectiveCustomers"],
  ...["delivered", "dispatched", "pending", "cancelled", "returns"],
]);

test("what stands behind a point adds up to its bar, wherever either comes from", {
  timeout: 240_000,
}, async () => {
  const graficos = COMUNES.filter(
    (clave) => clave.startsWith("chart_") && canonicalMetricKey(clave) === clave,
  );
  let comparadas = 0;
  for (let seed = 1; seed <= 3; seed++) {
    const compania = await companiaAlAzar(seed);
    for (const alcance of compania.alcances) {
      for (const periodo of PERIODOS) {
        for (const fieldKey of graficos) {
          const respuesta = await responder(compania, alcance, { ...periodo, fieldKey }, true);
          if (!respuesta) continue;
          const { tarjeta, contexto, peticion, publicada, propia } = respuesta;
          const { period, customStartDate, customEndDate } = tarjeta;
          const preparacion = {
            clave: claveDeGrafico(fieldKey),
            periodo: { period, customStartDate, customEndDate, hoy: HOY },
            analisis: true,
          };
          // A chart that MEDIDAS doesn't name is measured by its sales.
          const medida = MEDIDAS[fieldKey] ?? (({ sales }: SelectionFacts) => sales);
          // Takes the bars from one answer and the facts from any source, so that the same check
          // serves each pairing of the two. The facts may come at once or as a promise. "Sin
          // datos" marks a chart without data and has nothing behind it.
          const comparar = async (
            valor: KpiMetricValue,
            hechosDe: (seleccion: ChartSelection) => SelectionFacts | Promise<SelectionFacts>,
          ) => {
            const puntos = prepararPuntos(parseChartResultText(String(valor)).allDataPoints, preparacion);
            for (const punto of puntos.filter(({ label }) => label !== "Sin datos")) {
              const seleccion = buildSelection(punto, puntos, preparacion);
              const caso = `${fieldKey} of ${alcance.ambito}, ${period}, company ${seed}, ${punto.label}`;
              expect.soft(medida(await hechosDe(seleccion)), caso).toBeCloseTo(punto.numericValue, 0);
              comparadas++;
            }
          };
          const enDispositivo = (seleccion: ChartSelection) =>
            computeSelectionFacts(seleccion, suyosDe(seleccion, contexto), contexto, fieldKey);
          // First each side is checked against itself: the device's bars with its orders, then the
          // published bars with the published details.
          await comparar(propia, enDispositivo);
          await comparar(publicada, (seleccion) =>
            materializedChartDetail(peticion, seleccion, compania.consultas, HOY),
          );
          // Orders know more of clients and sellers than the sums do.
          const { category } = preparacion.clave;
          // For these two categories the published bars are also held against the device's orders,
          // which crosses the two sides.
          if (category === "clientes" || category === "vendedores") await comparar(publicada, enDispositivo);
          if (alcance.ambito !== "GLOBAL") continue;
          const puntos = prepararPuntos(parseChartResultText(String(publicada)).allDataPoints, preparacion);
          for (const punto of puntos.filter(({ label }) => label !== "Sin datos")) {
            const seleccion = buildSelection(punto, puntos, preparacion);
            const [deSumas, dePedidos] = [
              await materializedChartDetail(peticion, seleccion, compania.consultas, HOY),
              conCompradores(seleccion, enDispositivo(seleccion), contexto, fieldKey),
            ].map(cuentasDe);
            const caso = `${fieldKey}, ${period}, company ${seed}, ${punto.label}`;
            // Merging in both orders compares only the keys that both sides know. If the sums say
            // orders 5 and the records orders 5 and returns 1, both merges are alike; if the
            // records say orders 4, one merge holds 4 and the other 5, and the check fails.
            expect.soft({ ...dePedidos, ...deSumas }, caso).toEqual({ ...deSumas, ...dePedidos });
          }
        }
      }
    }
  }
  // A floor for the number of compared points: without it, empty charts or skipped answers could
  // leave the test green with little checked.
  expect(comparadas).toBeGreaterThan(2000);
});
