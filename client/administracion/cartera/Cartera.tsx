/*
 * Renders CarteraClientesTab with three values that useOficina picks by name.
 */
import { useOficina } from "../../app/conexiones/propsAdministracion";
import CarteraClientesTab from "../../cartera/CarteraClientesTab";

export default function Cartera() {
  return <CarteraClientesTab {...useOficina("clientes", "adminUsers", "porLlegar")} />;
}
