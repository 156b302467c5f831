/*
 * Opens, saves and closes the office's order editor, whose contents live in the shared
 * `editorPedido` state. A save locks the editor, checks the order, hands it to `enviar` through an
 * adapter over that state, and turns the result into a message and a yes or no to closing. The
 * counter `aperturas` rises with each opening, so code that resumes after an await can tell
 * whether another order has been opened since. An order the server already has comes back as a
 * question, which the office answers through `handleAdminPedidoHallado`.
 */
import { sumarPesos } from "#domain/dinero";
import { motivoParaNoEditar } from "#domain/pedidos/cambios";
import { lineaCompleta } from "#domain/pedidos/lineas";
import { siguienteNumero } from "#domain/pedidos/numeracion";
import {
  clienteDePedido,
  estadoDePedido,
  mismoEstado,
  nombresDeVendedor,
  type Pedido,
} from "#domain/pedidos/pedido";
import { NO_VE_LOS_PEDIDOS } from "#domain/permisos/copiaPedidos";
import type { LocalFirstOrders } from "../../data/pedidos/consultasCliente";
import { getLocalMaxInvoiceNumber } from "../../data/pedidos/numeracion";
import { withLocalDbRetry } from "../../data/pedidos/reintento";
import {
  aplicarAlHallado,
  crearOtro,
  type EnCurso,
  enviar,
  type PedidoEnCurso,
  type Resultado,
} from "../../pedidos/enCurso/enviar";
import { newClientRequestId } from "../../services";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError, showSuccess, showWarning } from "../../ui/notifier";
import { pedidosDelDispositivo, pedidosVigentes } from "../conexiones/historia";
import { EDITOR_VACIO } from "../estado/oficina";
import { cambiar, raiz } from "../estado/raiz";
import type { EditorPedido } from "../propiedades";
import { descartarBorrador, enEditor, guardarBorrador } from "./borradorPedido";
import type { CondicionesPedido, ManejadoresPedidos, OpcionesPedido, OpcionesPedidoNuevo } from "./contrato";
import { leerPedido } from "./pedidoLocal";

type ManejadoresEditor = Pick<
  ManejadoresPedidos,
  | "handleAdminAddPedido"
  | "handleAdminEditPedido"
  | "handleAdminSavePedido"
  | "handleAdminSaveNewPedido"
  | "handleAdminPedidoHallado"
  | "handleAdminCloseEditor"
  | "onDiscardAdminOrderDraft"
>;

