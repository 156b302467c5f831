/** Offers a text as a file. */
export function descargarTexto(nombre: string, texto: string, tipo: string): void {
  const enlace = document.createElement("a");
  enlace.href = URL.createObjectURL(new Blob([texto], { type: `${tipo};charset=utf-8` }));
  enlace.download = nombre;
  enlace.click();
  // The browser reads the text after this press has ended.
  setTimeout(() => URL.revokeObjectURL(enlace.href), 60_000);
}
