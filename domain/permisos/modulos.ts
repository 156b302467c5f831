import { enumerar } from "../texto";
import { PERMISSION_CATALOG } from "./catalogo";
import { holds, holdsAny, POS_ONLY_PERMISSIONS } from "./permisos";
import { PERMISOS_SIN_PANTALLA } from "./sinPantalla";

interface Modulo {
  /** Any of them opens it; the first is the one to ask for. */
  abren: readonly [string, ...string[]];
  /** They do their work there, and open nothing by themselves. */
  adentro: readonly string[];
}

/** The modules of the office: what opens each, and what can be done only inside it. */
export const MODULOS = {
  INDICADORES: {
    abren: ["dashboard:ver", "kpi:ver_global", "kpi:ver_config", "kpi:editar_config"],
    // Each lets its part of the figures be seen.
    adentro: [
      "ventas:ver",
      "ventas:ver_detalle",
      "liquidaciones:ver",
      "reportes:ver",
      "reportes:clientes",
      "reportes:compras",
      "costos:ver",
    ],
  },
  PEDIDOS: {
    abren: ["pedidos:ver"],
    adentro: [
      "pedidos:crear",
      "pedidos:editar",
      "pedidos:eliminar",
      "pedidos:cambiar_estado",
      "pedidos:imprimir",
      "pedidos:anular",
      "pedidos:editar_descuentos",
      "pedidos:editar_precios",
      "ventas:exportar",
    ],
  },
  CLIENTES: {
    abren: ["clientes:ver", "clientes:ver_detalle"],
    adentro: [
      "clientes:crear",
      "clientes:editar",
      "clientes:eliminar",
      "clientes:ver_kpi",
      "clientes:ver_seguimiento",
      "clientes:agregar_comentarios",
      "cargue:clientes",
    ],
  },
  VISITAS: {
    abren: ["visitas:ver", "visitas:crear", "visitas:editar", "visitas:finalizar"],
    adentro: ["visitas:eliminar"],
  },
  OFERTAS: {
    abren: ["ofertas:ver"],
    adentro: ["ofertas:crear", "ofertas:editar", "ofertas:eliminar", "ofertas:activar_desactivar"],
  },
  PRODUCTOS: {
    abren: ["productos:ver"],
    adentro: [
      "productos:crear",
      "productos:editar",
      "productos:ver_costos",
      "productos:editar_costos",
      "productos:ver_precios",
      "productos:editar_precios",
      "inventario:ver",
      "inventario:ajustar_stock",
      "cargue:productos",
      "cargue:precios",
      "cargue:costos",
    ],
  },
  COMPRAS: {
    abren: ["compras:ver", "compras:crear", "compras:editar"],
    adentro: ["compras:eliminar", "compras:recibir_mercancia", "gastos:ver"],
  },
  FIDELIZACION: {
    abren: ["fidelizacion:ver"],
    adentro: ["fidelizacion:gestionar", "fidelizacion:canjear"],
  },
  ENTREGAS: {
    abren: ["entregas:ver", "entregas:crear_manifiesto"],
    adentro: ["entregas:asignar", "entregas:editar", "entregas:registrar", "entregas:eliminar_manifiesto"],
  },
  CARTERA: {
    abren: ["contabilidad:ver_cartera", "contabilidad:registrar_saldos_favor"],
    adentro: [
      "contabilidad:gestionar_creditos",
      "contabilidad:registrar_cobros",
      "contabilidad:editar_cobros",
      "contabilidad:anular_cobros",
      "contabilidad:gestionar_cobranza",
    ],
  },
  CAJA: {
    abren: ["pos:ver"],
    adentro: PERMISSION_CATALOG.map(({ id }) => id).filter((id) => id.startsWith("pos:") && id !== "pos:ver"),
  },
} as const satisfies Readonly<Record<string, Modulo>>;

const MODULO_DE = new Map<string, Modulo>(
  Object.values<Modulo>(MODULOS).flatMap((modulo) => modulo.adentro.map((id) => [id, modulo] as const)),
);

const NOMBRES = new Map(PERMISSION_CATALOG.map(({ id, label }) => [id, label]));

/** A permission as people know it. */
export const nombreDePermiso = (id: string): string => NOMBRES.get(id) ?? id;

/** The permission without which this one opens nothing for whoever holds `permissions`; empty where none is missing. */
export function permisoQueFalta(id: string, permissions: readonly string[]): string {
  const modulo = MODULO_DE.get(id);
  return modulo && !holdsAny({ permissions }, modulo.abren) ? modulo.abren[0] : "";
}

/** They change what stands in the form of an order. */
const EN_EL_PEDIDO = ["pedidos:editar_precios", "pedidos:editar_descuentos"];
/** Each of these opens that form. */
const ABREN_EL_PEDIDO = ["pedidos:editar", "pedidos:crear"];

/** Why a right does nothing for people of the office whose role holds `permissions`; empty where it does something. */
export function porQueNoSirve(id: string, permissions: readonly string[]): string {
  if (id === "entregas:registrar") return "Solo lo usan los entregadores.";
  // At the counter it does.
  if (POS_ONLY_PERMISSIONS.includes(id) && holds({ permissions }, "pos:ver")) return "";
  const modulo = permisoQueFalta(id, permissions);
  if (modulo !== "") return noAbreSin([modulo]);
  const faltaElPedido = EN_EL_PEDIDO.includes(id) && !holdsAny({ permissions }, ABREN_EL_PEDIDO);
  return faltaElPedido ? noAbreSin(ABREN_EL_PEDIDO) : "";
}

function noAbreSin(permisos: readonly string[]): string {
  return `No abre nada sin ${permisos.map((id) => `«${nombreDePermiso(id)}»`).join(" o ")}.`;
}

/** What the office tells somebody for whom no module opens; empty where he has his work all the same. */
export function motivoSinModulos(permissions: readonly string[]): string {
  if (permissions.length === 0) {
    return "Tu rol aún no tiene módulos de oficina. Pide a un administrador que revise tus permisos.";
  }
  // The counter would open by this: his profile or his own access to the tills is switched off.
  if (permissions.includes("pos:ver")) {
    return "Tu acceso al punto de venta está desactivado. Pide que lo activen a quien configura las cajas.";
  }
  const faltan = new Set(permissions.map((id) => permisoQueFalta(id, permissions)).filter((id) => id !== ""));
  if (faltan.size > 0) {
    const nombres = [...faltan].map((id) => `«${nombreDePermiso(id)}»`);
    const [verbo, pidelo] = faltan.size === 1 ? ["falta", "Pídelo"] : ["faltan", "Pídelos"];
    return `A tu rol le ${verbo} ${enumerar(nombres)}. ${pidelo} a un administrador.`;
  }
  return permissions.every((id) => PERMISOS_SIN_PANTALLA.includes(id))
    ? "Los módulos de tu rol aún no están disponibles en esta versión."
    : "";
}
