import { ID_REFUSED, isDocumentId } from "../documentId";
import { sameValue } from "../documents";
import { resolveClientCoordinates } from "../mapas/enlaceMapa";
import { aTexto, compararTextos, plegar, primerTexto } from "../texto";
import { type Dia, esDia } from "../tiempo";
import { type Cliente, claveDeCodigo, esSoloContacto, tieneListaFija } from "./cliente";
import { isMeaningfulNit } from "./identificadores";
import { classifyClientSegment } from "./segmento";

/** The record that the client form holds while it is filled in. */
export type FormularioCliente = Cliente & { id?: string };

/** The whole form of a client, or the short one of a beneficiary or provider. */
export type FormaCliente = "FULL" | "CONTACT";

export interface OpcionMaestro {
  id?: string;
  nombre?: string;
}

export interface OpcionVendedor extends OpcionMaestro {
  username?: string;
}

export function clienteInicial(hoy: Dia): FormularioCliente {
  return {
    codigo: "",
    nombre: "",
    nombre_negocio: "",
    nit: "",
    segmento: "MINORISTA",
    canal: "",
    telefono: "",
    celular: "",
    direccion: "",
    ciudad: "",
    departamento: "",
    region: "",
    vendedor: "",
    lista_precios: "PRECIO_BASE",
    dias_credito: 0,
    cupo_credito: 0,
    forma_pago: "CONTADO",
    forma_de_pago_id: "fp-1",
    gps_url: "",
    es_mayorista: false,
    es_proveedor: false,
    barrio: "",
    activo: true,
    exige: "Remision",
    frecuencia_dias: 15,
    ultimo_visita: hoy,
    ticket_promedio: 0,
    encargado_compras: "",
    horario_recepcion: "",
    ruta: "",
    zona: "",
    correo: "",
  };
}

/** The lists of the company that a client's record names entries of. */
export interface MaestrosDeCliente {
  rutas: readonly OpcionMaestro[];
  segmentos: readonly OpcionMaestro[];
  listasDePrecios: readonly OpcionMaestro[];
  formasDePago: readonly OpcionMaestro[];
}

/**
 * What a new client begins with. It stands in the company's own lists: a name that none of them has would pass for an
 * answer, and at the till such a client has no prices. Where there is only one thing to choose, nobody has to.
 */
export function propuestosDeCliente(maestros: MaestrosDeCliente): Cliente {
  const { rutas, segmentos, listasDePrecios, formasDePago } = maestros;
  const usual = clienteInicial("");
  const unica = (opciones: readonly OpcionMaestro[]) => (opciones.length === 1 ? opciones[0] : undefined);
  const segmento = resolverOpcionPorIdONombre(usual.segmento, segmentos) ?? unica(segmentos);
  const lista = resolverOpcionPorIdONombre(usual.lista_precios, listasDePrecios) ?? listasDePrecios[0];
  const forma = resolverOpcionPorIdONombre(usual.forma_de_pago_id, formasDePago) ?? formasDePago[0];
  return {
    ruta: unica(rutas)?.nombre ?? "",
    segmento: segmento?.nombre ?? "",
    lista_precios: lista?.id ?? "",
    forma_de_pago_id: forma?.id ?? "",
  };
}

/**
 * The price list of a client for whom nobody may choose one: his own, and the first of the company for who has none. Else
 * everybody who enters a client, or corrects him, could decide at which prices he sells to him.
 */
export function listaQueLeToca(guardado: Cliente | null, listasDePrecios: readonly OpcionMaestro[]): string {
  const suya = guardado && tieneListaFija(guardado) ? aTexto(guardado.lista_precios) : "";
  return suya || (listasDePrecios[0]?.id ?? "");
}

/** The form of a new record, begun with what is known already. */
export function formularioNuevo(
  hoy: Dia,
  maestros: MaestrosDeCliente,
  nombre = "",
  contacto: Cliente = {},
): FormularioCliente {
  const conocido = contacto.nombre?.trim() || nombre;
  return {
    ...clienteInicial(hoy),
    ...propuestosDeCliente(maestros),
    ...contacto,
    nombre: conocido,
    nombre_negocio: contacto.nombre_negocio?.trim() || conocido,
    nit: contacto.nit?.trim() ?? "",
    correo: contacto.correo?.trim() ?? "",
  };
}

const TEXTOS_DEL_FORMULARIO = [
  "codigo",
  "nombre",
  "nombre_negocio",
  "nit",
  "celular",
  "correo",
  "direccion",
  "ciudad",
  "barrio",
  "segmento",
  "encargado_compras",
  "gps_url",
  "horario_recepcion",
  "ruta",
  "zona",
  "lista_precios",
] as const;

/**
 * The form of an existing client. Sellers were once stored by their id, and some have another name by now: the form
 * shows and keeps the one that goes with the id.
 */
