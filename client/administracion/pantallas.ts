/*
 * Holds the table of the office's screens, from each view key to its label, permissions and lazily
 * loaded component, and answers questions about it. The shell asks with a view key and a `permite`
 * function that knows the person's permissions; `pantallaDe` and `entradasVisibles` put both
 * through `puedeAbrir`, so an entry taken from the table opens for whoever sees it.
 * `presentacionDe` dresses an entry for the first view, and `esModuloAbierto` finds the entry to
 * mark. The answers travel to the screens as props, bundled in `PREGUNTAS`, which keeps the
 * imports running one way.
 */
import type { ReactNode } from "react";
import { PERMISOS_DE_AJUSTES } from "#domain/configuracion/permisos";
import { PERMISOS_GESTION_USUARIOS } from "#domain/permisos/grupos";
import { MODULOS } from "#domain/permisos/modulos";
import type { EntradaMenu } from "../app/menu";
import type { PropsAdministracion } from "../app/modulos";
import { type AdminViewKey, leerVistaAdmin, VISTAS_ADMIN, vistaAdmin } from "../app/vistas";
import { lazyView } from "../shell/lazyView";
import { moduleColor } from "../ui/icons/moduleColors";

/** A screen of the office. What it needs of the root it takes by itself, with `useOficina`. */
interface Pantalla {
  label: string;
  /** Any of them opens it; without any, everybody may. */
  permisos: readonly string[];
  /** Without these none of them opens it. */
  ademas?: readonly string[];
  /**
   * Gets the questions as props. A component that asks nothing can leave them unread.
   */
  Vista: (preguntas: PreguntasDePantalla) => ReactNode;
  /** The module it belongs to, which stays marked in the menu while it is open. */
  modulo?: AdminViewKey;
  /** What it is for, where the office starts. */
  descripcion?: string;
  /** For whoever has it as his day's work: he finds it first, and by other words. */
  propia?: { descripcion: string; esDe: (permite: Permite) => boolean };
  /**
   * Each one is checked by its own permissions, apart from those of the screen.
   */
  accesos?: readonly Acceso[];
}

/**
 * What a screen may ask about the others. This file loads the screens, so it hands them the answers: a screen that
 * imported them would import itself.
 */
export interface PreguntasDePantalla {
  /**
   * Typed with `typeof`, so a change in the signature of one of the functions reaches the screens
   * that call it without a second declaration to keep in step.
   */
  pantallaDe: typeof pantallaDe;
  entradasVisibles: typeof entradasVisibles;
  presentacionDe: typeof presentacionDe;
}

/** What is done so often in a module that the first view leads straight to it. */
export interface Acceso {
  label: string;
  /**
   * Whoever opens Pedidos without `pedidos:crear` sees the entry but not its "Nuevo pedido".
   */
  permisos: readonly string[];
  abrir: (acciones: AccionesDeInicio) => void;
}

/**
 * An access that needs another action of the root has to add its name here first; otherwise
 * `abrir` can't take it from its argument.
 */
export type AccionesDeInicio = Pick<
  PropsAdministracion,
  "setAdminView" | "handleAdminAddClient" | "handleAdminAddPedido" | "onViewClientKpi"
>;

/**
 * One constant for the four views that create, edit or show a client, so they hold the same
 * component instead of a lazy wrapper each.
 */
const FichaCliente = lazyView(() => import("./clientes/FichaCliente"));
const VER_CLIENTES = MODULOS.CLIENTES.abren;

const VER_VISITAS = MODULOS.VISITAS.abren;
const VISITAS = lazyView(() => import("./visitas/Visitas"));

const VER_COMPRAS = MODULOS.COMPRAS.abren;

/**
 * Serves both loads, of products and of clients; the views differ in permissions and in the module
 * they mark.
 */
const CARGAR_LISTA = lazyView(() => import("./cargue/CargarLista"));

/**
 * Stands under two keys of the table, CLIENTE_KARDEX and CLIENTE_KPI: a change here changes both
 * views.
 */
const KARDEX: Pantalla = {
  label: "Kardex de cliente",
  permisos: ["clientes:ver_kpi"],
  Vista: lazyView(() => import("./clientes/KardexDeCliente")),
  modulo: "CLIENTES_LIST",
};

/**
 * Creating and editing share this component, with different permissions: `pedidos:crear` for the
 * first, whatever opens the module for the second.
 */
const EDITOR_PEDIDO = lazyView(() => import("./pedidos/EditorDePedido"));
/**
 * Shown for the whole list and for the invoices of one client. The second marks Clientes in the
 * menu, not Pedidos.
 */
