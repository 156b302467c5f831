import { SIN_CREDITO } from "#domain/cartera/configuracionCredito";
import type { EstadoFacturaCredito } from "#domain/cartera/facturaCredito";
import {
  type Cliente,
  claveDeCodigo,
  esSoloContacto,
  nombreALaVista,
  PONE_PRECIOS,
  seLeVende,
  tieneListaFija,
} from "#domain/clientes/cliente";
import { listaQueLeToca, type OpcionMaestro } from "#domain/clientes/formulario";
import type { FieldIn } from "#domain/colecciones";
import { costosDeCompra } from "#domain/compras/costos";
import type { FacturaCompra } from "#domain/compras/facturaCompra";
import type { Fields } from "#domain/documents";
import { estaPorLlegar } from "#domain/pedidos/devoluciones";
import { ESTADOS_PEDIDO } from "#domain/pedidos/pedido";
import type { Filter } from "#domain/protocol";
import { normalizarConfiguracionCaja } from "#domain/punto-venta/caja";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { aTexto, primerTexto } from "#domain/texto";
import { aTextoIso } from "#domain/tiempo";
import type { VisitaCliente } from "#domain/visitas/registros";
import { estaPorHacer } from "#domain/visitas/visita";
import type { Reader, Transaction } from "../documents/transaction";
import type { Call } from "../functions/function";
import type { Actor } from "../identity/actor";
import { Refusal } from "../refusal";

export async function exigirCliente(reader: Reader, clienteId: string): Promise<Cliente & { id: string }> {
  const guardado = await reader.get("clientes", clienteId);
  if (!guardado) throw new Refusal("not-found", "El cliente no existe.");
  return comoRegistro<Cliente>(clienteId, guardado);
}

/** Who buys or books expenses, or corrects them, also enters whom he pays. */
export const ANOTAN_A_QUIEN_PAGAN: readonly string[] = ["compras:crear", "compras:editar", "gastos:crear"];

interface ClienteGuardado {
  clienteId: string;
  /** The client as he stands; null: he is new. */
  guardado: Cliente | null;
  cambios: Cliente;
  creado: boolean;
  requestId: string;
}

/**
 * What somebody must leave as it is, or as the company has it, in a client whom he writes: prices are set by who may set
 * them. As a mere contact a client would be given another list; whoever has bought, and is a contact now, may become a
 * client again.
 */
export function corregirPrecios(
  actor: Actor,
  listasDePrecios: readonly OpcionMaestro[],
  { antes, despues }: { antes: Fields | null; despues: Fields },
): Cliente {
  if (actor.holds(PONE_PRECIOS)) return {};
  const guardado = antes && comoRegistro<Cliente>("", antes);
  const escrito = comoRegistro<Cliente>("", despues);
  const esCliente = guardado !== null && tieneListaFija(guardado) && !esSoloContacto(guardado);
  const sigueDeContacto = guardado !== null && esSoloContacto(guardado) && esSoloContacto(escrito);
  const debidos: Cliente = {
    lista_precios: sigueDeContacto
      ? aTexto(guardado.lista_precios)
      : listaQueLeToca(guardado, listasDePrecios),
    ...(esCliente && { tipo_contacto: aTexto(guardado.tipo_contacto) }),
  };
  const ajenos = Object.entries(debidos).filter(([campo, valor]) => aTexto(despues[campo]) !== valor);
  return Object.fromEntries(ajenos);
}

/** Lists, invoices and routes call a client by it. Who never had one may be corrected all the same. */
export function exigirNombre(antes: Fields | null, despues: Fields): void {
  const tiene = (cliente: Fields) => primerTexto(cliente, ["nombre", "nombre_negocio"]) !== "";
  if (tiene(despues) || (antes !== null && !tiene(antes))) return;
  throw new Refusal("invalid-argument", "El cliente necesita un nombre.");
}

/** The registers by the client to whom they bill when nobody is named. */
export async function cajasPorCliente(reader: Reader): Promise<ReadonlyMap<string, string>> {
  const cajas = await reader.query({ collection: "pos_cajas" });
  return new Map(
    cajas.map(({ data }) => [
      normalizarConfiguracionCaja(data).ventas.clientePredeterminadoId,
      aTexto(data.nombre),
    ]),
  );
}

