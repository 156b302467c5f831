/*
 * Builds the small company in the same DatosEmpresa shape as the large one, with its own people,
 * clients and provider. Roles and categories are taken from the shared tables and cut down, so
 * changes there reach this company too. Lists that it has no use for stay empty, since the type
 * requires them.
 */
import type { WriteFields } from "#domain/documents";
import type { FilaCliente } from "./clientes";
import type { DatosEmpresa } from "./datos";
import { PERSONAS } from "./personas";
import { CATEGORIAS } from "./productos";

/** One person a role, in the order of the roles: nobody must take this company for the large one. */
const NOMBRES: readonly (readonly [string, string])[] = [
  ["ines.palacio", "Inés Palacio"],
  ["pablo.acuna", "Pablo Acuña"],
  ["rocio.bernal", "Rocío Bernal"],
  ["ivan.cortes", "Iván Cortés"],
  ["elsa.duarte", "Elsa Duarte"],
  ["raul.espitia", "Raúl Espitia"],
  ["nidia.forero", "Nidia Forero"],
  ["tomas.galvis", "Tomás Galvis"],
  ["lina.herrera", "Lina Herrera"],
  ["saul.infante", "Saúl Infante"],
  ["hugo.jimenez", "Hugo Jiménez"],
  ["berta.lara", "Berta Lara"],
  ["noe.marin", "Noé Marín"],
  ["alba.nino", "Alba Niño"],
];

/**
 * Each role once, in the order in which PERSONAS first mentions it. The position pairs a role with
 * a name in NOMBRES, so reordering PERSONAS changes who holds which role, and a fifteenth role
 * would get nobody.
 */
const roles = [...new Set(Object.values(PERSONAS).map(({ rol }) => rol))];
/**
 * One object, shared by everyone whose role gets it.
 */
const accesoPos: WriteFields = { activo: true, todasCajas: true, cajas: [] };

// biome-ignore format: a table
const CLIENTES: readonly FilaCliente[] = [
  ["T01", "Abarrotes La Orquídea", "Ana Rincón", "Centro", "Calle 10 # 2-11", "Tienda de barrio", "frecuente"],
  ["T02", "Mini Market Guadual", "Beto Salas", "Belén", "Cra. 2 # 7-45", "Autoservicio", "frecuente"],
  ["T03", "Tienda Doña Cleo", "Cleotilde Mora", "Cádiz", "Calle 39 # 6-02", "Tienda de barrio", "normal"],
  ["T04", "Asadero Leña Verde", "Dario Pinto", "Interlaken", "Cra. 5 # 28-30", "Restaurante y cafetería", "normal"],
  ["T05", "Tienda El Puente", "Emma Rojas", "Jordán", "Calle 64 # 4-19", "Tienda de barrio", "normal"],
  ["T06", "Depósito Guaduales", "Félix Soto", "Picaleña", "Km 1 vía al aeropuerto", "Mayorista", "normal"],
  ["T07", "Tienda Sol Naciente", "Gema Tovar", "Kennedy", "Cra. 5 Sur # 18-27", "Tienda de barrio", "normal"],
  ["T08", "Cafetín del Parque", "Héctor Uribe", "Centro", "Plaza de Bolívar, local 2", "Restaurante y cafetería", "normal"],
  ["T09", "Tienda La Cima", "Irma Vega", "Calambeo", "Calle 13 # 15-20", "Tienda de barrio", "normal"],
  ["T10", "Tienda Último Paso", "Julio Yara", "Ambalá", "Cra. 15 # 66-08", "Tienda de barrio", "nunca"],
];

/**
 * Total and recent orders are both 20, so none is older than the recent ones; today and yesterday
 * take six and leave 14. The provider's code "P01" must match the one given to the categories,
 * which are copied by spread so that CATEGORIAS keeps its own providers.
 */
export const PEQUENA: DatosEmpresa = {
  ajustes: {
    companyName: "Comercial Los Guaduales S.A.S.",
    companyNit: "901.655.218-8",
    companyAddress: "Calle 25 # 4-18, Ibagué",
    companyPhone: "608 277 1020",
  },
  personas: Object.fromEntries(
    NOMBRES.map(([usuario, nombre], i) => {
      // With more names than roles the index yields undefined; the fallback keeps rol a string, so
      // that includes can be called on it.
      const rol = roles[i] ?? "";
      // Matches "caj" anywhere in the role, in small letters only.
      return [usuario, { nombre, rol, perfil: rol.includes("caj") ? { accesoPos } : {} }];
    }),
  ),
  categorias: CATEGORIAS.slice(0, 2).map((categoria) => ({
    ...categoria,
    proveedor: "P01",
    productos: categoria.productos.slice(0, 5),
  })),
  clientes: CLIENTES,
  proveedores: [["P01", "Abastos del Centro Ltda.", "Kelly Zapata", "900118220", "Ibagué"]],
  creditos: [["T06", 2_000_000, 30]],
  cartera: [],
  pedidos: { dias: 30, hoy: 3, ayer: 3, recientes: 20, total: 20 },
  encargos: [],
  rutasDeHoy: [
    [0, "Ibagué", 3],
    [0, "Ibagué", 2, 1],
  ],
  traslados: [],
  conteo: [],
  cajas: [{ nombre: "Caja única", sede: "Centro", cuentaEfectivo: "110510", hoy: "cerrada" }],
  fidelizacion: [],
  visitas: 8,
};
