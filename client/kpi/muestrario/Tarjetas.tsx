/*
 * Shows sample indicator cards in the grid, frame and header components that cards are built from.
 * An example pairs a definition with the figures to show: the definition goes through
 * `leerTarjeta`, while the figures go straight to the card's content. One list is derived from the
 * chart types, the other is written by hand for texts, maps, charts, loading and errors. The
 * summary cards at the top stand apart and take their own figures and appearance.
 */
import { leerTarjeta } from "#domain/kpi/definiciones/lectura";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import { diaEnBogota, sumarDias } from "#domain/tiempo";
import { Muestra, Seccion } from "../../ui/muestrario/Seccion";
import { InicioSummaryCards } from "../inicio/InicioSummaryCards";
import type { KpiCardContentProps } from "../tarjetas/contenido";
import { KpiCardContent } from "../tarjetas/KpiCardContent";
import { CabeceraDeTarjeta, MarcoDeTarjeta } from "../tarjetas/MarcoDeTarjeta";
import { LugarDeTarjeta, RejillaDeTarjetas } from "../tarjetas/Rejilla";
import { textoDeGrafico, VENDEDORES, ventasDiarias } from "./datosDeEjemplo";

/**
 * `kpi` is left out because `Tablero` supplies the card it has read. The figures may be missing
 * altogether, as spreading undefined adds no properties.
 */
type Ejemplo = [definicion: DefinicionKpi, cifras?: Omit<KpiCardContentProps, "kpi">];

/**
 * Taken once when the module loads. The cycle and the challenge below are counted from it, so
 * their dates move along with the day on which the page is opened.
 */
const hoy = diaEnBogota(Date.now());

/**
 * Chart type and icon colour. The type also becomes the label, and through it the card's id, so
 * each may appear only once.
 */
const PRESENTACIONES = [
  ["DONUT", "#10b981"],
  ["PIE", "#f59e0b"],
  ["LIQUID", "#0ea5e9"],
  ["RADAR_HEX", "#8b5cf6"],
  ["SEGMENT_RING", "#ec4899"],
  ["DUAL_ARC", "#14b8a6"],
  ["GAUGE", "#3b82f6"],
  ["SEMICIRCLE", "#f97316"],
  ["SOLID_BAR", "#10b981"],
  ["TARGET_POINTER", "#6366f1"],
  ["STACK_METER", "#3b82f6"],
  ["PULSE_COLUMNS", "#8b5cf6"],
  ["BULLET", "#0f766e"],
] as const;

/**
 * Four cases in a fixed order: below the target (about 83 %), zero, above it (about 136 %) and
 * less than zero.
 */
const VALORES = [
  { val: 1_248_400_000, target: 1_500_000_000 },
  { val: 0, target: 80_000_000 },
  { val: 96_750_500, target: 71_000_000 },
  { val: -12_600_000, target: 40_000_000 },
];

/**
 * The four values go round by position: DONUT takes the first, RADAR_HEX the negative one, and
 * SEGMENT_RING, at index 4, the first again. Inserting a presentation therefore shifts the figures
 * of those after it. RADAR_HEX reads "RADAR HEX" as its label.
 */
const DE_PRESENTACION: Ejemplo[] = PRESENTACIONES.map(([chartType, cardIconColor], i) => [
  { chartType, cardIconColor, label: chartType.replaceAll("_", " "), type: "CURRENCY", iconKey: "money" },
  { ...VALORES[i % VALORES.length], isMoney: true, targetConfigured: true },
]);

/**
 * One line for each seller, with the percentage after `::PCT::`: 12.400.000 with 104, 8.400.000
 * with 67, 4.400.000 with 30. The formula serves three sellers only; a fourth would get 0.400.000
 * and -7.
 */
const RANKING = VENDEDORES.slice(0, 3)
  .map(([nombre], i) => `${i + 1}. ${nombre} ($ ${12 - i * 4}.400.000) ::PCT::${104 - i * 37}`)
  .join("\n");

/**
 * `val` takes several shapes here: a number, a name and an amount joined by a dash, JSON for a
 * customer, a comment and its signature parted by `|||`, and lines of `name::amount` for a chart.
 * Labels must differ within the list, since they become ids and React keys.
 */
