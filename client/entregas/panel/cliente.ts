import { sinCamposProtegidos } from "#domain/clientes/cliente";
import type { FormularioCliente } from "#domain/clientes/formulario";
import { backendDb } from "../../data";
import { showError, showSuccess } from "../../ui/notifier";

/** Stores what a delivery person has corrected about a client. False: it wasn't stored, and the form stays open. */
export async function guardarClienteDesdePanel(cliente: FormularioCliente): Promise<boolean> {
  const id = cliente.id || cliente.codigo || "";
  try {
    await backendDb.write((batch) => batch.update("clientes", id, sinCamposProtegidos(cliente)));
  } catch (error) {
    console.error("[Entregador] Error actualizando cliente:", error);
    showError("Error actualizando cliente");
    return false;
  }
  showSuccess("Cliente actualizado correctamente");
  return true;
}
