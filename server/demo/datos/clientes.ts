/*
 * Holds the demo company's clients, suppliers and service providers as rows whose meaning lies in
 * the position of each element. Nearly all elements are plain strings, so two that are swapped
 * still compile. A client's rhythm says how much he buys, and the optional last element carries
 * the fields in which his record differs from the usual. Suppliers and providers share one row
 * type and are told apart by table and by the first letter of their codes, P or S, which also
 * keeps them clear of the clients' codes.
 */
import { CLIENTE_DE_MOSTRADOR, type Cliente } from "#domain/clientes/cliente";

/**
 * How often a client buys: a share of what is left after the others ("frecuente" counts three times), or a number of
 * purchases of which the last was so many days ago.
 */
type Ritmo = "diario" | "frecuente" | "normal" | "nunca" | { compras: number; ultimaHace?: number };

/** [code, business, person, neighbourhood, address, channel, rhythm, what is particular about him] */
export type FilaCliente = readonly [
  codigo: string,
  negocio: string,
  persona: string,
  barrio: string,
  direccion: string,
  canal: string,
  ritmo: Ritmo,
  particular?: Cliente,
];

/**
 * The sixth element of a client's row takes one of these four texts. Its type is a plain string,
 * so the constants are what keeps the spelling equal from row to row. The column and the last
 * element can disagree on purpose of the table: C038 has this channel in its column, and an empty
 * canal and segmento among its particulars. Both rows with the rhythm "nunca", the counter client
 * and C050, use this channel, so it does not imply that a client has purchases.
 */
const TIENDA = "Tienda de barrio";
/**
 * Names and persons are no keys among the clients: C032 and C033, both of this channel, share
 * their contact person, and C029 and C030 have the same business name. Only the code tells them
 * apart. Nor is a code always a letter with a number: C-ÁVILA stands between C033 and C035, so a
 * code must be handled as text, accent included, and cannot be counted up or parsed.
 */
const AUTO = "Autoservicio";
/**
 * C001, of this channel, is the only "diario" client. Its rhythm and those of the other clients in
 * CARTERA matter beyond this table: payments there are percentages of an open invoice, so a client
 * with such steps must keep buying. C042, also of this channel, is "normal" and has payments 27
 * and 6 days ago; with "nunca" there would be no purchase of his to pay. The same holds for a code
 * that is renamed here: its steps in CARTERA have to follow.
 */
const REST = "Restaurante y cafetería";
/**
 * All four clients of this channel are "frecuente". Rhythms given as an object appear in the other
 * channels instead, and there the days matter: C048 made his single purchase 6 days ago, while
 * C046 and C047, last seen 120 and 200 days ago, are also marked as not active. C039, C040 and
 * C041 give a number of purchases without ultimaHace, and their ruta is empty; esVisitable turns
 * away a client without a ruta, so a record that keeps it empty gets no visits.
 */
const MAYOR = "Mayorista";

/** What nobody types: fields that stay empty on some records. */
const SIN_MAPA = { gps_url: "", gps_lat: "", gps_lon: "" } as const;

