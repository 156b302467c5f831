/*
 * Decides which tiles and which headline figure a touched point gets, and formats them as text.
 * Tiles take two steps: fichasPosibles lists the candidates of a category in display order,
 * marking what isn't known, and fichasDePunto drops the marked ones. Audit points have a branch of
 * their own, with scores and trends in place of sales. The headline is chosen separately by
 * cifraPrincipal from the same context, so a new category or chart may need a change in both
 * places.
 */
import { formatCop } from "#domain/dinero";
import { COLORES_DE_TENDENCIA, type HechosDeAuditoria, trendText } from "#domain/kpi/graficos/auditorias";
import { type HechosDePunto, SIN_NOMBRE } from "#domain/kpi/graficos/hechosDePunto";
import { type ChartDataPoint, primerDetalle } from "#domain/kpi/graficos/punto";
import { scoreOutOf100, type UnidadDeGrafico, valueText } from "#domain/kpi/graficos/textosDeValor";
import type { ChartDetailCategory, ClaveDeIndicador } from "#domain/kpi/indicadores";
import { enPorcentaje, formatDecimalEsCo } from "#domain/kpi/numeros";
import { aNumero } from "#domain/numero";
import { esRegistro } from "#domain/registro";
import { aTexto, primerPresente, primerTexto } from "#domain/texto";
import type { IconoDeFicha } from "./iconosDeFicha";

/** Which ranking a tile opens. */
export type Ranking = "clientes" | "productos" | "vendedores" | "segmentos";

/**
 * A tile ready to draw: valor is final text, and without a ranking there is no list to open.
 */
export interface Ficha {
  icono: IconoDeFicha;
  label: string;
  valor: string;
  color?: string;
  ranking?: Ranking;
}

/**
 * Gathered once by the panel, so that tiles and headline describe the same point.
 */
export interface ContextoDeFichas {
  punto: ChartDataPoint;
  category: ChartDetailCategory;
  /**
   * Settles what the category leaves open, such as which audit tiles appear or what the headline
   * counts.
   */
  kpiField: string;
  /** What the chart's values are. */
  unidad: UnidadDeGrafico;
  /**
   * When true, product charts also get the two tiles with historical counts.
   */
  deCliente: boolean;
  hechos: HechosDePunto;
  auditoria: HechosDeAuditoria;
  topSegmento: string;
  fecha: string;
  baseColor: string;
}

/**
 * Accents for the tiles. A tile without one is drawn as neutral.
 */
const AZUL = "#3b82f6";
const VERDE = "#10b981";
const AMBAR = "#f59e0b";
const MORADO = "#8b5cf6";
const CELESTE = "#0ea5e9";
const ROJO = "#ef4444";

/** What isn't known is undefined, or bears no name. */
type FichaPosible = Omit<Ficha, "valor"> & { valor: string | undefined };

/** The tiles of a point that was touched, in the order in which people ask. What isn't known has none. */
export function fichasDePunto(contexto: ContextoDeFichas): Ficha[] {
  // flatMap filters and narrows in one pass: an empty array drops the tile, and writing valor
  // again lets the compiler see a string. An empty text would pass this test, which is why the
  // rate tiles turn theirs into undefined beforehand.
  return fichasPosibles(contexto).flatMap((ficha) =>
    ficha.valor === undefined || ficha.valor === SIN_NOMBRE ? [] : [{ ...ficha, valor: ficha.valor }],
  );
}

/** Whatever has a bar has orders, clients and units too: none of them means that nobody has counted. */
const cuantos = (numero: number) => (numero > 0 ? formatDecimalEsCo(numero) : undefined);
/**
 * Zero or a negative amount gives no tile.
 */
const pesos = (importe: number) => (importe > 0 ? formatCop(importe) : undefined);

/**
 * Tiles shared by several categories are built once, then placed as they are or copied with
 * another label, color or ranking. Their position in each array is their position on screen.
 */
