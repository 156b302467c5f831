/*
 * Lists the clients and offers the ways onward: opening one, creating, downloading, loading a list
 * and the Kardex. Data and handlers come from useOficina, and the permissions decide which buttons
 * appear and what opening a client does. Nothing is stored here; each action goes to a handler of
 * the office.
 */
import { Download, Upload, UserRoundPlus } from "lucide-react";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import { KardexIcon } from "../../clientes";
import { ListaDeClientes } from "../../clientes/lista/ListaDeClientes";
import { AdminViewHeader } from "../../ui/frames/AdminViewHeader";
import { ModuleIcon } from "../../ui/icons/ModuleIcon";
import { MODULE_ACCENT_COLORS } from "../../ui/icons/moduleColors";
import { BotonAccion } from "../../ui/toolbar";

/**
 * The names are spelled out so that useOficina is asked just for what this screen uses, and the
 * type of the props follows from them.
 */
const useDatos = () =>
  useOficina(
    "clientes",
    "onViewClient",
    "onViewClientKpi",
    "porLlegar",
    "handleAdminAddClient",
    "handleAdminEditClient",
    "handleAdminImportClients",
    "handleAdminDownloadClients",
  );

/** The way to every client's record. */
export default function Clientes() {
  const props = useDatos();
  const { clientes, onViewClient, onViewClientKpi, handleAdminAddClient, handleAdminEditClient } = props;
  const { has } = usePermissions();
  // The same click on a client leads to two places: whoever holds "clientes:editar" goes to the
  // editing handler, anyone else to the reading one. FichaCliente checks the permission again
  // before it lets the form be edited.
  const abrir = has("clientes:editar") ? handleAdminEditClient : onViewClient;
  // While the clients are still to come, the list is told so and the download is disabled, since
  // the file would lack them.
  return (
    <div>
      <AdminViewHeader
        title="Clientes"
        subtitle="Ficha, bitácora y compras de cada cliente"
        mobileSubtitle="Fichas y compras"
        icon={<ModuleIcon name="CLIENTES_LIST" />}
        color={MODULE_ACCENT_COLORS.CLIENTES_LIST}
        actions={
          has("clientes:crear") && (
            <BotonAccion
              principal
              tono="azul"
              icono={<UserRoundPlus size={15} />}
              onClick={handleAdminAddClient}
            >
              Nuevo cliente
            </BotonAccion>
          )
        }
      />
      <ListaDeClientes
        clientes={clientes}
        porLlegar={props.porLlegar.clientes}
        onAbrir={abrir}
        acciones={
          <>
            {" "}
            <BotonAccion
              icono={<Download size={15} />}
              disabled={props.porLlegar.clientes}
              onClick={props.handleAdminDownloadClients}
            >
              Descargar
            </BotonAccion>
            {has("clientes:ver_kpi") && (
              <BotonAccion icono={<KardexIcon size={15} />} onClick={() => onViewClientKpi("")}>
                Kardex
              </BotonAccion>
            )}
            {has("cargue:clientes") && (
              <BotonAccion icono={<Upload size={15} />} onClick={props.handleAdminImportClients}>
                Cargar lista
              </BotonAccion>
            )}
          </>
        }
      />
    </div>
  );
}
