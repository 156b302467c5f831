import { type ReactNode, useState } from "react";
import type { Cliente } from "#domain/clientes/cliente";
import { lazyView } from "../../shell/lazyView";
import { OverPage } from "../../ui/frames/OverPage";
import { BotonAccion } from "../../ui/toolbar";
import { tieneVueltas, type VueltaEnPedido } from "./vuelta";

const DialogoVuelta = lazyView(() => import("./DialogoVuelta"));

interface Opciones
  extends Pick<
    VueltaEnPedido,
    "pedidoId" | "origenId" | "lineas" | "catalogo" | "listaPrecios" | "listasEnOrden" | "alAgregar"
  > {
  cliente: Cliente | null;
  origenFijo: boolean;
  /** The client buys no more: nothing goes out to him in exchange. */
  sinCambios?: boolean;
}

/** The two other ways in which lines come onto an order: what the client gives back, and what he exchanges. */
export function useVueltas({ cliente, origenFijo, sinCambios = false, ...opciones }: Opciones): {
  botones: ReactNode;
  dialogo: ReactNode;
} {
  const [tipo, setTipo] = useState<VueltaEnPedido["tipo"] | null>(null);
  const cerrar = () => setTipo(null);
  // Without anything left that comes back, another invoice may be chosen.
  const origenId = origenFijo || tieneVueltas(opciones.lineas) ? opciones.origenId : "";
  return {
    botones: (
      <>
        <BotonAccion onClick={() => setTipo("devolucion")}>Devolución</BotonAccion>
        {!sinCambios && <BotonAccion onClick={() => setTipo("cambio")}>Cambio</BotonAccion>}
      </>
    ),
    dialogo: tipo && cliente && (
      <OverPage title={tipo === "cambio" ? "Cambio" : "Devolución"} onClose={cerrar}>
        <DialogoVuelta
          {...opciones}
          tipo={tipo}
          origenId={origenId}
          clienteId={cliente.codigo ?? ""}
          alAgregar={(lineas, deFactura) => {
            opciones.alAgregar(lineas, deFactura);
            cerrar();
          }}
          alCerrar={cerrar}
        />
      </OverPage>
    ),
  };
}
