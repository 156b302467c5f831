/** Before a text, so that a spreadsheet reads its accents. */
export const EN_UTF_8 = "\uFEFF";

/** Offers a text as a file. */
export function descargarTexto(nombre: string, texto: string, tipo: string): void {
  descargarArchivo(new File([texto], nombre, { type: `${tipo};charset=utf-8` }));
}

export function descargarArchivo(archivo: File): void {
  const enlace = document.createElement("a");
  enlace.href = URL.createObjectURL(archivo);
  enlace.download = archivo.name;
  enlace.click();
  // The browser reads the file after this press has ended.
  setTimeout(() => URL.revokeObjectURL(enlace.href), 60_000);
}
