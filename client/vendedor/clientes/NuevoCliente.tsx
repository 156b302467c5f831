import type { PropsVendedor } from "../../app/modulos";
import { FichaCliente, type PropsFicha } from "./FichaCliente";

export default function NuevoCliente(props: PropsFicha & Pick<PropsVendedor, "setVendedorCurrentScreen">) {
  return <FichaCliente {...props} codigo="" alCerrar={() => props.setVendedorCurrentScreen("DASHBOARD")} />;
}
