/*
 * Hands the loyalty view the clients, catalogue, users and price lists that the office holds.
 */
import { useOficina } from "../../app/conexiones/propsAdministracion";
import FidelizacionClientesView from "../../fidelizacion/programas/FidelizacionClientesView";

export default function Fidelizacion() {
  return (
    <FidelizacionClientesView {...useOficina("clientes", "catalogo", "adminUsers", "listasDePrecios")} />
  );
}
