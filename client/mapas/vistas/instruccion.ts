import DOMPurify from "dompurify";

/** Directions come with a little formatting. Nothing but that may reach the page: they are somebody else's text. */
export function limpiarInstruccion(instruccion: string): string {
  return DOMPurify.sanitize(instruccion, { ALLOWED_TAGS: ["b", "br", "div", "wbr"], ALLOWED_ATTR: [] });
}
