/*
 * Shows the seller his notices and decides for each whether it can be opened and where it leads.
 * The kind of notice gives a screen, the permissions decide whether that screen is open to him,
 * and Avisos gets back either a function that goes there or undefined.
 */
import { useVendedor } from "../app/conexiones/propsVendedor";
import type { PantallaVendedor } from "../app/vistas";
import { usePermissions } from "../auth";
import { Avisos } from "../notificaciones/Avisos";
import { destinoDe } from "../notificaciones/destinos";
import type { Notificacion } from "../services";
import { mostrarCliente } from "./clientes/useClienteAbierto";
import type { PreguntasDePantalla } from "./pantallas";
import { abrirPedido } from "./pedido/borradores";

const useDatos = () =>
  useVendedor("clientes", "adminUsers", "currentUserId", "setVendedorCurrentScreen", "handleOpenClientMap");

/** What others have done and this seller should know, and what he still has to do. */
export default function Notificaciones({ pantallaPermitida }: PreguntasDePantalla) {
  const { setVendedorCurrentScreen: irA, ...props } = useDatos();
  const { hasAny } = usePermissions();
  const puedeIrA = (pantalla: PantallaVendedor) => pantallaPermitida(pantalla, hasAny) !== undefined;

  function aperturaDe({ tipo, refId = "" }: Notificacion) {
    const { vendedor: pantalla } = destinoDe(tipo);
    if (!pantalla || !puedeIrA(pantalla)) return undefined;
    return () => {
      // The order is named before the screen changes. A notice without a refId passes an empty id.
      if (pantalla === "REGISTRAR_VENTA") abrirPedido({ pedidoId: refId });
      irA(pantalla);
    };
  }
  return (
    <Avisos
      usuarioId={props.currentUserId}
      personas={props.adminUsers}
      clientes={props.clientes}
      aperturaDe={aperturaDe}
      onViewLocation={(codigo) => props.handleOpenClientMap(null, codigo)}
      {...(puedeIrA("CLIENTE") && {
        // Without access to the client screen the prop is left out altogether, since spreading
        // false adds nothing. mostrarCliente changes the screen first and then writes the code
        // into the current history entry.
        onViewClient: (codigo: string) => mostrarCliente(codigo, () => irA("CLIENTE")),
      })}
    />
  );
}