/** The office's order editor: opened for a new order or a stored one, locked while it saves, closed when it has. */
export const manejadoresEditor: ManejadoresEditor = {
  async handleAdminAddPedido() {
    const { numeraciones } = raiz().maestros;
    // `activa` has to be exactly true. With several active ones, the first in the list gives the
    // prefix and the number.
    const numeracion = numeraciones.find(({ activa }) => activa === true);
    // Without any they haven't come: the server numbers the order, whatever this device knows.
    if (!numeracion && numeraciones.length > 0) return showError("PEDIDO_NUEVO_ERROR_NO_NUMERACION");
    const { estado, pedidos } = pedidosDelDispositivo(raiz());
    // Asked before the case without numbering, so whoever may not see orders gets no editor on
    // either road.
    if (estado === "no-los-ve") return showError(NO_VE_LOS_PEDIDOS);
    if (!numeracion) {
      abrir("ADMIN_PEDIDO_CREATE", { editingPedidoClienteId: "", nextFacturaNum: "PENDIENTE" });
      return;
    }
    const { prefijo = "" } = numeracion;
    // Both are noted before the wait. `vistas` is compared by identity afterwards, so a change of
    // view counts even if the counter hasn't moved.
    const [apertura, { vistas }] = [aperturas, raiz()];
    try {
      // Without a prefix or without local orders there is nothing to look up. The empty value,
      // like a null maximum, becomes 0 below, and `siguienteNumero` goes on from there.
      const mayorUsado = prefijo && pedidos && (await mayorFactura(prefijo, pedidos));
      // Pressed twice, it was opened by the first. Whoever didn't wait for it stays where he is by now.
      if (apertura !== aperturas || vistas !== raiz().vistas) return;
      abrir("ADMIN_PEDIDO_CREATE", {
        editingPedidoClienteId: "",
        nextFacturaNum: `${prefijo}${siguienteNumero(numeracion, mayorUsado || 0)}`,
      });
    } catch (error) {
      // When the lookup fails, no editor opens: its number would rest on a maximum that nobody
      // could read.
      console.error("[LocalFirst] No se pudo validar la numeración local:", error);
      showError("No se pudo validar la numeración de pedidos. Intenta nuevamente.");
    }
  },

  // `dado` spares the local read when the caller already holds the order. `bloqueado` opens it
  // just to be looked at: the reasons against editing are skipped, and the lock it sets makes
  // `conEditorBloqueado` turn every save away.
  async handleAdminEditPedido(id, bloqueado = false, dado) {
    const pedido = dado ?? (await leerPedidoOAvisar(id, "No se pudo abrir el pedido local por ID"));
    if (!pedido) return showError("PEDIDO_EDITAR_NO_ENCONTRADO");
    const motivo = bloqueado ? "" : motivoParaNoEditar(pedido);
    if (motivo) return showWarning(motivo);
    // `qty` outranks `unidades`, and `??` passes over null and undefined alone: a line with qty 0
    // and unidades 5 opens with 0, one with no qty opens with 5. The edit count seen now goes back
    // as `numEdiciones` when the order is sent.
    abrir("ADMIN_PEDIDO_EDIT", {
      editingPedidoId: pedido.id,
      editingPedidoOriginal: pedido,
      editingPedidoClienteId: clienteDePedido(pedido),
      editingPedidoCreadoPor: vendedorDeEditor(pedido),
      ordenActual: pedido.items.map((linea) =>
        lineaCompleta({ ...linea, unidades: linea.qty ?? linea.unidades ?? 0 }),
      ),
      visitaComentario: pedido.comentario,
      isAdminOrdenLocked: bloqueado,
      condicionesPedido: condicionesDe(pedido),
      edicionesVistas: pedido.num_ediciones ?? 0,
    });
  },

  handleAdminSavePedido: (opciones = {}) => conEditorBloqueado(() => guardarCambios(opciones)),
  handleAdminSaveNewPedido: (opciones = {}) => conEditorBloqueado(() => crear(opciones)),
  // Takes three answers about the order that was found: true puts the editor's contents on it,
  // false creates another beside it, and null just withdraws the question and leaves the editor
  // open.
  async handleAdminPedidoHallado(esEse) {
    const { pedidoHallado: hallado } = raiz().editorPedido;
    if (!hallado) return;
    if (esEse) {
      return conEditorBloqueado(async () => contar(await aplicarAlHallado(enCursoDelEditor(), hallado)));
    }
    // The found order was read into `hallado` above, so it can leave the state here and still be
    // passed to `crearOtro`.
    cambiar("editorPedido", { pedidoHallado: null });
    if (esEse === null) return;
    return conEditorBloqueado(async () => contar(await crearOtro(enCursoDelEditor(), hallado)));
  },
  handleAdminCloseEditor: cerrar,
  onDiscardAdminOrderDraft: descartarBorrador,
};

/** Orders come in at any moment, also while they are looked through. */
function mayorFactura(prefijo: string, alPulsar: LocalFirstOrders): Promise<number | null> {
  // The scope and revision are read inside the callback, so each attempt asks for the orders as
  // they stand then. `alPulsar` serves when there are no current ones.
  return withLocalDbRetry(() => {
    const { access, revision } = pedidosVigentes(raiz()) ?? alPulsar;
    return getLocalMaxInvoiceNumber(access.scope, revision, prefijo);
  });
}

function condicionesDe(pedido: Pedido): CondicionesPedido {
  const {
    creditoUsar = false,
    creditoModalidad,
    creditoPlazoDias,
    fidelizacionCupon,
    fidelizacionRecompensa,
    pedidoOrigenId,
  } = pedido;
  // Empty conditions get no key at all: a term of 0 days is left out. The reward travels only with
  // its coupon, so one stored without a coupon is dropped here.
  return {
    creditoUsar,
    ...(creditoModalidad && { creditoModalidad }),
    ...(creditoPlazoDias && { creditoPlazoDias }),
    ...(fidelizacionCupon && { fidelizacionCupon, fidelizacionRecompensa }),
    ...(pedidoOrigenId && { pedidoOrigenId }),
  };
}

/**
 * Fills the editor and later tells whether the seller was changed. Both uses need the same answer
 * for the same order, or an untouched seller would look like a new one.
 */
function vendedorDeEditor(pedido: Pedido): string {
  return nombresDeVendedor(pedido)[0] ?? "";
}

