/*
 * Opens clients, loose positions and today's suggested route on a map. A single place goes into
 * the mapa state, which says what is shown, in which mode and what to call on confirming; the
 * route leaves the application through abrirRutaEnMapas. Clients without usable coordinates lead
 * to a warning or are left out of the route.
 */
import { resolveClientCoordinates } from "#domain/mapas/enlaceMapa";
import { abrirRutaEnMapas, enlaceDeMapa } from "../../mapas";
import { showWarning } from "../../ui/notifier";
import { rutaSugeridaDeHoy } from "../estado/derivados";
import { cambiar, raiz } from "../estado/raiz";
import type { ManejadoresMapa } from "./contrato";

/** As many points as the maps application takes in one link. */
const PUNTOS_DE_RUTA = 10;

export const manejadoresMapa: ManejadoresMapa = {
  handleOpenClientMap(evento, codigo) {
    evento?.stopPropagation();
    abrirCliente(codigo);
  },

  onViewLocation: abrirCliente,

  onOpenMap(lat, lng, modo, alConfirmar) {
    const nombre = modo === "edit" ? "Ubicación (Editando)" : "Ubicación (Visualizando)";
    const gps = { gps_lat: lat, gps_lon: lng, gps_url: enlaceDeMapa({ lat, lng }) };
    cambiar("mapa", {
      cliente: { codigo: "TEMP_MAP", nombre, ...gps },
      modo,
      alConfirmar: modo === "edit" ? (alConfirmar ?? null) : null,
    });
  },

  handleOpenMapsRoute() {
    // Route stops may name a client by code or by id, so both lead to him, trimmed as the lookup
    // is. On a shared key the later entry wins.
    const clientes = new Map(
      raiz().bases.clientes.flatMap((cliente) => [
        [cliente.codigo.trim(), cliente],
        [cliente.id.trim(), cliente],
      ]),
    );
    // Keeps the order of the route; the slice below depends on it.
    const puntos = rutaSugeridaDeHoy(raiz()).flatMap(({ cliente_id }) => {
      const cliente = clientes.get(cliente_id.trim());
      return (cliente && resolveClientCoordinates(cliente)) ?? [];
    });
    if (puntos.length === 0) {
      showWarning("No hay clientes con GPS válido para trazar la ruta.");
      return;
    }
    abrirRutaEnMapas(puntos.slice(0, PUNTOS_DE_RUTA));
    if (puntos.length > PUNTOS_DE_RUTA) {
      showWarning(
        `Google Maps abre máximo ${PUNTOS_DE_RUTA} puntos desde aquí. La ruta tiene ${puntos.length} clientes con GPS.`,
      );
    }
  },
};

function abrirCliente(codigo: string): void {
  const cliente = raiz().bases.clientes.find((listado) => listado.codigo === codigo);
  // An unknown code and a client without coordinates get the same warning.
  if (cliente && resolveClientCoordinates(cliente))
    cambiar("mapa", { cliente, modo: "view", alConfirmar: null });
  else showWarning("CLIENTE_SIN_GPS");
}
