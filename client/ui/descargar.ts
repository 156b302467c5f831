/** Without it a spreadsheet doesn't read the accents. */
const EN_UTF_8 = "\uFEFF";

/** Offers a table that `escribirTabla` has written as a file. */
export function descargarTabla(nombre: string, tabla: string): void {
  descargarArchivo(new File([EN_UTF_8, tabla], `${nombre}.csv`, { type: "text/csv;charset=utf-8" }));
}

export function descargarArchivo(archivo: File): void {
  const enlace = document.createElement("a");
  enlace.href = URL.createObjectURL(archivo);
  enlace.download = archivo.name;
  enlace.click();
  // The browser reads the file after this press has ended.
  setTimeout(() => URL.revokeObjectURL(enlace.href), 60_000);
}