async function leerPedidoOAvisar(id: string, aviso: string) {
  try {
    // The `await` matters: without it a rejected read would get past this `catch` and reach the
    // caller.
    return await leerPedido(id);
  } catch (error) {
    console.error(`[LocalFirst] ${aviso}:`, error);
    return null;
  }
}

/** Tells an order in the editor from the one that is opened after it. */
let aperturas = 0;

function abrir(
  vistaAdministrativa: "ADMIN_PEDIDO_CREATE" | "ADMIN_PEDIDO_EDIT",
  editor: Partial<typeof EDITOR_VACIO>,
): void {
  aperturas += 1;
  // Starting from `EDITOR_VACIO` keeps anything of the previous order, its lock included, out of
  // this one. The fresh request id marks it as a separate order to send.
  cambiar("editorPedido", { ...EDITOR_VACIO, requestIdPedido: newClientRequestId(), ...editor });
  cambiar("vistas", { vistaAdministrativa });
}

/** A save may end after its person has gone to another view: there he stays. */
function cerrar(): void {
  if (enEditor(raiz())) cambiar("vistas", { vistaAdministrativa: "PEDIDOS_LIST" });
  cambiar("editorPedido", EDITOR_VACIO);
  descartarBorrador();
}

/** One save at a time: the editor stays locked until it has closed, or may be used again. */
async function conEditorBloqueado(guardar: () => Promise<boolean>): Promise<void> {
  // No await may come between this check and the lock below, or two quick presses could both get
  // through.
  if (raiz().editorPedido.isAdminOrdenLocked) return;
  cambiar("editorPedido", { isAdminOrdenLocked: true });
  const apertura = aperturas;
  const guardado = await guardar();
  // Another order has been opened during the save. Its lock and contents are its own, so neither
  // closing nor unlocking may happen here.
  if (apertura !== aperturas) return;
  if (guardado) cerrar();
  else cambiar("editorPedido", { isAdminOrdenLocked: false });
}

async function guardarCambios(opciones: OpcionesPedido): Promise<boolean> {
  const { editingPedidoId: id } = raiz().editorPedido;
  if (!id) return rechazar("PEDIDO_GUARDAR_SIN_ID");
  // The order is read again because it may have changed since the editor opened. This copy decides
  // whether it may still be edited, and goes to `enviar` as the stored one.
  const vigente = await leerPedidoOAvisar(id, "No se pudo verificar el pedido antes de guardar");
  if (!vigente) return rechazar("PEDIDO_GUARDAR_NO_ENCONTRADO_LOCAL");
  if (mismoEstado(estadoDePedido(vigente), "ENTREGADO")) {
    showWarning(
      "El pedido fue marcado como Entregado y ya no puede editarse. Cambia su estado a Facturado para habilitar la edición.",
    );
    return false;
  }
  return contar(await enviar(enCursoDelEditor(), opciones, vigente));
}

/**
 * `notas` falls back on `comentario` only when undefined: `{ comentario: "x" }` is sent as `{
 * notas: "x" }`, while an empty `notas` stays empty. With neither, the key is left out.
 */
async function crear({ comentario, notas = comentario, ...opciones }: OpcionesPedidoNuevo): Promise<boolean> {
  const falta = loQueFalta(raiz().editorPedido);
  if (falta) return rechazar(...falta);
  // A total of zero is worth a warning but doesn't stop the order.
  if (lineasDelEditor().total === 0) showWarning("PEDIDO_NUEVO_ADVERTENCIA_TOTAL_CERO");
  const pago = { ...opciones, ...(notas !== undefined && { notas }) };
  return contar(await enviar(enCursoDelEditor(), pago, null));
}

/** The order in the editor, on its road to the server. An answer may come when another order is open by now. */
function enCursoDelEditor(): EnCurso {
  const apertura = aperturas;
  const sigueAbierto = () => apertura === aperturas;
  let ultimo = pedidoDelEditor();
  return {
    leer() {
      // While its order is open, each reading takes the latest contents. Once another is open, the
      // last copy is answered, so this sending can't pick up the other's lines.
      if (sigueAbierto()) ultimo = pedidoDelEditor();
      return ultimo;
    },
    cambiar({ requestId, enviado, numEdiciones }) {
      if (!sigueAbierto()) return;
      // Compared with undefined, not by truth, so an edit count of 0 is still written.
      cambiar("editorPedido", {
        ...(requestId !== undefined && { requestIdPedido: requestId }),
        ...(enviado !== undefined && { pedidoEnviado: enviado }),
        ...(numEdiciones !== undefined && { edicionesVistas: numEdiciones }),
      });
    },
    guardado: () => sigueAbierto() && guardarBorrador(),
    // It goes with the editor, which closes.
    olvidar: () => undefined,
    // The numberings belong to the whole office, so they are taken over whichever order is open.
    alNumerar: (numeraciones) => cambiar("maestros", { numeraciones }),
  };
}

