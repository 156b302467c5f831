import { EnvioDeAntes } from "../../vendedor/pedido/EnvioDeAntes";
import { useRaiz } from "../estado/raiz";
import { categoriaRol } from "../estado/sesion";
import { propsVendedor } from "./propsVendedor";

/** What a seller has left on this device, over the state of whatever he works at now. */
export default function DeAntes() {
  const dejoDeVender = useRaiz((actual) => categoriaRol(actual) !== "vendedor");
  const vendedorId = useRaiz((actual) => propsVendedor(actual).currentUserId);
  const alNumerar = useRaiz((actual) => propsVendedor(actual).setNumeraciones);
  return <EnvioDeAntes dejoDeVender={dejoDeVender} vendedorId={vendedorId} alNumerar={alNumerar} />;
}
