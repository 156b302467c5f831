import type { Maestros } from "#domain/configuracion/maestros";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import type { ReglaRemuneracion, UsuarioRemunerado } from "#domain/incentivos/remuneracion";
import type { DefinicionKpi } from "#domain/kpi/definiciones/tarjeta";
import type { LineaPedido } from "#domain/pedidos/pedido";
import type { Rol, SesionAplicacion } from "#domain/permisos/roles";
import type { VisitaSugerida } from "#domain/visitas/rutaSugerida";
import type { RoleMeta } from "../auth";
import type { Comentario, EstadoClave, FacturaCompraLocal, Visita } from "../data";
import type { LocalOrder } from "../data/pedidos/registroPedido";
import type { Hallado } from "../pedidos/enCurso/enviar";
import type { AppSettings } from "./ajustes/ajustesApp";
import type { listasPorLlegar } from "./estado/derivados";
import type { ClienteBase, Oferta, ProductoBase, UsuarioBase } from "./estado/registros";
import type { CondicionesPedido, LoDeUnCliente, Manejadores } from "./manejadores/contrato";
import type { AdminViewKey, PantallaVendedor } from "./vistas";

/**
 * What the root gives to the modules. A module takes its own part of it as its properties, reads the shared lists
 * from nowhere else and changes them only through the functions that it gets here.
 */

type Persona = UsuarioRemunerado<UsuarioBase>;

interface Identidad {
  session: SesionAplicacion;
  currentUser: UsuarioBase;
  currentUserId: string;
  /** For modules that draw their own header. */
  dashboardIdentity: {
    /** Empty: none is to be shown. */
    logoSrc: string;
    logoScale: number;
    displayName: string;
    roleLabel: string;
    roleColor: string;
    roleIcon: RoleMeta["icon"];
    onLogout: () => void;
  };
  onLogout: () => void;
  adminUsers: readonly Persona[];
  /** The same people under the name by which the till knows them. */
  usuarios: readonly Persona[];
  /** Whom an order of the office may be assigned to besides the company's people; the first one by default. */
  simulatedUsers: readonly { id: string; name: string }[];
  roles: readonly Rol[];
  appSettings: AppSettings;
  appMessages: Readonly<Record<string, string>>;
  mobileHeaderMenuOpen: boolean;
  onCloseMobileHeaderMenu: () => void;
}

interface Listas extends Maestros {
  /** Which of the lists haven't come yet: such a one isn't empty. */
  porLlegar: ReturnType<typeof listasPorLlegar>;
  clientes: readonly ClienteBase[];
  /** With the stock of all warehouses. */
  catalogo: readonly ProductoBase[];
  /** The office's packagings; field modules know them by their names. */
  empaques: Maestros["empaquesConfig"];
  ofertas: readonly Oferta[];
  remuneracionRules: readonly ReglaRemuneracion[];
  achievements: readonly IncentiveRule[];
  /** Without them an empty list only means that they haven't come. */
  achievementsReady: boolean;
  /** The numberings that a function has just answered with. */
  onNumeracionesActualizadas: (numeraciones: Maestros["numeraciones"]) => void;
}

interface Historia {
  /** Names the stored figures of a seller's cards. */
  localFirstCardScopeHash: string | null;
  allVisitas: readonly Visita[];
  purchasesDataStatus: EstadoClave;
  allComentarios: readonly Comentario[];
}

interface Indicadores {
  kpis: readonly DefinicionKpi[];
  /** Keeps what changed until the published list shows it; storing the cards is the caller's. */
  setKpis: (kpis: readonly DefinicionKpi[]) => void;
}

interface Navegacion {
  currentScreenExternal: string;
  setVendedorCurrentScreen: (pantalla: PantallaVendedor) => void;
  adminView: AdminViewKey;
  setAdminView: (vista: AdminViewKey) => void;
  goBackAdmin: () => void;
  selectedClientId: string;
  selected: ClienteBase | undefined;
  /** The till as its cashier has it, or the office's view of all tills. */
  modo: "OPERACION" | "CONFIGURACION";
  handleAdminEditClient: (codigo: string) => void;
  handleAdminAddClient: () => void;
  handleAdminImportClients: () => void;
  handleAdminViewInvoices: (codigo: string) => void;
  onViewClient: (codigo: string) => void;
  onViewVisitas: (codigo: string) => void;
  onViewComentarios: (codigo: string) => void;
  onViewClientKpi: (codigo: string) => void;
  /** Takes the contact's id; where a purchase has none, the provider's name. */
  onViewProviderKpi: (proveedor: string) => void;
  selectedProductoSku: string;
  onViewHistorialProducto: (sku: string) => void;
  openProductoSku: string;
  onOpenProducto: (sku: string) => void;
  onCloseProducto: () => void;
  displayedRoute: readonly VisitaSugerida[];
}

/** The office's order editor. Its state is the root's, so that it outlives a change of view and a closed page. */
export interface EditorPedido {
  editingPedidoId: string | null;
  editingPedidoOriginal: LocalOrder | null;
  editingPedidoClienteId: string | null;
  editingPedidoCreadoPor: string;
  ordenActual: readonly LineaPedido[];
  visitaComentario: string;
  isAdminOrdenLocked: boolean;
  nextFacturaNum: string | null;
  /** How the order is paid, when it is made and which invoice its returns come from. */
  condicionesPedido: CondicionesPedido;
  /** What waits for clients who had been chosen before, by their code. */
  deOtrosClientes: { readonly [codigo: string]: LoDeUnCliente };
  /** Names what the editor holds, from its beginning: sent again, it is the same order or the same edit. */
  requestIdPedido: string;
  /** It was sent at least once, and may have arrived. */
  pedidoEnviado: boolean;
  /** How often the order had been edited when it was opened. */
  edicionesVistas: number;
  /** What an earlier sending has stored, before the last changes: its person says whether it is this order. */
  pedidoHallado: Hallado | null;
  /** What an earlier page has left: nobody has saved it yet. */
  pedidoRecuperado: boolean;
}

export interface CambiosEditorPedido {
  /** Takes the lines at his prices. */
  elegirClienteDePedido: (codigo: string, repreciadas: readonly LineaPedido[]) => void;
  setEditingPedidoCreadoPor: (usuarioId: string) => void;
  setOrdenActual: (lineas: readonly LineaPedido[]) => void;
  setVisitaComentario: (comentario: string) => void;
  /** Takes what has changed of them. */
  setCondicionesPedido: (condiciones: CondicionesPedido) => void;
}

interface Compras {
  selectedFacturaCompra: FacturaCompraLocal | null;
  editingFacturaCompra: FacturaCompraLocal | null;
}

export type RoleModuleProps = Identidad &
  Listas &
  Historia &
  Indicadores &
  Navegacion &
  EditorPedido &
  CambiosEditorPedido &
  Compras &
  Manejadores & { handleSaveCliente: Manejadores["onSaveCliente"] };