// biome-ignore format: a table
export const CLIENTES: readonly FilaCliente[] = [
  [CLIENTE_DE_MOSTRADOR, "Cliente mostrador", "Consumidor final", "Centro", "Cra. 3 # 15-21", TIENDA, "nunca", { nit: "222222222222" }],
  ["C001", "Restaurante El Fogón Tolimense", "Amparo Lozano", "Ricaurte", "Calle 19 Sur # 5-42", REST, "diario"],
  ["C002", "Tienda La Esquina de Belén", "Rosalba Cárdenas", "Belén", "Calle 6 # 4-18", TIENDA, "frecuente"],
  ["C003", "Autoservicio Niño", "Hernando Niño", "Jordán", "Calle 67 # 5-12", AUTO, "frecuente"],
  ["C004", "Supermercado El Ahorro del Jordán", "Gilma Peña", "Jordán", "Mz. 14 Casa 3, Jordán 4.ª etapa", AUTO, "frecuente"],
  ["C005", "Granero San José", "José Ignacio Bonilla", "Centro", "Cra. 1 # 17-55", MAYOR, "frecuente"],
  ["C006", "Tienda Doña Gladys", "Gladys Montealegre", "Kennedy", "Cra. 5 Sur # 22-09", TIENDA, "normal"],
  ["C007", "Minimercado La Pola", "Jairo Álvarez", "La Pola", "Calle 4 # 6-31", AUTO, "normal"],
  ["C008", "Panadería y Cafetería Trigo Dorado", "Martha Lucía Ávila", "Cádiz", "Cra. 5 # 38-17", REST, "frecuente"],
  ["C009", "Tienda El Vecino", "Luis Eduardo Triana", "Ricaurte", "Calle 19 Sur # 8-24", TIENDA, "normal"],
  ["C010", "Autoservicio La Gaviota", "Consuelo Varón", "La Gaviota", "Mz. C Casa 11", AUTO, "normal"],
  ["C011", "Cigarrería Ambalá", "Fernando Rubio", "Ambalá", "Cra. 14 # 67-02", TIENDA, "normal"],
  ["C012", "Restaurante Sazón Calentano", "Ernestina Guzmán", "Interlaken", "Cra. 6 # 26-40", REST, "normal"],
  ["C013", "Tienda Los Ocobos", "Edelmira Rondón", "Calambeo", "Calle 12 # 12-06", TIENDA, "normal"],
  ["C014", "Mercados del Salado", "Ángel María Cuéllar", "El Salado", "Cra. 8 # 146-30", AUTO, "frecuente"],
  ["C015", "Tienda Mi Cielo", "Yolanda Ortegón", "Topacio", "Mz. 8 Casa 22", TIENDA, "normal"],
  ["C016", "Distribuciones Picaleña", "Wilson Céspedes", "Picaleña", "Km 2 vía al aeropuerto, bodega 4", MAYOR, "frecuente"],
  ["C017", "Tienda La Bendición", "María del Carmen Ospina", "Varsovia", "Calle 71 # 2-15", TIENDA, "normal"],
  ["C018", "Fruver y Víveres El Campesino", "Pedro Nel Sánchez", "Piedra Pintada", "Cra. 5 # 44-63", AUTO, "normal"],
  ["C019", "Tienda El Porvenir", "Blanca Nieves Rivera", "Kennedy", "Cra. 7 Sur # 20-33", TIENDA, "normal"],
  ["C020", "Cafetería La Universitaria", "Camilo Andrés Sierra", "Cádiz", "Calle 42 # 4-80", REST, "normal"],
  ["C021", "Supertienda Espinal", "Armando Tafur", "Espinal Centro", "Cra. 6 # 9-45", AUTO, "frecuente"],
  ["C022", "Granero El Espinaluno", "Rigoberto Lozada", "Espinal Centro", "Calle 10 # 5-12", MAYOR, "frecuente"],
  ["C023", "Lechonería Doña Elvia", "Elvia Murillo", "Espinal Centro", "Cra. 5 # 12-70", REST, "normal"],
  ["C024", "Tienda La Estación", "Jorge Eliécer Devia", "San Rafael", "Calle 15 # 9-08", TIENDA, "normal"],
  ["C025", "Minimercado San Rafael", "Leidy Johana Góngora", "San Rafael", "Cra. 10 # 16-21", AUTO, "normal"],
  ["C026", "Autoservicio La Despensa Andina", "Nelson Arias", "Cajamarca Centro", "Cra. 6 # 7-16", AUTO, "frecuente"],
  ["C027", "Tienda El Alto de la Línea", "Omar Quimbayo", "Cajamarca Centro", "Calle 8 # 5-03", TIENDA, "normal"],
  ["C028", "Parador La Ceja", "Flor Alba Castaño", "La Ceja", "Vía Panamericana km 36", REST, "normal"],
  ["C029", "Tienda La Esperanza", "Aura María Díaz", "Ricaurte", "Calle 21 Sur # 7-40", TIENDA, "normal"],
  ["C030", "Tienda La Esperanza", "Saúl Buitrago", "Varsovia", "Calle 69 # 1-28", TIENDA, "normal"],
  ["C031", "Víveres El Triunfo", "Gustavo Reyes", "Centro", "Calle 18 # 2-61", TIENDA, "normal"],
  ["C032", "Mercado La 37", "Diana Marcela Prada", "Cádiz", "Calle 37 # 5-15", AUTO, "normal"],
  ["C033", "Mercado La 37 sede Jordán", "Diana Marcela Prada", "Jordán", "Calle 60 # 7-33", AUTO, "normal"],
  ["C-ÁVILA", "Tienda Ávila Hermanos", "Ramiro Ávila", "Belén", "Calle 8 # 5-27", TIENDA, "normal"],
  ["C035", "Tienda El Mirador", "Teresa Useche", "Calambeo", "Calle 15 # 14-02", TIENDA, "normal", SIN_MAPA],
  ["C036", "Tienda Las Brisas", "Olga Cifuentes", "Ambalá", "Cra. 13 # 63-18", TIENDA, "normal", { celular: "", telefono: "" }],
  ["C037", "Miscelánea La Económica", "Julio César Barreto", "Interlaken", "Cra. 7 # 29-11", TIENDA, "normal", { celular: "6082634518", telefono: "" }],
  ["C038", "Tienda Rincón Pijao", "Deisy Tique", "Picaleña", "Mz. A Casa 5", TIENDA, "normal", { canal: "", segmento: "" }],
  ["C039", "Tienda La Montaña", "Efraín Vargas", "El Salado", "Vereda Chembe, casa 2", TIENDA, { compras: 5 }, { ruta: "" }],
  ["C040", "Tienda El Descanso", "Nohora Gaitán", "Ambalá", "Vereda Ambalá parte alta", TIENDA, { compras: 3 }, { ruta: "" }],
  ["C041", "Kiosco Parque Deportivo", "Iván Darío Leal", "Varsovia", "Parque Deportivo, local 3", TIENDA, { compras: 6 }, { ruta: "" }],
  ["C042", "Casino Empresarial Buen Gusto", "Catalina Echeverry", "Picaleña", "Zona Industrial El Papayo, bodega 9", REST, "normal", { exige: "Factura electronica", razon_social: "Buen Gusto Alimentos S.A.S." }],
  ["C043", "Tienda Don Chucho", "Jesús Antonio Melo", "Kennedy", "Cra. 4 Sur # 19-50", TIENDA, { compras: 9, ultimaHace: 61 }],
  ["C044", "Tienda Santa Bárbara", "Bárbara Leyva", "La Pola", "Calle 2 # 7-14", TIENDA, { compras: 8, ultimaHace: 31 }],
  ["C045", "Salsamentaria El Buen Corte", "Rubén Darío Caicedo", "Centro", "Cra. 2 # 20-17", AUTO, { compras: 4, ultimaHace: 95 }],
  ["C046", "Tienda El Recuerdo", "Ligia Moncaleano", "Ricaurte", "Calle 17 Sur # 6-11", TIENDA, { compras: 7, ultimaHace: 120 }, { activo: false }],
  ["C047", "Billares La 15", "Carlos Julio Rojas", "Centro", "Calle 15 # 1-40", TIENDA, { compras: 2, ultimaHace: 200 }, { activo: false }],
  ["C048", "Tienda Nueva Ilusión", "Angie Paola Torres", "Topacio", "Mz. 3 Casa 9", TIENDA, { compras: 1, ultimaHace: 6 }],
  ["C049", "Heladería Copo de Nieve", "Sebastián Urueña", "Interlaken", "Cra. 5 # 27-09", REST, { compras: 2, ultimaHace: 17 }],
  ["C050", "Droguería y Variedades San Lucas", "Lucas Herrán", "Piedra Pintada", "Cra. 4 # 46-20", TIENDA, "nunca"],
  ["C051", "Tienda Villa Marín", "Marina Palomino", "Jordán", "Mz. 9 Casa 14, Jordán 7.ª etapa", TIENDA, "normal"],
  ["C052", "Tienda El Paisa", "Rodrigo Giraldo", "La Gaviota", "Mz. F Casa 2", TIENDA, "normal"],
  ["C053", "Tienda San Isidro", "Isidro Perdomo", "Espinal Centro", "Calle 7 # 3-19", TIENDA, "normal"],
  ["C054", "Estadero Puerto Arena", "Gloria Stella Oviedo", "San Rafael", "Vía Espinal–Coello km 3", REST, "normal"],
  ["C055", "Tienda La Palma", "Alba Luz Chacón", "Cajamarca Centro", "Cra. 4 # 5-38", TIENDA, "normal"],
  ["C056", "Víveres Don Tulio", "Tulio Aristizábal", "Cajamarca Centro", "Calle 6 # 6-22", TIENDA, "normal"],
  ["C057", "Autoservicio Los Mandarinos", "Patricia Lombo", "Varsovia", "Calle 77 # 4-06", AUTO, "normal"],
  ["C058", "Tienda El Trébol", "Óscar Zabala", "Cádiz", "Calle 35 # 6-44", TIENDA, "normal"],
  ["C059", "Pastelería Dulce Hogar", "Adriana Ñustes", "Interlaken", "Cra. 6 # 31-15", REST, "normal"],
  ["C060", "Tienda Bella Vista", "Nubia Hernández", "Belén", "Calle 5 # 2-09", TIENDA, "normal"],
  ["C061", "Tienda Los Primos", "Edwin Fabián Molina", "Topacio", "Mz. 15 Casa 1", TIENDA, "normal"],
  ["C062", "Merkafácil del Sur", "Dagoberto Charry", "Ricaurte", "Av. Ferrocarril # 21-60", AUTO, "frecuente"],
  ["C063", "Tienda La Milagrosa", "Inés Villanueva", "Kennedy", "Cra. 6 Sur # 24-12", TIENDA, "normal"],
  ["C064", "Comidas Rápidas El Tropezón", "Brayan Stiven Lugo", "Piedra Pintada", "Cra. 5 # 49-08", REST, "normal"],
  ["C065", "Depósito La Abundancia", "Álvaro Enciso", "Centro", "Cra. 1 # 19-30", MAYOR, "frecuente"],
  ["C066", "Tienda El Samán", "Mercedes Bocanegra", "San Rafael", "Cra. 12 # 14-05", TIENDA, "normal"],
  ["C067", "Tienda La Ilusión", "Gerardo Montaña", "El Salado", "Cra. 9 # 143-12", TIENDA, "normal"],
  ["C068", "Hotel y Restaurante Los Arrayanes", "Juliana Sarmiento", "Calambeo", "Av. Calambeo # 18-30", REST, "normal"],
  ["C069", "Tienda Punto Fresco", "Yeison Arley Mahecha", "La Gaviota", "Mz. K Casa 7", TIENDA, "normal"],
];

