/*
 * Gathers from the root state what the seller's module needs, as one flat object of data and
 * handlers. `propsVendedor` is a plain function of the root, so it can be run outside a component
 * as well as behind `useVendedor`, which `datosCon` builds from it. Data flows one way: values are
 * read from the root here, and changes go back through `irA`, `cambiar` or the shared handlers.
 * Those handlers are created once for the module, while the data is picked afresh on each call.
 */
import type { Maestros } from "#domain/configuracion/maestros";
import { getRuntimeMode } from "../../data";
import { salirDeSesion } from "../arranque/cierre";
import { claveHuellaDeUsuario, leerHuella } from "../datos/huellaPedidos";
import { listasPorLlegar, nombresDeEmpaques, usuariosConRemuneracion } from "../estado/derivados";
import { derivar } from "../estado/derivar";
import { cambiar, type Raiz } from "../estado/raiz";
import { idRolSesion, usuarioDeSesion } from "../estado/sesion";
import { usuarioActual } from "../estado/usuarioActual";
import { manejadoresClientes } from "../manejadores/clientes";
import { manejadoresMapa } from "../manejadores/mapa";
import { manejadoresVisitas } from "../manejadores/visitas";
import { identidadVisible } from "../marco/identidadVisible";
import { irA } from "../navegacion/irA";
import type { RoleModuleProps } from "../propiedades";
import { datosCon } from "./datosCon";
import { pedidosVigentes } from "./historia";

/** The same one until something of it changes. */
const dashboardIdentity = derivar(
  (actual) => {
    // Six plain values are compared instead of one object, so `identidadVisible` may hand back a
    // new object without the header counting as changed.
    const { logoSrc, logoScale, displayName, roleLabel, roleColor, roleIcon } = identidadVisible(actual);
    return [logoSrc, logoScale, displayName, roleLabel, roleColor, roleIcon];
  },
  (logoSrc, logoScale, displayName, roleLabel, roleColor, roleIcon) => ({
    logoSrc,
    logoScale,
    displayName,
    roleLabel,
    roleColor,
    roleIcon,
    onLogout: salirDeSesion,
  }),
);

/** Only shown: the server has moved the counters itself. */
const setNumeraciones = (numeraciones: Maestros["numeraciones"]) => cambiar("maestros", { numeraciones });

/**
 * Built once when the module loads, so these functions keep the same identity from call to call.
 * `satisfies` checks them against the module's props without widening their types.
 */
const FIJAS = {
  setVendedorCurrentScreen: (pantallaVendedor) => irA({ pantallaVendedor }),
  // Client and screen go in a single `irA`, so the figures screen isn't asked for without its
  // client.
  onViewClientKpi: (clienteSeleccionadoId) =>
    irA({ clienteSeleccionadoId, pantallaVendedor: "CLIENTE_KPI_FACTURACION" }),
  onSaveCliente: manejadoresClientes.onSaveCliente,
  onCrearCliente: manejadoresClientes.onCrearCliente,
  onSaveVisit: manejadoresVisitas.onSaveVisit,
  onPedirVisita: manejadoresVisitas.onPedirVisita,
  onUpsertVisitaLocal: manejadoresVisitas.onUpsertVisitaLocal,
  handleOpenClientMap: manejadoresMapa.handleOpenClientMap,
} satisfies Partial<RoleModuleProps>;

/** What the seller's module shows and how it changes it. Who is at work stands in `dashboardIdentity`. */
export function propsVendedor(actual: Raiz) {
  // In the object below later keys win: a field of `maestros` would replace a handler of the same
  // name, and the keys written after the spread replace both.
  const { ajustes, bases, historia, kpis, maestros, personas, vistas } = actual;
  // This may be undefined. The card scope then falls back to the fingerprint kept on the device
  // for this runtime mode, user and role.
  const pedidos = pedidosVigentes(actual);
  const usuario = usuarioDeSesion(actual);
  const personasPagadas = usuariosConRemuneracion(actual);
  return {
    ...FIJAS,
    setNumeraciones,
    ...maestros,
    currentUserId: usuarioActual(actual).id,
    dashboardIdentity: dashboardIdentity(actual),
    empaques: nombresDeEmpaques(actual),
    adminUsers: personasPagadas,
    appSettings: ajustes.ajustesApp,
    porLlegar: listasPorLlegar(actual),
    clientes: bases.clientes,
    catalogo: bases.catalogo,
    ofertas: bases.ofertas,
    remuneracionRules: personas.remuneracionRules,
    achievements: personas.achievements,
    achievementsReady: personas.achievementsReady,
    localFirstCardScopeHash:
      pedidos?.access.scopeHash ??
      leerHuella(claveHuellaDeUsuario(getRuntimeMode(), usuario, idRolSesion(actual))),
    allVisitas: historia.visitas,
    allComentarios: historia.comentarios,
    kpis: kpis.kpis,
    currentScreenExternal: vistas.pantallaVendedor,
    selectedClientId: vistas.clienteSeleccionadoId,
  };
}

/** What a screen of the seller takes of the root, by name. */
export const useVendedor = datosCon(propsVendedor);
