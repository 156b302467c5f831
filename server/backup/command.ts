import { stat } from "node:fs/promises";
import { resolve } from "node:path";
import { RESTAURACION } from "#domain/configuracion/restauracion";
import { enCifras } from "#domain/numero";
import { momentoEscrito } from "#domain/tiempo";
import { exists } from "../database/postgresProgram";
import { startStreamAnew } from "../documents/ordersStream";
import type { Hosts, System } from "../project";
import { recoverBackup } from "./recover";
import { saveBackup } from "./save";
import { isInUse } from "./tables";

const HELP = `Copias de seguridad de Talvo One

  respaldo guardar ARCHIVO     guarda todo lo que hay en un archivo, mientras todos trabajan
  respaldo recuperar ARCHIVO   lo pone en una instalación nueva
  respaldo restaurado          después de restaurar la base de datos por otro camino`;

export async function runBackupCommand(system: System, [action, name]: string[]): Promise<number> {
  const file = name && resolve(name);
  if (action === "guardar" && file) {
    // A server that began anew, with other settings or on a new disk, would cost the company its last backups.
    if ((await exists(file)) && !(await isInUse(system.database.pool))) {
      console.error(
        `La empresa de ${system.place} no tiene productos ni pedidos: "${file}" queda como estaba. Guárdala con otro nombre.`,
      );
      return 1;
    }
    const pedidos = await saveBackup(system.database, file);
    const { size } = await stat(file);
    // A folder that is left from a first trial is a company, too: its orders tell it from the one that is meant.
    const cuantos = `${enCifras(pedidos)} ${pedidos === 1 ? "pedido" : "pedidos"}`;
    console.log(
      `Listo. "${file}" tiene ${enCifras(size / 1_000_000, 1)} MB, con ${cuantos} de ${system.place}.`,
    );
  } else if (action === "recuperar" && file) {
    const taken = await recoverBackup(system.database, file);
    await beginAnew(await system.open());
    console.log(`Listo. En ${system.place} está todo lo que había el ${momentoEscrito(taken)}`);
  } else if (action === "restaurado") {
    await beginAnew(await system.open());
    console.log("Listo. Cada dispositivo cargará de nuevo sus datos en cuanto se conecte.");
  } else {
    console.log(HELP);
    return 1;
  }
  return 0;
}

/** Devices know records that a restored database has never heard of, and would keep them without an error. */
async function beginAnew(hosts: Hosts): Promise<void> {
  for (const { store, orders, summaries } of hosts.values()) {
    await summaries.publisher.startAnew();
    await startStreamAnew(store);
    await orders.publish();
    await store.commit(async (tx) => tx.set(...RESTAURACION, { momento: tx.moment }));
  }
}