const DE_CIFRA: Ejemplo[] = [
  [
    { label: "Ventas del mes", type: "CURRENCY", simpleDataStyle: "BAR", iconKey: "LuCircleDollarSign" },
    { val: 1_248_400_000, target: 1_500_000_000, isMoney: true },
  ],
  [
    {
      label: "Entregas perfectas",
      type: "PERCENTAGE",
      simpleDataStyle: "ROUND",
      iconKey: "truck",
      fieldKey: "des_entrega_perfecta",
      cardIconColor: "#10b981",
    },
    { val: 92.4, isPct: true },
  ],
  [
    { label: "Pedidos", type: "NUMBER", iconKey: "LuShoppingBag", cardIconColor: "#8b5cf6" },
    { val: 1284, target: 1500 },
  ],
  [
    {
      label: "Ciclo comercial",
      isCommercialCycle: true,
      type: "NUMBER",
      iconKey: "calendar",
      isChallenge: true,
      challengeType: "CURRENCY",
      challengeTargetValue: 90_000_000,
      challengeDeadline: sumarDias(hoy, 12),
      challengeTotalDays: 20,
      challengeTitle: "Reto de mitad de mes",
    },
    {
      challengeVal: 31_500_000,
      challengeDailyTarget: 6_500_000,
      cycleConfig: {
        workingDays: 22,
        includeSaturdays: false,
        excludedDates: [],
        startDate: sumarDias(hoy, -9),
        endDate: sumarDias(hoy, 19),
      },
    },
  ],
  [
    { label: "Mejor zona", fieldKey: "ven_top_zona", iconKey: "pin", cardIconColor: "#0ea5e9" },
    {
      val: "Norte Centro Histórico - $ 48.400.000",
      zonasDistribucion: [
        {
          nombre: "Norte Centro Histórico",
          color: "#0ea5e9",
          coordenadas: [
            { lat: 10.99, lng: -74.82 },
            { lat: 11.02, lng: -74.8 },
            { lat: 11.01, lng: -74.77 },
            { lat: 10.98, lng: -74.78 },
          ],
        },
      ],
    },
  ],
  [
    { label: "Cliente", fieldKey: "cli_datos_ubicacion", iconKey: "LuContact" },
    {
      val: JSON.stringify({
        codigo: "C-1042",
        nombre: "Distribuciones y Comercializadora El Gran Porvenir del Norte S.A.S.",
        contacto: "María Fernanda Villavicencio",
        telefono: "300 123 4567",
        barrio: "El Prado",
        direccion: "Calle 72 # 54-120 local 3",
        ciudad: "Barranquilla",
      }),
      // Gives the card a way to navigate that leads nowhere, so a click does not leave the page of
      // samples.
      onNavigate: () => undefined,
    },
  ],
  [
    { label: "Mejor vendedor", fieldKey: "ven_top_vendedor", iconKey: "trophy", cardIconColor: "#f59e0b" },
    {
      val: "María Fernanda Villavicencio Castellanos - $ 1.248.400.000",
      subMetricsList: [
        { id: "1", label: "Cumplimiento", fieldKey: "x", type: "STRING", value: RANKING },
        { id: "2", label: "Pedidos", fieldKey: "x", value: 1284 },
        { id: "3", label: "Ticket promedio", fieldKey: "x", type: "CURRENCY", value: 972_300 },
      ],
    },
  ],
  [
    { label: "Último comentario", fieldKey: "cli_ultimo_comentario", iconKey: "megaphone" },
    {
      val: "Pide que la entrega llegue antes de las 10, porque cierra al mediodía.|||Ana Pérez • 03/03/2026",
    },
  ],
  [
    { label: "Ruta con más ventas", fieldKey: "ven_top_ruta", iconKey: "route" },
    { val: "Ruta 7 - $ 905.000" },
  ],
  [{ label: "Cargando", iconKey: "clock" }, { isLoading: true }],
  [{ label: "Sin movimientos", fieldKey: "chart_segmentos" }, { val: 0 }],
  [{ label: "Con error", iconKey: "alert", cardIconColor: "#ef4444" }, { hasLoadError: true }],
  [
    {
      label: "Ventas por vendedor",
      fieldKey: "chart_vendedores_ranking",
      isChart: true,
      gridSpan: 2,
      chartDisplayType: "BAR",
      chartItemsLimit: 10,
      iconKey: "LuChartNoAxesCombined",
    },
    { val: VENDEDORES.map(([nombre, venta]) => `${nombre}::${venta}`).join("\n"), isMoney: true },
  ],
  [
    {
      label: "Historial de ventas",
      fieldKey: "chart_historico_ventas",
      isChart: true,
      gridSpan: 2,
      chartDisplayType: "GRADIENT_CURVE",
      period: "ALL_TIME",
      gradientCurveWindow: "12",
    },
    { val: textoDeGrafico(ventasDiarias()), isMoney: true },
  ],
];

