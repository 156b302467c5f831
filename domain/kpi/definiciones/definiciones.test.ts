/*
 * Feeds small hand-written records, in current and older shapes, to the functions that read, place
 * and colour cards, and pins what comes out. The cases need no set-up and share no state, since
 * the functions under test return new values instead of changing their input. Many inputs are
 * deliberately odd, such as a colour name or an inherited property name, to fix which default each
 * one lands on.
 */
import { expect, test } from "vitest";
import { cardFieldKeys } from "./claves";
import { colorPrincipal, pickDynamicColor } from "./colores";
import { withInicioSummaryDefinitions } from "./inicio";
import { isTruthyFlag, leerTarjeta, normalizeGridSpan } from "./lectura";
import { applyViewPresentation, setViewPresentationField, viewOrderOf } from "./presentacion";

// The two widths differ for text only. "3%" is 0.12 of a column on the dashboard, so 1, while the
// builder drops the sign and reads 3 columns.
test.each([
  ["full", 4, 4],
  ["50%", 2, 2],
  ["60%", 3, 3],
  ["3%", 1, 3],
  ["30", 1, 2],
  ["2", 2, 2],
  [30, 2, 2],
  [20, 1, 1],
  [7, 1, 1],
  [3, 3, 3],
  [0, 1, 1],
  ["abc", 1, 1],
  [undefined, 1, 1],
])(
  "a stored width of %j takes %i columns of the dashboard, and %i in the builder",
  (valor, ancho, enEditor) => {
    expect(normalizeGridSpan(valor)).toBe(ancho);
    expect(normalizeGridSpan(valor, { enEditor: true })).toBe(enEditor);
  },
);

test("a view flag is set by what older records hold, and by nothing else", () => {
  // The accepted spellings are exact, so "True" fails below although "true" and "TRUE" pass.
  expect([true, 1, "1", "true", "TRUE"].every(isTruthyFlag)).toBe(true);
  expect(["True", "yes", 2, "", null, undefined, {}].some(isTruthyFlag)).toBe(false);
});

test("an empty record reads as a plain card, and nonsense spoils none of it", () => {
  const vacia = leerTarjeta({});
  expect(vacia).toMatchObject({ period: "MONTH", chartType: "NUMBER", gridSpan: 1, subMetrics: [] });
  const rota = leerTarjeta({
    cardBgColor: "red",
    challengeBarHeight: {},
    subMetrics: "x",
    dynamicColorRanges: [null, { min: 1, color: "red" }],
    excludedDates: [" 2026-01-05 ", 3, ""],
  });
  // The number 3 becomes the text "3" and the blank entry is dropped. The challenge has no list of
  // its own, so it shows the card's dates even on a card that is no challenge.
  expect(rota).toEqual({
    ...vacia,
    excludedDates: ["2026-01-05", "3"],
    challengeExcludedDates: rota.excludedDates,
  });
});

// Heights are held between 4 and 16. Zero counts as unset and takes the default 8 before the
// limits apply, so it doesn't end up as 4.
test.each([
  [30, 16],
  [2, 4],
  [0, 8],
])("a challenge bar of %i pixels is drawn with %i", (alto, dibujado) => {
  expect(leerTarjeta({ challengeBarHeight: alto }).challengeBarHeight).toBe(dibujado);
});

test("a challenge from before it had fields of its own takes those of the card", () => {
  const tarjeta = { targetValue: 50, includeSaturdays: true, excludedDates: ["2026-01-05"] };
  expect(leerTarjeta({ ...tarjeta, isChallenge: true })).toMatchObject({
    challengeTargetValue: 50,
    challengeIncludeSaturdays: true,
    challengeExcludedDates: ["2026-01-05"],
  });
  // Without the challenge flag the card's goal of 50 isn't borrowed.
  expect(leerTarjeta(tarjeta).challengeTargetValue).toBe(0);
});

test("secondary figures are read from their older form, unless there is a list of the newer one", () => {
  const subMetricas = [{ k: "ventas_totales", l: "Ventas" }, { l: "sin clave" }];
  // The second entry has no key and is dropped. The id is made from key and label because the
  // older form held none here.
  expect(leerTarjeta({ subMetricas }).subMetrics).toEqual([
    { id: "ventas_totales-Ventas", label: "Ventas", fieldKey: "ventas_totales", type: "NUMBER" },
  ]);
  // An empty newer list still wins, so figures that were removed don't come back from the older
  // one.
  expect(leerTarjeta({ subMetricas, subMetrics: [] }).subMetrics).toEqual([]);
});

test("the colour of a value is that of the highest range it reaches", () => {
  // Unsorted on purpose, with a bound under its older name, a text as number, a short colour and
  // two ranges at 60. Sorting keeps equal bounds in stored order, which lets the later one win.
  const { dynamicColorRanges: rangos } = leerTarjeta({
    dynamicColorRanges: [
      { min: 60, color: "#f97316" },
      { threshold: "80", color: "#4ade80" },
      { min: 0, color: "#e44" },
      { min: 60, color: "#eab308" },
    ],
  });
  const color = (valor: number) => pickDynamicColor(valor, rangos, "#000000");
  // 79.9 stays in the range from 60, while 80 reaches its own bound. Below the lowest range, or
  // without a number, the fallback colour is used.
  expect([-1, 0, 79.9, 80, Number.NaN].map(color)).toEqual([
    "#000000",
    "#ee4444",
    "#eab308",
    "#4ade80",
    "#000000",
  ]);
});

