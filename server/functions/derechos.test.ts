/*
 * Sends the requests in SOLICITUDES first without a session and then as empresa.nadie, expecting
 * `unauthenticated` and then `permission-denied`, except that a request wrapped by paraTodos must
 * succeed for the second caller. A second table reuses some of these samples as the administrator,
 * with one identifier made invalid, and expects the argument to be refused. The samples are keyed
 * by ServerFunctions, so a function required there but left without a sample fails the type check.
 * The cases share one company, which is opened and given its visit before the tests are
 * registered.
 */
import { expect, test } from "vitest";
import type { ServerFunctions } from "#domain/funciones";
import { unAbono } from "../testing/cartera";
import { openDistribuidora } from "../testing/distribuidora";
import { forThisFile } from "../testing/forThisFile";

const empresa = await forThisFile(openDistribuidora);
// The completarVisitaMercaderista sample names V1 and C1 as well, so it points at a stored visit
// of the same client; change one and the other has to follow.
await empresa.write("clientes_visitas", "V1", { clienteCodigo: "C1", mercaderistaId: "mera" });

/**
 * Order and client samples carry their request id in here, others at the top level; the dispatcher
 * looks in both places. The same "r" can serve many functions, because a request is remembered
 * under its function's name too, and a refusal is thrown before anything is remembered.
 */
const opciones = { requestId: "r", expectedUpdatedAtMs: 1 };

/** Whoever has signed in may ask this, whatever his role. */
const paraTodos = (solicitud: object) => ({ paraTodos: solicitud });

/** Each function with a request that somebody with the right could make; several where it does several things. */
const SOLICITUDES: { readonly [Nombre in keyof ServerFunctions]: object | readonly object[] } = {
  crearPedidoSeguro: { pedido: { clienteId: "C1", items: [] }, opciones },
  editarPedidoSeguro: { pedidoId: "P", patch: {}, opciones },
  actualizarEstadoPedidoSeguro: { pedidoId: "P", nuevoEstado: "ANULADO", extras: {}, opciones },
  eliminarPedidoSeguro: { pedidoId: "P" },
  consultarComprasCliente: { clienteId: "C1" },
  operarComprasInventario: { accion: "ELIMINAR_COMPRA", requestId: "r", facturaId: "F" },
  reconciliarAjustesCostoPedidoSeguro: { facturaCompraId: "F" },
  guardarClienteSeguro: { clienteId: "C1", cliente: {}, opciones },
  configurarCreditoCliente: { clienteId: "C1", habilitado: true, cupo: 1, dias: 1, version: 0 },
  completarVisitaMercaderista: { visitaId: "V1", clienteCodigo: "C1", comentario: "Hecho" },
  planearRutaVendedor: { requestId: "r", vendedorId: "vera", tipo: "NORMAL", dias: [], clientes: [] },
  crearManifiestoSeguro: { requestId: "r", entregadorId: "ener", pedidosIds: ["P"] },
  registrarEntregaSeguro: { versionTesoreria: 1, entrega: {}, requestId: "r" },
  finalizarManifiestoSeguro: { manifiestoId: "M" },
  editarManifiestoSeguro: { requestId: "r", manifiestoId: "M", pedidosQuitados: ["P"] },
  actualizarEntregadorManifiestoSeguro: { requestId: "r", manifiestoId: "M", entregadorId: "ener" },
  eliminarManifiestoSeguro: { manifiestoId: "M" },
  consultarCarteraClientes: {},
  consultarResumenCartera: {},
  consultarDashboardCartera: {},
  consultarDetalleDashboardCartera: { tipo: "CUOTAS" },
  consultarGestionesCartera: {},
  consultarRecibosCartera: {},
  consultarAutomatizacionCartera: {},
  consultarHistorialCreditoCliente: { clienteId: "C1" },
  consultarAbonoCliente: { id: "A" },
  consultarReportesCobro: {},
  consultarReportesPerdidos: { pedidoId: "P" },
  consultarSaldoComercialCliente: { clienteId: "C1" },
  consultarSaldoFavorCliente: { clienteId: "C1" },
  registrarAbonoCliente: { pedidoId: "P", ...unAbono(1) },
  registrarCobroGrupo: { clienteId: "C1", ...unAbono(1), aplicaciones: [{ pedidoId: "P", importe: 1 }] },
  editarAbonoCliente: { id: "A", revision: 1, revisionCobro: 0, ...unAbono(1), motivo: "Error" },
  anularAbonoCliente: { id: "A", motivo: "Error" },
  reportarCobroCliente: { pedidoId: "P", clienteId: "C1", ...unAbono(1) },
  resolverReporteCobro: { id: "R", accion: "CONFIRMAR" },
  registrarSaldoFavorCliente: { clienteId: "C1", anticipo: 1, motivo: "Otro acuerdo", requestId: "r" },
  corregirSaldoFavorCliente: { clienteId: "C1", accion: "ANULAR", movimientoId: "M", requestId: "r" },
  guardarGestionCartera: { clienteId: "C1", requestId: "r" },
  guardarAutomatizacionCartera: { activa: false, dias: [1], responsable: "ana", hora: "09:00", version: 0 },
  guardarProgramaFidelizacion: { version: 0, programa: {}, requestId: "r" },
  inscribirClienteFidelizacion: { clienteId: "C1", programaId: "P" },
  inscribirGrupoFidelizacion: { programaId: "P", clientes: ["C1"] },
  canjearRecompensaFidelizacion: { clienteId: "C1", programaId: "P", recompensaId: "R", requestId: "r" },
  cancelarCanjeFidelizacion: { codigo: "X" },
  consultarCuponFidelizacion: { clienteId: "C1", codigo: "X", items: [], total: 1, pedidoId: "" },
  resolverDevolucionFidelizacion: {
    programaId: "P",
    pedidoId: "X",
    clienteId: "C1",
    puntos: 1,
    motivo: "Una razón",
    requestId: "r",
  },
  operarPuntoVenta: [
    { accion: "ESTADO", cajaId: "" },
    { accion: "ABRIR", cajaId: "C", base: 0, requestId: "r" },
  ],
  consultarIdentificacionRues: { identificacion: "900123456" },
  listarDestinosTesoreria: { uso: "ENTREGAS" },
  registrarNoVentaMercaderista: { clienteId: "C1", motivo: "Cerrado" },
  crearUsuario: { username: "nueva", displayName: "Nueva", roleId: "vendedor", password: "secreta-123" },
  cambiarClaveUsuario: { usuarioId: "ana", password: "secreta-123" },
  cargarListaSeguro: { lista: "CLIENTES", tabla: { titulos: [], filas: [] }, soloRevisar: true },
  operarInventarioBodegas: paraTodos({ accion: "ESTADO" }),
};

