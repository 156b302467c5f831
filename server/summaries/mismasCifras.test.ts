import { gunzipSync } from "node:zlib";
import { afterAll, beforeAll, expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import { GLOBAL_START } from "#domain/kpi/calendario/periodos";
import type { KpiMetricContext, PedidoKpi, ProductoKpi, VisitaKpi } from "#domain/kpi/contexto";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import {
  calculadorDe,
  isSnapshotMetricForScope,
  type KpiScopeType,
  SNAPSHOT_METRIC_KEYS,
} from "#domain/kpi/indicadores";
import type { ClienteKpi } from "#domain/kpi/lectura/clientes";
import type { ZonaDistribucion } from "#domain/kpi/lectura/zonas";
import { filterOrdersBySeller } from "#domain/kpi/local/consultaDePedidos";
import { calculateMetric } from "#domain/kpi/motor";
import { normalizeKpiValueRequest } from "#domain/kpi/resumenes/claveDePeticion";
import { ConsultasDeResumenes } from "#domain/kpi/resumenes/consultas";
import type { FuenteDeResumenes } from "#domain/kpi/resumenes/fuente";
import type { KpiSummary } from "#domain/kpi/resumenes/registros";
import { resolveMaterializedKpiValue } from "#domain/kpi/resumenes/valores";
import { comoRegistro } from "#domain/registro";
import {
  clienteAlAzar,
  HOY,
  pedidoAlAzar,
  productoAlAzar,
  vendedorAlAzar,
  visitaAlAzar,
  zonaAlAzar,
} from "../testing/empresaAlAzar";
import type { Person } from "../testing/testCompany";
import { startTestServer, type TestServer } from "../testing/testServer";

/**
 * Where the published figure differs from that of the device's own records, because each is wanted as it is. Figures of
 * deliveries agree as long as no route was closed: then the device goes by what the route kept.
 */
const DISTINTAS: { readonly [clave: string]: string } = {
  chart_historico_ventas: "its points carry other details",
  chart_clientes_activos: "its points carry other details",
  chart_historico_entregas: "its points carry other details",
  chart_clientes_top: "published for all clients, on the device for the first ten",
  chart_clientes_compras: "published for all clients, on the device for the first ten",
  chart_frecuencia_compra: "its points carry other details",
  chart_vendedores_ranking: "its points carry other details",
  chart_segmentos: "its points carry other details",
  chart_productos_top: "published for all products, on the device for the first ones",
  chart_categorias_venta: "its points carry other details",
  ven_top_zona: "written in two lines",
  ven_top_vendedor: "written with another form of amounts",
  ven_ventas_por_vendedor_hoy: "published without each seller's progress",
  ven_ranking_diario: "published progress counts holidays as working days",
  prod_best_seller: "written with another form of amounts",
  cli_rentabilidad_historica: "published with the cost at the time of the sale, over the invoices' totals",
  inc_bonos_ganados: "without incentives the device answers the fixed bonus",
};

/** These differ only where goods came back. */
const DISTINTAS_CON_DEVOLUCIONES: typeof DISTINTAS = {
  meta_diaria: "the device leaves rejected orders out of a day's goal",
  des_total_devoluciones: "the device counts voided and rejected orders, but no returned ones",
  des_valor_devoluciones: "the device counts voided and rejected orders, but no returned ones",
  prod_best_seller_qty: "published products lose what came back",
  prod_best_seller_inv_count: "published products lose what came back",
  prod_best_seller_cli_count: "published products lose what came back",
  prod_best_seller_top_route: "published products lose what came back",
  prod_best_seller_top_client: "published products lose what came back",
  prod_pareto_count: "published products lose what came back",
};

const DEVUELTOS = new Set<unknown>(["RECHAZADO", "DEVOLUCION"]);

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
  const fuente: FuenteDeResumenes = {
    resumenes: async (ambito) =>
      registros(
        ambito === "GLOBAL" ? collections.summaries : await leer(`summaries/${encodeURIComponent(ambito)}`),
      ),
    meses: async () => Object.keys(months),
    contactos: (ambito, periodo) => leer(`contacts/${encodeURIComponent(ambito)}/${periodo}`),
    productos: (ambito, periodo) => leer(`products/${encodeURIComponent(ambito)}/${periodo}`),
    dimensiones: (mes) => leer(`dimensions/GLOBAL/${mes}`),
    compradores: (mes) => leer(`buyers/GLOBAL/${mes}`),
    compradoresDe: (ambito, sku) => leer(`buyersOf/${encodeURIComponent(ambito)}/${encodeURIComponent(sku)}`),
    clientes: async () => clientes,
    catalogo: async () => catalogo,
    usuarios: async () => usuarios,
  };
  return new ConsultasDeResumenes(fuente, Date.now);
}

