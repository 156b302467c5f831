import type { Colecciones } from "#domain/colecciones";
import type { Canal, OpcionMaestro } from "#domain/configuracion/maestros";
import { encodeFields, type Fields, sameValue } from "#domain/documents";
import type { Numeracion } from "#domain/pedidos/numeracion";
import { aTexto } from "#domain/texto";
import { refuseFields } from "../documents/checks";
import { Refusal } from "../refusal";

type TextOf<Registro> = {
  [Campo in keyof Registro]-?: [Exclude<Registro[Campo], undefined | null>] extends [string] ? Campo : never;
}[keyof Registro];

/** For each field that holds a text, whether what a page writes there is made one. */
type Texts<Registro> = {
  readonly [Campo in TextOf<Registro>]: null extends Registro[Campo] ? "or null" | false : boolean;
};

type WrittenByPages =
  | "clientes"
  | "productos"
  | "usuarios"
  | "roles"
  | "ofertas"
  | "clientes_visitas"
  | "crm_actividades"
  | "clientes_comentarios"
  | "zonas_distribucion";

/**
 * What screens show, search and sort as texts, of the records that pages write themselves. False: the server writes it,
 * whatever a page sends.
 */
const TEXTS: { readonly [C in WrittenByPages]: Texts<Colecciones[C]> } = {
  clientes: {
    codigo: true,
    nombre: true,
    nombre_negocio: true,
    razon_social: true,
    nit: true,
    segmento: true,
    canal: true,
    exige: true,
    telefono: true,
    celular: true,
    correo: true,
    direccion: true,
    barrio: true,
    ciudad: true,
    departamento: true,
    region: true,
    vendedor: true,
    vendedor_id: true,
    ruta: true,
    zona: true,
    lista_precios: true,
    forma_de_pago_id: true,
    forma_pago: true,
    encargado_compras: true,
    horario_recepcion: true,
    gps_url: true,
    tipo_contacto: true,
    fecha_creacion: true,
    mercaderista_visita_fecha: true,
    mercaderista_visita_horario: true,
    mercaderista_visita_motivo: true,
    canal_origen: true,
    ultimo_visita: true,
    visitaPrevia: false,
    clientSaveRequestActorId: false,
    clientSaveRequestId: false,
    codigoClave: false,
    creditoUpdatedAt: false,
    saldoFavorUpdatedAt: false,
    updatedById: false,
    updatedByName: false,
    updatedByRole: false,
  },
  productos: {
    sku: true,
    nombre: true,
    descripcion: true,
    presentacion: true,
    categoria: true,
    linea: true,
    codigoBarras: true,
    empaque: true,
    categoria_id: true,
  },
  usuarios: {
    username: true,
    displayName: true,
    name: true,
    nombre: true,
    email: true,
    roleId: true,
    id: true,
    uid: true,
    userId: true,
    authUid: false,
    authEmail: false,
  },
  roles: {
    nombre: true,
    descripcion: true,
    id: true,
    tipo: true,
  },
  ofertas: {
    nombre: true,
    etiqueta: true,
    descripcion: true,
    beneficios_cliente: true,
    estrategia_id: true,
    tipo: true,
    fecha_inicio: true,
    fecha_fin: true,
    id: true,
    estado: true,
    aprobacion_estado: true,
    modo_concurrencia: true,
    operadorRegla: true,
    skuObsequio: true,
  },
  clientes_visitas: {
    clienteCodigo: true,
    clienteNombre: true,
    tipo: true,
    estado: true,
    fecha: true,
    hora: true,
    motivo: true,
    comentario: true,
    usuario: true,
    mercaderistaId: true,
    mercaderistaNombre: true,
    ruta: true,
    ciudad: true,
    status: true,
    fechaProgramada: true,
    horaProgramada: true,
    comentarioSolicitud: true,
    motivoSolicitud: true,
    rutaSolicitud: true,
    rutaComercialOrigen: true,
    crmActividadId: true,
    vendedorId: true,
    updatedById: true,
    updatedByNombre: true,
    usuarioId: "or null",
    asignadoPorId: "or null",
    asignadoPorNombre: "or null",
    asignadoPorRol: "or null",
    origenAsignacion: "or null",
    imageUrlAsignacion: "or null",
    imageUrl: "or null",
    completedById: false,
    completedByNombre: false,
    motivoNoVenta: false,
  },
  crm_actividades: {
    cliente_id: true,
    tipo: true,
    titulo: true,
    descripcion: true,
    horario: true,
    resultado: true,
    icon: true,
    color: true,
    estado_visita: true,
    imageUrl: true,
    visitaId: true,
    owner_id: "or null",
    owner_nombre: "or null",
    createdById: false,
    createdByNombre: false,
  },
  clientes_comentarios: {
    clienteCodigo: true,
    clienteNombre: true,
    comentario: true,
    estadoAnterior: false,
    estadoNuevo: false,
    facturaNum: false,
    fecha: false,
    origen: false,
    pedidoId: false,
    usuario: false,
    usuarioId: false,
    imageUrl: false,
    visitaId: false,
  },
  zonas_distribucion: {
    id: true,
    nombre: true,
    color: true,
  },
};

/** The entries of the company's lists. */
const ENTRIES: Texts<OpcionMaestro & Canal & Pick<Numeracion, "prefijo">> = {
  id: true,
  nombre: true,
  label: true,
  prefijo: true,
};

/** By collection and field, whether it may also be null. */
const FIELDS: ReadonlyMap<string, ReadonlyMap<string, boolean>> = new Map(
  Object.entries({ ...TEXTS, configuracion: ENTRIES }).map(([collection, fields]) => {
    const texts = Object.entries<boolean | "or null">(fields).filter(([, made]) => made !== false);
    // A client's form empties a field with null, and his readers know it.
    const mayBeNull = (made: boolean | "or null") => made === "or null" || collection === "clientes";
    return [collection, new Map(texts.map(([field, made]) => [field, mayBeNull(made)]))];
  }),
);

/**
 * A record as a page would write it, with texts where everybody counts on them, empty for none: one that held something else would
 * bring down the screens of the whole company. What an older record holds stays until it changes.
 */
export function withTexts(collection: string, before: Fields | null, after: Fields): Fields {
  const texts = [...(FIELDS.get(collection) ?? [])];
  const written = texts.flatMap(([field, mayBeNull]) => {
    const value = after[field];
    const stays = value === undefined || typeof value === "string" || (value === null && mayBeNull);
    return stays || sameValue(before?.[field], value) ? [] : [field];
  });
  if (written.some((field) => typeof (after[field] ?? "") === "object")) {
    refuseFields();
  }
  const record = { ...after, ...Object.fromEntries(written.map((field) => [field, aTexto(after[field])])) };
  if (FROM_THE_ROAD.includes(collection)) requireShort(before, record);
  return record;
}

/** One that was too long before may still be corrected. */
export function requireShort(before: Fields | null, after: Fields): void {
  if (lengthOf(after) <= LONGEST_RECORD || lengthOf(after) <= lengthOf(before)) return;
  throw new Refusal("invalid-argument", "El registro es demasiado largo. Acorta sus textos.");
}

/** Every device loads all of them, whoever wrote them: texts that have an end each may still be many. */
const FROM_THE_ROAD: readonly string[] = [
  "clientes",
  "clientes_visitas",
  "crm_actividades",
  "registros_rastreo",
];
const LONGEST_RECORD = 100_000;

function lengthOf(record: Fields | null): number {
  return record ? JSON.stringify(encodeFields(record)).length : 0;
}
