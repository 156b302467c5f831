/*
 * Gives the app its map, its routes and its search for places from a maps service that is handed
 * in already loaded. One directions object, made at the start, serves all route requests. What the
 * service answers is copied into plain numbers, texts and points before it leaves, with missing
 * values filled in, so callers don't handle the service's objects.
 */
import type { RutaTrazada, TramoRuta } from "#domain/mapas/rutaTrazada";
import { FalloRuta, type MapsAdapter } from "../adaptador";
import { crearMapaServicio } from "./mapaServicio";
import { leerPunto, type RutaServicio, type ServicioMapas, type TramoServicio } from "./servicioMapas";

/** The maps service that the key belongs to. */
export function adaptadorProveedor(servicio: ServicioMapas): MapsAdapter {
  const direcciones = new servicio.DirectionsService();
  return {
    crearMapa: (lienzo, opciones) => crearMapaServicio(servicio, lienzo, opciones),

    trazarRuta(paradas) {
      // Of stops A, B and C, B becomes the waypoint. The order is kept, so the legs come back in
      // the order of `paradas`.
      const solicitud = {
        origin: paradas[0],
        destination: paradas.at(-1),
        waypoints: paradas.slice(1, -1).map((location) => ({ location, stopover: true })),
        optimizeWaypoints: false,
        travelMode: servicio.TravelMode.DRIVING,
      };
      return new Promise((resolver, rechazar) => {
        // The service answers through the function; what it also returns rejects for the same reason.
        const promesa = direcciones.route(solicitud, (resultado, estado) => {
          // An OK without a result is rejected as well.
          if (estado === "OK" && resultado) resolver(leerRuta(resultado));
          else rechazar(new FalloRuta(estado));
        });
        // Unheard, that second rejection would be reported as unhandled. The check is for a
        // service that returns no promise.
        if (promesa instanceof Promise) promesa.catch(() => undefined);
      });
    },

    lugares: {
      asistir(campo, alElegir) {
        const opciones = { componentRestrictions: { country: "co" }, fields: ["geometry"] };
        const autocompletado = new servicio.places.Autocomplete(campo, opciones);
        const escucha = autocompletado.addListener("place_changed", () => {
          // Pressing Enter without choosing a suggestion fires the event too, with a place that
          // has no geometry.
          const lugar = autocompletado.getPlace()?.geometry?.location;
          if (lugar) alElegir(leerPunto(lugar));
        });
        return () => {
          escucha.remove();
          servicio.event.clearInstanceListeners(autocompletado);
        };
      },
    },
  };
}

function leerRuta({ routes }: RutaServicio): RutaTrazada {
  // Just the first route is read; without one both lists are empty.
  const ruta = routes[0];
  return {
    trazo: (ruta?.overview_path ?? []).map(leerPunto),
    tramos: (ruta?.legs ?? []).map(leerTramo),
  };
}

function leerTramo({ distance, duration, steps }: TramoServicio): TramoRuta {
  return {
    metros: distance?.value ?? 0,
    segundos: duration?.value ?? 0,
    distancia: distance?.text ?? "",
    duracion: duration?.text ?? "",
    pasos: steps.flatMap((paso) => {
      const trazo = (paso.path ?? []).map(leerPunto);
      // The stated end goes first, then the last point of the path. A step with neither can't be
      // placed on the map and is dropped.
      const fin = paso.end_location ? leerPunto(paso.end_location) : trazo.at(-1);
      const { distance: medida, instructions: instruccion = "" } = paso;
      return fin
        ? [{ instruccion, metros: medida?.value ?? 0, distancia: medida?.text ?? "", fin, trazo }]
        : [];
    }),
  };
}