function fichasPosibles(contexto: ContextoDeFichas): FichaPosible[] {
  const { punto, hechos: e, topSegmento, deCliente } = contexto;
  const detalle = primerDetalle(punto);
  // Unlike cuantos, this drops a count only when its field is missing, so a recorded 0 is shown as
  // 0.
  const cuenta = (campo: string) =>
    detalle[campo] === undefined ? undefined : formatDecimalEsCo(aNumero(detalle[campo]));
  const facturas: FichaPosible = { icono: "list", label: "Facturas", valor: cuantos(e.pedidos) };
  const clientes: FichaPosible = {
    icono: "users",
    label: "Clientes",
    valor: cuantos(e.clientesAtendidos),
    color: AZUL,
  };
  const ticket: FichaPosible = { icono: "ticket", label: "Ticket Promedio", valor: pesos(e.ticketPromedio) };
  const zona: FichaPosible = { icono: "location", label: "Top Zona", valor: e.zona };
  const cliente: FichaPosible = {
    icono: "store",
    label: "Top Cliente",
    valor: e.topCliente,
    ranking: "clientes",
  };
  const producto: FichaPosible = {
    icono: "package",
    label: "Top Producto",
    valor: e.topProducto,
    color: AMBAR,
  };
  const vendedor: FichaPosible = {
    icono: "user",
    label: "Top Vendedor",
    valor: e.topVendedor,
    color: MORADO,
  };
  const segmento: FichaPosible = {
    icono: "category",
    label: "Top Segmento",
    valor: topSegmento,
    ranking: "segmentos",
  };
  // Facts without an amount fall back to the point's own value. For the next constant, facts of
  // 80,000 against a point of 20 clients give 80,000, but 20 against 20 gives 0 and so no money
  // tile.
  const venta = formatCop(e.numericValue || punto.numericValue);
  /** Where bars count clients or deliveries, their value is no money. */
  const importe = e.numericValue === punto.numericValue ? 0 : e.numericValue;

  // No default here: under strict checks a new category must get its own case before this
  // compiles.
  switch (contexto.category) {
    case "pdv":
      return fichasDeAuditoria(contexto);
    // The shared product and seller tiles carry no ranking. Adding one here is what makes them
    // open a list.
    case "ventas":
      return [
        facturas,
        ticket,
        clientes,
        { icono: "units", label: "Unidades", valor: cuantos(e.unidades), color: VERDE },
        ...fichasDeMeta(e),
        cliente,
        { ...producto, ranking: "productos" },
        { ...vendedor, ranking: "vendedores" },
        zona,
      ];
    // Setting color to undefined overrides the blue of the shared tile and leaves it neutral.
    case "clientes": {
      // Purchases of 900,000 by 3 clients show an average of 300,000. The test for clients below
      // prevents a division by zero.
      const compras = e.ventasPeriodo || importe;
      return [
        { ...clientes, label: "Clientes Atendidos", color: undefined },
        { icono: "store", label: "Clientes Nuevos", valor: cuenta("clientesNuevos"), color: VERDE },
        { icono: "refresh", label: "Recuperados", valor: cuenta("clientesRecuperados"), color: AMBAR },
        {
          icono: "chart",
          label: "Tasa Retención",
          valor: aTexto(detalle.tasaRetencion) || undefined,
          color: MORADO,
        },
        {
          icono: "ticket",
          label: "Compra Promedio",
          valor: e.clientesAtendidos > 0 ? pesos(compras / e.clientesAtendidos) : undefined,
        },
        cliente,
        zona,
        segmento,
      ];
    }
    case "segmentos":
      return [
        { icono: "money", label: "Venta Segmento", valor: venta, color: CELESTE },
        clientes,
        facturas,
        zona,
        { ...segmento, label: "Ranking Segmentos" },
      ];
    // The first detail's own amount comes before the facts and the point. The ?? moves on only for
    // null or undefined, while the inner || also passes over 0.
    case "productos":
      return [
        zona,
        {
          icono: "money",
          label: "Venta Total",
          valor: formatCop(
            primerPresente(detalle, ["ventas", "value"]) ?? (e.numericValue || punto.numericValue),
          ),
          color: VERDE,
        },
        { icono: "units", label: "Unidades", valor: cuantos(e.unidades), color: CELESTE },
        { icono: "category", label: "Top Categoría", valor: e.topCategoria },
        facturas,
        cliente,
        clientes,
        ...(deCliente
          ? ([
              { icono: "list", label: "Refs. Históricas", valor: cuenta("totalHistoricoProductos") },
              { icono: "chart", label: "Cats. Históricas", valor: cuenta("totalHistoricoCategorias") },
            ] as const)
          : []),
      ];
    case "vendedores":
      return [
        { icono: "money", label: "Venta Total", valor: venta, color: VERDE },
        clientes,
        facturas,
        ticket,
        ...fichasDeMeta(e),
        cliente,
        segmento,
        zona,
        producto,
      ];
    case "entregas": {
      // A recorded number of delivered orders wins even when it is 0. The orders in the facts
      // stand in only if the field is missing.
      const entregados = cuenta("pedidosEntregados") ?? cuantos(e.pedidos);
      return [
        { icono: "check", label: "Entregados", valor: entregados, color: VERDE },
        { icono: "clock", label: "A Tiempo", valor: cuenta("pedidosATiempo"), color: AZUL },
        { icono: "x", label: "Tasa Rechazo", valor: aTexto(detalle.tasaRechazo) || undefined, color: ROJO },
        { icono: "truck", label: "Prom. x Ruta", valor: cuenta("promedioPedidosRuta") },
        { icono: "money", label: "Valor Entregado", valor: pesos(importe) },
        { ...clientes, color: undefined },
        { ...vendedor, label: "Top Repartidor", ranking: "vendedores" },
        zona,
      ];
    }
    case "general":
      return [{ ...facturas, label: "Registros" }, clientes, cliente, producto, vendedor, zona];
    // Routes get no tiles, so their detail rests on the headline and on the history, if there is
    // one.
    case "rutas":
      return [];
  }
}

