import { useState } from "react";
import { BotonAccion } from "../../ui/toolbar";
import { Texto } from "./campos";
import type { EditorCliente } from "./useEditorCliente";

/** A new client's code is often guessed: whether it is free is said as soon as the field is left, not with the whole form. */
export function CampoCodigo({ editor }: { editor: EditorCliente }) {
  const codigo = editor.formulario.codigo ?? "";
  const [dejado, setDejado] = useState("");
  const motivo = codigo !== "" && codigo === dejado ? editor.motivoDelCodigo() : null;
  const libre = codigo === "" ? editor.codigoPropuesto : motivo && editor.codigoLibre();
  return (
    <Texto
      editor={editor}
      campo="codigo"
      label="Código *"
      placeholder="Ej: C001"
      bloqueado={editor.modo !== "crear"}
      onBlur={() => setDejado(codigo)}
      error={motivo ?? undefined}
      accion={
        libre && (
          <BotonAccion data-control-size="standard" onClick={() => editor.cambiar({ codigo: libre })}>
            Usar {libre}
          </BotonAccion>
        )
      }
    />
  );
}
