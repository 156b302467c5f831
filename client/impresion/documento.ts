import { copiasDeRecibo } from "#domain/punto-venta/caja";
import { html, Markup } from "./html";

/** A document that can be printed. Print jobs are named after its title. */
export interface Documento {
  titulo: string;
  estilos: string;
  cuerpo: Markup;
}

/** The document as the browser and the phone print it, the body once for each copy. */
export function escribirDocumento({ titulo, estilos, cuerpo }: Documento, copias?: unknown): string {
  const cuantas = copiasDeRecibo(copias);
  const cuerpos =
    cuantas === 1
      ? cuerpo
      : Array.from({ length: cuantas }, (_, posicion) =>
          posicion === cuantas - 1
            ? html`<div>${cuerpo}</div>`
            : html`<div style="break-after: page">${cuerpo}</div>`,
        );
  return html`<!doctype html>
<html lang="es">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${titulo}</title>
<style>${new Markup(estilos)}</style>
</head>
<body>${cuerpos}</body>
</html>`.texto;
}