const PEDIDOS = lazyView(() => import("./pedidos/Pedidos"));

const VER_INDICADORES = MODULOS.INDICADORES.abren;

/**
 * Names of exports of `./indicadores/tableros`. Since `tablero` indexes the module with them, a
 * name that isn't exported there fails to compile.
 */
type Tablero = "TableroDeInicio" | "TableroDeVistas" | "TableroDeGraficos" | "TableroDeProveedor";
/**
 * Lazy loading takes a module's default export, and these boards are named exports of one module.
 * The `then` wraps the chosen one as `default`; the four share the same import, so opening a
 * second board doesn't download the module again.
 */
const tablero = (vista: Tablero) =>
  lazyView<PreguntasDePantalla>(() =>
    import("./indicadores/tableros").then((tableros) => ({ default: tableros[vista] })),
  );

/** Every view of the office that has a screen. What has a place in the menu shows there by itself. */
const PANTALLAS: Readonly<Partial<Record<AdminViewKey, Pantalla>>> = {
  DASHBOARD: { label: "Inicio", permisos: VER_INDICADORES, Vista: tablero("TableroDeInicio") },
  KPI_VIEW: { label: "Indicadores", permisos: VER_INDICADORES, Vista: tablero("TableroDeVistas") },
  KPI_CHARTS: { label: "Gráficos KPI", permisos: VER_INDICADORES, Vista: tablero("TableroDeGraficos") },
  PEDIDOS_LIST: {
    label: "Pedidos",
    descripcion: "Facturas, cambios de estado y pedidos nuevos",
    accesos: [
      {
        label: "Nuevo pedido",
        permisos: ["pedidos:crear"],
        // `abrir` returns nothing, so `void` drops what the action gives back.
        abrir: ({ handleAdminAddPedido }) => void handleAdminAddPedido(),
      },
    ],
    permisos: MODULOS.PEDIDOS.abren,
    Vista: PEDIDOS,
  },
  ADMIN_PEDIDO_CREATE: {
    label: "Nuevo pedido",
    permisos: ["pedidos:crear"],
    Vista: EDITOR_PEDIDO,
    modulo: "PEDIDOS_LIST",
  },
  ADMIN_PEDIDO_EDIT: {
    label: "Pedido",
    permisos: MODULOS.PEDIDOS.abren,
    Vista: EDITOR_PEDIDO,
    modulo: "PEDIDOS_LIST",
  },
  CLIENTE_FACTURAS: {
    label: "Facturas del cliente",
    permisos: MODULOS.PEDIDOS.abren,
    Vista: PEDIDOS,
    modulo: "CLIENTES_LIST",
  },
  CLIENTES_LIST: {
    label: "Clientes",
    descripcion: "Ficha, bitácora y compras de cada cliente",
    accesos: [
      {
        label: "Nuevo cliente",
        permisos: ["clientes:crear"],
        abrir: ({ handleAdminAddClient }) => handleAdminAddClient(),
      },
      {
        label: "Kardex de cliente",
        permisos: ["clientes:ver_kpi"],
        abrir: ({ onViewClientKpi }) => onViewClientKpi(""),
      },
    ],
    permisos: VER_CLIENTES,
    Vista: lazyView(() => import("./clientes/Clientes")),
  },
  CLIENTES_CREATE: {
    label: "Nuevo cliente",
    permisos: ["clientes:crear"],
    Vista: FichaCliente,
    modulo: "CLIENTES_LIST",
  },
  CLIENTES_EDIT: {
    label: "Editar cliente",
    permisos: ["clientes:crear", "clientes:editar"],
    Vista: FichaCliente,
    modulo: "CLIENTES_LIST",
  },
  CLIENTES_VIEW: { label: "Cliente", permisos: VER_CLIENTES, Vista: FichaCliente, modulo: "CLIENTES_LIST" },
  CLIENTES_VIEW_ONLY: {
    label: "Cliente",
    permisos: VER_CLIENTES,
    Vista: FichaCliente,
    modulo: "CLIENTES_LIST",
  },
  CLIENTE_COMENTARIOS: {
    label: "Bitácora del cliente",
    permisos: VER_CLIENTES,
    Vista: lazyView(() => import("./clientes/BitacoraCliente")),
    modulo: "CLIENTES_LIST",
  },
  GESTOR_VISITAS: {
    label: "Visitas",
    descripcion: "Lo que hacen los mercaderistas donde los clientes",
    propia: {
      descripcion: "Los clientes que te esperan",
      // True for whoever finishes visits without planning them. With `visitas:finalizar` alone it
      // holds, and the entry reads "Los clientes que te esperan"; add `visitas:crear` or
      // `visitas:editar` and it falls back to the general description.
      esDe: (permite) => permite(["visitas:finalizar"]) && !permite(["visitas:crear", "visitas:editar"]),
    },
    permisos: VER_VISITAS,
    Vista: VISITAS,
  },
  CLIENTE_VISITAS_LIST: {
    label: "Visitas del cliente",
    permisos: VER_VISITAS,
    Vista: VISITAS,
    modulo: "CLIENTES_LIST",
  },
  GESTOR_RUTAS: {
    label: "Por visitar",
    descripcion: "La ruta que conviene hoy, y las que planeas",
    permisos: ["visitas:ver", "visitas:crear"],
    Vista: lazyView(() => import("./visitas/RutaSugerida")),
  },
  CRM: {
    label: "Notificaciones",
    descripcion: "Lo que otros hicieron y lo que te toca hacer",
    permisos: [],
    Vista: lazyView(() => import("./notificaciones/Notificaciones")),
  },
  CLIENTE_KARDEX: KARDEX,
  CLIENTE_KPI: KARDEX,
  OFERTAS: {
    label: "Ofertas",
    descripcion: "Lo que la empresa ofrece a sus clientes",
    permisos: MODULOS.OFERTAS.abren,
    Vista: lazyView(() => import("./ofertas/Ofertas")),
  },
  PRODUCTOS: {
    label: "Productos",
    descripcion: "Precios, costos, existencias y presentaciones",
    permisos: MODULOS.PRODUCTOS.abren,
    Vista: lazyView(() => import("./productos/Productos")),
  },
  HISTORIAL_PRODUCTOS: {
    label: "Historial de productos",
    permisos: ["productos:ver", "inventario:ver"],
    Vista: lazyView(() => import("./productos/HistorialDeProducto")),
    modulo: "PRODUCTOS",
  },
  CARGUE: {
    label: "Cargar productos",
    permisos: ["cargue:productos", "cargue:precios", "cargue:costos"],
    Vista: CARGAR_LISTA,
    modulo: "PRODUCTOS",
  },
  CLIENTES_IMPORT: {
    label: "Cargar clientes",
    permisos: ["cargue:clientes"],
    Vista: CARGAR_LISTA,
    modulo: "CLIENTES_LIST",
  },
  MERCANCIA_CARGA: {
    label: "Compras",
    descripcion: "Facturas de proveedores y mercancía que entra",
    permisos: VER_COMPRAS,
    Vista: lazyView(() => import("./compras/Compras")),
  },
  FACTURA_COMPRA_VIEW: {
    label: "Factura de compra",
    permisos: VER_COMPRAS,
    Vista: lazyView(() => import("./compras/VerCompra")),
    modulo: "MERCANCIA_CARGA",
  },
  PROVEEDOR_KPI: {
    label: "Gastos de un proveedor",
    permisos: ["gastos:ver"],
    Vista: tablero("TableroDeProveedor"),
    modulo: "MERCANCIA_CARGA",
  },
  POS: {
    label: "Punto de venta",
    descripcion: "Cajas, cajeros, ofertas y cierres del mostrador",
    permisos: ["pos:administrar"],
    ademas: MODULOS.CAJA.abren,
    Vista: lazyView(() => import("./punto-venta/PuntoVenta")),
  },
  FIDELIZACION: {
    label: "Fidelización",
    descripcion: "Programas, puntos y recompensas de clientes",
    permisos: MODULOS.FIDELIZACION.abren,
    Vista: lazyView(() => import("./fidelizacion/Fidelizacion")),
  },
  ENTREGAS: {
    label: "Entregas",
    descripcion: "Rutas de los entregadores, con sus pedidos y su dinero",
    permisos: MODULOS.ENTREGAS.abren,
    Vista: lazyView(() => import("./manifiestos/Entregas")),
  },
  CARTERA: {
    label: "Cartera",
    descripcion: "Cupos, facturas a crédito y cobros de clientes",
    permisos: MODULOS.CARTERA.abren,
    Vista: lazyView(() => import("./cartera/Cartera")),
  },
  AJUSTES: {
    label: "Ajustes",
    descripcion: "Datos de la empresa, impresión, listas y metas",
    permisos: PERMISOS_DE_AJUSTES,
    Vista: lazyView(() => import("./ajustes/Ajustes")),
  },
  USUARIOS: {
    label: "Personas y roles",
    descripcion: "Quién entra al sistema y qué puede hacer",
    permisos: PERMISOS_GESTION_USUARIOS,
    Vista: lazyView(() => import("./personas/Personas")),
  },
};

