import { gunzipSync } from "node:zlib";
import { afterAll, beforeAll, expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import { resolveCommercialCycle } from "#domain/kpi/calendario/cicloComercial";
import { toDateKey } from "#domain/kpi/calendario/periodos";
import type { KpiMetricContext, PedidoKpi, ProductoKpi, VisitaKpi } from "#domain/kpi/contexto";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import { leerTarjeta } from "#domain/kpi/definiciones/lectura";
import type { DefinicionKpi, KpiCardDefinition } from "#domain/kpi/definiciones/tarjeta";
import { claveDeGrafico } from "#domain/kpi/graficos/clavesDeGrafico";
import { mesDeEtiqueta } from "#domain/kpi/graficos/etiquetas";
import { porValor, prepararPuntos } from "#domain/kpi/graficos/preparacion";
import { calculadorDe, SNAPSHOT_METRIC_KEYS } from "#domain/kpi/indicadores";
import type { ClienteKpi } from "#domain/kpi/lectura/clientes";
import type { ZonaDistribucion } from "#domain/kpi/lectura/zonas";
import { filterOrdersBySeller } from "#domain/kpi/local/consultaDePedidos";
import { calculateMetric, type KpiMetricValue } from "#domain/kpi/motor";
import { normalizeKpiValueRequest } from "#domain/kpi/resumenes/claveDePeticion";
import { ConsultasDeResumenes } from "#domain/kpi/resumenes/consultas";
import type { FuenteDeResumenes } from "#domain/kpi/resumenes/fuente";
import type { KpiSummary } from "#domain/kpi/resumenes/registros";
import { resolveMaterializedKpiValue } from "#domain/kpi/resumenes/valores";
import { medirTarjeta } from "#domain/kpi/tablero/medidaDeTarjeta";
import type { ConsultaDePedidos } from "#domain/kpi/tablero/necesidades";
import { type AlcanceDeCifra, peticionDeResumen } from "#domain/kpi/tablero/peticionDeResumen";
import { contextoDeTarjeta } from "#domain/kpi/tablero/planDeTarjeta";
import { esRankingDeVendedores, parseChartResultText } from "#domain/kpi/tarjetas/graficoDeTarjeta";
import { comoRegistro } from "#domain/registro";
import { plegar } from "#domain/texto";
import {
  type Cambio,
  clienteAlAzar,
  HOY,
  incentivoAlAzar,
  pedidoAlAzar,
  productoAlAzar,
  rutaCerradaAlAzar,
  vendedorAlAzar,
  visitaAlAzar,
  zonaAlAzar,
} from "../testing/empresaAlAzar";
import type { Person } from "../testing/testCompany";
import { startTestServer, type TestServer } from "../testing/testServer";

/**
 * A question has one answer: a card shows the same whether it reads the published figures or computes from the records
 * that it asks the device for. Names and numbers are compared as they are drawn.
 */

let server: TestServer;
let admin: Person;
beforeAll(async () => {
  server = await startTestServer();
  admin = await server.addPerson({ permissions: ["admin:full_access"] });
});
afterAll(() => server.stop());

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

async function listar<Registro extends object>(collection: string) {
  const documentos = await server.host().store.query({ collection });
  return documentos.map(({ id, data }) => comoRegistro<Registro>(id, data));
}

/** The published files, read as a device reads them. */
async function publicadas(
  clientes: readonly ClienteKpi[],
  catalogo: readonly ProductoKpi[],
  usuarios: readonly UsuarioKpi[],
) {
  const { months, collections } = await leer("dashboard");
  const registros = (lista: { data: KpiSummary }[]) => lista.map(({ data }) => data);
  const enRuta = encodeURIComponent;
  const fuente: FuenteDeResumenes = {
    resumenes: async (ambito) =>
      registros(ambito === "GLOBAL" ? collections.summaries : await leer(`summaries/${enRuta(ambito)}`)),
    meses: async () => Object.keys(months),
    contactos: (ambito, periodo) => leer(`contacts/${enRuta(ambito)}/${periodo}`),
    productos: (ambito, periodo) => leer(`products/${enRuta(ambito)}/${periodo}`),
    dimensiones: (mes) => leer(`dimensions/GLOBAL/${mes}`),
    compradores: (ambito, mes) => leer(`buyers/${enRuta(ambito)}/${mes}`),
    compradoresDe: (ambito, sku) => leer(`buyersOf/${enRuta(ambito)}/${enRuta(sku)}`),
    clientes: async () => clientes,
    catalogo: async () => catalogo,
    usuarios: async () => usuarios,
  };
  return new ConsultasDeResumenes(fuente, Date.now);
}

interface Alcance extends AlcanceDeCifra {
  deAmbito: Partial<KpiMetricContext>;
}

const PERIODOS: readonly DefinicionKpi[] = [
  { period: "MONTH" },
  { period: "LAST_MONTH" },
  { period: "TODAY" },
  { period: "ALL_TIME" },
  { period: "CUSTOM", customStartDate: "2026-02-26", customEndDate: "2026-03-25" },
];

const PRIMEROS = 10;

/** What the reader of a card sees of its figure: names with their numbers, a progress, or a single number. */
function dibujada(
  { fieldKey, period, customStartDate, customEndDate }: KpiCardDefinition,
  valor: KpiMetricValue,
) {
  if (typeof valor === "number") return Number(valor.toFixed(4));
  const esGrafico = fieldKey.startsWith("chart_") || esRankingDeVendedores(fieldKey);
  if (!esGrafico && !valor.includes("::")) {
    const [, nombre = valor, importe = ""] =
      /^(.*?)(?:\n| - )\$?\s*([\d.]+)$/.exec(valor.replaceAll("\u00a0", " ")) ?? [];
    return [plegar(nombre), importe];
  }
  const { allDataPoints } = parseChartResultText(valor);
  const periodo = { period, customStartDate, customEndDate, hoy: HOY };
  const clave = claveDeGrafico(fieldKey);
  const puntos = prepararPuntos(allDataPoints, { clave, periodo, analisis: false });
  const elegidos = clave.isTemporalKey ? puntos : porValor(puntos, "desc").slice(0, PRIMEROS);
  return elegidos
    .filter(({ numericValue }) => numericValue !== 0)
    .map(({ label, numericValue, details }) => {
      const nombre = (mesDeEtiqueta(label) || plegar(label)).slice(0, 15);
      return [
        nombre,
        Math.round(numericValue),
        esRankingDeVendedores(fieldKey) ? details[0]?.cumplimiento : "",
      ].join(" · ");
    })
    .sort();
}

/** The orders that a card would read, and no others. */
function consultar(pedidos: readonly PedidoKpi[], consulta: ConsultaDePedidos | null): PedidoKpi[] {
  if (!consulta) return [];
  const { dateFrom = "", dateTo = "9", headersOnly } = consulta;
  return pedidos
    .filter(({ fecha }) => toDateKey(fecha) >= dateFrom && toDateKey(fecha) <= dateTo)
    .map((pedido) => (headersOnly ? { ...pedido, items: [] } : pedido));
}

async function escribir(cambios: readonly Cambio[]) {
  const { store, summaries } = server.host();
  await store.commit(async (tx) => {
    for (const [collection, id, data] of cambios) if (data) tx.set(collection, id, data);
  });
  await summaries.publisher.publish();
}

test("a figure is the same from the records of the device and from the published ones", {
  timeout: 240_000,
}, async () => {
  const comunes = [...SNAPSHOT_METRIC_KEYS].filter((clave) => calculadorDe(clave) !== undefined);
  expect(comunes).toHaveLength(51);
  let comparadas = 0;
  for (let seed = 1; seed <= 6; seed++) {
    const azar = azarCon(seed);
    const muchos = (crear: typeof pedidoAlAzar, cuantos: number) =>
      Array.from({ length: cuantos }, (_, numero) => crear(azar, numero));
    const companiaNueva = [
      ...muchos(clienteAlAzar, 7),
      ...muchos(vendedorAlAzar, 3),
      ...muchos(productoAlAzar, 4),
      ...muchos(zonaAlAzar, 2),
      ...muchos(pedidoAlAzar, 300),
      ...muchos(visitaAlAzar, 60),
    ];
    await escribir(companiaNueva);
    // States, sellers, routes and zones change after the sales.
    await escribir([
      ...muchos(pedidoAlAzar, 40),
      ...muchos(clienteAlAzar, 3),
      ...muchos(vendedorAlAzar, 2),
      ...muchos(zonaAlAzar, 1),
    ]);
    const achievements = Array.from({ length: seed % 3 }, (_, numero) => incentivoAlAzar(azar, numero));
    const manifiestos = Array.from({ length: 3 }, () => rutaCerradaAlAzar(azar));
    const [pedidos, visitas, clientes, catalogo, adminUsers, zonasDistribucion] = await Promise.all([
      listar<PedidoKpi>("pedidos"),
      listar<VisitaKpi>("clientes_visitas"),
      listar<ClienteKpi>("clientes"),
      listar<ProductoKpi>("productos"),
      listar<UsuarioKpi>("usuarios"),
      listar<ZonaDistribucion>("zonas_distribucion"),
    ]);
    const consultas = await publicadas(clientes, catalogo, adminUsers);
    const usuario = adminUsers.find(({ id }) => id === "v1") ?? null;
    const alcances: Alcance[] = [
      { ambito: "GLOBAL", ambitoId: "", deAmbito: { peds: pedidos, visits: visitas } },
      {
        ambito: "VENDOR",
        ambitoId: "v1",
        deAmbito: {
          userContext: usuario,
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
    const ciclo = resolveCommercialCycle([{ fieldKey: "sys_ciclo_comercial", ...PERIODOS.at(-1) }], HOY);
    for (const { deAmbito, ...alcance } of alcances) {
      for (const periodo of PERIODOS) {
        for (const fieldKey of comunes) {
          const definicion = { ...periodo, fieldKey };
          const tarjeta = leerTarjeta(definicion);
          const medir = (conResumenes: boolean) =>
            medirTarjeta(
              { definicion, tarjeta },
              {
                hoy: HOY,
                ciclo,
                usuario: deAmbito.userContext ?? null,
                remuneracionRules: [],
                ambito: alcance.ambito,
                conResumenes,
                conContadores: false,
                incentivos: achievements,
                enAnalisis: false,
              },
            );
          const { plan, cobertura } = medir(true);
          if (!cobertura.principal) continue;
          const { pedidos: consulta } = medir(false).necesidades;
          const contexto = contextoDeTarjeta(plan, ciclo, {
            hoy: HOY,
            catalogo,
            clientes,
            adminUsers,
            zonasDistribucion,
            achievements,
            manifiestos,
            ...deAmbito,
            peds: consultar(deAmbito.peds ?? [], consulta),
            globalPeds: consultar(pedidos, consulta),
            globalVisits: deAmbito.visits ?? [],
          });
          const peticion = normalizeKpiValueRequest(peticionDeResumen(fieldKey, contexto, alcance), HOY);
          const publicada = await resolveMaterializedKpiValue(peticion, consultas, HOY);
          const propia = calculateMetric(fieldKey, contexto);
          const caso = `${fieldKey} of ${alcance.ambito}, ${periodo.period}, company ${seed}`;
          expect.soft(dibujada(tarjeta, publicada ?? "null"), caso).toEqual(dibujada(tarjeta, propia));
          comparadas++;
        }
      }
    }
  }
  expect(comparadas).toBeGreaterThan(2000);
});
