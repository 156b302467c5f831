import { MessageCircle } from "lucide-react";
import { type ReactNode, useEffect, useMemo, useState } from "react";
import type { Cliente } from "#domain/clientes/cliente";
import type {
  FormaCliente,
  FormularioCliente,
  OpcionMaestro,
  OpcionVendedor,
} from "#domain/clientes/formulario";
import type { Canal } from "#domain/configuracion/maestros";
import { AdminViewHeader } from "../../ui/frames/AdminViewHeader";
import { InnerPage } from "../../ui/frames/InnerPage";
import { ModuleIcon } from "../../ui/icons/ModuleIcon";
import { joinClasses } from "../../ui/joinClasses";
import { BotonAccion, BotonIcono, iconX as Cross } from "../../ui/toolbar";
import { useViewportBelow } from "../../ui/viewport";
import { ClienteComentarios, type ClienteComentariosProps } from "../bitacora/ClienteComentarios";
import { useRutaAsignada } from "../useRutaAsignada";
import styles from "./editor.module.css";
import { TITULOS } from "./encabezado";
import { FormularioCompleto } from "./FormularioCompleto";
import { FormularioContacto } from "./FormularioContacto";
import { claveDelEditor, registroDelEditor } from "./registro";
import { type EditorCliente, useEditorCliente } from "./useEditorCliente";

export interface ClientesViewProps {
  cliente?: FormularioCliente | undefined;
  /** Id or code of the record, where the host has none at hand. */
  clientId?: string | undefined;
  /** All clients. */
  clientes?: readonly FormularioCliente[];
  /**
   * Stores the finished record and says how it went. False keeps the form open. A new record must never change one that
   * is there already; `requestId` stays the same when the same form is sent again, and `anteriores` are those under
   * which it was sent with other contents.
   */
  onSave: (
    cliente: FormularioCliente,
    envio: { nuevo: boolean; requestId: string; anteriores: readonly string[] },
  ) => unknown;
  /** After a save, and by the close button. */
  onClose: () => void;
  onBack?: () => void;
  isAdminView?: boolean;
  isEditing?: boolean;
  isViewing?: boolean;
  formMode?: FormaCliente;
  initialName?: string;
  initialContact?: Cliente | undefined;
  formasDePago?: readonly OpcionMaestro[];
  segmentos?: readonly OpcionMaestro[];
  rutas?: readonly OpcionMaestro[];
  zonas?: readonly OpcionMaestro[];
  canales?: readonly Canal[];
  vendedores?: readonly OpcionVendedor[];
  listasDePrecios?: readonly OpcionMaestro[];
  /** The client's log is offered to hosts that can store comments. */
  onAddComentario?: ClienteComentariosProps["onAddComentario"];
  onDeleteComentario?: ClienteComentariosProps["onDeleteComentario"];
  allComentarios?: ClienteComentariosProps["allComentarios"];
  currentUser?: ClienteComentariosProps["currentUser"];
  adminUsers?: ClienteComentariosProps["adminUsers"];
  allPedidos?: ClienteComentariosProps["allPedidos"];
  localFirstOrders?: ClienteComentariosProps["localFirstOrders"];
  localFirstEnabled?: boolean;
  historicalDataReady?: boolean;
  isModal?: boolean;
}

/** One client, or one contact of a provider: to be made, changed or read. Storing it is the host's. */
export function ClientesView(props: ClientesViewProps): ReactNode {
  const { cliente, clientId, clientes = SIN_CLIENTES, isAdminView = false, formMode } = props;
  const guardado = useMemo(
    () => registroDelEditor({ cliente, clientId, clientes, isAdminView }),
    [cliente, clientId, clientes, isAdminView],
  );
  const ruta = useRutaAsignada(formMode === "CONTACT" ? null : guardado, {
    avisoDeFallo: "Error cargando la ruta asignada para ClientesView:",
  });
  const registro = useMemo(
    () => (guardado && ruta && ruta !== guardado.ruta ? { ...guardado, ruta } : guardado),
    [guardado, ruta],
  );
  // Another record starts with a form of its own.
  return <Editor key={claveDelEditor(registro)} {...props} registro={registro} rutaPropia={guardado?.ruta} />;
}

