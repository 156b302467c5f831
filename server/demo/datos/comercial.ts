/*
 * Holds the sales quotas, offers and incentives of the demo company, with dates as days relative
 * to today so that they never grow old. The two tables count in opposite directions: an offer's
 * desdeHace of 12 means twelve days ago, while an incentive that began ten days ago has a desde of
 * -10. An offer's faltan may be null, for no end, or negative: "of-escolar" began 150 days ago and
 * ended 90 days ago. Being in use is a separate flag, for "of-regreso" has 20 days left and is
 * switched off.
 */
import { sumarPesos } from "#domain/dinero";
import type { WriteFields } from "#domain/documents";

/** What the sellers should sell this month, one after the other, and the company with them. */
export const CUOTAS = [14_000_000, 12_000_000, 11_000_000];
/**
 * Derived from the quotas, 14, 12 and 11 million, which make 37 million, so a quota added or
 * changed moves the company's goal with it. The goals in INCENTIVOS are typed by hand and do not
 * follow: "inc-03" asks for 14 million, the same as the first quota. The skus in both tables are
 * fixed texts too, whereas articulosDe numbers products by their position in a category, so a
 * product inserted before the third one of BEB would make BEB-003 mean another article.
 */
export const META_DEL_MES = sumarPesos(CUOTAS);

/** [id, name, what clients read, strategy with its settings, days since it began, days until it ends, in use] */
export type FilaOferta = readonly [
  id: string,
  nombre: string,
  beneficio: string,
  estrategia: string,
  ajustes: WriteFields,
  desdeHace: number,
  faltan: number | null,
  activo: boolean,
];

// biome-ignore format: a table
export const OFERTAS: readonly FilaOferta[] = [
  ["of-aseo", "Semana del aseo", "10 % en detergentes", "REMATAZO", { skus_remate: ["ASE-001", "ASE-002"], descuento_agresivo: 10, motivo_remate: "Rotación" }, 12, 18, true],
  ["of-galletas", "Galletas al 8 %", "8 % en galletas", "REMATAZO", { skus_remate: ["DUL-001", "DUL-002", "DUL-003"], descuento_agresivo: 8, motivo_remate: "Temporada" }, 5, 25, true],
  ["of-desayuno", "Combo desayuno", "Café, chocolate y panela por $ 23.000", "COMBO_CANDADO", { productos_combo: [{ sku: "BEB-001", cantidad: 1 }, { sku: "BEB-003", cantidad: 1 }, { sku: "GRA-010", cantidad: 1 }], modo_combo: "precio", precio_combo: 23_000 }, 30, 30, true],
  ["of-escalera", "Escalera de arroz", "3 % desde 24 y 5 % desde 48 unidades", "ESCALERA_VOL", { tiers: [{ cantidad: 24, descuento: 3 }, { cantidad: 48, descuento: 5 }], alcance_escalera: "PRODUCTO", sku_escalera: "GRA-001" }, 60, null, true],
  ["of-docena", "Docena de trece", "Por 12 atunes, uno gratis", "DOCENA_13", { sku_lider: "ACE-004", sku_bonificado: "ACE-004", cada_unidades: 12, bonificacion_cantidad: 1 }, 20, 40, true],
  ["of-madrugon", "Madrugón", "4 % antes de las 9:00", "MADRUGON", { hora_limite: "09:00", beneficio_porcentaje: 4 }, 15, 45, true],
  ["of-regreso", "Te extrañamos", "6 % tras 45 días sin comprar", "BARRIDO", { dias_sin_compra: 45, descuento_reactivacion: 6, oferta_reactivacion: "Te extrañamos" }, 40, 20, false],
  ["of-escolar", "Kit lonchera", "Jugo, galletas y bocadillo por $ 12.500", "KIT_PRO", { productos_kit: [{ sku: "BEB-008", cantidad: 1 }, { sku: "DUL-003", cantidad: 1 }, { sku: "DUL-010", cantidad: 1 }], precio_kit: 12_500, temporada: "Escolar" }, 150, -90, false],
];

/** [id, title, category, metric, goal, for whom (a role's first, or all), from and to in days from today, reward, what else] */
export type FilaIncentivo = readonly [
  id: string,
  title: string,
  category: string,
  metricType: string,
  targetValue: number,
  para: string,
  desde: number,
  hasta: number,
  premio: number | string,
  mas?: WriteFields,
];

// biome-ignore format: a table
export const INCENTIVOS: readonly FilaIncentivo[] = [
  ["inc-01", "Entregas sin novedad", "RETO", "PERFECT_ORDER", 60, "ALL", -10, 20, 80_000],
  ["inc-02", "Cien entregas en el mes", "BONO", "DELIVERIES_COMPLETED", 100, "entregador", -10, 20, 120_000],
  ["inc-03", "Reto de ventas del mes", "RETO", "SALES_VOLUME", 14_000_000, "ALL", -15, 15, 200_000],
  ["inc-04", "Bono por ruta Centro", "BONO", "SALES_VOLUME", 10_000_000, "vendedor", -15, 15, 150_000],
  ["inc-05", "Cincuenta pedidos", "BONO", "ORDER_COUNT", 50, "ALL", -15, 15, 100_000],
  ["inc-06", "Reto de la temporada pasada", "RETO", "SALES_VOLUME", 9_000_000, "ALL", -90, -60, 150_000],
  ["inc-07", "Visitador del mes", "RETO", "VISITS_COUNT", 70, "ALL", -15, 15, "Bono de mercado"],
  ["inc-08", "Concurso de clientes nuevos", "CONCURSO", "NEW_CLIENTS", 8, "ALL", -30, 30, "Cena para dos personas"],
  ["inc-09", "Impulso de café", "BONO", "STRATEGY", 120, "vendedor", -20, 10, 90_000, { strategy: { scope: "PRODUCT", targets: [{ sku: "BEB-001", units: 120, name: "Café molido 250 g" }] } }],
  ["inc-10", "Meta de la caja principal", "BONO", "POS_TARGET", 6_000_000, "cajero", -15, 15, 60_000, { pos: { metrica: "VENTAS", cajaNombre: "Caja mostrador Ibagué" } }],
];
