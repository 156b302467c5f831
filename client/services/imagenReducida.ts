import { cloudStorage, waitForAuthReady } from "../data";
import { newClientRequestId } from "./newClientRequestId";

const TIPOS = ["image/jpeg", "image/png", "image/webp"];
const BYTES_RECIBIDOS = 10_485_760;
const BYTES_GUARDADOS = 524_288;
const LADO_MAXIMO = 800;
const NO_SIRVE = "Usa una imagen JPG, PNG o WebP de hasta 10 MB.";

/** Stores a picture in a folder, small enough for lists of thousands, and answers its address. */
export async function subirImagenReducida(carpeta: string, archivo: Blob): Promise<string> {
  if (!TIPOS.includes(archivo.type) || archivo.size > BYTES_RECIBIDOS) {
    throw new Error(NO_SIRVE);
  }
  // A damaged file, or one that only has the name of a picture. The browser would say so in its own language.
  const imagen = await createImageBitmap(archivo).catch((cause: unknown) => {
    throw new Error(NO_SIRVE, { cause });
  });
  try {
    const reducida = await comprimir(imagen);
    await waitForAuthReady();
    return await cloudStorage.upload(`${carpeta}/${newClientRequestId()}${extensionDe(reducida)}`, reducida, {
      cacheControl: "public,max-age=31536000,immutable",
    });
  } finally {
    imagen.close();
  }
}

/** On which a shelf can still be read. */
const LADO_DE_FOTO = 1600;

/**
 * A photograph as it goes up from the field: that of a phone takes minutes there, or is refused for its size. One that
 * this browser can't read goes as it is; the server knows more kinds.
 */
export async function fotoReducida(archivo: File): Promise<File> {
  try {
    const imagen = await createImageBitmap(archivo);
    try {
      const reducida = await dibujar(imagen, LADO_DE_FOTO);
      if (reducida.size >= archivo.size) return archivo;
      const nombre = archivo.name.replace(/\.\w+$/, "") + extensionDe(reducida);
      return new File([reducida], nombre, { type: reducida.type });
    } finally {
      imagen.close();
    }
  } catch {
    return archivo;
  }
}

/** The size at which a picture is stored: never larger than it came. */
function medidaReducida({ width, height }: { width: number; height: number }, lado: number) {
  const escala = Math.min(1, lado / Math.max(width, height));
  return {
    width: Math.max(1, Math.round(width * escala)),
    height: Math.max(1, Math.round(height * escala)),
  };
}

function extensionDe({ type }: Blob): string {
  return type.replace("image/", ".");
}

/**
 * Browsers of iPhones and Macs can't write WebP and answer with a PNG. That is fine for a logo, whose ground it lets shine
 * through; a photograph would be heavier than it came.
 */
async function dibujar(imagen: ImageBitmap, lado: number): Promise<Blob> {
  const lienzo = Object.assign(document.createElement("canvas"), medidaReducida(imagen, lado));
  const dibujo = lienzo.getContext("2d");
  if (!dibujo) throw new Error("No se pudo preparar la imagen.");
  dibujo.drawImage(imagen, 0, 0, lienzo.width, lienzo.height);
  const escrita = await escribir(lienzo, "image/webp");
  if (escrita.type === "image/webp" || escrita.size <= BYTES_GUARDADOS) return escrita;
  // What shines through is black in a JPEG.
  dibujo.globalCompositeOperation = "destination-over";
  dibujo.fillStyle = "white";
  dibujo.fillRect(0, 0, lienzo.width, lienzo.height);
  return escribir(lienzo, "image/jpeg");
}

async function escribir(lienzo: HTMLCanvasElement, tipo: string): Promise<Blob> {
  const blob = await new Promise<Blob | null>((resolve) => lienzo.toBlob(resolve, tipo, 0.8));
  if (!blob) throw new Error("No se pudo comprimir la imagen.");
  return blob;
}

async function comprimir(imagen: ImageBitmap): Promise<Blob> {
  const blob = await dibujar(imagen, LADO_MAXIMO);
  if (blob.size > BYTES_GUARDADOS) {
    throw new Error("La imagen sigue siendo demasiado pesada. Selecciona otra imagen.");
  }
  return blob;
}
