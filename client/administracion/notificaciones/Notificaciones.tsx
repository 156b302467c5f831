/*
 * Shows the notifications and decides, for each one, what opening it does for this person. The
 * office's data and callbacks come from useOficina, the permissions from usePermissions;
 * aperturaDe joins them with the destination of the notification's kind and hands the result to
 * Avisos. The callbacks for clients and visits are passed only when the person may enter those
 * screens.
 */
import { PERMISOS_DE_PRODUCTO } from "#domain/permisos/grupos";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { entrarPorModulo } from "../../app/navegacion/acceso";
import { ENTRY_PERMISSIONS, usePermissions } from "../../auth";
import { Avisos } from "../../notificaciones/Avisos";
import { destinoDe } from "../../notificaciones/destinos";
import { empezarPorRevisar } from "../../pedidos/lista/useFiltros";
import { type Notificacion, useNotifications } from "../../services";
import { Marco } from "../Marco";
import type { PreguntasDePantalla } from "../pantallas";

const useDatos = () =>
  useOficina(
    "clientes",
    "adminUsers",
    "currentUser",
    "setAdminView",
    "handleAdminEditPedido",
    "onViewClient",
    "onViewLocation",
    "onOpenProducto",
    "onViewHistorialProducto",
  );

/** What others have done and this person should know, and what he still has to do. */
export default function Notificaciones({ pantallaDe }: PreguntasDePantalla) {
  const { setAdminView, onViewClient, ...props } = useDatos();
  const { has, hasAny } = usePermissions();
  const { noLeidasCount, llegaron } = useNotifications();

  // Gives back a function to be run on opening, or undefined when there is nowhere this person may
  // go; nothing moves until it is called.
  function aperturaDe({ tipo, refId = "" }: Notificacion) {
    const { oficina: vista, mostrador } = destinoDe(tipo);
    // The counter is settled first: a CAJA notification without the POS permission gets no
    // opening, even if its kind also names an office view.
    if (mostrador === "CAJA") return has(ENTRY_PERMISSIONS.POS) ? () => entrarPorModulo("POS") : undefined;
    if (!vista || !pantallaDe(vista, hasAny)) return undefined;
    if (vista === "ADMIN_PEDIDO_EDIT") return () => void props.handleAdminEditPedido(refId, true);
    if (vista === "PRODUCTOS") {
      const abrir = hasAny(PERMISOS_DE_PRODUCTO) ? props.onOpenProducto : props.onViewHistorialProducto;
      return () => abrir(refId);
    }
    if (vista === "PEDIDOS_LIST") {
      return () => {
        // Called before the view changes, so that it has already run when the list of orders is
        // shown.
        empezarPorRevisar();
        setAdminView(vista);
      };
    }
    return () => setAdminView(vista);
  }
  return (
    <Marco modulo="CRM" titulo="Notificaciones" subtitulo={subtituloDe(noLeidasCount, llegaron)}>
      <Avisos
        usuarioId={props.currentUser.id}
        personas={props.adminUsers}
        clientes={props.clientes}
        aperturaDe={aperturaDe}
        onViewLocation={props.onViewLocation}
        {...(pantallaDe("CLIENTES_VIEW_ONLY", hasAny) && { onViewClient })}
        {...(pantallaDe("GESTOR_VISITAS", hasAny) && { onViewVisits: () => setAdminView("GESTOR_VISITAS") })}
      />
    </Marco>
  );
}

function subtituloDe(sinLeer: number, llegaron: boolean): string {
  // With zero unread, the person is told he is up to date only once the notifications have
  // arrived; before that, zero proves nothing.
  if (sinLeer > 0) return `${sinLeer} sin leer`;
  return llegaron ? "Estás al día" : "Buscando avisos…";
}