/**
 * Answers for a list as a whole: one permission of it is enough. An empty list is settled by
 * `puedeAbrir` before it gets here.
 */
type Permite = (permisos: readonly string[]) => boolean;

/** The screen of a view; nothing for one that has none, or that this person may not open. */
export function pantallaDe(vista: AdminViewKey, permite: Permite): Pantalla | undefined {
  // The table is partial, so a valid view key may find nothing here.
  const pantalla = PANTALLAS[vista];
  // A view without a screen and a screen that is not allowed give the same `undefined`: the caller
  // can't tell them apart.
  return pantalla && puedeAbrir(pantalla, permite) ? pantalla : undefined;
}

/** What the first view shows of an entry of the menu besides its name. */
function presentacionDe(entrada: string, permite: Permite) {
  // The menu gives a plain string, which `leerVistaAdmin` turns into a view key. When that key has
  // no screen, the `{}` leaves the description undefined and the accesses empty instead of
  // failing.
  const { descripcion, propia, accesos = [] } = PANTALLAS[leerVistaAdmin(entrada)] ?? {};
  // Comparing with `true` turns the `undefined` of a screen without `propia` into false, and lets
  // the compiler know below that `propia` exists when `esPropio` holds.
  const esPropio = propia?.esDe(permite) === true;
  return {
    esPropio,
    descripcion: esPropio ? propia.descripcion : descripcion,
    accesos: accesos.filter((acceso) => puedeAbrir(acceso, permite)),
  };
}

