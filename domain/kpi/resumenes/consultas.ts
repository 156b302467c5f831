/*
 * Answers questions about a window of days from figures that the source hands over by scope and by
 * month. Each loader fetches the pieces that touch the window, unpacks their flat number series
 * into days, drops the days outside and adds up the rest. The costly answers are kept as promises
 * under a key made of their arguments, and the other methods build on those loaders instead of
 * reading again. Since several callers may get the same kept list, code here sorts or adds up on
 * copies.
 */
import { aTexto, primerTexto } from "../../texto";
import { type Dia, esDia } from "../../tiempo";
import { GLOBAL_START, mesDe } from "../calendario/periodos";
import { nombreDeProducto, productosPorSkuPlegado } from "../lectura/lineas";
import { nombreDePersona } from "../lectura/personas";
import { deMayor } from "../sumas";
import { contactoDelDia } from "./aporte";
import { TtlPromiseCache } from "./cacheDePromesas";
import { escribirDia, type FuenteDeResumenes } from "./fuente";
import { estaEntre, mesesEntre, summaryPeriodKeys, ventanaDe } from "./periodos";
import {
  type ClaveDePeriodo,
  type KpiDimensionSummary,
  type KpiProductSummary,
  type KpiSummary,
  leerAmbito,
  type TipoDeDimension,
  TODO_EL_TIEMPO,
  type VentaDeProducto,
  type VentasDePeriodo,
} from "./registros";
import { conSeries, mergeSummaries } from "./unirPeriodos";

export type Granularidad = "MONTH" | "DAY";
export type CampoDeContactos = "salesTouches" | "noSaleTouches";

/** One client in a window. `orderCount` are purchases: who only brought goods back has none, but an amount. */
export type ClienteEnVentana = KpiSummary & {
  /**
   * The client's key as the series write it; it matches the keys of the name lookups.
   */
  scopeId: string;
  salesSeriesByDate: { [dia: Dia]: VentasDePeriodo };
};

/** What dashboards ask of one edition of the published figures. Each question is answered once. */
export class ConsultasDeResumenes {
  /**
   * The product detail reads `compradoresDe` straight from here, past the caches of this class.
   */
  readonly fuente: FuenteDeResumenes;
  /**
   * One entry per scope holds all its periods, so different windows of one scope share a single
   * read.
   */
  readonly #ambitos: TtlPromiseCache<ReadonlyMap<ClaveDePeriodo, KpiSummary>>;
  readonly #contactos: TtlPromiseCache<ReadonlySet<string>>;
  readonly #productos: TtlPromiseCache<KpiProductSummary[]>;
  readonly #dimensiones: TtlPromiseCache<KpiDimensionSummary[]>;
  readonly #clientes: TtlPromiseCache<ClienteEnVentana[]>;
  readonly #nombres: TtlPromiseCache<ReadonlyMap<string, string>>;

  constructor(fuente: FuenteDeResumenes, ahora: () => number) {
    this.fuente = fuente;
    this.#ambitos = new TtlPromiseCache(ahora);
    this.#contactos = new TtlPromiseCache(ahora);
    this.#productos = new TtlPromiseCache(ahora);
    this.#dimensiones = new TtlPromiseCache(ahora);
    this.#clientes = new TtlPromiseCache(ahora);
    this.#nombres = new TtlPromiseCache(ahora);
  }

  /** One record for a window. Of several periods only the numbers can be summed; series and names are left out. */
  async summaryForRange(scopeKey: string, start: Dia, end: Dia): Promise<KpiSummary> {
    const periodos = await this.#ambito(scopeKey);
    // The start is moved before the keys are listed, so that no keys are made for the empty years
    // before the first sale. A key without a record adds nothing to the merge.
    const claves = summaryPeriodKeys(comienzoDe(periodos, start, end), end);
    return mergeSummaries(claves.flatMap((clave) => periodos.get(clave) ?? []));
  }

