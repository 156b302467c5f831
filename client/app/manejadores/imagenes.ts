import { ID_REFUSED, isDocumentId } from "#domain/documentId";
import { RuleFailure } from "#domain/ruleFailure";
import { sinAcentos } from "#domain/texto";
import { cloudStorage } from "../../data";
import { fotoReducida } from "../../services/imagenReducida";

/** Stores a client's picture and answers its address. Neither his code nor the file's name can lead elsewhere. */
export async function subirImagen(
  carpeta: "clientes_comentarios_images" | "visitas_images",
  clienteCodigo: string,
  imagen: File,
): Promise<string> {
  if (!isDocumentId(clienteCodigo)) throw new RuleFailure(ID_REFUSED, "invalid-argument");
  const foto = await fotoReducida(imagen);
  const nombre = sinAcentos(foto.name)
    .replace(/[^\w.-]+/g, "_")
    .slice(-100);
  return cloudStorage.upload(`${carpeta}/${clienteCodigo}/${Date.now()}_${nombre}`, foto);
}
