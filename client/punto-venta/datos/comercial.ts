/*
 * Keeps the counter's products and offers in the device's confirmed record and passes them on to
 * subscribers. The server's answer and the changes from the feeds are both merged into the record
 * first, and subscribers get what is read back from it. So the full question has to be answered
 * before the feeds are followed.
 */
import type { ComercialPos } from "#domain/punto-venta/funciones";
import { subscribeSyncEvents } from "../../data";
import { subirImagenReducida } from "../../services/imagenReducida";
import { claveFuentePos, crearFuenteVacia, escribirFuenteConfirmada, leerFuenteConfirmada } from "./fuente";
import { fusionarCambiosComerciales, fusionarComercial } from "./fusion";
import { llamarPos } from "./llamar";
import { COMERCIAL_ACTUALIZADO } from "./operaciones";

/** Asked once a page; from then on the change feeds tell. */
const consultas = new Map<string, Promise<void>>();

/**
 * Asks nothing of the server; null when the device has no record or no products and offers in it.
 */
export async function leerComercialLocal(): Promise<ComercialPos | null> {
  return (await leerFuenteConfirmada(claveFuentePos()))?.comercial ?? null;
}

/** The counter's products and offers, as this device holds them after the server has answered. */
async function consultarComercialPos(): Promise<ComercialPos> {
  const clave = claveFuentePos();
  const consulta = consultas.get(clave) ?? pedirComercial(clave);
  // Stored before the wait, so callers that come meanwhile share the one request.
  consultas.set(clave, consulta);
  try {
    await consulta;
  } catch (error) {
    // A failed question is forgotten and the next caller asks anew, unless another has already
    // taken its place.
    if (consultas.get(clave) === consulta) consultas.delete(clave);
    throw error;
  }
  // Read from the record and not from the answer, because merging may have kept a newer revision
  // of a product.
  const comercial = (await leerFuenteConfirmada(clave))?.comercial;
  if (!comercial) throw new Error("No se pudo leer la configuración comercial del POS.");
  return comercial;
}

async function pedirComercial(clave: string): Promise<void> {
  const respuesta = await llamarPos("CONSULTAR_COMERCIAL", {});
  await escribirFuenteConfirmada(clave, (fuente) => fusionarComercial(fuente, respuesta));
}

const LISTAS = { posCatalogo: "productos", posOfertas: "ofertas" } as const;

/** Follows the counter's products and offers. */
export function suscribirComercialPos(
  onData: (comercial: ComercialPos) => void,
  onError: (error: unknown) => void,
): () => void {
  const clave = claveFuentePos();
  let abierta = true;
  let dejarDeSeguir = () => {};
  // The key changes with whoever is signed in; what belongs to one person's record must not reach
  // a screen that now serves another.
  const vigente = () => abierta && claveFuentePos() === clave;
  const fallar = (error: unknown) => {
    if (vigente()) onError(error);
  };
  const emitir = async () => {
    const comercial = (await leerFuenteConfirmada(clave))?.comercial;
    if (comercial && vigente()) onData(comercial);
  };
  const alCambiar = () => void emitir().catch(fallar);

  const seguir = async () => {
    const consultado = await consultarComercialPos();
    if (!vigente()) return;
    await emitir();
    // Checked after each wait: a subscription opened after the caller has left would never be
    // ended, since the cleanup has already run.
    if (!vigente()) return;
    dejarDeSeguir = subscribeSyncEvents(
      ["posCatalogo", "posOfertas"],
      (feed, cambios) => {
        if (feed !== "posCatalogo" && feed !== "posOfertas") return;
        escribirFuenteConfirmada(clave, (fuente) => {
          const actual = fuente?.comercial ?? consultado;
          const comercial = fusionarCambiosComerciales(actual, LISTAS[feed], cambios);
          return { ...(fuente ?? crearFuenteVacia()), comercial };
        })
          .then(emitir)
          .catch(fallar);
      },
      fallar,
      { sinceMillis: consultado.updatedAtMs },
    );
  };
  window.addEventListener(COMERCIAL_ACTUALIZADO, alCambiar);
  // Shows what the device holds right away, without waiting for the server.
  alCambiar();
  seguir().catch(fallar);
  return () => {
    abierta = false;
    dejarDeSeguir();
    window.removeEventListener(COMERCIAL_ACTUALIZADO, alCambiar);
  };
}

/** Stores a photo of a product and answers its address. The counter shows it once the product is saved with it. */
export function subirImagenProductoPos(sku: string, archivo: Blob): Promise<string> {
  return subirImagenReducida(`pos_productos_img/${encodeURIComponent(sku)}`, archivo);
}