  /** The months or days of a window that have figures. */
  async loadPeriodSummaries(
    scopeKey: string,
    granularidad: Granularidad,
    start: Dia,
    end: Dia,
  ): Promise<(KpiSummary & { periodKey: ClaveDePeriodo })[]> {
    // The length of a key tells its kind: "2024-05" has 7 characters and "2024-05-17" has 10. Keys
    // of another length drop out here.
    const largo = granularidad === "MONTH" ? 7 : 10;
    return [...(await this.#ambito(scopeKey))]
      .filter(([clave]) => clave.length === largo && estaEntre(clave, start, end))
      .map(([periodKey, resumen]) => ({ ...resumen, periodKey }));
  }

  #ambito(scopeKey: string): Promise<ReadonlyMap<ClaveDePeriodo, KpiSummary>> {
    return this.#ambitos.get(scopeKey, async () => conSeries(await this.fuente.resumenes(scopeKey)));
  }

  /** The contacts of a window: who met whom on which day. */
  touchesInRange(
    scopeKey: string,
    start: Dia,
    end: Dia,
    campo: CampoDeContactos,
  ): Promise<ReadonlySet<string>> {
    // `campo` belongs in the key because the same pieces give two different sets, one for visits
    // with a sale and one for those without.
    return this.#contactos.get([scopeKey, start, end, campo].join("|"), async () => {
      const piezas = await this.#porPartes(scopeKey, start, end, (periodo) =>
        this.fuente.contactos(scopeKey, periodo),
      );
      // A set, so the same contact on the same day counts once even if it is listed twice.
      const contactos = new Set<string>();
      for (const pieza of piezas) {
        const encuentros = campo === "salesTouches" ? pieza.conVenta : pieza.sinVenta;
        for (const [contacto, dias] of Object.entries(encuentros)) {
          for (const dia of dias.map(escribirDia)) {
            // A piece can reach beyond the window: a month may be cut by it, and a client's piece
            // covers all time. This test does the cutting.
            if (estaEntre(dia, start, end)) contactos.add(contactoDelDia(contacto, dia));
          }
        }
      }
      return contactos;
    });
  }

  /** What sold best comes first. */
  async loadProductsForRange(
    scopeKey: string,
    start: Dia,
    end: Dia,
    limite = 0,
  ): Promise<readonly KpiProductSummary[]> {
    // The limit is not part of the key: the whole sorted list is kept once and each caller cuts
    // his own piece from it. A limit of zero or less means no limit.
    const productos = await this.#productos.get([scopeKey, start, end].join("|"), () =>
      this.#productosEntre(scopeKey, start, end),
    );
    return limite > 0 ? productos.slice(0, limite) : productos;
  }

  async #productosEntre(scopeKey: string, start: Dia, end: Dia): Promise<KpiProductSummary[]> {
    const [piezas, catalogo] = await Promise.all([
      this.#porPartes(scopeKey, start, end, (periodo) => this.fuente.productos(scopeKey, periodo)),
      this.fuente.catalogo(),
    ]);
    const { tipo: scopeType, id: scopeId } = leerAmbito(scopeKey);
    const porSku = productosPorSkuPlegado(catalogo);
    const productos = new Map<string, KpiProductSummary>();
    for (const { series, nombres } of piezas) {
      for (const [sku, serie] of Object.entries(series)) {
        // A new product starts at zero and enters the map with its first day inside the window, so
        // a product sold on other days alone leaves no row.
        const producto = productos.get(sku) ?? {
          scopeKey,
          scopeType,
          scopeId,
          periodKey: "RANGE",
          sku,
          name: nombreDeProducto(porSku.get(sku), nombres[sku]),
          presentation: primerTexto(porSku.get(sku), ["presentacion", "unidad"]),
          amount: 0,
          units: 0,
          orderCount: 0,
          seriesByDate: {},
        };
        // Four numbers make a day: the day, amount, units and orders. A series of 12 numbers is
        // three days; missing values at the end count as zero.
        for (const [dia, amount = 0, units = 0, orderCount = 0] of porDias(serie, 4)) {
          if (!estaEntre(dia, start, end)) continue;
          // The day is set while the totals are added, so the two agree as long as a product has
          // each day once across the pieces.
          producto.seriesByDate[dia] = { amount, units, orderCount };
          sumarVenta(producto, { amount, units, orderCount });
          productos.set(sku, producto);
        }
      }
    }
    // A product stays if any of the three figures is left. One sold for 50 and returned for 50
    // still shows when its order count isn't zero.
    return deMayorImporte(
      [...productos.values()].filter(
        ({ amount, units, orderCount }) => amount !== 0 || units !== 0 || orderCount !== 0,
      ),
      ({ sku }) => sku,
    );
  }

  /** Every client who bought or brought something back in a window, with anybody or with one seller. */
  loadClientRangeSummaries(start: Dia, end: Dia, scopeKey = "GLOBAL"): Promise<readonly ClienteEnVentana[]> {
    // A window that covers no period is answered at once, without reading the months.
    if (start !== "" && summaryPeriodKeys(start, end).length === 0) return Promise.resolve([]);
    return this.#clientes.get([scopeKey, start, end].join("|"), async () => {
      const clientes = new Map<string, ClienteEnVentana>();
      const meses = mesesEntre(await this.fuente.meses(), start, end);
      // The months are read side by side, but their results keep the order of `meses`, whichever
      // arrives first.
      for (const series of await Promise.all(meses.map((mes) => this.fuente.compradores(scopeKey, mes)))) {
        for (const [scopeId, serie] of Object.entries(series)) {
          for (const [dia, salesTotal = 0, orderCount = 0] of porDias(serie, 3)) {
            if (!estaEntre(dia, start, end)) continue;
            // As with products, a client gets a record with his first day inside the window.
            // Returns count too, so he may end with an amount and no orders.
            const cliente = clientes.get(scopeId) ?? { scopeId, salesSeriesByDate: {} };
            cliente.salesSeriesByDate[dia] = { salesTotal, orderCount };
            cliente.salesTotal = (cliente.salesTotal ?? 0) + salesTotal;
            cliente.orderCount = (cliente.orderCount ?? 0) + orderCount;
            // Kept equal to `orderCount`, because the detail rows read this field while the top
            // client is chosen by the other.
            cliente.activeClientOrderCount = cliente.orderCount;
            clientes.set(scopeId, cliente);
          }
        }
      }
      return [...clientes.values()];
    });
  }

  /** The same; on a client's own dashboard he alone. */
  async buyersInRange(
    scopeKey: string,
    start: Dia,
    end: Dia,
  ): Promise<readonly (KpiSummary & { scopeId: string } & Partial<ClienteEnVentana>)[]> {
    const { tipo, id } = leerAmbito(scopeKey);
    if (tipo !== "CLIENT") return this.loadClientRangeSummaries(start, end, scopeKey);
    // One record comes back even if the client bought nothing; who needs real buyers must still
    // look at the orders.
    return [{ ...(await this.summaryForRange(scopeKey, start, end)), scopeId: id }];
  }

  loadDimensionsOfPeriod(
    periodo: ClaveDePeriodo,
    tipo: TipoDeDimension,
  ): Promise<readonly KpiDimensionSummary[]> {
    const { start, end } = ventanaDe(periodo);
    return this.loadDimensionRange(tipo, start, end);
  }

  /** Sellers, segments, routes or zones over a window, the largest first. */
  async loadDimensionRange(
    tipo: TipoDeDimension,
    start: Dia,
    end: Dia,
  ): Promise<readonly KpiDimensionSummary[]> {
    // Adds up the days of the history by identity. A seller with days of 100 and 50 ends as one
    // row of 150 whose period is "RANGE".
    const sumas = new Map<string, KpiDimensionSummary>();
    for (const dia of await this.loadDimensionHistory(tipo, start, end)) {
      const identidad = dimensionIdentity(dia);
      const suma = sumas.get(identidad);
      if (!suma) {
        // The first day is copied because later days are added into this object; without the copy
        // the sums would change the day rows kept in the cache.
        sumas.set(identidad, { ...dia, periodKey: "RANGE" });
        continue;
      }
      suma.amount += dia.amount;
      suma.orderCount += dia.orderCount;
    }
    return deMayorImporte([...sumas.values()], dimensionIdentity);
  }

  /** The same day by day. */
  loadDimensionHistory(tipo: TipoDeDimension, start: Dia, end: Dia): Promise<readonly KpiDimensionSummary[]> {
    return this.#dimensiones.get([tipo, start, end].join("|"), async () => {
      const meses = mesesEntre(await this.fuente.meses(), start, end);
      const [usuarios, piezas] = await Promise.all([
        this.fuente.usuarios(),
        Promise.all(meses.map((mes) => this.fuente.dimensiones(mes))),
      ]);
      // The series are keyed by text, so ids are turned into text before they are compared.
      const porId = new Map(usuarios.map((usuario) => [aTexto(usuario.id), usuario]));
      const dias: KpiDimensionSummary[] = [];
      for (const { series, vendedores } of piezas) {
        for (const [identidad, serie] of Object.entries(series[tipo] ?? {})) {
          const usuario = porId.get(identidad);
          // The name in the user's record wins, then the one published with the month, then the
          // bare identity, so a removed user still has a label.
          const nombre = nombreDePersona(usuario) || vendedores[identidad] || identidad;
          for (const [periodKey, amount = 0, orderCount = 0] of porDias(serie, 3)) {
            if (!estaEntre(periodKey, start, end)) continue;
            const fijos = { scopeKey: "GLOBAL", dimensionType: tipo, periodKey, amount, orderCount } as const;
            dias.push({ ...fijos, ...nombresDeDimension(tipo, identidad, nombre) });
          }
        }
      }
      // Rows of the same day compare as equal and keep the order in which they were read, since
      // the sort is stable.
      return dias.sort((a, b) => (a.periodKey < b.periodKey ? -1 : Number(a.periodKey > b.periodKey)));
    });
  }

  /** Null where nobody bought, or where it can't be known now: a chart does without. */
  async loadTopClientOfPeriod(
    periodo: ClaveDePeriodo,
  ): Promise<{ clientId: string; clientName: string; amount: number } | null> {
    const { start, end } = ventanaDe(periodo);
    const clientes = await this.loadClientRangeSummaries(start, end).catch(() => []);
    // `filter` makes a new array, so sorting in place doesn't disturb the kept list. It also drops
    // clients who have an amount but no orders.
    const [mayor] = clientes
      .filter(({ orderCount }) => orderCount)
      .sort(deMayor(({ salesTotal = 0 }) => salesTotal, "scopeId"));
    if (!mayor) return null;
    const { scopeId: clientId, salesTotal: amount = 0 } = mayor;
    return { clientId, clientName: await this.loadClientName(clientId), amount };
  }

  async loadClientName(id: string): Promise<string> {
    const buscado = id.trim();
    if (buscado === "") return "Cliente";
    const nombres = await this.#nombres.get("", async () => {
      const porClave = new Map<string, string>();
      for (const cliente of await this.fuente.clientes()) {
        const nombre = primerTexto(cliente, ["nombre_negocio", "nombre", "razon_social"]);
        for (const clave of [aTexto(cliente.id), aTexto(cliente.codigo)]) {
          // The first client with a key keeps it, unlike in `clientNameMap`, where the last one
          // wins. Clients without a name are left out, so that a search for them falls back to the
          // key.
          if (clave !== "" && nombre !== "" && !porClave.has(clave)) porClave.set(clave, nombre);
        }
      }
      return porClave;
    });
    return nombres.get(buscado) ?? buscado;
  }

  /** A client's whole past is small; that of the company and of a seller is fetched month by month. */
  async #porPartes<Pieza>(
    scopeKey: string,
    start: Dia,
    end: Dia,
    leer: (periodo: ClaveDePeriodo) => Promise<Pieza>,
  ): Promise<Pieza[]> {
    // The piece is handed over uncut, so callers must test each day against the window themselves.
    if (leerAmbito(scopeKey).tipo === "CLIENT") return [await leer(TODO_EL_TIEMPO)];
    return Promise.all(mesesEntre(await this.fuente.meses(), start, end).map(leer));
  }
}

