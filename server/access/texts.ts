import type { Cliente } from "#domain/clientes/cliente";
import type { EstrategiaComercial } from "#domain/comercial/registros";
import type { Canal, OpcionMaestro } from "#domain/configuracion/maestros";
import { type Fields, sameValue } from "#domain/documents";
import type { Usuario } from "#domain/identidad/usuario";
import type { Numeracion } from "#domain/pedidos/numeracion";
import type { Rol } from "#domain/permisos/roles";
import type { Producto } from "#domain/productos/producto";
import { aTexto } from "#domain/texto";
import type { ComentarioCliente, CrmActividad, VisitaCliente } from "#domain/visitas/registros";
import { refuseFields } from "../documents/checks";

type TextOf<Registro> = {
  [Campo in keyof Registro]-?: [Exclude<Registro[Campo], undefined>] extends [string] ? Campo : never;
}[keyof Registro];

const clientes: TextOf<Cliente>[] = [
  ...(["codigo", "nombre", "nombre_negocio", "razon_social", "nit", "segmento", "canal", "exige"] as const),
  ...(["telefono", "celular", "correo", "direccion", "barrio", "ciudad", "departamento", "region"] as const),
  ...([
    "vendedor",
    "vendedor_id",
    "ruta",
    "zona",
    "lista_precios",
    "forma_de_pago_id",
    "forma_pago",
  ] as const),
  ...(["encargado_compras", "horario_recepcion", "gps_url", "tipo_contacto", "fecha_creacion"] as const),
  ...(["mercaderista_visita_fecha", "mercaderista_visita_horario", "mercaderista_visita_motivo"] as const),
];
const productos: TextOf<Producto>[] = [
  ...([
    "sku",
    "nombre",
    "descripcion",
    "presentacion",
    "categoria",
    "linea",
    "codigoBarras",
    "empaque",
  ] as const),
];
const usuarios: TextOf<Usuario>[] = ["username", "displayName", "name", "nombre", "email", "roleId"];
const roles: TextOf<Rol>[] = ["nombre", "descripcion"];
const ofertas: TextOf<EstrategiaComercial>[] = [
  ...([
    "nombre",
    "etiqueta",
    "descripcion",
    "beneficios_cliente",
    "estrategia_id",
    "tipo",
    "fecha_inicio",
    "fecha_fin",
  ] as const),
];
const visitas: TextOf<VisitaCliente>[] = [
  ...(["clienteCodigo", "clienteNombre", "tipo", "estado", "fecha", "hora", "motivo", "comentario"] as const),
  ...(["usuario", "mercaderistaId", "mercaderistaNombre", "ruta", "ciudad"] as const),
];
const actividades: TextOf<CrmActividad>[] = [
  ...(["cliente_id", "tipo", "titulo", "descripcion", "horario", "resultado", "icon", "color"] as const),
];
const comentarios: TextOf<ComentarioCliente>[] = ["clienteCodigo", "clienteNombre", "comentario"];

/** The entries of the company's lists. */
const configuracion: TextOf<Required<OpcionMaestro & Canal & Numeracion>>[] = [
  "id",
  "nombre",
  "label",
  "prefijo",
];

/** What screens show, search and sort as texts, of the records that pages write themselves. */
const TEXTS: Readonly<Record<string, readonly string[]>> = {
  clientes,
  productos,
  usuarios,
  roles,
  ofertas,
  configuracion,
  clientes_visitas: visitas,
  crm_actividades: actividades,
  clientes_comentarios: comentarios,
};

/**
 * A record as a page would write it, with texts where everybody counts on them, empty for none: one that held something else would
 * bring down the screens of the whole company. What an older record holds stays until it changes.
 */
export function withTexts(collection: string, before: Fields | null, after: Fields): Fields {
  const texts = Object.hasOwn(TEXTS, collection) ? (TEXTS[collection] ?? []) : [];
  const written = texts.filter((field) => {
    const value = after[field];
    // A client's form empties a field with null, and his readers know it.
    if (value === undefined || (value === null && collection === "clientes")) return false;
    return typeof value !== "string" && !sameValue(before?.[field], value);
  });
  if (written.some((field) => typeof (after[field] ?? "") === "object")) {
    refuseFields();
  }
  return { ...after, ...Object.fromEntries(written.map((field) => [field, aTexto(after[field])])) };
}
