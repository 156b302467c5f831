import { FichaCliente, type PropsFicha } from "./FichaCliente";

export default function NuevoCliente(props: PropsFicha) {
  return <FichaCliente {...props} codigo="" alCerrar={() => props.setVendedorCurrentScreen("DASHBOARD")} />;
}
