/*
 * Turns the rows of a client list into what is to be stored. The column readers first gather the
 * cells of a row in a partial Cliente. For a stored client cambiosDeConocido then returns just the
 * fields that differ, and for a new one clienteNuevo completes the row with the form's defaults.
 * Both go through revisados, conSuLugar and conListas in that order, so values are checked before
 * places and list entries are looked up. What can't be accepted is thrown as a RuleFailure with a
 * sentence for the user.
 */
import type { Cliente } from "../clientes/cliente";
import {
  camposFaltantes,
  clienteInicial,
  esTelefono,
  type FormularioCliente,
  type MaestrosDeCliente,
  type OpcionMaestro,
  type OpcionVendedor,
  propuestosDeCliente,
  resolverOpcionPorIdONombre,
  terminarFormulario,
} from "../clientes/formulario";
import type { Canal } from "../configuracion/maestros";
import { isDocumentId } from "../documentId";
import { camposDeEnlace } from "../mapas/enlaceMapa";
import { RuleFailure } from "../ruleFailure";
import { plegar } from "../texto";
import type { Dia } from "../tiempo";
import { leerCantidad, leerCodigo, leerSiNo } from "./celdas";
import { type Columna, motivoDe } from "./filas";

type Leer = Columna<Cliente>["leer"];

type CampoDeTexto =
  | "nombre"
  | "nombre_negocio"
  | "direccion"
  | "barrio"
  | "ciudad"
  | "departamento"
  | "ruta"
  | "segmento"
  | "canal"
  | "lista_precios"
  | "forma_de_pago_id"
  | "vendedor"
  | "correo"
  | "encargado_compras"
  | "horario_recepcion"
  | "gps_url"
  | "nit"
  | "celular"
  | "telefono"
  | "exige";

/**
 * Stores the cell as it stands. Checks wait for revisados and conListas, because here it isn't
 * known whether the client already holds the value.
 */
const texto =
  (campo: CampoDeTexto): Leer =>
  (celda, cliente) => ({ ...cliente, [campo]: celda });

/** The names of the clients file are among them: what was downloaded can be loaded again. */
export const COLUMNAS_DE_CLIENTES: readonly Columna<Cliente>[] = [
  {
    titulo: "Código",
    tambien: ["Código cliente"],
    // Shortened codes such as "7,70981E+12" must be refused here: REVISIONES has no entry for the
    // code.
    leer: (celda, cliente) => ({ ...cliente, codigo: leerCodigo(celda) }),
  },
  { titulo: "Nombre", tambien: ["Cliente"], leer: texto("nombre") },
  { titulo: "Negocio", tambien: ["nombre_negocio", "Nombre del negocio"], leer: texto("nombre_negocio") },
  { titulo: "NIT", tambien: ["Cédula", "NIT o cédula", "Identificación"], leer: texto("nit") },
  { titulo: "Celular", leer: texto("celular") },
  { titulo: "Teléfono", leer: texto("telefono") },
  { titulo: "Correo", tambien: ["Email"], leer: texto("correo") },
  { titulo: "Dirección", leer: texto("direccion") },
  { titulo: "Barrio", leer: texto("barrio") },
  { titulo: "Ciudad", tambien: ["Municipio"], leer: texto("ciudad") },
  { titulo: "Departamento", leer: texto("departamento") },
  { titulo: "Ruta", leer: texto("ruta") },
  { titulo: "Vendedor", leer: texto("vendedor") },
  { titulo: "Segmento", leer: texto("segmento") },
  { titulo: "Canal", leer: texto("canal") },
  { titulo: "Lista de precios", tambien: ["lista_precios", "Lista"], leer: texto("lista_precios") },
  { titulo: "Forma de pago", tambien: ["forma_de_pago_id"], leer: texto("forma_de_pago_id") },
  { titulo: "Encargado de compras", tambien: ["encargado_compras"], leer: texto("encargado_compras") },
  { titulo: "Horario de recepción", tambien: ["horario_recepcion"], leer: texto("horario_recepcion") },
  { titulo: "Exige", leer: texto("exige") },
  { titulo: "Ubicación", tambien: ["gps_url"], leer: texto("gps_url") },
  {
    titulo: "Días entre visitas",
    tambien: ["frecuencia_dias", "Frecuencia"],
    // Must become a number here, since esLoMismo compares strictly: a stored 8 equals 8, but not
    // "8".
    leer: (celda, cliente) => ({ ...cliente, frecuencia_dias: leerCantidad(celda) }),
  },
  {
    titulo: "Activo",
    tambien: ["Estado"],
    leer: (celda, cliente) => ({ ...cliente, activo: leerSiNo(celda) }),
  },
];

