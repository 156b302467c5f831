import { lineasDeCompra } from "#domain/compras/costos";
import type { FacturaCompra } from "#domain/compras/facturaCompra";
import { bodegaDeCompra, mismaFactura, pagadoDeCompra, saldosDeCompra } from "#domain/compras/guardado";
import { comoRegistro } from "#domain/registro";
import { backendDb } from "../../data";
import { eliminarFacturaCompra, guardarFacturaCompra, settlePendingOperation } from "../../services";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showConfirm, showError, showSuccess, showWarning } from "../../ui/notifier";
import { revocarSesion } from "../arranque/cierre";
import { validarIdentidadSesion } from "../arranque/identidad";
import { cambiar, raiz } from "../estado/raiz";
import type { ManejadoresCompras } from "./contrato";

export const manejadoresCompras: ManejadoresCompras = {
  async saveFacturaCompra(factura) {
    await exigirIdentidad();
    try {
      // Its answer may have been lost a moment ago: the same invoice then goes on under the number it has got.
      const confirmada = (await settlePendingOperation())?.factura;
      const id =
        factura.id ||
        (confirmada && mismaFactura(confirmada, factura) && confirmada.id) ||
        `FC-${Date.now()}`;
      const anterior = confirmada?.id === id ? confirmada : facturaListada(id);
      const saldos = saldosPermitidos(factura, anterior ? pagadoDeCompra(anterior) : 0);
      if (!saldos) return false;
      const { advertencias } = await guardarFacturaCompra({ ...factura, ...saldos, id }, esperada(anterior));
      showSuccess(`Factura de Compra No. ${factura.numeroFactura} guardada con éxito.`);
      if (advertencias.length > 0) showWarning(advertencias.join(" "));
      return true;
    } catch (error) {
      console.error("[factura-compra] save failed", error);
      showError(`Error al guardar la Factura de Compra en la base de datos. ${mensajeDeError(error)}`);
      throw error;
    }
  },

  onViewFacturaCompra({ id }) {
    cambiar("compras", { editingFacturaCompra: null });
    cambiar("vistas", { facturaSeleccionadaId: id, vistaAdministrativa: "FACTURA_COMPRA_VIEW" });
  },

  onEditFacturaCompra(editingFacturaCompra) {
    cambiar("compras", { editingFacturaCompra });
    cambiar("vistas", { facturaSeleccionadaId: "", vistaAdministrativa: "MERCANCIA_CARGA" });
  },

  onCancelEditFacturaCompra() {
    cambiar("compras", { editingFacturaCompra: null });
    cambiar("vistas", { facturaSeleccionadaId: "", vistaAdministrativa: "MERCANCIA_CARGA" });
  },

  async onDeleteFacturaCompra(id) {
    try {
      const factura = facturaListada(id) ?? (await leerFactura(id));
      showConfirm("CONFIRMAR_ELIMINACIÓN", () => void eliminar(factura), [
        `¿Eliminar Factura No. ${factura.numeroFactura}?`,
      ]);
    } catch (error) {
      showError("FACTURA_COMPRA_ELIMINAR_ERROR", [mensajeDeError(error)]);
    }
  },
};

type Factura = FacturaCompra & { id: string };

function facturaListada(id: string): Factura | undefined {
  return raiz().historia.facturasCompra.find((factura) => factura.id === id);
}

async function leerFactura(id: string): Promise<Factura> {
  const guardada = await backendDb.get("facturas_compra", id);
  if (!guardada) throw new Error("No encontrada");
  return comoRegistro<FacturaCompra>(id, guardada);
}

/** Null, and the user knows why, when less would be owed than was paid. */
function saldosPermitidos(factura: FacturaCompra, pagado: number): ReturnType<typeof saldosDeCompra> | null {
  try {
    return saldosDeCompra(factura, pagado);
  } catch (error) {
    showError(mensajeDeError(error));
    return null;
  }
}

function esperada(anterior: Factura | undefined) {
  if (!anterior) return { expectedFacturaExists: false };
  return {
    expectedFacturaExists: true,
    expectedPreviousLineas: [...lineasDeCompra(anterior)],
    expectedBodegaId: bodegaDeCompra(anterior),
  };
}

async function eliminar(factura: Factura): Promise<void> {
  const { id, numeroFactura } = factura;
  try {
    const confirmada = await settlePendingOperation();
    if (confirmada?.facturaEliminada !== id) await eliminarFacturaCompra(id, esperada(factura));
    showSuccess("ELIMINACIÓN_EXITOSA", [`Factura ${numeroFactura} eliminada.`]);
  } catch (error) {
    showError("ERROR_DE_ELIMINACIÓN", [mensajeDeError(error)]);
  }
}

/** A purchase changes stock and costs: it must be the account's own. What fails here is the caller's to tell. */
async function exigirIdentidad(): Promise<void> {
  const vigente = await validarIdentidadSesion(raiz().sesion.sesion?.user ?? "");
  if (vigente) return;
  if (vigente === false) {
    revocarSesion({ avisar: true });
    throw new Error("La sesión de seguridad venció. Ingresa nuevamente para guardar la factura.");
  }
  throw new Error("No fue posible validar la sesión de seguridad. Revisa la conexión e inténtalo de nuevo.");
}
