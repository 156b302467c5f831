import { useVendedor } from "../../app/conexiones/propsVendedor";
import { FichaCliente } from "./FichaCliente";

export default function NuevoCliente() {
  const { setVendedorCurrentScreen } = useVendedor("setVendedorCurrentScreen");
  return <FichaCliente codigo="" alCerrar={() => setVendedorCurrentScreen("DASHBOARD")} />;
}