/** Without its own client a register sells to nobody who doesn't give his name. `despues` null: he is deleted. */
export function exigirMostrador(
  cajas: ReadonlyMap<string, string>,
  clienteId: string,
  { antes, despues }: { antes: Fields | null; despues: Fields | null },
): void {
  const caja = cajas.get(clienteId);
  if (caja === undefined || (despues && !dejaDeComprar(antes, despues))) return;
  throw new RuleFailure(`Es el cliente de mostrador de ${caja}. Dale antes otro.`);
}

function dejaDeComprar(antes: Fields | null, despues: Fields): boolean {
  const compra = (cliente: Fields) => seLeVende(comoRegistro<Cliente>("", cliente));
  return antes !== null && compra(antes) && !compra(despues);
}

/**
 * Stores clients, each under his code, with the stamp by which a lost answer can be proven. Who is called otherwise now is
 * so wherever somebody still has to deliver to him or to ask him for money.
 */
export async function registrarClientes(call: Call, clientes: readonly ClienteGuardado[]): Promise<void> {
  const { userId, roleId, nombre } = call.actor;
  const renombrados = new Map<string, CambioDeNombre>();
  for (const { clienteId, guardado, cambios, creado, requestId } of clientes) {
    const otro = guardado && otroNombre(clienteId, guardado, { ...guardado, ...cambios });
    if (otro) renombrados.set(clienteId, otro);
    call.merge("clientes", clienteId, {
      ...(guardado ? {} : CLIENTE_NUEVO),
      ...cambios,
      ...(otro && seLeeDeNuevo(call)),
      codigo: guardado?.codigo ?? clienteId,
      codigoClave: claveDeCodigo(clienteId),
      clientSaveRequestId: requestId.trim(),
      clientSaveRequestActorId: userId,
      clientSaveWasCreated: creado,
      updatedById: userId,
      updatedByRole: roleId,
      updatedByName: nombre,
    });
  }
  await llevarNombres(call, renombrados);
}

interface CambioDeNombre {
  antes: string;
  ahora: string;
}

/** How a client was called and is called now; null: as before. */
export function otroNombre(clienteId: string, antes: Fields, despues: Fields): CambioDeNombre | null {
  const nombre = (cliente: Fields) => nombreALaVista(comoRegistro<Cliente>(clienteId, cliente), clienteId);
  const cambio = { antes: nombre(antes), ahora: nombre(despues) };
  return cambio.antes === cambio.ahora ? null : cambio;
}

/** By this the screens know that what they show of the receivables is out of date. */
export function seLeeDeNuevo({ moment }: Pick<Transaction, "moment">): Pick<Cliente, "creditoUpdatedAt"> {
  return { creditoUpdatedAt: aTextoIso(moment) };
}

const POR_ENTREGAR = ESTADOS_PEDIDO.filter((estado) => estaPorLlegar({ estado }));
const POR_COBRAR: EstadoFacturaCredito[] = ["RESERVADO", "ABIERTA", "PARCIAL"];

/** What somebody still has to do for a client, or to ask of him: by collection, the states in which it waits. */
const PENDIENTES: readonly [collection: string, estados: readonly string[]][] = [
  ["pedidos", POR_ENTREGAR],
  ["cartera_facturas", POR_COBRAR],
  ["cartera_reportes", ["PENDIENTE"]],
  ["cartera_gestiones", ["PENDIENTE"]],
];

/**
 * Gives clients and providers their new names on what isn't delivered, paid or visited yet. What is done keeps the name that
 * it was done for.
 */
