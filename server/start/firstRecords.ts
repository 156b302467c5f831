import { MENSAJES } from "#domain/configuracion/mensajes";
import { BODEGA_PRINCIPAL } from "#domain/inventario/registros";
import {
  CUENTA_BANCOS,
  CUENTA_CAJA_GENERAL,
  CUENTAS_DEL_MOSTRADOR as MOSTRADOR,
} from "#domain/tesoreria/registros";
import type { DocumentStore, Transaction } from "../documents/transaction";

/**
 * What a company has before anybody has entered anything. Without the accounts no money can be collected, and without
 * the texts people would read the names of messages in place of messages.
 */
const FIRST_RECORDS = {
  tesoreria_cuentas: {
    [CUENTA_CAJA_GENERAL]: cuenta(CUENTA_CAJA_GENERAL, "Caja general", "CAJA", "RECAUDO"),
    [CUENTA_BANCOS]: cuenta(CUENTA_BANCOS, "Bancos", "BANCO", "RECAUDO"),
    [MOSTRADOR.caja]: cuenta(MOSTRADOR.caja, "Caja del mostrador", "CAJA", "POS"),
    [MOSTRADOR.tarjeta]: cuenta(MOSTRADOR.tarjeta, "Datáfono", "TARJETA", "POS"),
    [MOSTRADOR.faltantes]: cuenta(MOSTRADOR.faltantes, "Faltantes de caja", "FALTANTE", "POS"),
    [MOSTRADOR.sobrantes]: cuenta(MOSTRADOR.sobrantes, "Sobrantes de caja", "SOBRANTE", "POS"),
  },
  inventario_bodegas: {
    [BODEGA_PRINCIPAL]: { id: BODEGA_PRINCIPAL, nombre: "Bodega principal", activa: true, revision: 1 },
  },
  configuracion: { maestroMensajes: { items: MENSAJES } },
};

function cuenta(codigo: string, nombre: string, tipo: string, uso: string) {
  return { codigo, nombre, tipo, activa: true, usos: [uso] };
}

/** Adds what is missing; what the company has made of these records since then stays. */
export async function ensureFirstRecords(store: DocumentStore): Promise<void> {
  if (await isComplete(store)) return;
  await store.commit(addMissing);
}

async function isComplete(store: DocumentStore): Promise<boolean> {
  for (const [collection, records] of Object.entries(FIRST_RECORDS)) {
    const ids = Object.keys(records);
    if ((await store.getMany(collection, ids)).size < ids.length) return false;
  }
  return true;
}

async function addMissing(tx: Transaction): Promise<void> {
  for (const [collection, records] of Object.entries(FIRST_RECORDS)) {
    const stored = await tx.getMany(collection, Object.keys(records));
    for (const [id, record] of Object.entries(records)) {
      if (!stored.has(id)) tx.create(collection, id, record);
    }
  }
}
