import { CLIENTE_DE_MOSTRADOR, type Cliente, claveDeCodigo } from "#domain/clientes/cliente";
import { MENSAJES } from "#domain/configuracion/mensajes";
import type { WriteFields } from "#domain/documents";
import { BODEGA_PRINCIPAL } from "#domain/inventario/registros";
import {
  CUENTA_BANCOS,
  CUENTA_CAJA_GENERAL,
  CUENTAS_DEL_MOSTRADOR as MOSTRADOR,
} from "#domain/tesoreria/registros";
import type { DocumentStore, Reader, Transaction } from "../documents/transaction";
import { CLIENTE_NUEVO } from "../steps/clientes";
import { FIRST_CARDS } from "./firstCards";
import { FIRST_LISTS } from "./firstLists";
import { FIRST_ROLES } from "./firstRoles";

/** What a company needs before anybody can work in it, by collection and id. */
const FIRST_RECORDS: Readonly<Record<string, Readonly<Record<string, object>>>> = {
  roles: FIRST_ROLES,
  configuracion: { ...FIRST_LISTS, maestroMensajes: { items: MENSAJES } },
  sys_kpi_definitions: FIRST_CARDS,
  clientes: {
    [CLIENTE_DE_MOSTRADOR]: {
      ...CLIENTE_NUEVO,
      codigo: CLIENTE_DE_MOSTRADOR,
      codigoClave: claveDeCodigo(CLIENTE_DE_MOSTRADOR),
      nombre: "Consumidor final",
      nombre_negocio: "Consumidor final",
      // The number that invoices carry for buyers who don't give theirs.
      nit: "222222222222",
      activo: true,
    } satisfies Cliente & { codigoClave: string },
  },
  inventario_bodegas: {
    [BODEGA_PRINCIPAL]: { id: BODEGA_PRINCIPAL, nombre: "Bodega principal", activa: true, revision: 1 },
  },
  tesoreria_cuentas: {
    [CUENTA_CAJA_GENERAL]: cuenta(CUENTA_CAJA_GENERAL, "Caja general", "CAJA", "RECAUDO"),
    [CUENTA_BANCOS]: cuenta(CUENTA_BANCOS, "Bancos", "BANCO", "RECAUDO"),
    [MOSTRADOR.caja]: cuenta(MOSTRADOR.caja, "Caja del mostrador", "CAJA", "POS"),
    [MOSTRADOR.tarjeta]: cuenta(MOSTRADOR.tarjeta, "Datáfono", "TARJETA", "POS"),
    [MOSTRADOR.faltantes]: cuenta(MOSTRADOR.faltantes, "Faltantes de caja", "FALTANTE", "POS"),
    [MOSTRADOR.sobrantes]: cuenta(MOSTRADOR.sobrantes, "Sobrantes de caja", "SOBRANTE", "POS"),
  },
};

function cuenta(codigo: string, nombre: string, tipo: string, uso: string) {
  return { codigo, nombre, tipo, activa: true, usos: [uso] };
}

interface FirstRecord {
  collection: string;
  id: string;
  data: WriteFields;
}

const ALL: readonly FirstRecord[] = Object.entries(FIRST_RECORDS).flatMap(([collection, records]) =>
  Object.entries(records).map(([id, data]) => ({ collection, id, data: { ...data } })),
);

const nameOf = ({ collection, id }: FirstRecord) => `${collection}/${id}`;

/** Remembers what the company was given: a role that it has deleted since then must not come back. */
const GIVEN = ["primeros_registros", "entregados"] as const;

/** Adds what the company never had, also to one from before; what it has made of these records stays. */
export async function ensureFirstRecords(store: DocumentStore): Promise<void> {
  if ((await notYetGiven(store)).length > 0) await store.commit(giveMissing);
}

async function notYetGiven(reader: Reader): Promise<readonly FirstRecord[]> {
  const given = (await reader.get(...GIVEN))?.registros;
  const names = new Set<unknown>(Array.isArray(given) ? given : []);
  return ALL.filter((record) => !names.has(nameOf(record)));
}

/** Who has clients has his own for the counter, too, and who has cards has arranged his dashboards. */
const ONLY_FOR_BEGINNERS = ["clientes", "sys_kpi_definitions"];

async function giveMissing(tx: Transaction): Promise<void> {
  const isBeginner = new Map<string, boolean>();
  for (const collection of ONLY_FOR_BEGINNERS) {
    isBeginner.set(collection, (await tx.query({ collection, limit: 1 })).length === 0);
  }
  for (const { collection, id, data } of await notYetGiven(tx)) {
    if (isBeginner.get(collection) === false) continue;
    if (!(await tx.get(collection, id))) tx.create(collection, id, data);
  }
  tx.set(...GIVEN, { registros: ALL.map(nameOf) });
}
