import type { Fields } from "../documents";
import {
  avisoAlEliminarIncentivo,
  completarIncentivo,
  esPorProducto,
  preguntaDeIncentivo,
  revisarIncentivo,
} from "../incentivos/edicion";
import { INCENTIVE_METRIC_LABELS } from "../incentivos/incentivo";
import { REGLAS_REMUNERACION_PREDETERMINADAS, reglaQueRige, revisarTramos } from "../incentivos/remuneracion";
import { NOMBRES_DE_ESTRATEGIA } from "../ofertas/nombres";
import { avisoDeNumeracion, preguntaDeNumeracion } from "../pedidos/numeracion";
import { aTexto, plegarPalabras } from "../texto";
import type { Dia } from "../tiempo";
import { MAESTROS } from "./maestros";
import type { DocumentoDeConfiguracion } from "./permisos";

/**
 * Every list and every record of settings that the office keeps, with what one entry holds. One editor serves them all:
 * a new list is a row here and the right to write its document. One that screens follow while they are open, as clients'
 * forms do the routes, also stands in `maestros.ts`.
 */

interface Comun {
  campo: string;
  /** With "*" at its end it can't be left empty. */
  etiqueta: string;
  nota?: string;
  /** Only of a new entry: other records know the old ones by it. */
  fijo?: true;
  /** Only of such entries. */
  si?: (entrada: Fields) => boolean;
  /** Stands in the list, too. */
  enLista?: true;
}

interface OpcionDeLista {
  valor: string;
  etiqueta: string;
}

type Tipo =
  | { tipo: "texto"; lineas?: number }
  | {
      tipo: "cantidad";
      minimo?: number;
      /** One of a row, not so many: written without points. */
      consecutivo?: true;
    }
  | { tipo: "importe" }
  /** `fraccion`: 5 % is stored as 0.05. */
  | { tipo: "porcentaje"; fraccion?: true; maximo?: number }
  | { tipo: "activado" }
  /** `otras`: what older hands have left there, by its name. It isn't offered anew. */
  | { tipo: "opcion"; opciones: readonly OpcionDeLista[]; otras?: readonly OpcionDeLista[] }
  | { tipo: "dia" }
  | { tipo: "rol" }
  /**
   * `todas`: what it is called, and stored as, when nobody in particular is meant. `deHoy`: only who works here now can be
   * chosen anew.
   */
  | { tipo: "persona"; todas: readonly [valor: string, etiqueta: string]; deHoy?: true }
  | { tipo: "lugar" }
  /** Commissions by how much of the quota was reached. */
  | { tipo: "tramos" }
  /** So many units of each product. */
  | { tipo: "metas" }
  /** A drawing, by its name. */
  | { tipo: "icono"; opciones: readonly { valor: string; etiqueta: string }[] }
  /** A colour, by its place in the palette. */
  | { tipo: "color"; opciones: readonly string[] };

export type CampoDeLista = Comun & Tipo;

export interface ListaDeAjustes {
  titulo: string;
  descripcion: string;
  grupo: "Clientes y visitas" | "Ventas" | "Equipo" | "Entregas";
  documento: DocumentoDeConfiguracion;
  /** The field with the list. Absent: the document is one record. */
  lista?: string;
  /** Holds while the document has none. */
  predeterminada?: readonly Fields[];
  /** An emptied list counts as none. */
  nuncaVacia?: boolean;
  /** The button that begins one: "Nueva ruta". */
  nueva?: string;
  campos: readonly CampoDeLista[];
  /** By how many of its first fields an entry is known: no two are alike in them. Absent: by one. */
  nombran?: number;
  /** What else tells two of one name apart. */
  distinguen?: readonly string[];
  /** How its names are compared. Absent: as `claveDeNombre` does. */
  plegarNombre?: (nombre: string) => string;
  /** Whether anything goes by an entry. Others stay stored and aren't shown. */
  vigente?: (entrada: Fields) => boolean;
  /** What a new entry begins with. */
  inicial?: Fields;
  /** What holds already for whom a new entry is chosen: it goes on, but for what is typed. */
  heredar?: (elegida: Fields, entradas: readonly Fields[]) => Fields;
  /** Why an entry can't stand so; empty when it can. */
  revisar?: (entrada: Fields) => string;
  /** What follows from what was typed. */
  completar?: (entrada: Fields) => Fields;
  /** What is asked before an entry is saved that can't be taken back; empty when nothing is. */
  preguntar?: (entrada: Fields, antes: Fields | null, hoy: Dia) => string;
  /** What else goes with an entry that is deleted; empty when nothing does. */
  avisarAlEliminar?: (entrada: Fields, hoy: Dia) => string;
  /** What to say where the server has kept something else than was sent; empty where it hasn't. */
  avisar?: (enviada: Fields, guardada: Fields) => string;
}