/**
 * Without a goal the result is empty, so callers can spread it without a test. Exactly 100 is
 * already green, and 99.9 is amber.
 */
function fichasDeMeta({ meta, cumplimiento }: HechosDePunto): Ficha[] {
  if (meta <= 0) return [];
  const color = cumplimiento >= 100 ? VERDE : AMBAR;
  return [
    { icono: "target", label: "Meta", valor: formatCop(meta) },
    { icono: "chart", label: "Cumplimiento", valor: enPorcentaje(cumplimiento), color },
  ];
}

/**
 * Score, number of audits and trend lead in each audit chart. The presence chart then adds
 * clients, best and critical points and the date, while the rest add weight and milestones.
 */
function fichasDeAuditoria(contexto: ContextoDeFichas): FichaPosible[] {
  const { punto, kpiField, auditoria, fecha, baseColor } = contexto;
  const detalle = primerDetalle(punto);
  const deAspecto = kpiField === "chart_pdv_aspectos";
  const { tendencia, delta } = auditoria.tendencia;
  // A trend needs at least one milestone or a trend recorded on the detail. With neither, the tile
  // is dropped, although tendencia still picks an icon and a color.
  const conTendencia = auditoria.hitos.length > 0 || detalle.tendencia !== undefined;
  // The number of audits doesn't go through cuantos, so 0 stays visible here.
  const comunes: FichaPosible[] = [
    {
      icono: "chart",
      label: deAspecto ? "Promedio" : "Score",
      valor: scoreOutOf100(punto.numericValue),
      color: baseColor,
    },
    { icono: "list", label: "Auditorias", valor: formatDecimalEsCo(auditoria.auditorias) },
    {
      icono: tendencia === "CAE" ? "alert" : tendencia === "CRECE" ? "check" : "refresh",
      label: "Tendencia",
      valor: conTendencia ? trendText(tendencia, delta) : undefined,
      color: COLORES_DE_TENDENCIA[tendencia],
    },
  ];
  if (kpiField === "chart_pdv_presencia") {
    const clientes = cuantos(auditoria.clientesVisitados);
    return [
      ...comunes,
      { icono: "users", label: "Clientes", valor: clientes, color: AZUL },
      { icono: "star", label: "Mejor punto", valor: nombreDeAspecto(detalle.mejorAspecto), color: VERDE },
      { icono: "alert", label: "Punto critico", valor: nombreDeAspecto(detalle.aspectoCritico), color: ROJO },
      { icono: "calendar", label: "Fecha", valor: fecha },
    ];
  }
  // A weight of 0 reads as 0 pts, and only a missing one drops the tile.
  const peso = detalle.peso === undefined ? undefined : `${formatDecimalEsCo(aNumero(detalle.peso))} pts`;
  return [
    ...comunes,
    { icono: "target", label: "Peso", valor: peso, color: MORADO },
    { icono: "star", label: "Mejor hito", valor: auditoria.mejorHito, color: VERDE },
    { icono: "alert", label: "Hito critico", valor: auditoria.hitoCritico, color: ROJO },
    { icono: "calendar", label: "Hitos visibles", valor: formatDecimalEsCo(auditoria.hitos.length) },
  ];
}