/**
 * Nobody walks through the years before the first sale. All that was sold until some day is the record of all time only
 * while there are no later days.
 */
function comienzoDe(periodos: ReadonlyMap<ClaveDePeriodo, KpiSummary>, start: Dia, end: Dia): Dia {
  if (!esDia(end)) return start;
  // First and last are taken by position, so the map must hold its days in ascending order.
  const dias = [...periodos.keys()].filter((clave) => clave.length === end.length);
  const [primero] = dias;
  if (!primero) return start;
  const comienzo = mesDe(primero).start;
  // With sales from 2024-03-05 to 2024-06-20, an end of 2024-05-31 moves the start to 2024-03-01.
  // An end of 2024-06-30 leaves it alone, for no later day has to be kept out.
  if (start === GLOBAL_START) return (dias.at(-1) ?? "") > end ? comienzo : start;
  // A start before the first month with sales is raised to that month; a later one stays as asked.
  return esDia(start) && start < comienzo ? comienzo : start;
}

function* porDias(serie: readonly number[], ancho: number): Generator<[dia: Dia, ...valores: number[]]> {
  // With a width of 3, [d1, 100, 2, d2, 50, 1] gives d1 with 100 and 2, then d2 with 50 and 1. The
  // width must match how the series was packed, or values would be read as days.
  for (let i = 0; i < serie.length; i += ancho) {
    const [dia = 0, ...valores] = serie.slice(i, i + ancho);
    yield [escribirDia(dia), ...valores];
  }
}

