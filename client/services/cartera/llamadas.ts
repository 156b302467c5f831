/*
 * Gives each server function of the receivables a typed call with positional arguments or one
 * whole request object. Each wrapper only names the function, builds its request and returns the
 * promise of `callServer`, so a failure reaches whoever called. Nothing is cached or shared at
 * this level: `consultas.ts` and `historialSaldo.ts` do that around these calls. Left-out filters
 * and cursors are sent as empty strings, so the request has the same fields either way.
 */
import type { ServerFunctions } from "#domain/funciones";
import { callServer } from "../callServer";

/**
 * The receivables, as the server tells them at the moment of the call. Nothing is retried here: the screens that move
 * money keep their own requests.
 */
type Request<Name extends keyof ServerFunctions> = ServerFunctions[Name]["request"];

export const consultarSaldoComercialCliente = (clienteId: string, cursor = "") =>
  callServer("consultarSaldoComercialCliente", { clienteId, cursor });

export const reportarCobroCliente = (reporte: Request<"reportarCobroCliente">) =>
  callServer("reportarCobroCliente", reporte);

export const consultarReportesCobro = (clienteId = "", cursor = "") =>
  callServer("consultarReportesCobro", { clienteId, cursor });

export const consultarReportesPerdidos = (pedidoId: string) =>
  callServer("consultarReportesPerdidos", { pedidoId });

export const resolverReporteCobro = (
  id: string,
  accion: Request<"resolverReporteCobro">["accion"],
  motivo = "",
) => callServer("resolverReporteCobro", { id, accion, motivo });

/**
 * `consultas.ts` spreads its argument tuple straight into this function, so the order must stay
 * the same there and here. Client and cursor are both strings, and the compiler wouldn't notice if
 * they changed places.
 */
export const consultarCarteraClientes = (
  clienteId = "",
  cursor = "",
  estado: Request<"consultarCarteraClientes">["estado"] = "",
  pedidoId = "",
) => callServer("consultarCarteraClientes", { clienteId, cursor, estado, pedidoId });

export const consultarResumenCartera = (clienteId = "", desde = "", hasta = "") =>
  callServer("consultarResumenCartera", { clienteId, desde, hasta });

/**
 * Unlike the summary above, this one takes a cut-off day, so it can also be asked about a day that
 * has passed.
 */
export const consultarDashboardCartera = (clienteId = "", desde = "", hasta = "", corte = "") =>
  callServer("consultarDashboardCartera", { clienteId, desde, hasta, corte });

export const consultarDetalleDashboardCartera = (solicitud: Request<"consultarDetalleDashboardCartera">) =>
  callServer("consultarDetalleDashboardCartera", solicitud);

/**
 * `pendientes` stands before `gestionId`, so whoever wants a single follow-up has to pass the flag
 * as well, as `consultas.ts` does with `false`.
 */
export const consultarGestionesCartera = (clienteId = "", cursor = "", pendientes = false, gestionId = "") =>
  callServer("consultarGestionesCartera", { clienteId, cursor, pendientes, gestionId });

export const guardarGestionCartera = (gestion: Request<"guardarGestionCartera">) =>
  callServer("guardarGestionCartera", gestion);

export const registrarCobroGrupo = (cobro: Request<"registrarCobroGrupo">) =>
  callServer("registrarCobroGrupo", cobro);

/**
 * The cached history passes only three arguments, so its pages are asked for with the limit of 5
 * set here. Another default would change those pages too.
 */
export const consultarHistorialCreditoCliente = (clienteId: string, cursor = "", pedidoId = "", limite = 5) =>
  callServer("consultarHistorialCreditoCliente", { clienteId, cursor, pedidoId, limite });

export const consultarAbonoCliente = (id: string) => callServer("consultarAbonoCliente", { id });

export const editarAbonoCliente = (abono: Request<"editarAbonoCliente">) =>
  callServer("editarAbonoCliente", abono);

/**
 * What the device keeps isn't touched by this call. The caller has to run `invalidarCacheCartera`
 * once the write is confirmed, or the screens go on opening with the earlier pages.
 */
export const registrarAbonoCliente = (abono: Request<"registrarAbonoCliente">) =>
  callServer("registrarAbonoCliente", abono);

export const anularAbonoCliente = (id: string, motivo: string) =>
  callServer("anularAbonoCliente", { id, motivo });

export const consultarRecibosCartera = (clienteId = "", cursor = "") =>
  callServer("consultarRecibosCartera", { clienteId, cursor });

export const consultarAutomatizacionCartera = () => callServer("consultarAutomatizacionCartera", {});

export const guardarAutomatizacionCartera = (config: Request<"guardarAutomatizacionCartera">) =>
  callServer("guardarAutomatizacionCartera", config);

/**
 * Without a cursor this asks for the first page, the only one that `historialSaldo.ts` keeps.
 */
export const consultarSaldoFavorCliente = (clienteId: string, cursor = "") =>
  callServer("consultarSaldoFavorCliente", { clienteId, cursor });

export const registrarSaldoFavorCliente = (saldo: Request<"registrarSaldoFavorCliente">) =>
  callServer("registrarSaldoFavorCliente", saldo);

export const corregirSaldoFavorCliente = (saldo: Request<"corregirSaldoFavorCliente">) =>
  callServer("corregirSaldoFavorCliente", saldo);
