/*
 * Checks the pin's coordinates and the save handler in turn, and shows the message of the first
 * check that fails. Only when all pass is the place handed over.
 */
import { esPosicion, type Posicion } from "#domain/mapas/geometria";
import { showError } from "../../ui/notifier";
import type { MapModalProps } from "../MapModal";

/** "Guardar": hands the pin's place over and closes the map, or says why it can't. */
export function confirmLocation(
  destino: Posicion,
  { onConfirm, onClose }: Pick<MapModalProps, "onConfirm" | "onClose">,
): void {
  const { lat, lng } = destino;
  if (!Number.isFinite(lat) || !Number.isFinite(lng)) {
    showError("Error: Coordenadas inválidas. Por favor selecciona una ubicación válida en el mapa.");
  } else if (!esPosicion(destino)) {
    showError("Error: Las coordenadas están fuera del rango válido.");
  } else if (!onConfirm) {
    showError("Error: No se puede guardar la ubicación. La funcionalidad de guardado no está configurada.");
  } else {
    try {
      onConfirm(lat, lng);
      // Reached only if the handover didn't throw; after a failure the map stays open and the pin
      // keeps its place.
      onClose();
    } catch (fallo) {
      console.error("[MapModal]", fallo);
      showError("Error al guardar la ubicación. Ver consola para detalles.");
    }
  }
}
