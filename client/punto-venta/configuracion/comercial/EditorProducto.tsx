/*
 * Edits how one product is sold at the counter: its minimum quantity, its availability and its
 * picture. Changes gather in a local copy, which is handed to `guardado` whole on submit. The
 * picture's address can be typed or come from an upload; an upload only writes the returned
 * address into the copy, so the product's settings still have to be saved afterwards. The form is
 * held while an upload or a save is running.
 */
import { useRef, useState } from "react";
import type { Producto } from "#domain/productos/producto";
import { MINIMO_POS, type ProductoPos } from "#domain/punto-venta/catalogo";
import { newClientRequestId } from "../../../services";
import { CampoCantidad } from "../../../ui/fields/CampoCantidad";
import { CampoTexto } from "../../../ui/fields/CampoTexto";
import { EnFila, Formulario, Seccion } from "../../../ui/forms/Formulario";
import { CampoActivado } from "../../../ui/forms/opciones";
import { showError } from "../../../ui/notifier";
import { BotonAccion } from "../../../ui/toolbar";
import { useUnsavedWork } from "../../../ui/unsavedWork";
import { subirImagenProductoPos } from "../../datos/comercial";
import { textoErrorPos } from "../../datos/llamar";
import styles from "../configuracion.module.css";
import { FotoPos } from "./FotoPos";
import type { GuardadoDeComercial } from "./useGuardadoComercial";

export function EditorProducto({
  ajuste,
  producto,
  guardado,
  onCancelar,
}: {
  ajuste: ProductoPos;
  producto: Producto | undefined;
  guardado: GuardadoDeComercial;
  onCancelar: () => void;
}) {
  const [copia, setCopia] = useState(ajuste);
  const [subiendo, setSubiendo] = useState(false);
  const archivo = useRef<HTMLInputElement>(null);
  useUnsavedWork(copia !== ajuste && copia);
  // Merges into the latest state, not into the `copia` of the render. The upload calls this after
  // a wait, when that older copy could lack other changes.
  const cambiar = (cambios: Partial<ProductoPos>) => setCopia((antes) => ({ ...antes, ...cambios }));
  // The title falls back to the SKU if there is no product. Empty parts are dropped, so "Sal" with
  // an empty presentation gives "Sal" without a trailing space.
  const nombre = producto ? [producto.nombre, producto.presentacion].filter(Boolean).join(" ") : copia.sku;
  const detenido = guardado.ocupado || subiendo;

  async function subir(elegido: File | undefined) {
    // An empty file list gives undefined, and returning here keeps the form from being held for
    // nothing.
    if (!elegido) return;
    setSubiendo(true);
    try {
      // The address is stored only once the upload has succeeded; on an error the copy keeps the
      // picture it had.
      cambiar({ imagenUrl: await subirImagenProductoPos(copia.sku, elegido) });
    } catch (error) {
      showError(textoErrorPos(error));
    }
    // Runs after success and failure alike, since the catch above doesn't rethrow. Without it the
    // form would stay held.
    setSubiendo(false);
  }

  return (
    <Formulario
      titulo={nombre}
      detenido={detenido}
      guardando={guardado.guardando}
      onEnviar={() => {
        guardado.guardar({ ...copia, accion: "GUARDAR_PRODUCTO_POS", requestId: newClientRequestId() });
      }}
      onCancelar={onCancelar}
    >
      <Seccion titulo="Venta del producto">
        <CampoCantidad
          etiqueta="Mínimo de unidades en POS"
          required
          decimales={3}
          min={MINIMO_POS.menor}
          max={MINIMO_POS.mayor}
          value={copia.minimo}
          onValueChange={(minimo) => cambiar({ minimo })}
        />
        <CampoActivado
          etiqueta="Disponible en POS"
          value={copia.activo}
          onValueChange={(activo) => cambiar({ activo })}
        />
      </Seccion>
      <Seccion titulo="Imagen del producto">
        <div className={styles.imagen}>
          <FotoPos url={copia.imagenUrl} alt={`Vista previa de ${producto?.nombre ?? copia.sku}`} />
          <div className={styles.renglones}>
            <CampoTexto
              etiqueta="Dirección de la imagen"
              type="url"
              placeholder="https://"
              maxLength={2000}
              value={copia.imagenUrl}
              onValueChange={(imagenUrl) => cambiar({ imagenUrl })}
            />
            <EnFila>
              <BotonAccion onClick={() => archivo.current?.click()}>
                {subiendo ? "Preparando imagen…" : "Subir imagen"}
              </BotonAccion>
              <input
                ref={archivo}
                type="file"
                hidden
                accept="image/jpeg,image/png,image/webp"
                onChange={({ target }) => {
                  // The file has to be taken out before the input is cleared, because clearing the
                  // value also empties `files`.
                  const [elegido] = target.files ?? [];
                  // The same file may be chosen again after a failure.
                  target.value = "";
                  // The promise can be left alone because `subir` reports a failed upload itself.
                  void subir(elegido);
                }}
              />
              {copia.imagenUrl !== "" && (
                <BotonAccion onClick={() => cambiar({ imagenUrl: "" })}>Quitar imagen</BotonAccion>
              )}
            </EnFila>
          </div>
        </div>
      </Seccion>
    </Formulario>
  );
}