export function formularioDeCliente(
  cliente: FormularioCliente,
  maestros: { formasDePago: readonly OpcionMaestro[]; vendedores: readonly OpcionVendedor[] },
  { hoy, ahora }: { hoy: Dia; ahora: number },
): FormularioCliente {
  const textos = Object.fromEntries(
    TEXTOS_DEL_FORMULARIO.map((campo) => [campo, primerTexto(cliente, [campo])]),
  );
  const conId = (buscado = "") => maestros.vendedores.find(({ id }) => id !== undefined && id === buscado);
  const vendedor = conId(cliente.vendedor) ?? conId(cliente.vendedor_id);
  return {
    ...clienteInicial(hoy),
    ...cliente,
    ...textos,
    activo: cliente.activo ?? true,
    exige: cliente.exige || "Remision",
    forma_de_pago_id: cliente.forma_de_pago_id || maestros.formasDePago[0]?.id || "fp-1",
    latitud: cliente.latitud ?? cliente.gps_lat,
    longitud: cliente.longitud ?? cliente.gps_lon,
    canal: cliente.canal?.trim() || classifyClientSegment(cliente, ahora),
    frecuencia_dias: cliente.frecuencia_dias || 15,
    ultimo_visita: cliente.ultimo_visita || "N/A",
    ticket_promedio: cliente.ticket_promedio ?? 0,
    vendedor: vendedor ? vendedor.nombre || vendedor.username : cliente.vendedor,
    vendedor_id: vendedor ? vendedor.id : cliente.vendedor_id,
  };
}

/** An option by its id, else by its name when only one is called so. */
export function resolverOpcionPorIdONombre<Opcion extends OpcionMaestro>(
  valor: string | undefined,
  opciones: readonly Opcion[],
): Opcion | undefined {
  const buscado = valor?.trim() ?? "";
  if (buscado === "") return undefined;
  const porId = opciones.find(({ id }) => id === buscado);
  if (porId) return porId;
  const nombre = buscado.toUpperCase();
  const porNombre = opciones.filter((opcion) => opcion.nombre?.trim().toUpperCase() === nombre);
  return porNombre.length === 1 ? porNombre[0] : undefined;
}

/** What must be filled in, with the names that the warning uses, in its order. */
const REQUERIDOS: Readonly<Record<FormaCliente, readonly (readonly [keyof Cliente, string])[]>> = {
  CONTACT: [
    ["nit", "NIT o cédula"],
    ["nombre", "Nombre o razón social"],
  ],
  FULL: [
    ["codigo", "Código"],
    ["nombre", "Nombre"],
    ["nombre_negocio", "Negocio"],
    ["segmento", "Segmento"],
    ["nit", "NIT"],
    ["celular", "Celular"],
    ["direccion", "Dirección"],
    ["ciudad", "Ciudad"],
    ["ruta", "Ruta"],
    ["lista_precios", "Lista de Precios"],
    ["vendedor", "Vendedor"],
    ["barrio", "Barrio"],
  ],
};

/** The fields that still have to be filled in, each with its name. */
export function requeridosVacios(
  formulario: FormularioCliente,
  forma: FormaCliente,
): (readonly [campo: keyof Cliente, label: string])[] {
  return REQUERIDOS[forma].filter(([campo]) => {
    const texto = primerTexto(formulario, [campo]);
    return texto === "" || (campo === "ruta" && sinRuta(texto));
  });
}

export function camposFaltantes(formulario: FormularioCliente, forma: FormaCliente): string[] {
  return requeridosVacios(formulario, forma).map(([, label]) => label);
}

export function sinRuta(ruta: string | undefined): boolean {
  return ruta?.trim().toUpperCase() === "SIN RUTA";
}

/** Whether somebody can be called there. Names and extensions beside the number are fine. */
export function esTelefono(texto: string): boolean {
  return texto.replace(/\D/g, "").length >= 7;
}

/**
 * Why a code can't be given to a new client; null when it can. A code already in use would overwrite the client
 * that has it, and a code is an address in the database as well.
 */
export function motivoCodigoRechazado(codigo: string, clientes: readonly Cliente[]): string | null {
  const recortado = codigo.trim();
  if (!isDocumentId(recortado)) return ID_REFUSED;
  const clave = claveDeCodigo(recortado);
  const ocupado = clientes.some(({ codigo: otro }) => claveDeCodigo(otro) === clave);
  return ocupado ? `Ya existe un cliente con el código ${recortado}.` : null;
}

/**
 * The next free code of the same kind, such as C251 after a C001 that is taken; empty for codes without a number. Without a
 * code, of the kind that most clients have.
 */
