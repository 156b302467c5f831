const AVISOS: Readonly<Record<string, string>> = {
  ZERO_RESULTS: "No encontramos una ruta en carro hasta este cliente.",
  NOT_FOUND: "Google Maps no pudo ubicar el origen o el destino de esta ruta.",
  REQUEST_DENIED: "Google Maps rechazo la solicitud de ruta. Revisa permisos y APIs del proyecto.",
  OVER_QUERY_LIMIT: "Se alcanzo el limite de solicitudes de ruta en Google Maps.",
  INVALID_REQUEST: "La solicitud de ruta no es valida. Vuelve a intentarlo.",
};

/** Why there is no route, from the directions service's own word for it. */
export function avisoDeRuta(estado: string): string {
  return AVISOS[estado] ?? `No se pudo trazar la ruta (${estado}).`;
}
