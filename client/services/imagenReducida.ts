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

/** The size at which a picture is stored: never larger than it came. */
function medidaReducida({ width, height }: { width: number; height: number }) {
  const escala = Math.min(1, LADO_MAXIMO / Math.max(width, height));
  return {
    width: Math.max(1, Math.round(width * escala)),
    height: Math.max(1, Math.round(height * escala)),
  };
}

async function comprimir(imagen: ImageBitmap): Promise<Blob> {
  const lienzo = Object.assign(document.createElement("canvas"), medidaReducida(imagen));
  const dibujo = lienzo.getContext("2d");
  if (!dibujo) throw new Error("No se pudo preparar la imagen.");
  dibujo.drawImage(imagen, 0, 0, lienzo.width, lienzo.height);
  const blob = await new Promise<Blob | null>((resolve) => lienzo.toBlob(resolve, "image/webp", 0.8));
  if (!blob) throw new Error("No se pudo comprimir la imagen.");
  if (blob.type !== "image/webp" || blob.size > BYTES_GUARDADOS) {
    throw new Error("La imagen sigue siendo demasiado pesada. Selecciona otra imagen.");
  }
  return blob;
}
