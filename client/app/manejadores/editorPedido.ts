import { sumarPesos } from "#domain/dinero";
import { lineaCompleta } from "#domain/pedidos/lineas";
import { siguienteNumero } from "#domain/pedidos/numeracion";
import { estadoDePedido, mismoEstado, nombresDeVendedor, type Pedido } from "#domain/pedidos/pedido";
import { NO_VE_LOS_PEDIDOS } from "#domain/permisos/copiaPedidos";
import { primerTexto } from "#domain/texto";
import { getLocalMaxInvoiceNumber } from "../../data/pedidos/numeracion";
import { actualizarPedido, enviarPedido, newClientRequestId } from "../../services";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError, showSuccess, showWarning } from "../../ui/notifier";
import { pedidosDelDispositivo } from "../conexiones/historia";
import { EDITOR_VACIO, USUARIOS_SIMULADOS } from "../estado/oficina";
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
  | "handleAdminCloseEditor"
  | "onDiscardAdminOrderDraft"
>;

/** The office's order editor: opened for a new order or a stored one, locked while it saves, closed when it has. */
export const manejadoresEditor: ManejadoresEditor = {
  async handleAdminAddPedido() {
    const numeracion = raiz().maestros.numeraciones.find(({ activa }) => activa === true);
    if (!numeracion) return showError("PEDIDO_NUEVO_ERROR_NO_NUMERACION");
    const delDispositivo = pedidosDelDispositivo(raiz());
    if (delDispositivo.estado === "no-los-ve") return showError(NO_VE_LOS_PEDIDOS);
    if (delDispositivo.estado === "en-camino") {
      return showError("Los pedidos V2 todavía se están preparando. Intenta nuevamente.");
    }
    const { pedidos } = delDispositivo;
    const { prefijo = "" } = numeracion;
    try {
      const mayorUsado =
        prefijo && (await getLocalMaxInvoiceNumber(pedidos.access.scope, pedidos.revision, prefijo));
      abrir("ADMIN_PEDIDO_CREATE", {
        editingPedidoClienteId: raiz().bases.clientes[0]?.codigo ?? "",
        nextFacturaNum: `${prefijo}${siguienteNumero(numeracion, mayorUsado || 0)}`,
      });
    } catch (error) {
      console.error("[LocalFirst] No se pudo validar la numeración local:", error);
      showError("No se pudo validar la numeración de pedidos. Intenta nuevamente.");
    }
  },

  async handleAdminEditPedido(id, bloqueado = false, dado) {
    const pedido = dado ?? (await leerPedidoOAvisar(id, "No se pudo abrir el pedido local por ID"));
    if (!pedido) return showError("PEDIDO_EDITAR_NO_ENCONTRADO");
    if (!bloqueado && estaEntregado(pedido)) {
      return showWarning(
        "Un pedido entregado no se puede editar. Cambia su estado a Facturado para habilitar la edición.",
      );
    }
    abrir("ADMIN_PEDIDO_EDIT", {
      editingPedidoId: pedido.id,
      editingPedidoOriginal: pedido,
      editingPedidoClienteId: primerTexto(pedido, CAMPOS_CLIENTE),
      editingPedidoCreadoPor: vendedorDeEditor(pedido),
      ordenActual: pedido.items.map((linea) =>
        lineaCompleta({ ...linea, unidades: linea.qty ?? linea.unidades ?? 0 }),
      ),
      visitaComentario: pedido.comentario,
      isAdminOrdenLocked: bloqueado,
      condicionesPedido: condicionesDe(pedido),
    });
  },

  handleAdminSavePedido: (opciones = {}) => conEditorBloqueado(() => guardarCambios(opciones)),
  handleAdminSaveNewPedido: (opciones = {}) => conEditorBloqueado(() => crear(opciones)),
  handleAdminCloseEditor: cerrar,
  onDiscardAdminOrderDraft: descartarBorrador,
};

const CAMPOS_CLIENTE = ["clienteId", "clienteCodigo", "cliente_id", "codigoCliente"];

function condicionesDe(pedido: Pedido): CondicionesPedido {
  const {
    creditoUsar = false,
    creditoModalidad,
    creditoPlazoDias,
    fidelizacionCupon,
    fidelizacionRecompensa,
    pedidoOrigenId,
  } = pedido;
  return {
    creditoUsar,
    ...(creditoModalidad && { creditoModalidad }),
    ...(creditoPlazoDias && { creditoPlazoDias }),
    ...(fidelizacionCupon && { fidelizacionCupon, fidelizacionRecompensa }),
    ...(pedidoOrigenId && { pedidoOrigenId }),
  };
}

function vendedorDeEditor(pedido: Pedido): string {
  return nombresDeVendedor(pedido)[0] ?? USUARIOS_SIMULADOS[0].id;
}

function estaEntregado(pedido: Pedido): boolean {
  return mismoEstado(estadoDePedido(pedido), "ENTREGADO");
}