/**
 * Cells are matched through plegar, but stored in exactly this spelling.
 */
const EXIGENCIAS = ["Remision", "Factura electronica"];

/**
 * What must be right of what a row says anew. What a client holds already may stay as it is: a downloaded list can be
 * loaded again, whatever older hands have left in it.
 */
const REVISIONES: readonly [
  campo: "nit" | "telefono" | "celular" | "exige",
  titulo: string,
  revisar: Revisar,
][] = [
  ["nit", "NIT", leerCodigo],
  ["telefono", "Teléfono", leerCodigo],
  [
    "celular",
    "Celular",
    (celda) => {
      // leerCodigo goes first, so that a number the spreadsheet has shortened is refused for its
      // lost digits and not as incomplete.
      if (esTelefono(leerCodigo(celda))) return celda;
      throw new RuleFailure(`«${celda}» no es un número completo.`);
    },
  ],
  [
    "exige",
    "Exige",
    (celda) => {
      const exige = EXIGENCIAS.find((una) => plegar(una) === plegar(celda));
      if (exige) return exige;
      throw new RuleFailure(`«${celda}» no se entiende. Escribe ${EXIGENCIAS.join(" o ")}.`);
    },
  ],
];

/**
 * Returns the value to store, which may differ from the cell, or throws a RuleFailure with the
 * reason.
 */
type Revisar = (celda: string) => string;

/** All that is wrong is told at once, each with the title above it. */
function revisados(fila: Cliente): Cliente {
  const motivos: string[] = [];
  const cliente = { ...fila };
  for (const [campo, titulo, revisar] of REVISIONES) {
    const celda = fila[campo];
    // The row says nothing of this field, or distintos has dropped it because the client holds the
    // same.
    if (celda === undefined) continue;
    // motivoDe catches only a RuleFailure, so the loop goes on to the next field; other errors
    // still break out.
    const motivo = motivoDe(() => {
      cliente[campo] = revisar(celda);
    });
    if (motivo) motivos.push(`${titulo}: ${motivo}`);
  }
  if (motivos.length > 0) throw new RuleFailure(motivos.join(" "));
  return cliente;
}

/** The lists that a client's record names entries of. */
export interface ListasDeClientes extends MaestrosDeCliente {
  /**
   * May be empty: conListas then keeps the channel as the row wrote it.
   */
  canales: readonly Canal[];
  vendedores: readonly OpcionVendedor[];
}

/** What must be written of a known client. What he holds already may stay, whatever the lists say now. */
export function cambiosDeConocido(conocido: Cliente, fila: Cliente, listas: ListasDeClientes): Cliente {
  // The code says whose row this is, so it is never among the changes.
  const { codigo: _codigo, ...dichos } = fila;
  // Runs twice. The first pass drops what he already holds before it is checked: a stored route
  // "Norte" that has left the list doesn't make a row with "Norte" fail. The second drops what
  // turns out equal once list entries have been resolved.
  const distintos = (campos: Cliente): Cliente =>
    Object.fromEntries(
      Object.entries(campos).filter(([campo, valor]) => !esLoMismo(Reflect.get(conocido, campo), valor)),
    );
  // "credito" is what he has as "fp-2": that shows only when the lists have been asked.
  return distintos(conListas(conSuLugar(revisados(distintos(dichos)), conocido), listas));
}

/**
 * Adds the fields that camposDeEnlace gets from the link. It is given the known client too, so
 * that a link without coordinates can fall back on the place he has.
 */
