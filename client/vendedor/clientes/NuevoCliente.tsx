import type { PropsVendedor } from "../../app/modulos";
import { FichaCliente } from "./FichaCliente";

export default function NuevoCliente(props: PropsVendedor) {
  return <FichaCliente {...props} codigo="" alCerrar={() => props.setVendedorCurrentScreen("DASHBOARD")} />;
}
