import { type Cliente, sinCamposProtegidos } from "#domain/clientes/cliente";
import type { FormularioCliente } from "#domain/clientes/formulario";
import { sameValue } from "#domain/documents";
import { backendDb } from "../../data";
import { showError, showSuccess } from "../../ui/notifier";

/**
 * Stores what a delivery person has corrected about a client. `visto`: the client as this phone knows him; without signal
 * that is old, and the rest of it must not go over what others have changed since. False: it wasn't stored, and the form
 * stays open.
 */
export async function guardarClienteDesdePanel(
  cliente: FormularioCliente,
  visto: Cliente = {},
): Promise<boolean> {
  const id = cliente.id || cliente.codigo || "";
  const corregidos = Object.entries(sinCamposProtegidos(cliente)).filter(
    ([campo, valor]) => !sameValue(valor, Reflect.get(visto, campo)),
  );
  try {
    await backendDb.write((batch) => batch.update("clientes", id, Object.fromEntries(corregidos)));
  } catch (error) {
    console.error("[Entregador] Error actualizando cliente:", error);
    showError("Error actualizando cliente");
    return false;
  }
  showSuccess("Cliente actualizado correctamente");
  return true;
}
