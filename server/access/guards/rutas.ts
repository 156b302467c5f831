import { type Fields, isFields, type Value } from "#domain/documents";
import { esPosicion } from "#domain/mapas/geometria";
import { comoRegistro } from "#domain/registro";
import { cambiarClientes } from "#domain/rutas/planVendedor";
import type { RutaVendedor } from "#domain/rutas/rutaDelDia";
import { clientesDeRuta, idEnRuta } from "#domain/rutas/rutaVendedor";
import { enMayusculas } from "#domain/texto";
import { diaEnBogota } from "#domain/tiempo";
import type { Transaction } from "../../documents/transaction";
import { Refusal } from "../../refusal";
import { requireActor, type WriteGuard } from "../change";

/** Records that the holders of one permission keep as they like. */
export const maestroLibre =
  (permission: string): WriteGuard =>
  ({ after }, context) => {
    requireActor(context).require([permission]);
    return after;
  };

/** Devices tell a newer zone by its times, which are numbers of milliseconds here. */
export const zonas: WriteGuard = ({ before, after }, context) => {
  requireActor(context).require(["ajustes:editar_maestros"]);
  if (!after) return null;
  requireArea(after);
  const { moment } = context.tx;
  return { ...after, creado_en: before?.creado_en ?? moment, actualizado_en: moment };
};

/** The figures of the whole company are worked out by its zones: none would come any more after one that can't be read. */
function requireArea({ coordenadas = [], clientes_incluidos: incluidos = [] }: Fields): void {
  const isPoint = (value: Value) => {
    const { lat, lng } = isFields(value) ? value : {};
    return typeof lat === "number" && typeof lng === "number" && esPosicion({ lat, lng });
  };
  if (Array.isArray(coordenadas) && coordenadas.every(isPoint) && Array.isArray(incluidos)) return;
  throw new Refusal("invalid-argument", "Revisa el contorno y los clientes de la zona.");
}

/** No seller is sent to a client who is gone: he would stand there as the next one for ever. */
export async function leavePlannedRoutes(clienteId: string, tx: Transaction): Promise<void> {
  const today = diaEnBogota(tx.now);
  for (const collection of ["rutas", "rutas_optimizadas"]) {
    const filters = [{ field: "fecha_vigencia", operator: ">=", value: today } as const];
    for (const { id, data } of await tx.query({ collection, filters })) {
      const route = comoRegistro<RutaVendedor>(id, data);
      const clients = clientesDeRuta(route);
      const others = clients.filter((client) => enMayusculas(idEnRuta(client)) !== enMayusculas(clienteId));
      if (others.length === clients.length) continue;
      if (others.length === 0) tx.delete(collection, id);
      else tx.update(collection, id, cambiarClientes(route, others));
    }
  }
}
