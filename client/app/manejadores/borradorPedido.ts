import { nombreALaVista } from "#domain/clientes/cliente";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { esRegistro } from "#domain/registro";
import { DIA_MS, momentoEscrito } from "#domain/tiempo";
import { readScopedJson, removeScopedItem, scopedItemsUnder, writeScopedJson } from "../../data";
import type { LocalOrder } from "../../data/pedidos/registroPedido";
import { newClientRequestId } from "../../services";
import { showWarning } from "../../ui/notifier";
import { EDITOR_VACIO } from "../estado/oficina";
import { cambiar, type Raiz, raiz, useRaiz } from "../estado/raiz";
import type { EditorPedido } from "../propiedades";
import type { CondicionesPedido } from "./contrato";
import { anunciarVentana, ESTA_VENTANA, seCerro } from "./ventanaAbierta";

/**
 * The order in the office's editor, kept on the device: a page that closes must not cost anybody his work. It belongs to
 * the window in which it is written; another one takes it only when that has gone.
 */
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
  deOtrosClientes?: EditorPedido["deOtrosClientes"];
  requestId?: string | null;
  /** Absent in those of earlier versions, which had their request id from the first sending on. */
  enviado?: boolean;
  ediciones?: number;
}

const CLAVE = "admin_order_working_draft_v1";
const CLAVE_PROPIA = `${CLAVE}:${ESTA_VENTANA}`;
const ESPERA_MS = 180;
const VIGENCIA_BORRADOR_PEDIDO_MS = DIA_MS;
const SIN_ESPACIO =
  "El equipo no tiene espacio para guardar este pedido. Sigue en pantalla: libera espacio antes de cerrar la página.";

let espera: ReturnType<typeof setTimeout> | undefined;
let avisado = false;

const QUIZAS_LLEGO =
  "Lo que dejaste se había enviado y quizá llegó: revísalo en la lista de pedidos, y anúlalo si no va.";

/** Brings back what an earlier page has left, then keeps the editor until the answer is called. */
export function seguirBorradorPedido(): () => void {
  anunciarVentana();
  void recuperarBorrador();
  const dejar = useRaiz.subscribe((actual, anterior) => {
    const { editorPedido, vistas } = actual;
    const igual =
      editorPedido === anterior.editorPedido &&
      vistas.vistaAdministrativa === anterior.vistas.vistaAdministrativa;
    if (igual) return;
    noEsperar();
    // Whoever goes elsewhere has been asked. Who is signed out meanwhile finds his order when he is back.
    if (actual.sesion.sesion && enEditor(anterior) && !enEditor(actual)) {
      // A saved order closes its editor before that is unlocked.
      const { pedidoEnviado, isAdminOrdenLocked } = anterior.editorPedido;
      if (pedidoEnviado && !isAdminOrdenLocked) showWarning(QUIZAS_LLEGO);
      return descartarBorrador();
    }
    if (!editorPedido.isAdminOrdenLocked) espera = setTimeout(guardarBorrador, ESPERA_MS);
  });
  // The last word typed before the page closes hasn't waited its time.
  const alCerrarse = () => espera !== undefined && guardarBorrador();
  window.addEventListener("pagehide", alCerrarse);
  return () => {
    window.removeEventListener("pagehide", alCerrarse);
    noEsperar();
    dejar();
  };
}

function noEsperar(): void {
  clearTimeout(espera);
  espera = undefined;
}

export function enEditor({ vistas: { vistaAdministrativa } }: Raiz): boolean {
  return vistaAdministrativa === "ADMIN_PEDIDO_EDIT" || vistaAdministrativa === "ADMIN_PEDIDO_CREATE";
}

/** Answers whether the device has kept the order as it stands. */
export function guardarBorrador(): boolean {
  noEsperar();
  const borrador = borradorDe(raiz());
  if (!borrador) return false;
  writeScopedJson(CLAVE_PROPIA, borrador);
  const guardado = readScopedJson(CLAVE_PROPIA);
  const conservado = esBorrador(guardado) && guardado.guardadoEn === borrador.guardadoEn;
  if (!conservado && !avisado) showWarning(SIN_ESPACIO);
  avisado = !conservado;
  return conservado;
}

export function descartarBorrador(): void {
  noEsperar();
  removeScopedItem(CLAVE_PROPIA);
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
    deOtrosClientes: editorPedido.deOtrosClientes,
    requestId: editorPedido.requestIdPedido,
    enviado: editorPedido.pedidoEnviado,
    ediciones: editorPedido.edicionesVistas,
  };
}

/** The newest that a closed page has left. Others wait for the next time. */
async function recuperarBorrador(): Promise<void> {
  const dejados: { clave: string; borrador: BorradorPedidoAdmin }[] = [];
  for (const resto of scopedItemsUnder(CLAVE)) {
    const clave = CLAVE + resto;
    if (!(await seCerro(resto.slice(1)))) continue;
    const borrador = readScopedJson(clave);
    if (!esBorrador(borrador)) removeScopedItem(clave);
    else if (Date.now() - borrador.guardadoEn > VIGENCIA_BORRADOR_PEDIDO_MS) {
      removeScopedItem(clave);
      if (borrador.lineas.length > 0) showWarning(loQueSeDescarta(borrador));
    } else dejados.push({ clave, borrador });
  }
  const [ultimo] = dejados.sort((uno, otro) => otro.borrador.guardadoEn - uno.borrador.guardadoEn);
  // Whoever has begun another order meanwhile goes on with that.
  if (!ultimo || enEditor(raiz())) return;
  removeScopedItem(ultimo.clave);
  mostrar(ultimo.borrador);
  guardarBorrador();
}

function loQueSeDescarta({
  modo,
  pedidoOriginal,
  clienteId,
  guardadoEn,
  ...envio
}: BorradorPedidoAdmin): string {
  const cliente = raiz().bases.clientes.find(({ codigo }) => codigo === clienteId);
  const nombre = nombreALaVista(cliente, clienteId || "sin cliente");
  const cual =
    modo === "editar"
      ? `Los cambios del pedido ${pedidoOriginal?.facturaNum || pedidoOriginal?.id}`
      : `El pedido nuevo para ${nombre}`;
  const quedo = `${cual}, del ${momentoEscrito(guardadoEn)}, ya no se ${modo === "editar" ? "pueden" : "puede"} retomar.`;
  return envio.enviado ? `${quedo} Se había enviado: búscalo en la lista antes de hacerlo de nuevo.` : quedo;
}

function mostrar(guardado: BorradorPedidoAdmin): void {
  const { modo, pedidoId, clienteId, vendedorId, lineas, comentario, requestId, pedidoOriginal } = guardado;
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
    deOtrosClientes: guardado.deOtrosClientes ?? {},
    requestIdPedido: requestId || newClientRequestId(),
    pedidoEnviado: guardado.enviado ?? Boolean(requestId),
    edicionesVistas: guardado.ediciones ?? pedidoOriginal?.num_ediciones ?? 0,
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
