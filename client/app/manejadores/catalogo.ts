/*
 * Saves an edited product together with its stock movements, and adds single entries to the
 * inventory history. For a save, one transaction reads the stored product, the category list and
 * the movements since the count; aplicarEdicion turns them into fields and movements, which are
 * written together or not at all. A save answers null when done, the stored product when the edit
 * could not be applied, and rejects after a notice when it failed. A history entry on its own
 * never rejects: its failure is only logged.
 */
import { serverTime, type Value, type WriteFields } from "#domain/documents";
import { conCategoriaConocida } from "#domain/productos/edicion";
import { aplicarEdicion, type EdicionDeProducto } from "#domain/productos/edicionGuardada";
import type { Producto } from "#domain/productos/producto";
import { comoRegistro } from "#domain/registro";
import { backendDb } from "../../data";
import { inBackground, movimientosDesde, refrescarProductosLocales } from "../../services";
import { showError } from "../../ui/notifier";
import { actorSesion } from "../estado/nombres";
import type { ManejadoresClientes } from "./contrato";

const HISTORIAL = "historial_cambios_inventario";

export const manejadoresCatalogo: Pick<ManejadoresClientes, "setCatalogo" | "logInventoryChange"> = {
  async setCatalogo(edicion, motivo = "") {
    const { id, sku } = edicion;
    try {
      const movido = await backendDb.transaction(async (transaccion) => {
        const datos = await transaccion.get("productos", id);
        const guardado = datos && comoRegistro<Producto>(id, datos);
        // The category list costs a read, so it is fetched only when the form sends a category.
        const maestro = edicion.datos.categoria
          ? await transaccion.get("configuracion", "maestroCategorias")
          : null;
        // Read after the product: what moves it in between makes this begin anew.
        const movidos = guardado && seConto(edicion) ? await movimientosDesde(sku, edicion.contadoEn) : [];
        const aplicada = aplicarEdicion(guardado, conSuCategoria(edicion, maestro?.items), movidos);
        // Nothing has been written yet, so the caller gets what is stored now and can compare it
        // with what the form showed.
        if (!aplicada) return guardado;
        const { campos, movimientos } = aplicada;
        // A product not found is created under the form's id. One that exists is updated only if
        // some field changed, so an edit without changes leaves its updatedAt alone.
        if (!guardado) transaccion.create("productos", id, { ...campos, ...AHORA, createdAt: serverTime });
        else if (Object.keys(campos).length > 0) transaccion.update("productos", id, { ...campos, ...AHORA });
        for (const movimiento of movimientos) {
          transaccion.create(HISTORIAL, backendDb.newId(), firmado({ ...movimiento, motivo }));
        }
        return null;
      });
      // Not awaited: the product is already stored, and a failing refresh must not be reported as
      // a failed save.
      inBackground(
        refrescarProductosLocales([sku]),
        "[catalogo] the saved product will come with its change event",
      );
      return movido;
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

/**
 * Looks at the keys and not the amounts, so a count of 0 is a count too.
 */
const seConto = ({ contadas }: EdicionDeProducto) => Object.keys(contadas).length > 0;

/** What an earlier sending had said is compared with what was stored of it. */
function conSuCategoria(edicion: EdicionDeProducto, maestro: Value | undefined): EdicionDeProducto {
  const categorias = Array.isArray(maestro) ? maestro : [];
  const { datos, enviados = [] } = edicion;
  return {
    ...edicion,
    datos: conCategoriaConocida(datos, categorias),
    enviados: enviados.map((antes) => conCategoriaConocida(antes, categorias)),
  };
}

const AHORA = { updatedAt: serverTime };

/**
 * The time stands after the spread and replaces one that the record brings. A name or id that the
 * record has is kept; an empty one gives way to the session's.
 */
function firmado(registro: WriteFields): WriteFields {
  const { actorId, actorName } = actorSesion();
  return {
    ...registro,
    createdAt: serverTime,
    usuario: registro.usuario || actorName,
    usuarioId: registro.usuarioId || actorId,
  };
}
