/*
 * Shows the record of one client in ClientesView and, under it, buttons to his invoices, comments,
 * visits, Kardex and deletion. The view and the chosen id come from useOficina; together with the
 * permissions they decide between editing and reading. An id whose client can't be found gives a
 * notice instead of the form, and a new client gets the form without the buttons.
 */
import { CalendarCheck, MessageCircle, ReceiptText } from "lucide-react";
import { useMemo } from "react";
import { esOFueCliente, esSoloContacto } from "#domain/clientes/cliente";
import { DE_FICHA_DE_CLIENTE } from "../../app/conexiones/conjuntos";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import { KardexIcon, vendedoresPosibles } from "../../clientes";
import { ClientesView } from "../../clientes/editor/ClientesView";
import { Vacia } from "../../ui/lists/Vacia";
import { BotonAccion } from "../../ui/toolbar";
import { Marco, Volver } from "../Marco";
import styles from "../oficina.module.css";

const useDatos = () =>
  useOficina(
    "adminView",
    "setAdminView",
    "selectedClientId",
    "selected",
    "handleSaveCliente",
    "adminUsers",
    "handleAdminViewInvoices",
    "onViewComentarios",
    "onViewVisitas",
    "onViewClientKpi",
    "onDeleteClient",
  );

/** One client: to be read, and changed by whoever may. Without a chosen client it makes a new one. */
export default function FichaCliente() {
  const props = useDatos();
  const { adminView, selectedClientId, adminUsers, setAdminView, handleSaveCliente } = props;
  const { has, hasAny } = usePermissions();
  // Making a new client and changing an existing one are separate permissions, so the one that
  // counts depends on whether an id is chosen.
  const puedeEditar = has(selectedClientId === "" ? "clientes:crear" : "clientes:editar");
  // The view only asks for editing. The form also needs puedeEditar, so somebody without the
  // permission who arrives in CLIENTES_EDIT still gets the reading form.
  const editando = adminView === "CLIENTES_EDIT" || adminView === "CLIENTES_CREATE";
  const vendedores = useMemo(() => vendedoresPosibles(adminUsers), [adminUsers]);
  // This group is spread into ClientesView after the handlers and before vendedores: a name in it
  // that equals an earlier prop would replace that prop, while vendedores wins over the group.
  const listas = useOficina(...DE_FICHA_DE_CLIENTE);
  const { clientes } = listas;
  // Both the form's closing and the button of the notice lead to the list, not to the view from
  // which the user came.
  const alCerrar = () => setAdminView("CLIENTES_LIST");
  // Others, such as a mere provider, have neither invoices nor visits.
  const esCliente = props.selected && esOFueCliente(props.selected);
  // Deleted by somebody else, his record would go on as an empty form for a new client.
  if (selectedClientId !== "" && !props.selected) {
    // The hooks are all above this return because React needs them to run in the same order on
    // every render. An empty list of clients is taken for one that hasn't arrived, so "ya no
    // existe" is said only when others are known.
    return (
      <Marco
        modulo="CLIENTES_LIST"
        titulo="Cliente"
        subtitulo=""
        acciones={<Volver a="Clientes" alVolver={alCerrar} />}
      >
        <Vacia>{clientes.length === 0 ? "Cargando el cliente…" : "Este cliente ya no existe."}</Vacia>
      </Marco>
    );
  }
  // isEditing and isViewing are exact opposites. The buttons depend on props.selected, since a
  // client who isn't saved yet has no history to open; invoices, visits and Kardex further ask for
  // esCliente, while comments are there for mere contacts too.
  return (
    <>
      <ClientesView
        isAdminView
        isEditing={editando && puedeEditar}
        isViewing={!(editando && puedeEditar)}
        clientId={selectedClientId}
        formMode={props.selected && esSoloContacto(props.selected) ? "CONTACT" : "FULL"}
        onSave={handleSaveCliente}
        onClose={alCerrar}
        {...listas}
        vendedores={vendedores}
      />
      {props.selected && (
        <div className={styles.deLaFicha}>
          {esCliente && has("pedidos:ver") && (
            <BotonAccion
              icono={<ReceiptText size={15} />}
              onClick={() => props.handleAdminViewInvoices(selectedClientId)}
            >
              Facturas
            </BotonAccion>
          )}
          <BotonAccion
            icono={<MessageCircle size={15} />}
            onClick={() => props.onViewComentarios(selectedClientId)}
          >
            Comentarios
          </BotonAccion>
          {esCliente && hasAny(["visitas:ver", "visitas:crear", "visitas:editar"]) && (
            <BotonAccion
              icono={<CalendarCheck size={15} />}
              onClick={() => props.onViewVisitas(selectedClientId)}
            >
              Visitas
            </BotonAccion>
          )}
          {esCliente && has("clientes:ver_kpi") && (
            <BotonAccion
              icono={<KardexIcon size={15} />}
              onClick={() => props.onViewClientKpi(selectedClientId)}
            >
              Kardex
            </BotonAccion>
          )}
          {has("clientes:eliminar") && (
            <BotonAccion
              peligro
              className={styles.alFinal}
              onClick={() => props.onDeleteClient(selectedClientId)}
            >
              Eliminar cliente
            </BotonAccion>
          )}
        </div>
      )}
    </>
  );
}
