/*
 * Lists the system's messages and lets whoever has the permission reword them. The search is split
 * into words and compared with the id and the text of a message, and what matches goes to the
 * table in portions. Choosing a message opens a dialog with its own draft, which is saved under
 * the message's id through setAppMessages. The list is built from appMessages on each render, so a
 * new wording shows once it arrives there.
 */
import { useDeferredValue, useState } from "react";
import { contienePalabras, palabrasDeBusqueda, plegar } from "#domain/texto";
import type { PropsAdministracion } from "../../app/modulos";
import { usePermissions } from "../../auth";
import { CampoArea } from "../../ui/fields/CampoArea";
import { AdminModal } from "../../ui/frames/AdminModal";
import { Tabla } from "../../ui/lists/Tabla";
import { showSuccess } from "../../ui/notifier";
import { BotonAccion, Buscador } from "../../ui/toolbar";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { Marco, Volver } from "../Marco";
import { useGuardado } from "../useGuardado";
import styles from "./ajustes.module.css";
import { HUECO, type Mensaje, mensajesPropios, textoDeFabrica } from "./mensajesPropios";

interface Props extends Pick<PropsAdministracion, "appMessages" | "setAppMessages"> {
  alVolver: () => void;
}

const POR_VEZ = 60;

/** The words in which the system speaks to the company's people. */
export function Mensajes({ appMessages, setAppMessages, alVolver }: Props) {
  const { has } = usePermissions();
  // The field shows this text at once, while the filter uses the deferred copy below. Typing thus
  // stays fluid even when filtering takes longer than a keystroke.
  const [consulta, setConsulta] = useState("");
  const [abierto, setAbierto] = useState<Mensaje | null>(null);
  const buscado = useDeferredValue(consulta);
  const palabras = palabrasDeBusqueda(buscado);
  // The id is searched too, so a message can be found by its key as well as by its words. The
  // blank between them keeps the end of one and the start of the other from running together.
  const mensajes = mensajesPropios(appMessages).filter(({ id, texto }) =>
    contienePalabras(plegar(`${id} ${texto}`), palabras),
  );
  // The search is the table's key, so a new one mounts the table afresh and it begins again with
  // the first portion. The column of actions is added only with the permission; without it the
  // list can just be read.
  return (
    <Marco
      modulo="AJUSTES"
      titulo="Mensajes"
      subtitulo="Con qué palabras habla el sistema"
      acciones={<Volver a="Ajustes" alVolver={alVolver} />}
      busqueda={
        <Buscador
          etiquetaAccesible="Buscar mensaje"
          value={consulta}
          onChange={({ target }) => setConsulta(target.value)}
          onClear={() => setConsulta("")}
        />
      }
    >
      <Tabla
        key={buscado}
        etiqueta="Mensajes"
        tramo={POR_VEZ}
        filas={mensajes}
        vacia="Ningún mensaje coincide con la búsqueda."
        columnas={[
          { titulo: "Mensaje", principal: true, celda: ({ texto }) => texto },
          ...(has("ajustes:editar_maestros")
            ? [
                {
                  titulo: "Acciones",
                  acciones: true,
                  celda: (mensaje: Mensaje) => (
                    <BotonAccion aria-label={`Cambiar ${mensaje.texto}`} onClick={() => setAbierto(mensaje)}>
                      Cambiar
                    </BotonAccion>
                  ),
                },
              ]
            : []),
        ]}
      />
      {abierto && (
        <CambiarMensaje mensaje={abierto} setAppMessages={setAppMessages} alCerrar={() => setAbierto(null)} />
      )}
    </Marco>
  );
}

function CambiarMensaje({
  mensaje: { id, texto },
  setAppMessages,
  alCerrar,
}: Pick<Props, "setAppMessages"> & { mensaje: Mensaje; alCerrar: () => void }) {
  // The starting text is taken once, when the dialog appears. Closing it unmounts it, so the next
  // message begins with its own text and not with an old draft.
  const [escrito, setEscrito] = useState(texto);
  const { guardando, enviar } = useGuardado();
  // Unsaved work exists only while the draft differs from the text that was opened; Cancelar
  // leaves through the function returned here.
  const salir = useUnsavedWork(escrito !== texto && escrito);
  // Used for the way back to the original wording, which is offered only where one exists and the
  // draft differs from it, and for the note about placeholders.
  const deFabrica = textoDeFabrica(id);
  // Replaces this one message and keeps the others as they are at the time of saving. The draft is
  // trimmed here and not while typing, where a blank at the end may still be followed by a word.
  const guardar = () =>
    enviar(
      escrito,
      () => setAppMessages((propios) => ({ ...propios, [id]: escrito.trim() })),
      () => {
        alCerrar();
        showSuccess("GENERIC_SUCCESS_GUARDAR", ["Mensaje guardado."]);
      },
    );
  // Closing is ignored while a save is under way, so its outcome still finds the dialog open. A
  // draft of blanks alone can't be saved, since nothing would be left after trimming. The note
  // depends on the original text and not on the draft, so it stays after somebody deletes a
  // placeholder; search gives -1 when there is none, and 0 already counts as found.
  return (
    <AdminModal
      open
      onClose={() => !guardando && alCerrar()}
      title="Cambiar mensaje"
      maxWidth="520px"
      useSheetMobile
      footer={
        <div className={styles.pie}>
          {escrito !== deFabrica && deFabrica !== "" && (
            <BotonAccion disabled={guardando} onClick={() => setEscrito(deFabrica)}>
              Texto original
            </BotonAccion>
          )}
          <BotonAccion disabled={guardando} onClick={() => salir(alCerrar)}>
            Cancelar
          </BotonAccion>
          <BotonAccion
            principal
            tono="azul"
            disabled={guardando || escrito.trim() === "" || escrito === texto}
            onClick={guardar}
          >
            {guardando ? "Guardando…" : "Guardar"}
          </BotonAccion>
        </div>
      }
    >
      <CampoArea
        etiqueta="Texto"
        nota={deFabrica.search(HUECO) >= 0 && "Deja {0}, {1}…: ahí va lo que cambia cada vez."}
        rows={4}
        maxLength={2000}
        disabled={guardando}
        value={escrito}
        onValueChange={setEscrito}
      />
    </AdminModal>
  );
}
