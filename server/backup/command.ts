import { startStreamAnew } from "../documents/ordersStream";
import type { ProjectHost } from "../project";

const HELP = `Copias de seguridad de Talvo One

  respaldo restaurado   después de restaurar la base de datos: los dispositivos cargan de nuevo todos los pedidos`;

/** Devices know orders that a restored database has never heard of, and would keep them without an error. */
export async function runRestoredCommand(
  hosts: ReadonlyMap<string, ProjectHost>,
  [action]: string[],
): Promise<number> {
  if (action !== "restaurado") {
    console.log(HELP);
    return 1;
  }
  for (const { store, orders, summaries } of hosts.values()) {
    await summaries.publisher.startAnew();
    await startStreamAnew(store);
    await orders.publish();
  }
  console.log("Listo. Cada dispositivo cargará de nuevo los pedidos en cuanto se conecte.");
  return 0;
}
