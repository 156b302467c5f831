import type { Cliente } from "#domain/clientes/cliente";
import { ClientesView } from "../../clientes/editor/ClientesView";
import { InnerPage } from "../../ui/frames/InnerPage";
import { usePos } from "../caja/mostrador";

/** A client who isn't known yet, in the middle of a sale. */
export default function NuevoCliente() {
  const { mostrador, datos } = usePos();
  const { clientes, formasDePago, segmentos, rutas, canales, usuarios, listasDePrecios } = datos;
  const cerrar = () => mostrador.despachar({ tipo: "clienteNuevo", abierto: false });

  async function guardar(
    cliente: Cliente & { id?: string },
    envio: { nuevo: boolean; requestId: string },
  ): Promise<boolean> {
    const guardado = await datos.onSaveCliente?.(cliente, envio);
    if (!guardado) return false;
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
        vendedores={usuarios.map(({ id, displayName, username }) => ({
          id,
          username,
          nombre: displayName || username,
        }))}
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