const NOMBRE = { campo: "nombre", etiqueta: "Nombre *", tipo: "texto", enLista: true } as const;
/** Clients, products and orders hold these names, not their ids: a changed one would leave them behind. */
const NOMBRE_FIJO = {
  ...NOMBRE,
  fijo: true,
  nota: "Otros registros guardan este nombre: después de crearlo no se cambia.",
} as const;

const maestro = (clave: keyof typeof MAESTROS, documento: DocumentoDeConfiguracion) => ({
  documento,
  lista: MAESTROS[clave].campo,
  predeterminada: MAESTROS[clave].predeterminado,
  nuncaVacia: MAESTROS[clave].nuncaVacio ?? false,
});

/** What an incentive's card may bear. */
const DIBUJOS = Object.entries({
  Trophy: "Trofeo",
  Target: "Diana",
  Wallet: "Billetera",
  Gift: "Regalo",
  Truck: "Camión",
  Box: "Caja",
  Star: "Estrella",
  ShieldCheck: "Escudo",
  Sparkles: "Destellos",
  Clipboard: "Planilla",
  Money: "Dinero",
  User: "Persona",
  Zap: "Rayo",
  Heart: "Corazón",
  Smile: "Sonrisa",
  Flag: "Bandera",
  Rocket: "Cohete",
  Briefcase: "Maletín",
}).map(([valor, etiqueta]) => ({ valor, etiqueta }));

const COLORES = [
  "Verde",
  "Azul",
  "Violeta",
  "Ámbar",
  "Rosado",
  "Celeste",
  "Naranja",
  "Índigo",
  "Turquesa",
  "Fucsia",
];

const TARIFA_COMUN: readonly CampoDeLista[] = [
  { campo: "porcentajeRecaudo", etiqueta: "Parte del recaudo", tipo: "porcentaje", maximo: 100 },
  { campo: "puntoPartida", etiqueta: "Punto de partida", tipo: "lugar" },
];