interface Ambito {
  scopeType: KpiScopeType;
  scopeId?: string;
  peds: readonly PedidoKpi[];
  visits: readonly VisitaKpi[];
  /** What a card of this scope says besides. */
  deAmbito: Partial<KpiMetricContext>;
}

const VENTANAS = [
  { startDate: "2026-03-01", endDate: "2026-03-31" },
  { startDate: "2026-02-20", endDate: "2026-03-04" },
  { startDate: HOY, endDate: HOY },
  { startDate: GLOBAL_START, endDate: HOY },
  { startDate: GLOBAL_START, endDate: "2026-03-03" },
];

test("a figure is the same from the records of the device and from the published ones", {
  timeout: 120_000,
}, async () => {
  const { store, summaries } = server.host();
  const comunes = [...SNAPSHOT_METRIC_KEYS].filter((clave) => calculadorDe(clave) !== undefined);
  expect(comunes).toHaveLength(45);
  for (let seed = 1; seed <= 6; seed++) {
    const azar = azarCon(seed);
    const conDevoluciones = seed % 2 === 0;
    const distintas = conDevoluciones ? { ...DISTINTAS, ...DISTINTAS_CON_DEVOLUCIONES } : DISTINTAS;
    await store.commit(async (tx) => {
      const muchos = (crear: typeof pedidoAlAzar, cuantos: number) =>
        Array.from({ length: cuantos }, (_, numero) => crear(azar, numero));
      for (const [collection, id, data] of [
        ...muchos(clienteAlAzar, 7),
        ...muchos(vendedorAlAzar, 3),
        ...muchos(productoAlAzar, 4),
        ...muchos(zonaAlAzar, 2),
        ...muchos(pedidoAlAzar, 300),
        ...muchos(visitaAlAzar, 60),
      ]) {
        // In every other company all goods stay where they were brought.
        const estado = !conDevoluciones && DEVUELTOS.has(data?.estado) ? "ENTREGADO" : data?.estado;
        tx.set(collection, id, { ...data, estado });
      }
    });
    await summaries.publisher.publish();
    const [pedidos, visits, clientes, catalogo, users, zonasDistribucion] = await Promise.all([
      listar<PedidoKpi>("pedidos"),
      listar<VisitaKpi>("clientes_visitas"),
      listar<ClienteKpi>("clientes"),
      listar<ProductoKpi>("productos"),
      listar<UsuarioKpi>("usuarios"),
      listar<ZonaDistribucion>("zonas_distribucion"),
    ]);
    const consultas = await publicadas(clientes, catalogo, users);
    const user = users.find(({ id }) => id === "v1") ?? null;
    const ambitos: Ambito[] = [
      { scopeType: "GLOBAL", peds: pedidos, visits, deAmbito: {} },
      {
        scopeType: "VENDOR",
        scopeId: "v1",
        peds: filterOrdersBySeller(pedidos, "v1"),
        visits: visits.filter(({ usuario }) => usuario === "v1"),
        deAmbito: { userContext: user },
      },
      {
        scopeType: "CLIENT",
        scopeId: "C2",
        peds: pedidos.filter(({ clienteId }) => clienteId === "C2"),
        visits: visits.filter(({ clienteCodigo }) => clienteCodigo === "C2"),
        deAmbito: { forcedContextId: "C2" },
      },
    ];
    for (const { deAmbito, peds, visits: propias, ...ambito } of ambitos) {
      for (const ventana of VENTANAS) {
        for (const clave of comunes) {
          if (clave in distintas || !isSnapshotMetricForScope(clave, ambito.scopeType)) continue;
          const contexto: KpiMetricContext = {
            hoy: HOY,
            ...ventana,
            peds,
            globalPeds: pedidos,
            visits: propias,
            catalogo,
            clientes,
            adminUsers: users,
            zonasDistribucion,
            ...deAmbito,
          };
          const peticion = {
            ...ambito,
            ...ventana,
            fieldKey: clave,
            users,
            clients: clientes,
            catalog: catalogo,
          };
          const completa = {
            ...peticion,
            visits: propias,
            user: ambito.scopeType === "VENDOR" ? user : null,
          };
          const publicada = await resolveMaterializedKpiValue(
            normalizeKpiValueRequest(completa, HOY),
            consultas,
            HOY,
          );
          // Without a sale each says so in words of its own.
          if (publicada === "Sin Ventas") continue;
          const caso = `seed ${seed}, ${clave} of ${ambito.scopeType} from ${ventana.startDate}`;
          const propia = calculateMetric(clave, contexto);
          if (typeof propia === "string") expect.soft(publicada, caso).toBe(propia);
          else expect.soft(Number(publicada), caso).toBeCloseTo(propia, 6);
        }
      }
    }
  }
});
