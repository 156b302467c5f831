import { type Contacto, contactoRepetido } from "#domain/clientes/contactos";
import type { FormularioCliente } from "#domain/clientes/formulario";
import { guardarClienteSeguro } from "../../services";
import { AdminModal } from "../../ui/frames/AdminModal";
import { showError, showSuccess, showWarning } from "../../ui/notifier";
import { ClientesView } from "../editor/ClientesView";
import styles from "./contacto.module.css";

/** The form of a new contact over the form that needs it. Whoever is there already is chosen, not made twice. */
export function NuevoContacto({
  nombre,
  contactos,
  todos,
  onElegir,
  onCerrar,
}: {
  nombre: string;
  contactos: readonly Contacto[];
  /** With the clients: one who was a provider before has kept his code. */
  todos: readonly Contacto[];
  onElegir: (contacto: Contacto) => void;
  onCerrar: () => void;
}) {
  async function guardar(
    nuevo: FormularioCliente,
    { requestId, anteriores }: { requestId: string; anteriores: readonly string[] },
  ): Promise<boolean> {
    const repetido = contactoRepetido(contactos, nuevo) ?? contactoRepetido(todos, { codigo: nuevo.codigo });
    // One that an unanswered sending of this form has made is not somebody else: it takes what was corrected since.
    const esPropio = [requestId, ...anteriores].includes(repetido?.clientSaveRequestId ?? "");
    if (repetido && !esPropio) {
      onElegir(repetido);
      showWarning("El contacto ya existe y fue seleccionado.");
      return true;
    }
    const codigo = nuevo.codigo?.trim() ?? "";
    if (codigo === "") return false;
    const contacto = { ...nuevo, tipo_contacto: "BENEFICIARIO_PROVEEDOR", es_proveedor: true };
    try {
      await guardarClienteSeguro(codigo, contacto, { createOnly: true, requestId, anteriores });
    } catch (fallo) {
      console.error("[ContactBeneficiaryField]", fallo);
      showError("No se pudo crear el contacto.");
      return false;
    }
    onElegir({ ...contacto, id: codigo });
    showSuccess("Contacto creado y seleccionado.");
    return true;
  }

  return (
    <AdminModal
      open
      onClose={onCerrar}
      label="Crear beneficiario o proveedor"
      maxWidth="1000px"
      surfaceColor="var(--bg)"
      noPadding
    >
      <div className={styles.modal}>
        <ClientesView
          isEditing
          isViewing={false}
          isModal
          formMode="CONTACT"
          initialName={nombre}
          clientes={contactos}
          onSave={guardar}
          onClose={onCerrar}
          onBack={onCerrar}
        />
      </div>
    </AdminModal>
  );
}