function conSuLugar(fila: Cliente, conocido?: Cliente): Cliente {
  return fila.gps_url === undefined ? fila : { ...fila, ...camposDeEnlace(fila.gps_url, conocido) };
}

/**
 * Only the stored side is trimmed: "Norte " in the record equals "Norte" in the row, which then
 * changes nothing.
 */
function esLoMismo(guardado: unknown, dicho: unknown): boolean {
  return guardado === dicho || (typeof guardado === "string" && guardado.trim() === dicho);
}

/** A new client as the form would make him of the same answers. */
export function clienteNuevo(
  fila: Cliente,
  listas: ListasDeClientes,
  { hoy, ahora }: { hoy: Dia; ahora: number },
): FormularioCliente {
  const { codigo = "", nombre = "", nombre_negocio = "" } = fila;
  if (codigo === "") throw new RuleFailure("Falta el código.");
  if (!isDocumentId(codigo)) throw new RuleFailure(`El código ${codigo} tiene caracteres no permitidos.`);
  // Later spreads win: the defaults, then what the lists propose, then the row. The two names
  // stand in for each other, so a row with only Negocio "La Esquina" gets that as its nombre too.
  // The last three lines must stay below the row's spread, or an empty name in it would replace
  // them.
  const formulario = {
    ...clienteInicial(hoy),
    ...propuestosDeCliente(listas),
    ...conListas(conSuLugar(revisados(fila)), listas),
    nombre: nombre || nombre_negocio,
    nombre_negocio: nombre_negocio || nombre,
    barrio: fila.barrio || "Sin Barrio",
  };
  // Asked after the defaults are in, so only what neither the row nor they supply is reported.
  const faltan = camposFaltantes(formulario, "FULL");
  if (faltan.length > 0) throw new RuleFailure(`Faltan datos: ${faltan.join(", ")}.`);
  return terminarFormulario(formulario, { forma: "FULL", original: null, hoy, ahora });
}

/** Routes, segments and channels are stored by name, price lists and forms of payment by id, sellers by both. */
function conListas(fila: Cliente, listas: ListasDeClientes): Cliente {
  // elegida compares by nombre, so a channel without one takes part under its label.
  const canales = listas.canales.map(({ nombre, label, id }) => ({ id, nombre: nombre || label }));
  // Looked up once, outside the object, because it fills two fields that must name the same
  // seller.
  const vendedor = elegida("vendedor", fila.vendedor, listas.vendedores);
  // An empty or missing value spreads nothing, so no key is added for it. Text that matches no
  // entry doesn't get as far as "?.": elegida has thrown by then.
  return {
    ...fila,
    ...(fila.ruta && { ruta: elegida("ruta", fila.ruta, listas.rutas)?.nombre }),
    ...(fila.segmento && { segmento: elegida("segmento", fila.segmento, listas.segmentos)?.nombre }),
    // A company without channels of its own takes any.
    ...(fila.canal && canales.length > 0 && { canal: elegida("canal", fila.canal, canales)?.nombre }),
    ...(fila.lista_precios && {
      lista_precios: elegida("lista de precios", fila.lista_precios, listas.listasDePrecios)?.id,
    }),
    ...(fila.forma_de_pago_id && {
      forma_de_pago_id: elegida("forma de pago", fila.forma_de_pago_id, listas.formasDePago)?.id,
    }),
    ...(vendedor && { vendedor: vendedor.nombre, vendedor_id: vendedor.id }),
  };
}

/**
 * Undefined means only that nothing was written; text without a match throws. The folded
 * comparison steps in when the lookup by id or name finds nothing.
 */
function elegida<Opcion extends OpcionMaestro>(
  nombre: string,
  escrito: string | undefined,
  opciones: readonly Opcion[],
): Opcion | undefined {
  if (!escrito) return undefined;
  const buscado = plegar(escrito);
  const encontrada =
    resolverOpcionPorIdONombre(escrito, opciones) ??
    opciones.find((opcion) => plegar(opcion.nombre) === buscado);
  if (encontrada) return encontrada;
  throw new RuleFailure(`No existe «${escrito}» como ${nombre}.`);
}
