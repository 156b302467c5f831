import { serverTime, type WriteFields } from "#domain/documents";
import { type CambioDeProducto, cambiosDeCatalogo } from "#domain/productos/cambiosCatalogo";
import { RuleFailure } from "#domain/ruleFailure";
import { backendDb } from "../../data";
import { mirror } from "../../services";
import { showError } from "../../ui/notifier";
import { actorSesion } from "../estado/nombres";
import { raiz } from "../estado/raiz";
import type { ManejadoresClientes } from "./contrato";

/** As many writes as the server makes all or none of. */
const LOTE = 500;

export const manejadoresCatalogo: Pick<ManejadoresClientes, "setCatalogo" | "logInventoryChange"> = {
  async setCatalogo(productos, { desde, inventoryLogs = [] }) {
    try {
      // Of two with one code the last one counts: the present list only tells which products were added meanwhile.
      const cambios = cambiosDeCatalogo([...raiz().bases.catalogo, ...desde], productos);
      if (inventoryLogs.length > 0 && cambios.length + inventoryLogs.length > LOTE) {
        throw new RuleFailure(
          "La importación supera el límite de 500 operaciones atómicas. No se guardó ningún cambio.",
        );
      }
      for (let inicio = 0; inicio === 0 || inicio < cambios.length; inicio += LOTE) {
        await guardarLote(cambios.slice(inicio, inicio + LOTE), inventoryLogs);
      }
    } catch (error) {
      console.error("[catalogo] save failed", error);
      showError("CATALOGO_GUARDAR_ERROR_CRITICO");
      throw error;
    }
  },

  async logInventoryChange(registro) {
    try {
      await backendDb.write((batch) => batch.create(HISTORIAL, backendDb.newId(), firmado(registro)));
    } catch (error) {
      console.error("[inventory-log] failed", error);
    }
  },
};

const HISTORIAL = "historial_cambios_inventario";

/** With log entries there is only one lot: the log must not tell of what was not saved. */
async function guardarLote(
  cambios: readonly CambioDeProducto[],
  registros: readonly WriteFields[],
): Promise<void> {
  if (cambios.length === 0 && registros.length === 0) return;
  const versionMillis = await backendDb.write((batch) => {
    for (const { id, nuevo, campos } of cambios) {
      if (nuevo) batch.merge("productos", id, { ...campos, createdAt: serverTime, updatedAt: serverTime });
      else batch.update("productos", id, { ...campos, updatedAt: serverTime });
    }
    for (const registro of registros) batch.create(HISTORIAL, backendDb.newId(), firmado(registro));
  });
  await Promise.all(cambios.map(({ id, campos }) => mirror("productos", id, campos, { versionMillis })));
}

function firmado(registro: WriteFields): WriteFields {
  const { actorId, actorName } = actorSesion();
  return {
    ...registro,
    createdAt: serverTime,
    usuario: registro.usuario || actorName,
    usuarioId: registro.usuarioId || actorId,
  };
}
