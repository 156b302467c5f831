import type {
  ProgramaFidelizacion,
  RecompensaFidelizacion,
  ReglaAcumulacion,
} from "#domain/fidelizacion/registros";

/** What the office enters of a programme. Its first and last day are given in days from the day that it is entered. */
export type ProgramaDemo = Partial<ProgramaFidelizacion> & { dias: number };

export const DESCUENTO = "descuento-10";

const comun = { combinarOfertas: true, vigenciaDias: 30, skus: [], categorias: [], niveles: [] };

const RECOMPENSAS: RecompensaFidelizacion[] = [
  {
    ...comun,
    id: DESCUENTO,
    nombre: "$ 10.000 de descuento",
    tipo: "DESCUENTO_FIJO",
    puntos: 50,
    valor: 10_000,
    tope: 10_000,
    alcance: "FACTURA",
  },
  {
    ...comun,
    id: "aseo-15",
    nombre: "15 % en aseo",
    tipo: "PORCENTAJE",
    puntos: 40,
    valor: 15,
    tope: 20_000,
    alcance: "PRODUCTOS",
    categorias: ["Aseo del hogar"],
  },
  {
    ...comun,
    id: "menor-gratis",
    nombre: "El más económico, gratis",
    tipo: "PORCENTAJE",
    puntos: 30,
    valor: 100,
    tope: 12_000,
    alcance: "MENOR_PRECIO",
    combinarOfertas: false,
  },
  {
    ...comun,
    id: "cafe",
    nombre: "Café molido de regalo",
    tipo: "PRODUCTO",
    puntos: 60,
    valor: 9_500,
    tope: 9_500,
    sku: "BEB-001",
    cantidad: 1,
    niveles: ["oro", "diamante"],
  },
];

/** As it began. */
export const CLUB: ProgramaDemo = {
  dias: 635,
  nombre: "Club Ocobo",
  estado: "ACTIVO",
  periodoNivel: "HISTORICO",
  inscripcion: "MANUAL",
  acumulacion: { momento: "ENTREGA", base: "IMPORTE", cada: 10_000, puntos: 1, caducidadDias: 365 },
  niveles: [
    { id: "plata", nombre: "Plata", umbral: 0, multiplicador: 1 },
    { id: "oro", nombre: "Oro", umbral: 200, multiplicador: 1.2 },
  ],
  recompensas: RECOMPENSAS.slice(0, 1),
};

/** A big purchase is worth double. */
function reglasDesde(minimoImporte: number): ReglaAcumulacion[] {
  const comun = {
    base: "IMPORTE",
    cada: 10_000,
    minimoUnidades: 0,
    skus: [],
    categorias: [],
  } satisfies Partial<ReglaAcumulacion>;
  return [
    { ...comun, id: "grande", nombre: "Compra grande", prioridad: 10, puntos: 2, minimoImporte },
    { ...comun, id: "toda", nombre: "Toda compra", prioridad: 0, puntos: 1, minimoImporte: 0 },
  ];
}

/** [days ago, what the office has changed since] */
// biome-ignore format: a table
export const VERSIONES_DEL_CLUB: readonly (readonly [hace: number, cambios: Partial<ProgramaFidelizacion>])[] = [
  [370, { recompensas: RECOMPENSAS.slice(0, 2) }],
  [330, { compraMinima: 20_000 }],
  [300, { recompensas: RECOMPENSAS.slice(0, 3) }],
  [260, { maxCanjesPrograma: 500 }],
  [220, { reglas: reglasDesde(500_000) }],
  [180, { niveles: [...(CLUB.niveles ?? []), { id: "diamante", nombre: "Diamante", umbral: 600, multiplicador: 1.5 }] }],
  [150, { recompensas: RECOMPENSAS }],
  [120, { limitesPeriodo: { periodo: "MES", porCliente: 4, programa: 0 } }],
  [90, { presupuestoMaximo: 2_000_000 }],
  [45, { reglas: reglasDesde(400_000) }],
  [20, { compraMinima: 0 }],
];

/** Programmes that nobody earns anything in: one rests, one is being thought about. */
// biome-ignore format: a table
export const OTROS_PROGRAMAS: readonly (readonly [hace: number, programa: ProgramaDemo])[] = [
  [75, {
    dias: 120, nombre: "Temporada escolar", estado: "PAUSADO", inscripcion: "AUTOMATICA",
    acumulacion: { momento: "CONFIRMACION", base: "UNIDADES", cada: 24, puntos: 1, caducidadDias: 60 },
    recompensas: RECOMPENSAS.slice(2, 3),
  }],
  [9, {
    dias: 365, nombre: "Mayoristas 2.0", estado: "BORRADOR", periodoNivel: "ANUAL",
    acumulacion: { momento: "PAGO", base: "PEDIDOS", cada: 5, puntos: 10, caducidadDias: 0 },
  }],
];

/**
 * What happens to points: who has the most turns them into a coupon, which he may give back, or somebody finds out how
 * many more than a client has left the goods had earned that he returned without their invoice.
 */
export type PasoFidelizacion =
  | { hace: number; que: "canje"; recompensa: string; despues?: "anular" }
  | { hace: number; que: "revision"; cliente: string; puntosDeMas: number };

export const FIDELIZACION: readonly PasoFidelizacion[] = [
  { hace: 55, que: "canje", recompensa: DESCUENTO },
  { hace: 25, que: "canje", recompensa: "aseo-15", despues: "anular" },
  { hace: 14, que: "canje", recompensa: "cafe" },
  { hace: 10, que: "canje", recompensa: "menor-gratis" },
  { hace: 7, que: "canje", recompensa: "aseo-15" },
  { hace: 3, que: "canje", recompensa: DESCUENTO },
  { hace: 0, que: "canje", recompensa: "menor-gratis" },
  { hace: 0, que: "revision", cliente: "C019", puntosDeMas: 12 },
];

/** So many clients take part. */
export const SOCIOS = 55;
