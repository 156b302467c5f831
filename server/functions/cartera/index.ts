/*
 * Gathers the callable functions of this folder into one list, so that whoever takes them in needs
 * a single import. It holds no logic of its own: each function brings its name, permission and
 * payload from its own module.
 */
import type { NamedFunction } from "../function";
import { anularAbonoCliente } from "./anularAbonoCliente";
import { consultarAbonoCliente } from "./consultarAbonoCliente";
import { consultarAutomatizacionCartera } from "./consultarAutomatizacionCartera";
import { consultarCarteraClientes } from "./consultarCarteraClientes";
import { consultarDashboardCartera } from "./consultarDashboardCartera";
import { consultarDetalleDashboardCartera } from "./consultarDetalleDashboardCartera";
import { consultarGestionesCartera } from "./consultarGestionesCartera";
import { consultarHistorialCreditoCliente } from "./consultarHistorialCreditoCliente";
import { consultarRecibosCartera } from "./consultarRecibosCartera";
import { consultarReportesCobro, consultarReportesPerdidos } from "./consultarReportesCobro";
import { consultarResumenCartera } from "./consultarResumenCartera";
import { consultarSaldoComercialCliente } from "./consultarSaldoComercialCliente";
import { consultarSaldoFavorCliente } from "./consultarSaldoFavorCliente";
import { corregirSaldoFavorCliente } from "./corregirSaldoFavorCliente";
import { editarAbonoCliente } from "./editarAbonoCliente";
import { guardarAutomatizacionCartera } from "./guardarAutomatizacionCartera";
import { guardarGestionCartera } from "./guardarGestionCartera";
import { registrarAbonoCliente } from "./registrarAbonoCliente";
import { registrarCobroGrupo } from "./registrarCobroGrupo";
import { registrarSaldoFavorCliente } from "./registrarSaldoFavorCliente";
import { reportarCobroCliente } from "./reportarCobroCliente";
import { resolverReporteCobro } from "./resolverReporteCobro";

/**
 * Importing a function isn't enough: it must also stand in this list to be handed on with the
 * others. The annotation checks that each entry is a `NamedFunction` and hides its particular
 * payload type from users of the list, while `readonly` keeps them from adding or removing entries
 * through it. Those named `consultar…` stand first, and those that register, edit, report or save
 * come after them. `consultarReportesCobro` and `consultarReportesPerdidos` share a module, yet
 * each needs an entry of its own.
 */
export const funcionesDeCartera: readonly NamedFunction[] = [
  consultarCarteraClientes,
  consultarResumenCartera,
  consultarDashboardCartera,
  consultarDetalleDashboardCartera,
  consultarGestionesCartera,
  consultarRecibosCartera,
  consultarAutomatizacionCartera,
  consultarHistorialCreditoCliente,
  consultarAbonoCliente,
  consultarReportesCobro,
  consultarReportesPerdidos,
  consultarSaldoComercialCliente,
  consultarSaldoFavorCliente,
  registrarAbonoCliente,
  registrarCobroGrupo,
  editarAbonoCliente,
  anularAbonoCliente,
  reportarCobroCliente,
  resolverReporteCobro,
  registrarSaldoFavorCliente,
  corregirSaldoFavorCliente,
  guardarGestionCartera,
  guardarAutomatizacionCartera,
];