const SIN_CLIENTES: readonly FormularioCliente[] = [];
const SIN_COMENTARIOS: ClienteComentariosProps["allComentarios"] = [];
const nada = () => undefined;

function Editor({
  registro,
  rutaPropia,
  ...vista
}: ClientesViewProps & {
  registro: FormularioCliente | null;
  /** The one in his record. The form shows that by which he is visited now. */
  rutaPropia: string | undefined;
}) {
  const { isAdminView, isEditing, isViewing, isModal } = vista;
  const editor = useEditorCliente(vista, registro, rutaPropia);
  const completo = editor.forma === "FULL";
  const [enBitacora, setEnBitacora] = useState(false);
  const estrecha = useViewportBelow();

  useEffect(() => {
    if (!completo || !isEditing) return;
    // Saving asks for the place of an address, and can't wait for the service to load first.
    import("../../mapas")
      .then(({ prepararGeocodificador }) => prepararGeocodificador())
      .catch(() => undefined);
  }, [completo, isEditing]);

  const { onAddComentario, currentUser } = vista;
  if (enBitacora && onAddComentario && currentUser) {
    const cerrarBitacora = () => setEnBitacora(false);
    return (
      <InnerPage onBack={cerrarBitacora}>
        <ClienteComentarios
          clientCodigo={editor.formulario.codigo ?? ""}
          clientNombre={editor.formulario.nombre ?? ""}
          onAddComentario={onAddComentario}
          onDeleteComentario={vista.onDeleteComentario ?? nada}
          allComentarios={vista.allComentarios ?? SIN_COMENTARIOS}
          currentUser={currentUser}
          adminUsers={vista.adminUsers}
          allPedidos={vista.allPedidos}
          localFirstOrders={vista.localFirstOrders}
          localFirstEnabled={vista.localFirstEnabled}
          historicalDataReady={vista.historicalDataReady}
          onBack={cerrarBitacora}
        />
      </InnerPage>
    );
  }

  const abrirBitacora = onAddComentario && editor.modo !== "crear" ? () => setEnBitacora(true) : undefined;
  return (
    <div className={joinClasses(styles.editor, !isModal && "global-view-container layout-page")}>
      <AdminViewHeader
        className={styles.cabecera}
        // Three buttons leave little room beside them on a phone.
        titleSize={estrecha && abrirBitacora ? "compact" : "default"}
        {...TITULOS[editor.forma][editor.modo]}
        icon={<ModuleIcon name="CLIENTES_LIST" />}
        color="#2563EB"
        actions={<Acciones editor={editor} onComentarios={abrirBitacora} />}
      />
      {(isEditing || isViewing) && (
        <fieldset disabled={editor.guardando}>
          {completo ? (
            <FormularioCompleto editor={editor} vista={vista} />
          ) : (
            <FormularioContacto
              editor={editor}
              puedeConvertir={isAdminView === true && editor.modo === "editar"}
            />
          )}
        </fieldset>
      )}
    </div>
  );
}

function Acciones({
  editor,
  onComentarios,
}: {
  editor: EditorCliente;
  onComentarios: (() => void) | undefined;
}) {
  const estrecha = useViewportBelow();
  const { modo, guardando } = editor;
  const cerrar = modo === "ver" ? "Cerrar" : "Cancelar";
  const guardar = modo === "crear" ? "Crear" : "Guardar";
  return (
    <>
      {onComentarios &&
        (estrecha ? (
          <BotonIcono etiquetaAccesible="Comentarios" onClick={onComentarios}>
            <MessageCircle aria-hidden />
          </BotonIcono>
        ) : (
          <BotonAccion icono={<MessageCircle size={15} />} onClick={onComentarios}>
            Comentarios
          </BotonAccion>
        ))}
      {modo !== "ver" && (
        <BotonAccion principal tono="azul" disabled={guardando} onClick={editor.guardarFormularioCliente}>
          {guardando ? "Guardando..." : guardar}
        </BotonAccion>
      )}
      {estrecha ? (
        <BotonIcono tono="neutro" etiquetaAccesible={cerrar} onClick={editor.cerrar}>
          <Cross aria-hidden />
        </BotonIcono>
      ) : (
        <BotonAccion onClick={editor.cerrar}>{cerrar}</BotonAccion>
      )}
    </>
  );
}
