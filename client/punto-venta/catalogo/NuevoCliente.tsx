/*
 * Opens the client editor inside the till and puts the saved client straight into the sale. Saving
 * goes through datos.onSaveCliente; only after it succeeds is the client chosen and the page
 * closed, both by dispatching to the counter. The sellers on offer begin with the users the till
 * already has and are replaced by those that a subscription delivers.
 */
import { useEffect, useMemo, useState } from "react";
import type { Cliente } from "#domain/clientes/cliente";
import { vendedoresPosibles } from "#domain/clientes/vendedores";
import type { Usuario } from "#domain/identidad/usuario";
import { comoRegistro } from "#domain/registro";
import { subscribeMergedUsers } from "../../auth";
import { ClientesView } from "../../clientes/editor/ClientesView";
import { InnerPage } from "../../ui/frames/InnerPage";
import { usePos } from "../caja/mostrador";

/** A client who isn't known yet, in the middle of a sale. */
export default function NuevoCliente() {
  const { mostrador, datos } = usePos();
  const { clientes, formasDePago, segmentos, rutas, canales, usuarios, listasDePrecios } = datos;
  const vendedores = useVendedores(usuarios);
  // Leaves the sale as it is, so going back without saving keeps the buyer chosen before.
  const cerrar = () => mostrador.despachar({ tipo: "clienteNuevo", abierto: false });

  async function guardar(
    cliente: Cliente & { id?: string },
    envio: { nuevo: boolean; requestId: string },
  ): Promise<boolean> {
    // Where no onSaveCliente is given the result is undefined, which counts as not saved.
    const guardado = await datos.onSaveCliente?.(cliente, envio);
    // The page stays open on failure, and the sale keeps its buyer.
    if (!guardado) return false;
    // Falls back to the code when the id is missing or empty, as a client just created may carry
    // none.
    mostrador.despachar({ tipo: "clienteElegido", clienteId: cliente.id || cliente.codigo || "" });
    cerrar();
    return true;
  }

  return (
    <InnerPage onBack={cerrar}>
      <ClientesView
        clientes={clientes}
        formasDePago={formasDePago}
        segmentos={segmentos}
        rutas={rutas}
        canales={canales}
        listasDePrecios={listasDePrecios}
        zonas={[]}
        vendedores={vendedores}
        isAdminView={false}
        isModal
        isViewing={false}
        isEditing
        onSave={guardar}
        onBack={cerrar}
        onClose={cerrar}
      />
    </InnerPage>
  );
}

/** A till knows nobody but its cashier. Who is to visit the new client is somebody else, or he would never be visited. */
function useVendedores(conocidos: readonly Usuario[]) {
  // Takes the known users only as a first value: they fill the list until the subscription
  // answers, and later changes of the argument aren't followed.
  const [personas, setPersonas] = useState(conocidos);
  // Subscribes once per mount, and what the subscription returns is React's cleanup. An error is
  // only logged, so the last list received stays in use.
  useEffect(
    () =>
      subscribeMergedUsers(
        (persona) => comoRegistro<Usuario>(persona.id, persona),
        setPersonas,
        (error) => console.warn("[Users] No fue posible consultar los vendedores:", error),
      ),
    [],
  );
  return useMemo(() => vendedoresPosibles(personas), [personas]);
}
