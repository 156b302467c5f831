import { waitForPrintAssets } from "../imprimir/printAssets";
import { addPrintFrame, writeDocument } from "../imprimir/printFrame";
import { type Bloque, cortarEnPaginas } from "./cortes";

const MM = 96 / 25.4;
const MARGEN_MM = 10;
/** What lies within the margins of a letter. */
const ANCHO_MM = 215.9 - 2 * MARGEN_MM;
const ALTO_MM = 279.4 - 2 * MARGEN_MM;
const ANCHO = ANCHO_MM * MM;
/** Small print stays sharp when somebody draws it larger with his fingers. */
const DENSIDAD = 2;

/** A document as a file that anybody can open, with the very look that it has on paper. */
export async function documentoEnPdf(html: string, nombre: string): Promise<File> {
  const marco = addPrintFrame("Factura", { left: "-10000px", width: `${ANCHO}px`, height: "1056px" });
  if (!marco) throw new Error("The browser gives no frame for the document.");
  try {
    writeDocument(marco.document, html);
    await waitForPrintAssets(marco.window);
    const { jsPDF } = await import("jspdf");
    const { body } = marco.document;
    const alto = Math.ceil(body.scrollHeight);
    const dibujo = await dibujar(body, alto);
    const pdf = new jsPDF({ format: "letter", unit: "mm" });
    const pie = body.querySelector<HTMLElement>("[data-pie]")?.dataset.pie ?? "";
    pdf.setFontSize(8);
    let desde = 0;
    // Cut between two points of the picture: a line that a cut went through would stand on both pages.
    for (const corte of cortarEnPaginas(alto, ALTO_MM * MM, bloquesDe(body))) {
      const hasta = Math.round(corte * DENSIDAD) / DENSIDAD;
      if (desde > 0) pdf.addPage();
      const hoja = recortar(dibujo, { desde, hasta });
      pdf.addImage(hoja, "JPEG", MARGEN_MM, MARGEN_MM, ANCHO_MM, (hasta - desde) / MM);
      pdf.text(pie, MARGEN_MM + ANCHO_MM, 1.5 * MARGEN_MM + ALTO_MM, { align: "right" });
      desde = hasta;
    }
    return new File([pdf.output("blob")], nombre, { type: "application/pdf" });
  } finally {
    marco.remove();
  }
}

function bloquesDe(body: HTMLElement): Bloque[] {
  const enteros = Array.from(body.querySelectorAll("*")).filter(
    (elemento) => elemento.matches("tr, p") || getComputedStyle(elemento).breakInside === "avoid",
  );
  return enteros.map((elemento) => {
    const { top, bottom } = elemento.getBoundingClientRect();
    return { desde: top, hasta: bottom };
  });
}

/** The browser draws the document itself, as a picture: nothing else knows all of its styles. */
async function dibujar(body: HTMLElement, alto: number): Promise<HTMLImageElement> {
  const copia = body.cloneNode(true) as HTMLElement;
  copia.prepend(
    ...Array.from(body.ownerDocument.head.querySelectorAll("style"), (uno) => uno.cloneNode(true)),
  );
  await Promise.all(Array.from(copia.querySelectorAll("img"), llevarDentro));
  copia.setAttribute("xmlns", "http://www.w3.org/1999/xhtml");
  const contenido = new XMLSerializer().serializeToString(copia);
  const medidas = `width="${ANCHO * DENSIDAD}" height="${alto * DENSIDAD}" viewBox="0 0 ${ANCHO} ${alto}"`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${medidas}><foreignObject width="100%" height="100%">${contenido}</foreignObject></svg>`;
  const imagen = new Image();
  imagen.src = `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`;
  await imagen.decode();
  return imagen;
}

/** A picture in a picture loads nothing from elsewhere. A logo that can't be had is left out. */
async function llevarDentro(imagen: HTMLImageElement): Promise<void> {
  try {
    const respuesta = await fetch(imagen.src);
    if (!respuesta.ok) throw new Error(`The picture answers ${respuesta.status}.`);
    imagen.src = await comoTexto(await respuesta.blob());
  } catch (error) {
    console.warn("[Impresion] Una imagen no está en el PDF:", error);
    imagen.remove();
  }
}

function comoTexto(datos: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const lector = new FileReader();
    lector.onload = () => resolve(String(lector.result));
    lector.onerror = () => reject(lector.error);
    lector.readAsDataURL(datos);
  });
}

function recortar(dibujo: HTMLImageElement, { desde, hasta }: Bloque): string {
  const hoja = document.createElement("canvas");
  hoja.width = Math.round(ANCHO * DENSIDAD);
  hoja.height = Math.round((hasta - desde) * DENSIDAD);
  const lapiz = hoja.getContext("2d");
  if (!lapiz) throw new Error("The browser draws nothing.");
  lapiz.fillStyle = "white";
  lapiz.fillRect(0, 0, hoja.width, hoja.height);
  lapiz.drawImage(dibujo, 0, -desde * DENSIDAD);
  return hoja.toDataURL("image/jpeg", 0.85);
}
