/*
 * Brings up work that was left on the device by a person whose present work is a different one.
 * The seller's orders show unless he is selling now, and the deliveries show unless his category
 * is the delivery person's. Both can show at once: a "vendedor" with `vendiendo` false gets the
 * two parts.
 */
import { EntregasDeAntes } from "../../entregas/EntregasDeAntes";
import { EnvioDeAntes } from "../../vendedor/pedido/EnvioDeAntes";
import { useRaiz } from "../estado/raiz";
import { categoriaRol } from "../estado/sesion";
import { manejadoresClientes } from "../manejadores/clientes";
import { manejadoresVisitas } from "../manejadores/visitas";
import { propsVendedor } from "./propsVendedor";

/** What this person has left on the device where his work was another one. */
export default function DeAntes({ vendiendo }: { vendiendo: boolean }) {
  const categoria = useRaiz(categoriaRol);
  // Builds all the seller's properties but hands on one value, so only a change of that value
  // draws this again.
  const usuarioId = useRaiz((actual) => propsVendedor(actual).currentUserId);
  const alNumerar = useRaiz((actual) => propsVendedor(actual).setNumeraciones);
  return (
    <>
      {!vendiendo && (
        <EnvioDeAntes
          dejoDeVender={categoria !== "vendedor"}
          vendedorId={usuarioId}
          alNumerar={alNumerar}
          onCrearCliente={manejadoresClientes.onCrearCliente}
          onPedirVisita={manejadoresVisitas.onPedirVisita}
        />
      )}
      {categoria !== "entregador" && <EntregasDeAntes entregadorId={usuarioId} />}
    </>
  );
}
