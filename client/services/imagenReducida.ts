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
    return await cloudStorage.upload(`${carpeta}/${newClientRequestId()}.webp`, reducida, {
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
      const extension = reducida.type.replace("image/", ".");
      return new File([reducida], archivo.name.replace(/\.\w+$/, "") + extension, { type: reducida.type });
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

async function dibujar(imagen: ImageBitmap, lado: number): Promise<Blob> {
  const lienzo = Object.assign(document.createElement("canvas"), medidaReducida(imagen, lado));
  const dibujo = lienzo.getContext("2d");
  if (!dibujo) throw new Error("No se pudo preparar la imagen.");
  dibujo.drawImage(imagen, 0, 0, lienzo.width, lienzo.height);
  const blob = await new Promise<Blob | null>((resolve) => lienzo.toBlob(resolve, "image/webp", 0.8));
  if (!blob) throw new Error("No se pudo comprimir la imagen.");
  return blob;
}

async function comprimir(imagen: ImageBitmap): Promise<Blob> {
  const blob = await dibujar(imagen, LADO_MAXIMO);
  if (blob.type !== "image/webp" || blob.size > BYTES_GUARDADOS) {
    throw new Error("La imagen sigue siendo demasiado pesada. Selecciona otra imagen.");
  }
  return blob;
}