// Wrapping and flattening turns a lone request into one case and a list into one case per element:
// operarPuntoVenta yields two, ESTADO and ABRIR, under the same title. Only the outer list is
// flattened, so arrays inside a request, such as `dias: [1]`, arrive untouched.
test.each(
  Object.entries(SOLICITUDES).flatMap(([nombre, solicitudes]) =>
    [solicitudes].flat().map((solicitud): [nombre: string, solicitud: object] => [nombre, solicitud]),
  ),
)("%s is for those who may, and tells an ended session apart", async (nombre, solicitud) => {
  // The wrapper is recognised by its key alone and taken off before sending, so no real request in
  // the table may have a field called paraTodos.
  const abierta = "paraTodos" in solicitud;
  const enviada = abierta ? solicitud.paraTodos : solicitud;
  // Open functions are held to this too: being for everybody still means everybody with a session.
  await expect(empresa.call(null, nombre, enviada)).rejects.toMatchObject({ code: "unauthenticated" });
  // Bare samples such as `entrega: {}` are enough here, since the dispatcher holds a payload error
  // back until the right has been checked.
  const respuesta = empresa.call(empresa.nadie, nombre, enviada);
  // For an open function it counts only that the call doesn't reject; what it answers isn't looked
  // at.
  if (abierta) await respuesta;
  else await expect(respuesta).rejects.toMatchObject({ code: "permission-denied" });
});

// The function name is checked by the compiler, but campo is a plain string and must match the
// sample's own spelling: otherwise the bad value lands in an extra field and the real identifier
// stays valid.
test.each<[nombre: keyof ServerFunctions, campo: string]>([
  ["editarPedidoSeguro", "pedidoId"],
  ["actualizarEstadoPedidoSeguro", "pedidoId"],
  ["eliminarPedidoSeguro", "pedidoId"],
  ["eliminarManifiestoSeguro", "manifiestoId"],
  ["reconciliarAjustesCostoPedidoSeguro", "facturaCompraId"],
  ["configurarCreditoCliente", "clienteId"],
  ["completarVisitaMercaderista", "visitaId"],
  ["registrarNoVentaMercaderista", "clienteId"],
])("%s takes nothing for a record that can't be one", async (nombre, campo) => {
  // The computed key comes after the spread, so it replaces the good value: clienteId "C1" becomes
  // "C1/otro". This works for samples that are a single request, not for a list.
  const solicitud = { ...SOLICITUDES[nombre], [campo]: "C1/otro" };
  // The administrator asks, so that a missing right can't hide the check on the identifier. The
  // message is compared too, because a malformed request id is refused with the same code.
  await expect(empresa.call(empresa.admin, nombre, solicitud)).rejects.toMatchObject({
    code: "invalid-argument",
    message: "El identificador contiene caracteres no permitidos.",
  });
});