async function leerPedidoOAvisar(id: string, aviso: string) {
  try {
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
  cambiar("editorPedido", { ...EDITOR_VACIO, ...editor });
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
  if (raiz().editorPedido.isAdminOrdenLocked) return;
  cambiar("editorPedido", { isAdminOrdenLocked: true });
  const apertura = aperturas;
  const guardado = await guardar();
  if (apertura !== aperturas) return;
  if (guardado) cerrar();
  else cambiar("editorPedido", { isAdminOrdenLocked: false });
}

async function guardarCambios(opciones: OpcionesPedido): Promise<boolean> {
  const { editingPedidoId: id, editingPedidoOriginal: abierto, ...editor } = raiz().editorPedido;
  if (!id) return rechazar("PEDIDO_GUARDAR_SIN_ID");
  const lineas = lineasDelEditor();
  const vigente = await leerPedidoOAvisar(id, "No se pudo verificar el pedido antes de guardar");
  if (!vigente) return rechazar("PEDIDO_GUARDAR_NO_ENCONTRADO_LOCAL");
  if (estaEntregado(vigente)) {
    showWarning(
      "El pedido fue marcado como Entregado y ya no puede editarse. Cambia su estado a Facturado para habilitar la edición.",
    );
    return false;
  }
  const { editingPedidoClienteId, editingPedidoCreadoPor: vendedorId, visitaComentario } = editor;
  // Its state changes by a road of its own, with a reason.
  const { estado: _estado, fidelizacionRecompensa: _recompensa, ...condiciones } = editor.condicionesPedido;
  try {
    const cambios: Pedido = {
      ...condiciones,
      ...opciones,
      ...lineas,
      ...(editingPedidoClienteId && { clienteId: editingPedidoClienteId }),
      // Older orders name their seller otherwise than by his id.
      ...(vendedorId !== vendedorDeEditor(vigente) && { vendedorId }),
      comentario: visitaComentario,
      notas: visitaComentario,
    };
    const { conOtrosDatos, updatedAtMs, num_ediciones } = await actualizarPedido(id, cambios, {
      requestId: nombrarEnvio(),
      currentPedido: vigente,
      expectedNumEdiciones: abierto?.num_ediciones ?? 0,
    });
    if (conOtrosDatos) {
      // An edit whose answer was lost has been stored: what was changed since goes on top of it.
      cambiar("editorPedido", { requestIdPedido: null });
      await actualizarPedido(id, cambios, {
        requestId: nombrarEnvio(),
        expectedUpdatedAtMs: updatedAtMs,
        expectedNumEdiciones: num_ediciones,
      });
    }
    showSuccess("PEDIDO_ACTUALIZADO_EXITO", [vigente.facturaNum || id]);
    return true;
  } catch (error) {
    return rechazar("PEDIDO_ACTUALIZADO_ERROR", mensajeDeError(error));
  }
}

async function crear({ notas, comentario, ...opciones }: OpcionesPedidoNuevo): Promise<boolean> {
  const editor = raiz().editorPedido;
  const falta = loQueFalta(editor);
  if (falta) return rechazar(...falta);
  const lineas = lineasDelEditor();
  if (lineas.total === 0) showWarning("PEDIDO_NUEVO_ADVERTENCIA_TOTAL_CERO");

  const requestId = nombrarEnvio();
  const { fidelizacionRecompensa: _recompensa, ...condiciones } = editor.condicionesPedido;
  const pedido: Pedido = {
    estado: "FACTURADO",
    ...condiciones,
    ...opciones,
    ...lineas,
    clienteId: editor.editingPedidoClienteId ?? "",
    vendedorId: editor.editingPedidoCreadoPor,
    notas: notas ?? comentario ?? editor.visitaComentario,
  };
  try {
    const opcionesCreacion = { requestId, appVersion: "1.8.4 (Admin)" };
    const creado = await enviarPedido(pedido, opcionesCreacion, (numeraciones) =>
      cambiar("maestros", { numeraciones }),
    );
    const numero = creado.numeroFactura || creado.pedidoId;
    if (creado.conOtrosDatos) {
      showWarning(
        `El pedido ${numero} ya se había creado, sin tus últimos cambios. Ábrelo y revísalo para aplicarlos.`,
      );
    } else showSuccess("PEDIDO_NUEVO_EXITO", [numero]);
    return true;
  } catch (error) {
    return rechazar("PEDIDO_NUEVO_ERROR", mensajeDeError(error));
  }
}

/** On the device before it leaves: whether its answer is lost or the page closes, it is the same one again. */
function nombrarEnvio(): string {
  const requestId = raiz().editorPedido.requestIdPedido ?? newClientRequestId();
  cambiar("editorPedido", { requestIdPedido: requestId });
  guardarBorrador();
  return requestId;
}

/** Why a new order can't be sent yet, as a message. */
function loQueFalta(editor: EditorPedido): [clave: string, motivo?: string] | null {
  const { editingPedidoClienteId: clienteId, editingPedidoCreadoPor: vendedorId, ordenActual } = editor;
  const sinElegir = "PEDIDO_NUEVO_ERROR_CLIENTE_VENDEDOR";
  if (!clienteId) return [sinElegir, "Por favor seleccione un cliente"];
  if (!vendedorId) return [sinElegir, "Por favor seleccione un vendedor (asignar a)"];
  const conocido = raiz().bases.clientes.some(({ codigo }) => codigo === clienteId);
  if (!conocido) return ["PEDIDO_NUEVO_ERROR_CLIENTE_NO_ENCONTRADO"];
  return ordenActual.length === 0 ? ["PEDIDO_NUEVO_ERROR_VACIO"] : null;
}

function lineasDelEditor() {
  const items = raiz().editorPedido.ordenActual.map(lineaCompleta);
  return { items, total: sumarPesos(items.map(({ subtotal }) => subtotal)) };
}

function rechazar(clave: string, motivo?: string): false {
  showError(clave, [motivo]);
  return false;
}
