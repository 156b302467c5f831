const IZQUIERDA = 14;
const ANCHO = 180;
const ARRIBA = 20;
const ABAJO = 280;
const RENGLON = 5;

export interface HojaPdf {
  /** Line by line from a height on; a new page begins where the next line would leave this one. */
  escribir(lineas: readonly string[], desde: number): void;
  /** Lines that stay together, below what was written before. */
  escribirBloque(lineas: readonly string[]): void;
  guardar(nombre: string): void;
}

/** An A4 page with a title, in millimetres. The writer of such files loads when the first is made. */
export async function nuevaHoja(titulo: string): Promise<HojaPdf> {
  const { jsPDF } = await import("jspdf");
  const pdf = new jsPDF();
  pdf.setFontSize(16);
  pdf.text(legible(titulo), IZQUIERDA, ARRIBA);
  pdf.setFontSize(10);
  let y = 40;

  const enRenglones = (lineas: readonly string[]): string[] =>
    lineas.flatMap((linea) => (linea === "" ? [""] : pdf.splitTextToSize(legible(linea), ANCHO)));
  const pasarPagina = () => {
    pdf.addPage();
    y = ARRIBA;
  };

  return {
    escribir(lineas, desde) {
      const siguienteBloque = y;
      y = desde;
      for (const renglon of enRenglones(lineas)) {
        if (y + RENGLON > ABAJO) pasarPagina();
        pdf.text(renglon, IZQUIERDA, y);
        y += RENGLON;
      }
      y = Math.max(y, siguienteBloque);
    },
    escribirBloque(lineas) {
      const renglones = enRenglones(lineas);
      const alto = renglones.length * RENGLON;
      if (y + alto > ABAJO) pasarPagina();
      pdf.text(renglones, IZQUIERDA, y, { lineHeightFactor: RENGLON / (10 * 0.3528) });
      y += alto + 8;
    },
    guardar: (nombre) => void pdf.save(nombre),
  };
}

/** The fonts that every reader of such files has know no narrow blank, which stands between "$" and an amount. */
function legible(texto: string): string {
  return texto.replace(/[\u00a0\u202f]/g, " ");
}
