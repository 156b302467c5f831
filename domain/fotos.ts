import { API_PREFIX } from "./protocol";

/**
 * Where a stored picture lies on our server, under whatever name the application was open when it was stored. Null for one
 * of another site.
 */
export function rutaDeFoto(direccion: string): string | null {
  const inicio = direccion.indexOf(`${API_PREFIX}/`);
  const sitio = direccion.slice(0, Math.max(0, inicio));
  return inicio === 0 || (inicio > 0 && /^https?:\/\/[^/]+$/i.test(sitio)) ? direccion.slice(inicio) : null;
}