test("an unknown preset is blue, and the free colour only counts when it is one", () => {
  expect(colorPrincipal({ chartColorPreset: "teal" })).toBe("#14b8a6");
  // The name exists on every plain object, so a direct property lookup would find a function
  // instead of no preset.
  expect(colorPrincipal({ chartColorPreset: "toString" })).toBe("#3b82f6");
  expect(colorPrincipal({ chartColorPreset: "custom", customChartColor: "#abc" })).toBe("#aabbcc");
  expect(colorPrincipal({ chartColorPreset: "custom", customChartColor: "url(x)" })).toBe("#3b82f6");
});

test("a view lays its look over the card's, and a phone its own over both, but never another goal", () => {
  // The phone settings mix fields that may differ with ones that may not. Only the icon colour is
  // listed as an override, so the phone's background is ignored.
  const tarjeta = {
    id: "a",
    order: 7,
    label: "Ventas",
    cardBgColor: "#111111",
    cardTextColor: "#222222",
    viewPresentation: {
      VENTAS: { appearance: { cardBgColor: "#333333" }, mobileAppearance: { cardTextColor: "#444444" } },
    },
    mobileConfig: {
      id: "b",
      order: 1,
      label: "Hoy",
      targetValue: 50,
      showInVentasView: false,
      cardBgColor: "#555555",
      cardIconColor: "#666666",
      appearanceOverrides: ["cardIconColor"],
    },
  };
  expect(applyViewPresentation(tarjeta, "INICIO")).toEqual(tarjeta);
  expect(applyViewPresentation(tarjeta, "VENTAS")).toEqual({ ...tarjeta, cardBgColor: "#333333" });
  // The text colour comes from the view's own phone look, which is laid on last. Goal, view flag,
  // id and order stay those of the card.
  expect(applyViewPresentation(tarjeta, "VENTAS", true)).toEqual({
    ...tarjeta,
    label: "Hoy",
    cardBgColor: "#333333",
    cardTextColor: "#444444",
    cardIconColor: "#666666",
  });
});

test("a title that phones had for another figure doesn't stand over the card's", () => {
  const tarjeta = {
    label: "Ventas del mes",
    period: "MONTH",
    mobileConfig: { label: "Hoy", period: "TODAY" },
  };
  // "TODAY" differs from "MONTH", so the phone title is taken to describe another figure and is
  // left out. The period itself is never taken from the phone settings.
  expect(applyViewPresentation(tarjeta, "VENTAS", true)).toMatchObject({
    label: "Ventas del mes",
    period: "MONTH",
  });
});

test("a card stands in each view where it was put, else where it stands at all", () => {
  const tarjeta = setViewPresentationField({ order: 4 }, "INICIO", "order", 2);
  expect(viewOrderOf(tarjeta, "INICIO", "order")).toBe(2);
  expect(viewOrderOf(tarjeta, "VENTAS", "order")).toBe(4);
  // The view's 2 is a desktop place and isn't used for phones; they go on to the card's own order.
  expect(viewOrderOf(tarjeta, "INICIO", "mobileOrder")).toBe(4);
  expect(viewOrderOf({}, "INICIO", "order")).toBe(0);
  // Only a view stored on the record itself counts, not a name that objects inherit.
  expect(viewOrderOf(tarjeta, "toString", "order")).toBe(4);
});

test("a card needs what its figure, its challenge and its secondary figures need", () => {
  const tarjeta = {
    fieldKey: " Ventas_Totales ",
    challengeFieldKey: "meta_diaria",
    subMetricas: [{ k: "ven_top_zona" }, {}],
  };
  // The challenge key is left out until the card is flagged as a challenge, and the empty
  // secondary figure adds no key.
  expect(cardFieldKeys(tarjeta)).toEqual(["ventas_totales", "ven_top_zona"]);
  expect(cardFieldKeys({ ...tarjeta, isChallenge: true })).toContain("meta_diaria");
});

test("the home view always has its four cards, with what is stored for them", () => {
  expect(withInicioSummaryDefinitions([])).toEqual([]);
  const guardada = { id: "inicio_ventas_hoy", label: "Hoy" };
  const lista = withInicioSummaryDefinitions([guardada, { id: "otra" }]);
  // Other cards come first, then the four in their fixed order, wherever the stored one stood in
  // the input.
  expect(lista.map(({ id }) => id)).toEqual([
    "otra",
    "7k4733HPsfMIZUek05iB",
    "9ZdXdQC8RxVqohfxdP7b",
    "inicio_ventas_hoy",
    "riBZhZVdAwZGnMjumwDX",
  ]);
  expect(lista[3]).toBe(guardada);
  expect(lista[4]?._inicioSummarySynthetic).toBe(true);
});