function sumarVenta(suma: VentaDeProducto, { amount, units, orderCount }: VentaDeProducto): void {
  suma.amount += amount;
  suma.units += units;
  suma.orderCount += orderCount;
}

function deMayorImporte<Registro extends { amount: number }>(
  registros: Registro[],
  nombreDe: (registro: Registro) => string,
): Registro[] {
  // Sorts the given array itself, so callers must pass one of their own; both callers here build
  // it fresh.
  return registros.sort(deMayor(({ amount }) => amount, nombreDe));
}

export function dimensionIdentity(dimension: KpiDimensionSummary): string {
  // Rows made here carry just one of these fields. The type isn't part of the identity, so rows of
  // different types must not be added up together.
  return primerTexto(dimension, ["vendorId", "segmentName", "routeName", "zoneName"]);
}

function nombresDeDimension(tipo: TipoDeDimension, identidad: string, nombre: string) {
  switch (tipo) {
    // Goals are held by seller, so their rows carry the same fields and identity as the sellers'
    // sales.
    case "VENDOR":
    case "GOAL":
      return { vendorId: identidad, vendorName: nombre };
    case "SEGMENT":
      return { segmentName: identidad };
    case "ROUTE":
      return { routeName: identidad };
    case "ZONE":
      return { zoneName: identidad };
  }
}
