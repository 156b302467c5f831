import { useState } from "react";
import type { FormularioCliente } from "#domain/clientes/formulario";
import { camposDePosicion, enlaceDePosicion } from "#domain/mapas/enlaceMapa";
import { pageSettings } from "../../base/pageSettings";
import { showError, showSuccess } from "../../ui/notifier";
import { posicionDispositivo } from "./posicionDispositivo";

type Cambiar = (cambio: Partial<FormularioCliente>) => void;

/** A client's place in the form: from where the device is, or from the map, which also corrects it. */
export function useUbicacion(editando: boolean, cambiar: Cambiar) {
  const [mapaAbierto, setMapaAbierto] = useState(false);
  const [buscando, setBuscando] = useState(false);

  const mover = (lat: number, lng: number) => {
    const gps_url = enlaceDePosicion({ lat, lng }, pageSettings.mapsSite);
    cambiar({ ...camposDePosicion({ lat, lng }), gps_url });
  };

  async function capturarGpsCliente() {
    if (!editando) return showError("Edición bloqueada. No se puede captar GPS.");
    setBuscando(true);
    try {
      const { lat, lng } = await posicionDispositivo(navigator.geolocation);
      mover(lat, lng);
      setMapaAbierto(true);
    } catch (fallo) {
      if (fallo instanceof Error) showError(fallo.message);
    } finally {
      setBuscando(false);
    }
  }

  function confirmar(lat: number, lng: number) {
    if (!Number.isFinite(lat) || !Number.isFinite(lng)) {
      return showError("Error al actualizar la ubicación GPS");
    }
    mover(lat, lng);
    setMapaAbierto(false);
    showSuccess("Ubicación actualizada. Recuerda GUARDAR cambios.");
  }

  return {
    mapaAbierto,
    /** The device is being asked where it is, which can take most of a minute. */
    buscando,
    capturarGpsCliente,
    abrirMapa: () => setMapaAbierto(true),
    cerrarMapa: () => setMapaAbierto(false),
    mover,
    confirmar,
  };
}
