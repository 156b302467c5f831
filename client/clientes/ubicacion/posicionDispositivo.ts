import type { Posicion } from "#domain/mapas/geometria";

/** High accuracy may never come indoors; then a rougher or recent position serves, which the user corrects. */
const INTENTOS: readonly PositionOptions[] = [
  { enableHighAccuracy: true, timeout: 20_000, maximumAge: 0 },
  { enableHighAccuracy: false, timeout: 30_000, maximumAge: 60_000 },
];

/** By the code of the browser's failure. */
const MOTIVOS: Readonly<Record<number, string>> = {
  1: "Permiso de ubicación denegado. Por favor, habilita el GPS en la configuración de tu dispositivo y permite el acceso a esta app.",
  2: "Ubicación no disponible. Asegúrate de estar en un lugar con buena señal GPS.",
  3: "Tiempo de espera agotado. Intenta de nuevo en un lugar con mejor señal.",
};

/** Where the device is. Rejects with the sentence to show. */
export async function posicionDispositivo(
  geolocalizacion: Pick<Geolocation, "getCurrentPosition"> | undefined,
): Promise<Posicion> {
  if (!geolocalizacion) throw new Error("GPS no disponible en este dispositivo.");
  let motivo: string | undefined;
  for (const opciones of INTENTOS) {
    const resultado = await new Promise<Posicion | number>((resolve) => {
      geolocalizacion.getCurrentPosition(
        ({ coords }) => resolve({ lat: coords.latitude, lng: coords.longitude }),
        ({ code }) => resolve(code),
        opciones,
      );
    });
    if (typeof resultado === "object") return resultado;
    motivo = MOTIVOS[resultado];
  }
  throw new Error(motivo ?? "Error desconocido al obtener ubicación.");
}