export const LISTAS_DE_AJUSTES = {
  rutas: {
    titulo: "Rutas",
    descripcion: "En las que se reparten los clientes",
    grupo: "Clientes y visitas",
    ...maestro("rutas", "maestroRutas"),
    nueva: "Nueva ruta",
    campos: [NOMBRE_FIJO],
  },
  segmentos: {
    titulo: "Segmentos",
    descripcion: "Qué tipo de negocio es un cliente",
    grupo: "Clientes y visitas",
    ...maestro("segmentos", "maestroSegmentos"),
    nueva: "Nuevo segmento",
    campos: [NOMBRE_FIJO],
  },
  canales: {
    titulo: "Canales",
    descripcion: "Por dónde le compra el consumidor",
    grupo: "Clientes y visitas",
    ...maestro("canales", "maestroCanales"),
    nueva: "Nuevo canal",
    campos: [NOMBRE_FIJO],
  },
  motivosVisita: {
    titulo: "Motivos de visita",
    descripcion: "Para qué va el mercaderista",
    grupo: "Clientes y visitas",
    ...maestro("motivosVisita", "maestroMotivosVisita"),
    nueva: "Nuevo motivo",
    campos: [NOMBRE],
  },
  motivosNoVenta: {
    titulo: "Motivos de no venta",
    descripcion: "Por qué un cliente visitado no compró",
    grupo: "Clientes y visitas",
    ...maestro("motivosNoVenta", "maestroMotivosNoVenta"),
    nueva: "Nuevo motivo",
    campos: [NOMBRE],
  },
  listasDePrecios: {
    titulo: "Listas de precios",
    descripcion: "Los precios se ponen en cada producto",
    grupo: "Ventas",
    ...maestro("listasDePrecios", "listasPrecios"),
    nueva: "Nueva lista",
    campos: [NOMBRE_FIJO],
    // Products find their price by letters and digits alone: "Mayorista" and "Mayorista +" would share one.
    plegarNombre: (nombre) => plegarPalabras(nombre).replaceAll(" ", ""),
    inicial: { activa: true },
    avisarAlEliminar: () => "También se borran los precios de esta lista en todos los productos.",
  },
  formasDePago: {
    titulo: "Formas de pago",
    descripcion: "Cómo pagan los clientes; el crédito se da en Cartera",
    grupo: "Ventas",
    ...maestro("formasDePago", "maestroFormasPago"),
    nueva: "Nueva forma de pago",
    campos: [NOMBRE_FIJO],
  },
  empaquesConfig: {
    titulo: "Empaques",
    descripcion: "Cómo se empaca cada unidad, y cuánto sube su precio",
    grupo: "Ventas",
    ...maestro("empaquesConfig", "maestroEmpaques"),
    nueva: "Nuevo empaque",
    campos: [
      NOMBRE_FIJO,
      {
        campo: "incrementoPrecioPorcentaje",
        etiqueta: "Aumento del precio",
        tipo: "porcentaje",
        enLista: true,
      },
    ],
  },
  numeraciones: {
    titulo: "Numeración",
    descripcion: "Los números de las facturas",
    grupo: "Ventas",
    ...maestro("numeraciones", "maestroNumeraciones"),
    nueva: "Nueva numeración",
    campos: [
      { campo: "prefijo", etiqueta: "Prefijo *", tipo: "texto", enLista: true },
      {
        campo: "siguienteNum",
        etiqueta: "Siguiente número *",
        nota: "Un número que ya se usó no se repite.",
        tipo: "cantidad",
        consecutivo: true,
        minimo: 1,
        enLista: true,
      },
      {
        campo: "activa",
        etiqueta: "En uso",
        nota: "Los pedidos toman la primera que esté en uso.",
        tipo: "activado",
        enLista: true,
      },
    ],
    inicial: { siguienteNum: 1, activa: true },
    preguntar: preguntaDeNumeracion,
    avisar: avisoDeNumeracion,
  },
  tiposOfertas: {
    titulo: "Tipos de oferta",
    descripcion: "Cómo llama la empresa a cada clase de oferta",
    grupo: "Ventas",
    ...maestro("tiposOfertas", "ofertasTipos"),
    nueva: "Nuevo nombre",
    campos: [
      {
        campo: "id",
        etiqueta: "Clase de oferta *",
        tipo: "opcion",
        opciones: Object.entries(NOMBRES_DE_ESTRATEGIA).map(([valor, etiqueta]) => ({ valor, etiqueta })),
        fijo: true,
        enLista: true,
      },
      { ...NOMBRE, etiqueta: "Cómo se llama *" },
    ],
    // There are older kinds that no offer can be of.
    vigente: ({ id }) => Object.hasOwn(NOMBRES_DE_ESTRATEGIA, aTexto(id)),
  },
  remuneracion: {
    titulo: "Pagos y cuotas",
    descripcion: "Sueldo, comisión y metas del mes",
    grupo: "Equipo",
    documento: "remuneracionRules",
    lista: "rules",
    predeterminada: REGLAS_REMUNERACION_PREDETERMINADAS,
    nuncaVacia: true,
    nueva: "Nueva regla",
    nombran: 2,
    campos: [
      { campo: "roleId", etiqueta: "Rol *", tipo: "rol", fijo: true, enLista: true },
      {
        campo: "userId",
        etiqueta: "Persona",
        nota: "Su regla vale en lugar de la de su rol.",
        tipo: "persona",
        todas: ["", "Todas las del rol"],
        fijo: true,
        enLista: true,
      },
      { campo: "baseSalary", etiqueta: "Sueldo base", tipo: "importe", enLista: true },
      {
        campo: "salesCommissionRate",
        etiqueta: "Comisión",
        tipo: "porcentaje",
        fraccion: true,
        enLista: true,
      },
      { campo: "salesQuota", etiqueta: "Cuota de ventas al mes", tipo: "importe", enLista: true },
      { campo: "ordersQuota", etiqueta: "Cuota de pedidos al mes", tipo: "cantidad" },
      { campo: "manualBonus", etiqueta: "Bono fijo", tipo: "importe" },
      { campo: "challengesBonus", etiqueta: "Bono por retos", tipo: "importe" },
      { campo: "commissionTiers", etiqueta: "Comisión según la meta alcanzada", tipo: "tramos" },
    ],
    inicial: { baseSalary: 0, salesCommissionRate: 0, salesQuota: 0 },
    heredar: reglaQueRige,
    revisar: revisarTramos,
  },
  incentivos: {
    titulo: "Incentivos",
    descripcion: "Retos, concursos y bonos",
    grupo: "Equipo",
    documento: "incentivosLista",
    lista: "items",
    nueva: "Nuevo incentivo",
    // The same challenge comes back every month.
    distinguen: ["assignedUserId", "startDate"],
    campos: [
      { campo: "title", etiqueta: "Título *", tipo: "texto", enLista: true },
      {
        campo: "category",
        etiqueta: "Clase",
        tipo: "opcion",
        opciones: [
          { valor: "RETO", etiqueta: "Reto" },
          { valor: "CONCURSO", etiqueta: "Concurso" },
          { valor: "BONO", etiqueta: "Bono" },
        ],
      },
      {
        campo: "metricType",
        etiqueta: "Qué se mide *",
        nota: "El sistema cuenta ventas, pedidos, entregas, visitas y unidades. Lo demás lo decide la oficina.",
        tipo: "opcion",
        opciones: [
          ...Object.entries(INCENTIVE_METRIC_LABELS).map(([valor, etiqueta]) => ({ valor, etiqueta })),
          { valor: "STRATEGY", etiqueta: "Unidades de unos productos" },
        ],
        otras: [
          { valor: "POS_TARGET", etiqueta: "Ventas del punto de venta" },
          { valor: "COMMERCIAL_TARGET", etiqueta: "Una acción comercial" },
        ],
        enLista: true,
      },
      {
        campo: "assignedUserId",
        etiqueta: "Para quién *",
        tipo: "persona",
        todas: ["ALL", "Todo el equipo"],
        deHoy: true,
        enLista: true,
      },
      { campo: "strategy", etiqueta: "Metas por producto", tipo: "metas", si: esPorProducto },
      {
        campo: "targetValue",
        etiqueta: "Meta",
        nota: "En pesos o en unidades, según lo que se mide.",
        tipo: "importe",
        si: (entrada) => !esPorProducto(entrada),
      },
      {
        campo: "winningThreshold",
        etiqueta: "Se gana desde",
        nota: "Parte de la meta que basta para ganar.",
        tipo: "porcentaje",
        maximo: 100,
      },
      { campo: "startDate", etiqueta: "Empieza *", tipo: "dia", enLista: true },
      { campo: "endDate", etiqueta: "Termina *", tipo: "dia", enLista: true },
      {
        campo: "rewardType",
        etiqueta: "Recompensa",
        tipo: "opcion",
        opciones: [
          { valor: "MONEY", etiqueta: "Dinero" },
          { valor: "PRIZE", etiqueta: "Un premio" },
        ],
      },
      {
        campo: "bonusAmount",
        etiqueta: "Valor del bono *",
        tipo: "importe",
        si: ({ rewardType }) => rewardType !== "PRIZE",
      },
      {
        campo: "rewardDescription",
        etiqueta: "Premio",
        tipo: "texto",
        si: ({ rewardType }) => rewardType === "PRIZE",
      },
      { campo: "iconName", etiqueta: "Dibujo", tipo: "icono", opciones: DIBUJOS },
      { campo: "colorTheme", etiqueta: "Color", tipo: "color", opciones: COLORES },
    ],
    inicial: {
      category: "RETO",
      metricType: "SALES_VOLUME",
      assignedUserId: "ALL",
      targetValue: 0,
      winningThreshold: 100,
      rewardType: "MONEY",
    },
    revisar: revisarIncentivo,
    completar: completarIncentivo,
    preguntar: preguntaDeIncentivo,
    avisarAlEliminar: avisoAlEliminarIncentivo,
  },
  tarifaUrbana: {
    titulo: "Tarifa urbana",
    descripcion: "Lo que gana quien entrega en la ciudad",
    grupo: "Entregas",
    documento: "esquemaTarifasEntrega",
    campos: [
      { campo: "pagoBase", etiqueta: "Pago base", tipo: "importe" },
      { campo: "valorPunto", etiqueta: "Por cada punto de entrega", tipo: "importe" },
      { campo: "bonoDispersion", etiqueta: "Bono de dispersión", tipo: "importe" },
      ...TARIFA_COMUN,
    ],
  },
  tarifaViajera: {
    titulo: "Tarifa viajera",
    descripcion: "Lo que gana quien entrega fuera de la ciudad",
    grupo: "Entregas",
    documento: "esquemaTarifasViajero",
    campos: [{ campo: "valorKm", etiqueta: "Por kilómetro", tipo: "importe" }, ...TARIFA_COMUN],
  },
} as const satisfies Readonly<Record<string, ListaDeAjustes>>;

export type ClaveDeLista = keyof typeof LISTAS_DE_AJUSTES;