export function siguienteCodigoLibre(codigo: string, clientes: readonly Cliente[]): string {
  const anterior = codigo.trim() || ultimoCodigo(clientes);
  const [, letras = "", cifras = ""] = /^(.*?)(\d{1,12})$/.exec(anterior) ?? [];
  if (cifras === "") return "";
  const ocupados = new Set(clientes.map((cliente) => claveDeCodigo(cliente.codigo)));
  for (let numero = Number(cifras) + 1; ; numero += 1) {
    const siguiente = letras + String(numero).padStart(cifras.length, "0");
    if (!ocupados.has(claveDeCodigo(siguiente))) return siguiente;
  }
}

function ultimoCodigo(clientes: readonly Cliente[]): string {
  const clases = new Map<string, { cuantos: number; numero: number; codigo: string }>();
  for (const cliente of clientes) {
    const codigo = cliente.codigo?.trim() ?? "";
    // Longer numbers are those of documents and telephones.
    const [, letras, cifras] = /^(\D*)(\d{1,6})$/.exec(codigo) ?? [];
    if (letras === undefined || esSoloContacto(cliente)) continue;
    const clase = clases.get(letras) ?? { cuantos: 0, numero: -1, codigo };
    const numero = Number(cifras);
    const ultimo = numero > clase.numero ? { numero, codigo } : clase;
    clases.set(letras, { ...ultimo, cuantos: clase.cuantos + 1 });
  }
  const [usual] = [...clases.values()].sort((a, b) => b.cuantos - a.cuantos);
  return usual?.codigo ?? "C000";
}

interface Guardado {
  forma: FormaCliente;
  /** The record as it was; null while one is created. */
  original: Cliente | null;
  /** Id of the price list with which a contact becomes a client; absent when none does. */
  convertirConLista?: string;
  hoy: Dia;
  ahora: number;
}

/** The record to be saved, made from a complete form. */
export function terminarFormulario(formulario: FormularioCliente, guardado: Guardado): FormularioCliente {
  const { forma, original, convertirConLista, hoy, ahora } = guardado;
  const registro: FormularioCliente = {
    ...(forma === "CONTACT" ? terminarContacto(formulario, hoy, ahora) : formulario),
    ...(forma === "FULL" && !original ? { tipo_contacto: "CLIENTE" } : {}),
    ...(convertirConLista === undefined
      ? {}
      : { tipo_contacto: "CLIENTE", es_proveedor: false, lista_precios: convertirConLista }),
  };

  const tecleado = registro.codigo?.trim();
  const id = (original ? registro.id : tecleado) || tecleado;
  const canal = registro.canal?.trim() ?? "";
  const canalElegido = canal !== "" && compararTextos(canal, original?.canal?.trim() ?? "") !== 0;
  const { ultimo_visita, ...resto } = registro;
  return {
    ...resto,
    id,
    codigo: tecleado || id,
    barrio: registro.barrio || "Sin Barrio",
    ...(canalElegido || (canal !== "" && !original) ? { canal_origen: "MANUAL" } : {}),
    // The form shows "N/A" for a client never visited. Stored, it would read as a visit on no known day.
    ...(esDia(ultimo_visita) ? { ultimo_visita } : {}),
  };
}

function terminarContacto(formulario: FormularioCliente, hoy: Dia, ahora: number): FormularioCliente {
  const codigo = formulario.codigo || codigoDeContacto(formulario.nit ?? "", ahora);
  return {
    ...clienteInicial(hoy),
    ...formulario,
    codigo,
    id: codigo,
    nombre_negocio: formulario.nombre_negocio || formulario.nombre,
    tipo_contacto: "BENEFICIARIO_PROVEEDOR",
    es_proveedor: true,
    activo: true,
    frecuencia_dias: 0,
    ticket_promedio: 0,
    ultimo_visita: "",
  };
}

/** Contacts get their code from their NIT, so that nobody has to think of one. "S/N" would be one code for many. */
function codigoDeContacto(nit: string, ahora: number): string {
  const limpio = isMeaningfulNit(nit) ? nit.replace(/[^\w-]/g, "").slice(0, 40) : "";
  return `CONTACTO-${limpio || ahora}`;
}

/** What the provider switch changes. Off, a contact becomes an ordinary client. */
export function marcarProveedor(
  { tipo_contacto: tipo }: FormularioCliente,
  esProveedor: boolean,
): Partial<FormularioCliente> {
  const eraContacto = !esProveedor && tipo === "BENEFICIARIO_PROVEEDOR";
  return { es_proveedor: esProveedor, ...(eraContacto ? { tipo_contacto: "CLIENTE" } : {}) };
}

/** Whether a client got another address while his place on the map stayed, so that drivers would go to the old one. */
export function cambiaSoloLaDireccion(antes: Cliente, despues: Cliente): boolean {
  const lugar = resolveClientCoordinates(antes);
  const seMueve = (["direccion", "ciudad"] as const).some(
    (campo) => plegar(antes[campo]) !== plegar(despues[campo]),
  );
  return seMueve && lugar !== null && sameValue(lugar, resolveClientCoordinates(despues));
}