/** [code, company, contact, NIT, town] */
export type FilaProveedor = readonly [string, string, string, string, string];

/** Who is bought from and paid. */
// biome-ignore format: a table
export const PROVEEDORES: readonly FilaProveedor[] = [
  ["P001", "Molinos y Granos del Combeima S.A.S.", "Ricardo Umaña", "900417325", "Ibagué"],
  ["P002", "Oleoproductos del Magdalena S.A.", "Claudia Santofimio", "800236914", "Girardot"],
  ["P003", "Bebidas y Cafés del Tolima S.A.S.", "Felipe Jaramillo", "901128473", "Ibagué"],
  ["P004", "Confitería y Horneados La Abuela Ltda.", "Esperanza Trujillo", "809005182", "Espinal"],
  ["P005", "Industrias de Aseo Blancura S.A.S.", "Mauricio Salcedo", "900765031", "Bogotá"],
  ["P006", "Comercializadora Cuidado Diario S.A.S.", "Natalia Forero", "901340288", "Bogotá"],
];

/** Who is paid for services. */
// biome-ignore format: a table
export const PRESTADORES: readonly FilaProveedor[] = [
  ["S001", "Inmobiliaria Combeima Ltda.", "Hilda Robayo", "800512777", "Ibagué"],
  ["S002", "Servicios Integrados del Centro E.S.P.", "Línea de atención", "809300415", "Ibagué"],
  ["S003", "Estación y Taller La Variante S.A.S.", "Arnulfo Melo", "901277640", "Ibagué"],
  ["S004", "Papelería y Refrigerios Andina", "Sonia Parra", "65728119", "Ibagué"],
];
