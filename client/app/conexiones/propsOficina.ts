/*
 * Turns the root into the properties of the office: its data under the names that the screens use,
 * and the actions by which they move about. The actions are made once, when the module loads, and
 * stay the same objects. The data are gathered anew at each call of `propsOficina`, partly
 * straight from the root and partly through the derived values. A screen's action changes the root
 * or navigates, and the next call gives the result back as data.
 */
import { leave } from "../../ui/unsavedWork";
import { salirDeSesion } from "../arranque/cierre";
import {
  clienteSeleccionado,
  facturaCompraSeleccionada,
  listasPorLlegar,
  usuariosConRemuneracion,
} from "../estado/derivados";
import { USUARIOS_SIMULADOS } from "../estado/oficina";
import { cambiar, type Raiz } from "../estado/raiz";
import { usuarioActual } from "../estado/usuarioActual";
import { setKpis } from "../kpis/estadoKpis";
import { irA } from "../navegacion/irA";
import { retroceder } from "../navegacion/retroceso";
import type { RoleModuleProps } from "../propiedades";
import type { AdminViewKey } from "../vistas";

/** What the office never has to be told anew. */
const FIJAS = {
  onLogout: salirDeSesion,
  simulatedUsers: USUARIOS_SIMULADOS,
  onCloseMobileHeaderMenu: () => cambiar("menu", { abierto: false }),
  setKpis,
  // Both changes stand inside the callback given to `leave`, so they happen together, and only
  // when `leave` runs it.
  setAdminView: (vistaAdministrativa) =>
    leave(() => {
      // Who comes back to the purchases finds their list, not the one that he was correcting.
      cambiar("compras", { editingFacturaCompra: null });
      // The open product is cleared along with the change of view, so it isn't still open when the
      // products are shown again.
      cambiar("vistas", { vistaAdministrativa, productoAbiertoSku: "" });
    }),
  goBackAdmin: retroceder,
  handleAdminEditClient: verCliente("CLIENTES_EDIT"),
  // The empty identifier opens the same form with no client selected, and it also replaces
  // whichever client was selected before.
  handleAdminAddClient: () => verCliente("CLIENTES_EDIT")(""),
  handleAdminImportClients: () => irA({ vistaAdministrativa: "CLIENTES_IMPORT" }),
  handleAdminViewInvoices: verCliente("CLIENTE_FACTURAS"),
  onViewClient: verCliente("CLIENTES_VIEW_ONLY"),
  onViewVisitas: verCliente("CLIENTE_VISITAS_LIST"),
  onViewComentarios: verCliente("CLIENTE_COMENTARIOS"),
  onViewClientKpi: verCliente("CLIENTE_KPI"),
  onViewProviderKpi: verCliente("PROVEEDOR_KPI"),
  onViewHistorialProducto: (productoSeleccionadoSku) =>
    irA({ vistaAdministrativa: "HISTORIAL_PRODUCTOS", productoSeleccionadoSku }),
  onOpenProducto: (productoAbiertoSku) => irA({ vistaAdministrativa: "PRODUCTOS", productoAbiertoSku }),
  // Empties the field in place, without `irA`, as the view itself stays the same.
  onCloseProducto: () => cambiar("vistas", { productoAbiertoSku: "" }),
} satisfies Partial<RoleModuleProps>;

/**
 * Called while `FIJAS` is being built, which works because a function declaration is hoisted. For
 * each view it gives one lasting function, so `verCliente("CLIENTE_KPI")` is the same handler at
 * every draw.
 */
function verCliente(vistaAdministrativa: AdminViewKey) {
  return (clienteSeleccionadoId: string) => irA({ vistaAdministrativa, clienteSeleccionadoId });
}

/**
 * The object is new each time, so a reader has to compare its fields and not the whole. In it
 * later entries win: a property named below the spreads replaces one of the same name from the
 * master lists or the order editor.
 */
export function propsOficina(actual: Raiz) {
  const { ajustes, bases, compras, historia, kpis, maestros, personas, vistas } = actual;
  // The packaging is taken out to go by the name `empaques`; the other master lists pass through
  // under their own names, so a list added to `maestros` reaches the screens without a change
  // here.
  const { empaquesConfig: empaques, ...listas } = maestros;
  return {
    ...FIJAS,
    ...listas,
    ...actual.editorPedido,
    empaques,
    currentUser: usuarioActual(actual),
    adminUsers: usuariosConRemuneracion(actual),
    roles: personas.roles,
    appSettings: ajustes.ajustesApp,
    appMessages: ajustes.appMessages,
    mobileHeaderMenuOpen: actual.menu.abierto,
    porLlegar: listasPorLlegar(actual),
    clientes: bases.clientes,
    catalogo: bases.catalogo,
    ofertas: bases.ofertas,
    remuneracionRules: personas.remuneracionRules,
    achievements: personas.achievements,
    achievementsReady: personas.achievementsReady,
    allVisitas: historia.visitas,
    purchasesDataStatus: historia.estados.facturasCompra,
    allComentarios: historia.comentarios,
    kpis: kpis.kpis,
    adminView: vistas.vistaAdministrativa,
    selectedClientId: vistas.clienteSeleccionadoId,
    selected: clienteSeleccionado(actual),
    selectedProductoSku: vistas.productoSeleccionadoSku,
    openProductoSku: vistas.productoAbiertoSku,
    selectedFacturaCompra: facturaCompraSeleccionada(actual),
    editingFacturaCompra: compras.editingFacturaCompra,
  };
}
