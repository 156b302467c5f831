import { type Cliente, nombreALaVista } from "#domain/clientes/cliente";
import { entradaRenombrada, nombreRepetido } from "#domain/configuracion/entradas";
import type { DocumentoDeConfiguracion } from "#domain/configuracion/permisos";
import { type DocumentRecord, type Fields, isFields, type Value } from "#domain/documents";
import { claveDeLista } from "#domain/pedidos/precios";
import type { Producto } from "#domain/productos/producto";
import { normalizarConfiguracionCaja } from "#domain/punto-venta/caja";
import { comoRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import type { Transaction } from "../../documents/transaction";
import { Refusal } from "../../refusal";

/** Other records hold the names of a list's entries: under a new one, or none, they would stand for something else. */
export async function keepNamesInUse(
  documento: DocumentoDeConfiguracion,
  before: Fields | null,
  after: Fields,
  tx: Transaction,
): Promise<void> {
  const renombrada = entradaRenombrada(documento, before, after);
  if (renombrada) {
    const motivo = `Otros registros guardan el nombre "${aTexto(renombrada.nombre)}". Para cambiarlo, crea uno nuevo.`;
    throw new Refusal("failed-precondition", motivo);
  }
  const repetido = nombreRepetido(documento, before, after);
  if (repetido !== undefined) {
    throw new Refusal("already-exists", `La lista ya tiene "${repetido}".`);
  }
  const deClientes = EN_CLIENTES[documento];
  if (deClientes) await keepWhatClientsHave(deClientes, before, after, tx);
  const deCajas = EN_CAJAS[documento];
  if (deCajas) await keepWhatTillsHave(deCajas, before, after, tx);
  if (documento === "listasPrecios") await forgetPrices(before, after, tx);
}

/** A price list takes its prices along: one made later under its name would sell at what things cost back then. */
async function forgetPrices(before: Fields | null, after: Fields, tx: Transaction): Promise<void> {
  const quedan = entriesOf(after).flatMap(clavesDe);
  const idas = entriesOf(before)
    .flatMap(clavesDe)
    .filter((clave) => !quedan.includes(clave));
  if (idas.length === 0) return;
  for (const { id, data } of await tx.query({ collection: "productos" })) {
    const { precios = {} } = comoRegistro<Producto>(id, data);
    const en = (listas: readonly string[]) => new Set(listas.map((lista) => claveDeLista(precios, lista)));
    const [viejas, vigentes] = [en(idas), en(quedan)];
    const siguen = Object.entries(precios).filter(([clave]) => !viejas.has(clave) || vigentes.has(clave));
    // What has no other price goes on being sold at this one.
    if (siguen.length === 0 || siguen.length === Object.keys(precios).length) continue;
    tx.update("productos", id, { precios: Object.fromEntries(siguen) });
  }
}

interface ListaDeClientes {
  /** Where a client holds the id or the name of an entry. */
  campo: keyof Cliente;
  motivo: (quien: string, nombre: string) => string;
}

/** The lists by which clients are described: without their entry they would be billed, visited or counted otherwise. */
const EN_CLIENTES: { readonly [documento in DocumentoDeConfiguracion]?: ListaDeClientes } = {
  listasPrecios: {
    campo: "lista_precios",
    motivo: (quien, nombre) =>
      `${quien} compra por la lista "${nombre}". Da antes otra lista a sus clientes.`,
  },
  maestroRutas: {
    campo: "ruta",
    motivo: (quien, nombre) => `${quien} está en la ruta "${nombre}". Da antes otra ruta a sus clientes.`,
  },
  maestroSegmentos: {
    campo: "segmento",
    motivo: (quien, nombre) => `${quien} es del segmento "${nombre}". Da antes otro a sus clientes.`,
  },
  maestroCanales: {
    campo: "canal",
    motivo: (quien, nombre) => `${quien} es del canal "${nombre}". Da antes otro a sus clientes.`,
  },
  maestroFormasPago: {
    campo: "forma_de_pago_id",
    motivo: (quien, nombre) => `${quien} paga con "${nombre}". Da antes otra forma de pago a sus clientes.`,
  },
};

async function keepWhatClientsHave(
  { campo, motivo }: ListaDeClientes,
  before: Fields | null,
  after: Fields,
  tx: Transaction,
): Promise<void> {
  const quedan = new Set(entriesOf(after).flatMap(clavesDe));
  for (const entrada of entriesOf(before)) {
    const value = clavesDe(entrada).filter((clave) => !quedan.has(clave));
    if (value.length === 0) continue;
    const filters = [{ field: campo, operator: "in", value } as const];
    const [suyo] = await tx.query({ collection: "clientes", filters, limit: 1 });
    const cliente = suyo ?? (campo === "lista_precios" ? await buysBy(value, [...quedan], tx) : undefined);
    if (!cliente) continue;
    const quien = nombreALaVista(comoRegistro<Cliente>(cliente.id, cliente.data), cliente.id);
    throw new Refusal("failed-precondition", motivo(quien, clavesDe(entrada).at(-1) ?? ""));
  }
}

/** A client who buys by one of these lists, however his record writes it: its prices go with it, and are found so. */
async function buysBy(
  idas: readonly string[],
  quedan: readonly string[],
  tx: Transaction,
): Promise<DocumentRecord | undefined> {
  const clientes = await tx.query({ collection: "clientes" });
  return clientes.find(({ data }) => {
    const suya = { [aTexto(data.lista_precios)]: 0 };
    const es = (lista: string) => claveDeLista(suya, lista) !== undefined;
    return idas.some(es) && !quedan.some(es);
  });
}

type LeerDeCaja = (configuracion: ReturnType<typeof normalizarConfiguracionCaja>) => string;

/**
 * Without its price list a till sells nothing; without its numbering, or when that is switched off, its invoices go on under
 * another prefix.
 */
const EN_CAJAS: { readonly [documento in DocumentoDeConfiguracion]?: LeerDeCaja } = {
  listasPrecios: ({ ventas }) => ventas.listaPrecioId,
  maestroNumeraciones: ({ facturacion }) => facturacion.numeracionId,
};

async function keepWhatTillsHave(
  leer: LeerDeCaja,
  before: Fields | null,
  after: Fields,
  tx: Transaction,
): Promise<void> {
  const quedan = entriesById(after);
  const sigue = (id: string, { activa }: Fields) => {
    const entrada = quedan.get(id);
    return entrada !== undefined && (activa !== true || entrada.activa === true);
  };
  const perdidas = new Set(
    [...entriesById(before)].flatMap(([id, entrada]) => (sigue(id, entrada) ? [] : [id])),
  );
  if (perdidas.size === 0) return;
  for (const { data } of await tx.query({ collection: "pos_cajas" })) {
    if (!perdidas.has(leer(normalizarConfiguracionCaja(data)))) continue;
    throw new Refusal("failed-precondition", `La usa ${aTexto(data.nombre)}. Dale antes otra a esa caja.`);
  }
}

function entriesById(documento: Fields | null): Map<string, Fields> {
  const conId = entriesOf(documento)
    .filter(isFields)
    .filter(({ id }) => aTexto(id) !== "");
  return new Map(conId.map((entrada) => [aTexto(entrada.id), entrada]));
}

function entriesOf(documento: Fields | null): readonly Value[] {
  const lista = documento?.items ?? documento?.numeraciones;
  return Array.isArray(lista) ? lista : [];
}

/** What other records may know an entry by: its id, and last its name. The oldest are bare names. */
function clavesDe(entrada: Value): string[] {
  const { id, nombre, label } = isFields(entrada) ? entrada : { id: "", nombre: entrada, label: "" };
  return [aTexto(id), aTexto(nombre) || aTexto(label)].filter((clave) => clave !== "");
}