function pedidoDelEditor(): PedidoEnCurso {
  const {
    editingPedidoOriginal: original,
    editingPedidoClienteId: clienteId,
    ...editor
  } = raiz().editorPedido;
  const { editingPedidoCreadoPor: vendedorId, visitaComentario: comentario } = editor;
  // The reward is taken out so that it isn't sent, and the state so that it goes only with a new
  // order.
  const { estado, fidelizacionRecompensa: _recompensa, ...condiciones } = editor.condicionesPedido;
  // Older orders name their seller otherwise than by his id.
  const tieneVendedor = original === null || vendedorId !== vendedorDeEditor(original);
  // A stored order opened with seller "V1" and still showing "V1" sends no `vendedorId`; changed
  // to "V2", it does.
  return {
    requestId: editor.requestIdPedido,
    enviado: editor.pedidoEnviado,
    numEdiciones: editor.edicionesVistas,
    opciones: { appVersion: "1.8.4 (Admin)" },
    pedido: {
      ...condiciones,
      // The state of a stored one changes by a road of its own, with a reason.
      ...(original === null && { estado: estado ?? "FACTURADO" }),
      ...lineasDelEditor(),
      ...(clienteId && { clienteId }),
      ...(tieneVendedor && { vendedorId }),
      comentario,
      notas: comentario,
    },
  };
}

/** Tells the office what became of its order. Answers whether the editor can close. */
function contar(resultado: Resultado): boolean {
  const esNuevo = raiz().editorPedido.editingPedidoId === null;
  const fallo = esNuevo ? "PEDIDO_NUEVO_ERROR" : "PEDIDO_ACTUALIZADO_ERROR";
  switch (resultado.tipo) {
    case "confirmado":
      // The result decides the wording, not the editor: 0 edits is told as a new order, 1 as an
      // updated one, even if the office had started a new order.
      showSuccess(resultado.ediciones === 0 ? "PEDIDO_NUEVO_EXITO" : "PEDIDO_ACTUALIZADO_EXITO", [
        resultado.numero,
      ]);
      return true;
    case "yaExistia":
      // Keeping the found order in the state is what lets `handleAdminPedidoHallado` act on the
      // answer.
      cambiar("editorPedido", { pedidoHallado: resultado.hallado });
      return false;
    case "sinRespuesta":
      showWarning(
        "No llegó la respuesta del servidor. El pedido sigue aquí: vuelve a guardarlo cuando haya conexión, no se duplicará.",
      );
      return false;
    case "sinGuardar":
      return rechazar(
        fallo,
        "el equipo no pudo guardarlo, así que no se envió. Libera espacio e inténtalo de nuevo.",
      );
    case "rechazado":
      return rechazar(fallo, mensajeDeError(resultado.error));
  }
}

/** Why a new order can't be sent yet, as a message. */
function loQueFalta(editor: EditorPedido): [clave: string, motivo?: string] | null {
  // Only the first thing missing is told, in this order: client, seller, a client this device
  // knows, lines.
  const { editingPedidoClienteId: clienteId, editingPedidoCreadoPor: vendedorId, ordenActual } = editor;
  const sinElegir = "PEDIDO_NUEVO_ERROR_CLIENTE_VENDEDOR";
  if (!clienteId) return [sinElegir, "Por favor seleccione un cliente"];
  if (!vendedorId) return [sinElegir, "Por favor seleccione un vendedor (asignar a)"];
  const conocido = raiz().bases.clientes.some(({ codigo }) => codigo === clienteId);
  if (!conocido) return ["PEDIDO_NUEVO_ERROR_CLIENTE_NO_ENCONTRADO"];
  return ordenActual.length === 0 ? ["PEDIDO_NUEVO_ERROR_VACIO"] : null;
}

function lineasDelEditor() {
  // The total is added up anew at each call, so it can't lag behind the lines.
  const items = raiz().editorPedido.ordenActual.map(lineaCompleta);
  return { items, total: sumarPesos(items.map(({ subtotal }) => subtotal)) };
}

/**
 * Its type is the literal false, so a save can report and refuse in a single `return`.
 */
function rechazar(clave: string, motivo?: string): false {
  showError(clave, [motivo]);
  return false;
}
