/*
 * Renders the identification field and, while a record is being created, a button that queries the
 * RUES registry. The hook gets the typed number and the editor's function for changing the form,
 * and its state drives both the button and the note about the match.
 */
import { BotonAccion } from "../../ui/toolbar";
import { useConsultaRues } from "../ubicacion/useConsultaRues";
import { Texto } from "./campos";
import styles from "./editor.module.css";
import type { EditorCliente } from "./useEditorCliente";

/** The identification. While a record is made, the public registry can fill in the names that belong to it. */
export function CampoNit({ editor, placeholder }: { editor: EditorCliente; placeholder: string }) {
  // A lookup belongs to the number it was started with, so typing calls abandonar. The empty
  // object returned there names no further field to change.
  const { consulta, abandonar, aplicarConsultaRues } = useConsultaRues(
    editor.formulario.nit ?? "",
    editor.cambiar,
  );
  // Locks the button while a query is under way, so a second one can't be started from it.
  const ocupada = consulta.estado === "ocupada";
  return (
    <Texto
      editor={editor}
      campo="nit"
      label="NIT o cédula *"
      inputMode="numeric"
      placeholder={placeholder}
      alEscribir={() => {
        abandonar();
        return {};
      }}
      accion={
        editor.modo === "crear" && (
          <BotonAccion
            tono="azul"
            data-control-size="standard"
            disabled={ocupada}
            onClick={aplicarConsultaRues}
          >
            {ocupada ? "Consultando..." : "Consultar"}
          </BotonAccion>
        )
      }
      nota={
        consulta.estado === "hallada" && (
          <p className={styles.nota} role="status">
            Coincidencia RUES · {consulta.registro.estadoMatricula || "Estado no informado"}
          </p>
        )
      }
    />
  );
}