/**
 * Takes a plain text or a record with a label. When neither yields text, SIN_NOMBRE makes
 * fichasDePunto leave the tile out.
 */
function nombreDeAspecto(aspecto: unknown): string {
  if (!esRegistro(aspecto)) return aTexto(aspecto) || SIN_NOMBRE;
  return primerTexto(aspecto, ["fullLabel", "label"]) || SIN_NOMBRE;
}

/** Charts whose bars count something else than others about clients or routes. */
const QUE_CUENTAN: ReadonlyMap<string, string> = new Map<ClaveDeIndicador, string>([
  ["chart_clientes_compras", "Facturas"],
  ["chart_rutas_visitas", "Visitas finalizadas"],
]);

/** The figure that heads the detail. */
export function cifraPrincipal({ punto, category, kpiField, unidad, hechos }: ContextoDeFichas): {
  rotulo: string;
  valor: string;
} {
  const { numericValue } = punto;
  // Looked up before the category, whose branches could format the value as money: 12 finished
  // visits must read as 12.
  const contado = QUE_CUENTAN.get(kpiField);
  if (contado) return { rotulo: contado, valor: formatDecimalEsCo(numericValue) };
  switch (category) {
    case "pdv": {
      const rotulo = kpiField === "chart_pdv_aspectos" ? "Promedio criterio" : "Score PDV";
      return { rotulo, valor: scoreOutOf100(numericValue) };
    }
    case "segmentos":
      return { rotulo: "Venta Segmento", valor: formatCop(numericValue) };
    case "clientes": {
      const rotulo = unidad === "dinero" ? "Valor Total" : "Total Clientes";
      return { rotulo, valor: valueText(unidad, numericValue) };
    }
    case "productos": {
      // Just this product chart is headed by money. The others show units, with the point's value
      // standing in when the facts have none.
      if (kpiField !== "chart_productos_top_mes") {
        return { rotulo: "Unidades Vendidas", valor: formatDecimalEsCo(hechos.unidades || numericValue) };
      }
      // A 0 counts as absent at each step: with ventas at 0 and 40,000 in the facts, the headline
      // is 40,000.
      const venta = aNumero(primerDetalle(punto).ventas) || hechos.numericValue || numericValue;
      return { rotulo: "Venta Producto", valor: formatCop(venta) };
    }
    case "entregas":
      return { rotulo: "Entregas", valor: formatDecimalEsCo(numericValue) };
    default:
      return { rotulo: "Valor Total", valor: formatCop(numericValue) };
  }
}