/** Whether an entry of the menu is where the person is. */
export function esModuloAbierto(entrada: string, vista: AdminViewKey): boolean {
  // With CLIENTES_EDIT open, its `modulo` marks the entry CLIENTES_LIST. PEDIDOS_LIST has no
  // `modulo`, so it marks itself, as does a view that has no screen.
  return entrada === (PANTALLAS[vista]?.modulo ?? vista);
}

/**
 * The menu of this person, in the order in which VISTAS_ADMIN declares its views. Inicio stands
 * first and the way out last for everybody, since neither goes through `puedeAbrir`.
 */
export function entradasVisibles(permite: Permite): EntradaMenu[] {
  // `flatMap` filters and maps in one pass: an empty array drops the view, an array of one keeps
  // it.
  const vistas = Object.keys(VISTAS_ADMIN).flatMap((view) => {
    // `Object.keys` gives plain strings, and a map takes any string as key, so no cast to
    // AdminViewKey is needed.
    const pantalla = new Map(Object.entries(PANTALLAS)).get(view);
    // Three things must hold: the view has a screen, it has a place in the menu, and the person
    // may open it. CLIENTES_EDIT or another inner view gets in once VISTAS_ADMIN gives it a
    // `menu`.
    if (!pantalla || !vistaAdmin(view)?.menu || !puedeAbrir(pantalla, permite)) return [];
    return [{ view, label: pantalla.label, color: colorDe(view) }];
  });
  // DASHBOARD is put in by hand, so giving its view a `menu` in VISTAS_ADMIN would list it twice
  // for whoever may open it.
  return [
    { view: "DASHBOARD", label: "Inicio", color: colorDe("DASHBOARD") },
    ...vistas,
    { view: "LOGOUT", label: "Cerrar sesión", color: colorDe("LOGOUT") },
  ];
}

/**
 * Takes what a screen and an access have in common, so both are judged by the same rule. Within a
 * list one permission is enough; between the two lists both must pass. POS needs `pos:administrar`
 * and also one of those that open CAJA.
 */
function puedeAbrir(
  { permisos, ademas = [] }: Pick<Pantalla, "permisos" | "ademas">,
  permite: Permite,
): boolean {
  // The length is looked at first, so an empty list passes without asking `permite`. That is how
  // CRM, with `permisos: []`, opens for everybody, and how a missing `ademas` asks for nothing.
  return [permisos, ademas].every((algunos) => algunos.length === 0 || permite(algunos));
}

/**
 * A view without a colour of its own takes the primary one of the theme, so an entry is not left
 * without colour.
 */
function colorDe(vista: string): string {
  return moduleColor(vista) ?? "var(--primary)";
}

/**
 * `presentacionDe` has no export of its own: outside this module it is reached through this
 * object.
 */
export const PREGUNTAS: PreguntasDePantalla = { pantallaDe, entradasVisibles, presentacionDe };
