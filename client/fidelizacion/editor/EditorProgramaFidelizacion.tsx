/*
 * Holds the draft of a programme and joins the sections that edit it into one form. Each section
 * receives the same draft and gives back a complete new one through setDraft, so an edit in one is
 * seen at once by the others and by the simulator. Submitting runs the save inside the operation
 * of the view, then drops the programmes held, closes the panel and reloads the list. Closing
 * means setting borrador to null in the view.
 */
import { Gift } from "lucide-react";
import { type FormEvent, useMemo, useRef, useState } from "react";
import type { BorradorPrograma } from "#domain/fidelizacion/edicion";
import { usePermissions } from "../../auth";
import { sessionScope } from "../../services";
import { borrarProgramasConfirmados } from "../../services/fidelizacion";
import { SidePanelDialog } from "../../ui/frames/SidePanelDialog";
import { showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { useLeaveSaved, useUnsavedWork } from "../../ui/unsavedWork";
import { BotonEnviar } from "../BotonEnviar";
import { SimuladorFidelizacion } from "../canjes/SimuladorFidelizacion";
import type { VistaFidelizacion } from "../programas/vista";
import { opcionesDeCatalogo } from "./catalogo";
import { EditorLimitesAutomatizacion } from "./EditorLimitesAutomatizacion";
import { EditorNiveles, EditorRecompensas } from "./EditorNiveles";
import { EditorParticipantes } from "./EditorParticipantes";
import { EditorAcumulacion, EditorPrograma } from "./EditorPrograma";
import { EditorReglasFidelizacion } from "./EditorReglasFidelizacion";
import styles from "./editor.module.css";
import { type EnvioAbierto, guardarPrograma } from "./guardarPrograma";

interface Props {
  vista: VistaFidelizacion;
  inicial: BorradorPrograma;
}

/** The form of a programme, beside the list. Nothing is stored until it is saved. */
export default function EditorProgramaFidelizacion({ vista, inicial }: Props) {
  const { ocupada, cambiar } = vista;
  const { clientes, catalogo, adminUsers = [], listasDePrecios = [] } = vista.props;
  const { roleId } = usePermissions();
  const [draft, setDraft] = useState(inicial);
  // What guardarPrograma last reported about its send, handed back to it on the next attempt. A
  // ref fits because the value draws nothing, and it outlives a failed save for as long as the
  // panel is mounted.
  const abierto = useRef<EnvioAbierto | null>(null);
  // The options keep their identity while the catalogue does, which the memoised product list
  // inside the rewards relies on to skip its rendering.
  const opciones = useMemo(() => opcionesDeCatalogo(catalogo), [catalogo]);
  // Compares identity, not content. Every edit builds a new object, so typing a letter and
  // deleting it still counts as unsaved work. While the draft is the initial object, the hook gets
  // false.
  const dejar = useUnsavedWork(draft !== inicial && draft);
  const leaveSaved = useLeaveSaved();
  const cerrar = () => cambiar({ borrador: null });

  const guardar = (evento: FormEvent) => {
    // Without this the browser would submit the form itself and load a page.
    evento.preventDefault();
    void vista.ejecutarOperacionFidelizacion(async () => {
      await guardarPrograma(draft, abierto.current, (envio) => {
        abierto.current = envio;
      });
      // The view may have gone while the save was awaited. The programme is stored by then; only
      // the steps that act on the view and the screen are skipped.
      if (!vista.sigue()) return;
      // The order matters: the programmes held for this session and role are dropped before the
      // reload, and the panel closes without waiting for it. Closing goes through leaveSaved,
      // where the cancel button uses dejar.
      borrarProgramasConfirmados(sessionScope(), roleId);
      vista.olvidarProgramas();
      leaveSaved(cerrar);
      showSuccess("Programa guardado.");
      await vista.recargarFidelizacion();
    });
  };
  // The invalid event does not bubble, so the form can hear it from its fields only in the capture
  // phase. While an operation runs, the fieldset disables the native controls inside it and the
  // request to close is ignored.
  return (
    <SidePanelDialog
      title={draft.id ? "Editar programa" : "Nuevo programa"}
      icon={<Gift size={18} aria-hidden />}
      className={styles.marco}
      onClose={() => !ocupada && cerrar()}
    >
      <form className={styles.formulario} onSubmit={guardar} onInvalidCapture={abrirSeccion}>
        <fieldset className={styles.contenido} disabled={ocupada}>
          <EditorPrograma draft={draft} onChange={setDraft} ocupada={ocupada} />
          <EditorParticipantes
            draft={draft}
            onChange={setDraft}
            clientes={clientes}
            listasDePrecios={listasDePrecios}
          />
          <EditorAcumulacion draft={draft} onChange={setDraft} catalogo={catalogo} />
          <EditorReglasFidelizacion draft={draft} onChange={setDraft} opciones={opciones}>
            <SimuladorFidelizacion programa={draft} catalogo={catalogo} clientes={clientes} />
          </EditorReglasFidelizacion>
          <EditorNiveles draft={draft} onChange={setDraft} />
          <EditorRecompensas draft={draft} onChange={setDraft} opciones={opciones} />
          <EditorLimitesAutomatizacion draft={draft} onChange={setDraft} users={adminUsers} />
          <div className={styles.pie}>
            <BotonAccion onClick={() => dejar(cerrar)}>Cancelar</BotonAccion>
            <BotonEnviar disabled={ocupada}>Guardar programa</BotonEnviar>
          </div>
        </fieldset>
      </form>
    </SidePanelDialog>
  );
}

/** The browser points at the field that is wrong, which nobody sees in a section that is closed. */
function abrirSeccion({ target }: FormEvent): void {
  // Finds the nearest closed details around the field. The event fires before the browser focuses
  // the invalid field, so opening the section here is early enough for the message to be seen.
  const cerrada = target instanceof Element && target.closest("details:not([open])");
  if (cerrada) cerrada.setAttribute("open", "");
}
