import type { ReactNode } from "react";
import { ANALYTICS_PERMISSIONS, INCENTIVES_PERMISSIONS } from "#domain/permisos/grupos";
import type { PantallaVendedor } from "../app/vistas";
import { lazyView } from "../shell/lazyView";

/** A screen of the seller. What it needs of the root it takes by itself, with `useVendedor`. */
interface Pantalla {
  pantalla: PantallaVendedor;
  label: string;
  /** Reached from elsewhere: the first screen doesn't offer it. */
  fueraDeInicio?: true;
  /** Who is offered it there, where others only look at what it shows. */
  ofrecidaCon?: readonly string[];
  /** The key of its icon and colour. */
  icono: string;
  /** Any of them opens it; without any, everybody may. */
  permisos: readonly string[];
  Vista: (preguntas: PreguntasDePantalla) => ReactNode;
}

/**
 * What a screen may ask about the others. This file loads the screens, so it hands them the answers: a screen that
 * imported them would import itself.
 */
export interface PreguntasDePantalla {
  pantallaPermitida: typeof pantallaPermitida;
}

/** Every screen of the seller, in the order of the first one. */
const PANTALLAS: readonly Pantalla[] = [
  {
    pantalla: "REGISTRAR_VENTA",
    label: "Tomar pedido",
    icono: "VENTAS_LIST",
    permisos: ["pedidos:crear", "pedidos:ver"],
    ofrecidaCon: ["pedidos:crear"],
    Vista: lazyView(() => import("./pedido/PedidoDeVendedor")),
  },
  {
    pantalla: "HISTORIAL",
    label: "Mis pedidos",
    icono: "PEDIDOS_LIST",
    permisos: ["pedidos:ver"],
    Vista: lazyView(() => import("./pedido/MisPedidos")),
  },
  {
    pantalla: "KPI",
    label: "Indicadores",
    icono: "KPI_VIEW",
    permisos: ANALYTICS_PERMISSIONS,
    Vista: lazyView(() => import("./desempeno/VendedorKpiModule")),
  },
  {
    pantalla: "INCENTIVOS_VIEW",
    label: "Incentivos",
    icono: "INCENTIVOS",
    permisos: INCENTIVES_PERMISSIONS,
    Vista: lazyView(() => import("./desempeno/Incentivos")),
  },
  {
    pantalla: "CLIENTE",
    label: "Clientes",
    icono: "CLIENTES_LIST",
    permisos: ["clientes:ver", "clientes:ver_detalle"],
    Vista: lazyView(() => import("./clientes/Clientes")),
  },
  {
    pantalla: "CLIENTE_KPI_FACTURACION",
    label: "Kardex de cliente",
    fueraDeInicio: true,
    icono: "CLIENTES_LIST",
    permisos: ["clientes:ver_kpi"],
    Vista: lazyView(() => import("./clientes/KardexDeCliente")),
  },
  {
    pantalla: "CREAR_CLIENTE",
    label: "Nuevo cliente",
    icono: "USUARIOS",
    permisos: ["clientes:crear"],
    Vista: lazyView(() => import("./clientes/NuevoCliente")),
  },
  {
    pantalla: "VISITA",
    label: "Visitas de mercaderista",
    icono: "GESTOR_VISITAS",
    permisos: ["visitas:ver", "visitas:crear"],
    Vista: lazyView(() => import("./visitas/Visitas")),
  },
  {
    pantalla: "CRM_VIEW",
    label: "Notificaciones",
    fueraDeInicio: true,
    icono: "CRM",
    permisos: [],
    Vista: lazyView(() => import("./Notificaciones")),
  },
];

type Permite = (permisos: readonly string[]) => boolean;

function puedeAbrir({ permisos }: Pantalla, permite: Permite): boolean {
  return permisos.length === 0 || permite(permisos);
}

/** A screen by its key; nothing for one that this person may not open. */
export function pantallaPermitida(clave: string, permite: Permite): Pantalla | undefined {
  return PANTALLAS.find((una) => una.pantalla === clave && puedeAbrir(una, permite));
}

/** What the first screen offers this person. */
export function pantallasDeInicio(permite: Permite): Pantalla[] {
  return PANTALLAS.filter(
    (una) => !una.fueraDeInicio && puedeAbrir(una, permite) && (!una.ofrecidaCon || permite(una.ofrecidaCon)),
  );
}
