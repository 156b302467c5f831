import type { LineaPedido } from "#domain/pedidos/pedido";
import { esRegistro } from "#domain/registro";
import { DIA_MS } from "#domain/tiempo";
import { readScopedJson, removeScopedItem, writeScopedJson } from "../../data";
import type { LocalOrder } from "../../data/pedidos/registroPedido";
import { showWarning } from "../../ui/notifier";
import { EDITOR_VACIO } from "../estado/oficina";
import { cambiar, type Raiz, raiz, useRaiz } from "../estado/raiz";
import type { CondicionesPedido } from "./contrato";

/** The order in the office's editor, kept on the device: a page that closes must not cost anybody his work. */
interface BorradorPedidoAdmin {
  version: 1;
  guardadoEn: number;
  modo: "editar" | "crear";
  pedidoId: string | null;
  pedidoOriginal: LocalOrder | null;
  clienteId: string | null;
  vendedorId: string;
  lineas: readonly LineaPedido[];
  comentario: string;
  siguienteFactura: string | null;
  condiciones?: CondicionesPedido;
  requestId?: string | null;
}

const CLAVE = "admin_order_working_draft_v1";
const ESPERA_MS = 180;
const VIGENCIA_BORRADOR_PEDIDO_MS = DIA_MS;

let espera: ReturnType<typeof setTimeout> | undefined;

/** Brings back what an earlier page has left, then keeps the editor until the answer is called. */
export function seguirBorradorPedido(): () => void {
  recuperarBorrador();
  const dejar = useRaiz.subscribe((actual, anterior) => {
    const { editorPedido, vistas } = actual;
    const igual =
      editorPedido === anterior.editorPedido &&
      vistas.vistaAdministrativa === anterior.vistas.vistaAdministrativa;
    if (igual) return;
    clearTimeout(espera);
    // Whoever goes elsewhere has been asked. Who is signed out meanwhile finds his order when he is back.
    if (actual.sesion.sesion && enEditor(anterior) && !enEditor(actual)) return descartarBorrador();
    if (!editorPedido.isAdminOrdenLocked) espera = setTimeout(guardarBorrador, ESPERA_MS);
  });
  return () => {
    clearTimeout(espera);
    dejar();
  };
}

export function enEditor({ vistas: { vistaAdministrativa } }: Raiz): boolean {
  return vistaAdministrativa === "ADMIN_PEDIDO_EDIT" || vistaAdministrativa === "ADMIN_PEDIDO_CREATE";
}

export function guardarBorrador(): void {
  const borrador = borradorDe(raiz());
  if (borrador) writeScopedJson(CLAVE, borrador);
}

export function descartarBorrador(): void {
  clearTimeout(espera);
  removeScopedItem(CLAVE);
}

function borradorDe({ sesion, vistas, editorPedido }: Raiz): BorradorPedidoAdmin | null {
  const { editingPedidoId, editingPedidoOriginal } = editorPedido;
  const editando = vistas.vistaAdministrativa === "ADMIN_PEDIDO_EDIT";
  if (!sesion.sesion || (!editando && vistas.vistaAdministrativa !== "ADMIN_PEDIDO_CREATE")) return null;
  if (editando && (!editingPedidoId || editingPedidoOriginal?.id !== editingPedidoId)) return null;
  return {
    version: 1,
    guardadoEn: Date.now(),
    modo: editando ? "editar" : "crear",
    pedidoId: editingPedidoId,
    pedidoOriginal: editando ? editingPedidoOriginal : null,
    clienteId: editorPedido.editingPedidoClienteId,
    vendedorId: editorPedido.editingPedidoCreadoPor,
    lineas: editorPedido.ordenActual,
    comentario: editorPedido.visitaComentario,
    siguienteFactura: editorPedido.nextFacturaNum,
    condiciones: editorPedido.condicionesPedido,
    requestId: editorPedido.requestIdPedido,
  };
}

function recuperarBorrador(): void {
  const guardado = readScopedJson(CLAVE);
  if (guardado === null) return;
  if (!esBorrador(guardado) || Date.now() - guardado.guardadoEn > VIGENCIA_BORRADOR_PEDIDO_MS) {
    descartarBorrador();
    return;
  }
  const { modo, pedidoId, clienteId, vendedorId, lineas, comentario, requestId = null } = guardado;
  const editando = modo === "editar";
  cambiar("vistas", { vistaAdministrativa: editando ? "ADMIN_PEDIDO_EDIT" : "ADMIN_PEDIDO_CREATE" });
  cambiar("editorPedido", {
    ...EDITOR_VACIO,
    editingPedidoId: editando ? pedidoId : null,
    editingPedidoOriginal: editando ? pedidoConBorrador(guardado) : null,
    editingPedidoClienteId: clienteId,
    editingPedidoCreadoPor: vendedorId,
    ordenActual: lineas,
    visitaComentario: comentario,
    nextFacturaNum: guardado.siguienteFactura,
    condicionesPedido: guardado.condiciones ?? {},
    requestIdPedido: requestId,
    pedidoRecuperado: lineas.length > 0,
  });
  showWarning("Se recuperó el pedido que estaba en edición antes del cierre inesperado.");
}

/** What stands under the key was written here: only what a cut or older record may lack is looked at. */
function esBorrador(guardado: unknown): guardado is BorradorPedidoAdmin {
  if (!esRegistro(guardado) || guardado.version !== 1) return false;
  if (!Number.isFinite(guardado.guardadoEn) || !Array.isArray(guardado.lineas)) return false;
  return guardado.modo !== "editar" || (Boolean(guardado.pedidoId) && esRegistro(guardado.pedidoOriginal));
}

function pedidoConBorrador(borrador: BorradorPedidoAdmin): LocalOrder | null {
  const { pedidoOriginal, clienteId, vendedorId, comentario, lineas } = borrador;
  return (
    pedidoOriginal && {
      ...pedidoOriginal,
      clienteId: clienteId || pedidoOriginal.clienteId,
      vendedorId: vendedorId || pedidoOriginal.vendedorId,
      comentario,
      notas: comentario,
      items: lineas.map((linea) => ({ ...linea, qty: linea.unidades })),
    }
  );
}
