import { descargarArchivo } from "./descargar";
import { showConfirm } from "./notifier";

/** An installed application on a phone that passes files on to others: there people send papers, they don't print them. */
export function comparteArchivos(): boolean {
  if (!window.matchMedia("(display-mode: standalone)").matches) return false;
  const muestra = new File([""], "factura.pdf", { type: "application/pdf" });
  return navigator.canShare?.({ files: [muestra] }) ?? false;
}

/** Lets the person choose whom a file goes to. Where that fails he gets the file. */
export async function compartirArchivo(archivo: File): Promise<void> {
  try {
    await navigator.share({ files: [archivo], title: archivo.name });
  } catch (error) {
    const motivo = error instanceof DOMException ? error.name : "";
    // He closed the list.
    if (motivo === "AbortError") return;
    if (motivo === "NotAllowedError") {
      // The file took longer than the browser lets a press count.
      showConfirm("El documento está listo. ¿Compartirlo ahora?", () => void compartirArchivo(archivo));
      return;
    }
    console.error("[Compartir] No se pudo compartir el documento:", error);
    descargarArchivo(archivo);
  }
}