/**
 * Month's sales and number of orders repeat the figures of "Ventas del mes" and "Pedidos", so the
 * same numbers can be compared in both kinds of card.
 */
const RESUMEN = {
  ventasMes: 1_248_400_000,
  countPedidos: 1284,
  ventasHoy: 48_400_000,
  visitasMes: 3120,
  cumplimiento: 87.46,
};

/**
 * Each entry sets only part of the look: all three an icon colour, `ventasHoy` also a tone,
 * `visitas` also an icon.
 */
const APARIENCIA = {
  pedidosTotales: { iconBackgroundColor: "#0ea5e9" },
  ventasHoy: { iconBackgroundColor: "#059669", backgroundTone: "verde" },
  visitas: { iconBackgroundColor: "#ea580c", iconKey: "route" },
};

/**
 * The summary cards need a wrapper with `data-colores-fijos` of their own, because they are drawn
 * outside `Tablero`, which sets it for the other two groups.
 */
export function Tarjetas() {
  return (
    <Seccion
      id="tarjetas"
      titulo="Tarjetas de indicadores"
      descripcion="Cada presentación de una cifra, como queda en un tablero junto a las demás."
    >
      <Muestra titulo="Resúmenes de Inicio" amplia suelta>
        <div style={{ width: "100%" }} data-colores-fijos>
          <InicioSummaryCards stats={RESUMEN} appearance={APARIENCIA} onOpenDetail={() => undefined} />
        </div>
      </Muestra>
      <Muestra titulo="Indicadores" amplia suelta>
        <Tablero ejemplos={DE_CIFRA} />
      </Muestra>
      <Muestra titulo="Presentaciones" amplia suelta>
        <Tablero ejemplos={DE_PRESENTACION} />
      </Muestra>
    </Seccion>
  );
}

/**
 * Draws either list. It needs no case for cards that load or fail: those states arrive among the
 * figures, like any value.
 */
function Tablero({ ejemplos }: { ejemplos: readonly Ejemplo[] }) {
  return (
    // Companies choose the colours of their cards.
    <div style={{ width: "100%" }} data-colores-fijos>
      <RejillaDeTarjetas>
        {ejemplos.map(([definicion, cifras]) => {
          // The id and the bold weight come before the spread, so a definition that sets either of
          // them wins. Without an id of its own, a card is known by its label.
          const tarjeta = leerTarjeta({
            id: String(definicion.label),
            valueFontWeight: "bold",
            ...definicion,
          });
          // Width, frame, header and content use the card as read, not the raw definition. The
          // figures are spread last, so a `themeColor` among them would replace the card's icon
          // colour.
          return (
            <LugarDeTarjeta key={tarjeta.id} ancho={tarjeta.gridSpan}>
              <MarcoDeTarjeta tarjeta={tarjeta}>
                <CabeceraDeTarjeta tarjeta={tarjeta} periodo="Marzo 2026" />
                <KpiCardContent kpi={tarjeta} themeColor={tarjeta.cardIconColor} {...cifras} />
              </MarcoDeTarjeta>
            </LugarDeTarjeta>
          );
        })}
      </RejillaDeTarjetas>
    </div>
  );
}
