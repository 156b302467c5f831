import { EntregasDeAntes } from "../../entregas/EntregasDeAntes";
import { EnvioDeAntes } from "../../vendedor/pedido/EnvioDeAntes";
import { useRaiz } from "../estado/raiz";
import { categoriaRol } from "../estado/sesion";
import { propsVendedor } from "./propsVendedor";

/** What this person has left on the device where his work was another one. */
export default function DeAntes({ vendiendo }: { vendiendo: boolean }) {
  const categoria = useRaiz(categoriaRol);
  const usuarioId = useRaiz((actual) => propsVendedor(actual).currentUserId);
  const alNumerar = useRaiz((actual) => propsVendedor(actual).setNumeraciones);
  const onCrearCliente = useRaiz((actual) => propsVendedor(actual).onCrearCliente);
  return (
    <>
      {!vendiendo && (
        <EnvioDeAntes
          dejoDeVender={categoria !== "vendedor"}
          vendedorId={usuarioId}
          alNumerar={alNumerar}
          onCrearCliente={onCrearCliente}
        />
      )}
      {categoria !== "entregador" && <EntregasDeAntes entregadorId={usuarioId} />}
    </>
  );
}
