/*
 * Shows the short form of a contact, with the same `editor` and field components as the full one,
 * so values, locks and marks for missing fields work alike. It has no field for the business name:
 * typing "Ana" as the name sends `{ nombre: "Ana", nombre_negocio: "Ana" }` in one change, which
 * keeps both equal while somebody types.
 */
import { BotonAccion } from "../../ui/toolbar";
import { CampoNit } from "./CampoNit";
import { Texto } from "./campos";
import styles from "./editor.module.css";
import type { EditorCliente } from "./useEditorCliente";

/** The few fields of a person or firm that is paid or that sells to the company. */
export function FormularioContacto({
  editor,
  puedeConvertir,
}: {
  editor: EditorCliente;
  /**
   * When false the button is left out, not just disabled. `ClientesView` grants it only in the
   * admin view and in mode "editar", so a contact that is still being created can't be converted.
   */
  puedeConvertir: boolean;
}) {
  return (
    <div className={styles.tarjeta}>
      <div className={styles.campos}>
        <CampoNit editor={editor} placeholder="Identificación" />
        <Texto
          editor={editor}
          campo="nombre"
          label="Nombre o razón social *"
          placeholder="Persona o empresa"
          alEscribir={(nombre) => ({ nombre_negocio: nombre })}
        />
        <Texto
          editor={editor}
          campo="encargado_compras"
          label="Persona de contacto"
          placeholder="Nombre del encargado"
        />
        <Texto editor={editor} campo="celular" label="Celular" type="tel" placeholder="Número de contacto" />
        <Texto editor={editor} campo="correo" label="Correo" type="email" placeholder="nombre@empresa.com" />
        <Texto editor={editor} campo="direccion" label="Dirección" placeholder="Dirección" />
        <Texto editor={editor} campo="barrio" label="Barrio" placeholder="Barrio o sector" />
        <Texto editor={editor} campo="ciudad" label="Ciudad" placeholder="Ciudad" />
      </div>
      {puedeConvertir && (
        <div className={styles.pie}>
          <BotonAccion tono="azul" disabled={editor.guardando} onClick={editor.convertirEnCliente}>
            Cambiar a cliente
          </BotonAccion>
        </div>
      )}
    </div>
  );
}