export async function llevarNombres(
  tx: Transaction,
  nombres: ReadonlyMap<string, CambioDeNombre>,
): Promise<void> {
  if (nombres.size === 0) return;
  for (const [collection, estados] of PENDIENTES) {
    const filters: Filter[] = [
      { field: "clienteId", operator: "in", value: [...nombres.keys()] },
      { field: "estado", operator: "in", value: [...estados] },
    ];
    for (const { id, data } of await tx.query({ collection, filters })) {
      const clienteNombre = nombres.get(aTexto(data.clienteId))?.ahora;
      if (clienteNombre && data.clienteNombre !== clienteNombre) tx.update(collection, id, { clienteNombre });
    }
  }
  // Their states are written with many words.
  const visitas = await tx.query({
    collection: "clientes_visitas",
    filters: [{ field: "clienteCodigo", operator: "in", value: [...nombres.keys()] }],
  });
  for (const { id, data } of visitas) {
    const visita = comoRegistro<VisitaCliente>(id, data);
    const clienteNombre = nombres.get(visita.clienteCodigo ?? "")?.ahora;
    if (clienteNombre && estaPorHacer(visita)) {
      tx.update("clientes_visitas", id, { clienteNombre });
    }
  }
  const cuentas = await tx.query({
    collection: "fidelizacion_cuentas",
    filters: [{ field: "clienteId", operator: "in", value: [...nombres.keys()] }],
  });
  for (const { id, data } of cuentas) {
    tx.update("fidelizacion_cuentas", id, { clienteNombre: nombres.get(aTexto(data.clienteId))?.ahora });
  }
  await llamarPorSuNombre(tx, nombres);
  await llamarEnCompras(tx, nombres);
}

/** A provider is asked for by his name as long as he hasn't got his money. */
async function llamarEnCompras(tx: Transaction, nombres: ReadonlyMap<string, CambioDeNombre>): Promise<void> {
  const compras = await tx.query({
    collection: "facturas_compra",
    filters: [{ field: "proveedorContactoId", operator: "in", value: [...nombres.keys()] }],
  });
  for (const { id, data } of compras) {
    const compra = comoRegistro<FacturaCompra>(id, data);
    const proveedor = nombres.get(compra.proveedorContactoId ?? "")?.ahora;
    if (!proveedor || compra.saldoPendiente === 0) continue;
    // Older purchases tell their costs since they were last written: these must not become today's.
    const dichos = [...costosDeCompra(compra)].map(([sku, { desde }]) => [sku, desde] as const);
    tx.update("facturas_compra", id, { proveedor, costosDesde: Object.fromEntries(dichos) });
  }
}

/** What somebody is to do for a client is headed by his name: "Cobrar a Tienda Sol". */
async function llamarPorSuNombre(
  tx: Transaction,
  nombres: ReadonlyMap<string, CambioDeNombre>,
): Promise<void> {
  const abiertas = await tx.query({
    collection: "crm_actividades",
    filters: [
      { field: "cliente_id", operator: "in", value: [...nombres.keys()] },
      { field: "completada", operator: "==", value: false },
    ],
  });
  for (const { id, data } of abiertas) {
    const titulo = aTexto(data.titulo);
    const { antes = "", ahora = "" } = nombres.get(aTexto(data.cliente_id)) ?? {};
    if (antes && titulo.endsWith(antes)) {
      tx.update("crm_actividades", id, { titulo: titulo.slice(0, -antes.length) + ahora });
    }
  }
}

/** All that tells of a client once nothing is open with him: what was said of him, what he owed, who went there. */
const HISTORIA: readonly [collection: string, field: string][] = [
  ["clientes_comentarios", "clienteCodigo"],
  ["clientes_visitas", "clienteCodigo"],
  ["crm_actividades", "cliente_id"],
  ["cartera_abonos", "clienteId"],
  ["cartera_facturas", "clienteId"],
  ["cartera_gestiones", "clienteId"],
  ["cartera_movimientos", "clienteId"],
  ["cartera_recibos", "clienteId"],
  ["fidelizacion_cupones", "clienteId"],
  ["fidelizacion_movimientos", "clienteId"],
  ["devoluciones", "clienteCodigo"],
  ["saldos_favor_movimientos", "clienteId"],
] satisfies FieldIn[];

/**
 * What is known of a deleted client stays his, and counts for those who did it: under his code it would be read of
 * whoever gets that next.
 */
export async function apartarHistoria(tx: Transaction, clienteId: string): Promise<void> {
  for (const [collection, field] of HISTORIA) {
    const filters = [{ field, operator: "==", value: clienteId } as const];
    for (const { id } of await tx.query({ collection, filters })) {
      tx.update(collection, id, { [field]: `${clienteId} (eliminado)` });
    }
  }
}

/** What nobody enters on a client, as it begins. */
export const CLIENTE_NUEVO = {
  creditoConfiguracion: SIN_CREDITO,
  creditoComprometido: 0,
  saldoFavorDisponible: 0,
  fidelizacionProgramas: [],
} satisfies Cliente;
