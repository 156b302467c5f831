/*
 * Saves, receives, deletes and opens purchase invoices. Whatever changes a purchase first settles
 * the operation that an earlier attempt left without an answer, since that may alter which invoice
 * exists and in what version. Then it sends the change together with what it supposes of the
 * stored invoice, so that the server can compare the two. Saving and receiving check the account's
 * identity before that. Notices about another purchase that was settled on the way are added to
 * the outcome as a warning. The screens share their state through `raiz` and `cambiar`.
 */
import { lineasDeCompra, purchaseInvoiceMillis } from "#domain/compras/costos";
import { type FacturaCompra, type LineaCompra, mercanciaRecibida } from "#domain/compras/facturaCompra";
import {
  bodegaDeCompra,
  COMPRA_CAMBIADA,
  mismaFactura,
  mismasLineas,
  pagadoDeCompra,
  saldosDeCompra,
} from "#domain/compras/guardado";
import { aNumero } from "#domain/numero";
import { comoRegistro } from "#domain/registro";
import { diaEnBogota } from "#domain/tiempo";
import { backendDb, serverNow } from "../../data";
import {
  type CompraEsperada,
  eliminarFacturaCompra,
  failureCode,
  guardarFacturaCompra,
  leavesOutcomeOpen,
  readWarehouseInventoryState,
  settlePendingOperation,
} from "../../services";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showConfirm, showError, showSuccess, showWarning } from "../../ui/notifier";
import { revocarSesion } from "../arranque/cierre";
import { validarIdentidadSesion } from "../arranque/identidad";
import { cambiar, raiz } from "../estado/raiz";
import { usuarioDeSesion } from "../estado/sesion";
import type { ManejadoresCompras } from "./contrato";

export const manejadoresCompras: ManejadoresCompras = {
  async saveFacturaCompra(factura, sobre) {
    // Looked up before the first wait, so it is the invoice as it was listed when the user
    // pressed.
    const vista = facturaListada(factura.id ?? "");
    // Outside the `try`: a refusal rejects without the notice below.
    await exigirIdentidad();
    try {
      const saldada = await saldarPendiente();
      const { factura: confirmada } = saldada;
      // What was sent without an answer, given up and entered again is still one purchase.
      const esLaMisma = !vista && confirmada && mismaFactura(confirmada, factura);
      // The confirmed id goes before the one of the form. A purchase lost as FC-2 and entered
      // again as FC-3 stays FC-2; without either, the device's clock makes the id.
      const id = (esLaMisma && confirmada.id) || factura.id || `FC-${Date.now()}`;
      const anterior = masReciente(confirmada?.id === id ? confirmada : undefined, vista);
      // Without `sobre` the lines aren't compared. Nor are they for a purchase entered again,
      // whose form was filled without seeing the stored one.
      if (factura.lineas && anterior && sobre && !esLaMisma) exigirLineasVistas(anterior, sobre);
      // Changes may hold a few fields only. The merged invoice serves the check and the message;
      // what is sent are the changes alone.
      const despues = { ...anterior, ...factura };
      if (!cabeLoPagado(despues, anterior ? pagadoDeCompra(anterior) : 0)) return false;
      const { advertencias } = await guardarFacturaCompra({ ...factura, id }, loQueSupone(factura, anterior));
      showSuccess(`Factura de Compra No. ${despues.numeroFactura} guardada con éxito.`);
      const avisos = [...saldada.noticiasPara(id), ...advertencias];
      if (avisos.length > 0) showWarning(avisos.join(" "));
      return true;
    } catch (error) {
      console.error("[factura-compra] save failed", error);
      showError(`Error al guardar la Factura de Compra en la base de datos. ${mensajeDeError(error)}`);
      throw error;
    }
  },

  onViewFacturaCompra({ id }) {
    cambiar("compras", { editingFacturaCompra: null });
    cambiar("vistas", { facturaSeleccionadaId: id, vistaAdministrativa: "FACTURA_COMPRA_VIEW" });
  },

  onEditFacturaCompra(editingFacturaCompra) {
    cambiar("compras", { editingFacturaCompra });
    cambiar("vistas", { facturaSeleccionadaId: "", vistaAdministrativa: "MERCANCIA_CARGA" });
  },

  onCancelEditFacturaCompra() {
    cambiar("compras", { editingFacturaCompra: null });
    cambiar("vistas", { facturaSeleccionadaId: "", vistaAdministrativa: "MERCANCIA_CARGA" });
  },

  async onDeleteFacturaCompra(id) {
    try {
      // An invoice that isn't listed is read from the store. One that is gone fails here, before
      // the question is asked.
      const factura = facturaListada(id) ?? (await leerFactura(id));
      // The promise of this handler ends with the question. The deletion runs on its own
      // afterwards and tells its own outcome.
      showConfirm("CONFIRMAR_ELIMINACIÓN", () => void eliminar(factura), [
        `¿Eliminar Factura No. ${factura.numeroFactura}?`,
      ]);
    } catch (error) {
      showError("FACTURA_COMPRA_ELIMINAR_ERROR", [mensajeDeError(error)]);
    }
  },

  onReceiveFacturaCompra(factura) {
    const { numeroFactura, bodegaNombre = "Bodega principal" } = factura;
    showConfirm(
      `¿Llegó todo lo de la factura ${numeroFactura}? Entra a ${bodegaNombre}.`,
      () => void recibir(factura),
    );
  },
};

type Factura = FacturaCompra & { id: string };

function facturaListada(id: string): Factura | undefined {
  return raiz().historia.facturasCompra.find((factura) => factura.id === id);
}

async function leerFactura(id: string): Promise<Factura> {
  const guardada = await backendDb.get("facturas_compra", id);
  if (!guardada) throw new Error("No encontrada");
  return comoRegistro<FacturaCompra>(id, guardada);
}

/** What the server has just confirmed may not be in the list yet, or be older than what is. */
function masReciente(confirmada: Factura | undefined, vista: Factura | undefined): Factura | undefined {
  if (!confirmada || !vista) return confirmada ?? vista;
  // With equal times the confirmed one wins.
  return purchaseInvoiceMillis(confirmada) < purchaseInvoiceMillis(vista) ? vista : confirmada;
}

function exigirLineasVistas(actual: Factura, sobre: readonly (readonly LineaCompra[])[]): void {
  // One matching basis is enough; an empty `sobre` is refused whatever the lines are.
  if (sobre.some((lineas) => mismasLineas(lineas, lineasDeCompra(actual)))) return;
  throw new Error(COMPRA_CAMBIADA);
}

/** False, and the user knows why, when less would be owed than was paid. */
function cabeLoPagado(factura: FacturaCompra, pagado: number): boolean {
  try {
    // Called for what it throws; the balances themselves aren't needed here.
    saldosDeCompra(factura, pagado);
    return true;
  } catch (error) {
    showError(mensajeDeError(error));
    return false;
  }
}

/** Goods and their worth are changed by who has seen them as they are; a number or a day stands for itself. */
function loQueSupone(cambios: FacturaCompra, anterior: Factura | undefined): CompraEsperada {
  if (!anterior) return { expectedFacturaExists: false };
  const { lineas, total, mercanciaRecibida: recibida, bodegaId } = cambios;
  // Compared with undefined, so that a total of 0 or an empty list of lines counts as a change
  // too.
  const deLaMercancia = [lineas, total, recibida, bodegaId].some((campo) => campo !== undefined);
  return {
    expectedFacturaExists: true,
    ...(deLaMercancia && { ...mercanciaDe(anterior), expectedTotal: aNumero(anterior.total) }),
  };
}

function mercanciaDe(factura: Factura): CompraEsperada {
  return {
    expectedPreviousLineas: [...lineasDeCompra(factura)],
    expectedBodegaId: bodegaDeCompra(factura),
  };
}

/**
 * Learns what became of what was left without an answer. It may happen only now, long after somebody has turned to
 * another purchase: then he hears of it.
 */
async function saldarPendiente() {
  // Taken before the settling, so that a purchase which turns out to be deleted can still be named
  // from the list.
  const { facturasCompra } = raiz().historia;
  const saldada = await settlePendingOperation();
  // With nothing pending the spread adds nothing, and callers find `factura` and
  // `facturaEliminada` undefined.
  return {
    ...saldada,
    noticiasPara(id: string): string[] {
      // The purchase in hand is no news to its user: its own outcome is told by the caller.
      if (!saldada || saldada.repetido || saldada.facturaId === id) return [];
      const suya = saldada.factura ?? facturasCompra.find((una) => una.id === saldada.facturaId);
      const quedo = saldada.factura ? "guardada" : "eliminada";
      return [`La factura ${suya?.numeroFactura ?? ""}, que estaba sin confirmar, quedó ${quedo}.`];
    },
  };
}

async function recibir(vista: Factura): Promise<void> {
  const { id, numeroFactura } = vista;
  try {
    await exigirIdentidad();
    const saldada = await saldarPendiente();
    const { factura: confirmada } = saldada;
    // The newest version known tells whether the goods are in already. What is sent still supposes
    // `vista`, the invoice the user was asked about.
    const actual = masReciente(confirmada?.id === id ? confirmada : undefined, facturaListada(id)) ?? vista;
    const recibida = { mercanciaRecibida: true, fechaRecepcion: diaEnBogota(serverNow()) };
    // An earlier press may have done it, whose answer was lost; or a colleague at the same truck.
    const { advertencias } = mercanciaRecibida(actual)
      ? { advertencias: [] }
      : await guardarFacturaCompra({ ...recibida, id }, loQueSupone(recibida, vista));
    const texto = `La mercancía de la factura ${numeroFactura} entró a la bodega.`;
    const avisos = [...saldada.noticiasPara(id), ...advertencias];
    if (avisos.length > 0) showWarning([texto, ...avisos].join(" "));
    else showSuccess(texto);
  } catch (error) {
    showError(mensajeDeError(error));
  }
}

async function eliminar(factura: Factura): Promise<void> {
  const { id, numeroFactura } = factura;
  // Kept outside `pedirlo`, which may run twice: news from the first round isn't lost when its
  // deletion fails.
  let noticias: string[] = [];
  const pedirlo = async () => {
    const saldada = await saldarPendiente();
    noticias = [...noticias, ...saldada.noticiasPara(id)];
    // When the settled operation was this very deletion, a second one isn't sent.
    if (saldada.facturaEliminada !== id) await eliminarFacturaCompra(id, mercanciaDe(factura));
  };
  // An outcome left open gets one more round, which begins by settling the first. A "not-found"
  // passes through the `catch` and is told as a success.
  try {
    // It may be deleted although the answer was lost: the server knows it at the second question.
    await pedirlo().catch((fallo) => (leavesOutcomeOpen(fallo) ? pedirlo() : Promise.reject(fallo)));
  } catch (error) {
    // Deleted by an earlier press, or by somebody else.
    if (failureCode(error) !== "functions/not-found") return decirPorQueNo(factura, error);
  }
  const texto = `Factura ${numeroFactura} eliminada.`;
  if (noticias.length > 0) showWarning([texto, ...noticias].join(" "));
  else showSuccess("ELIMINACIÓN_EXITOSA", [texto]);
}

async function decirPorQueNo({ id, numeroFactura }: Factura, error: unknown): Promise<void> {
  // If this deletion is still the pending operation, nobody knows yet whether it happened.
  // Otherwise it was refused, and the reason can be shown.
  const pendiente = (await readWarehouseInventoryState())?.pendiente;
  if (pendiente?.accion !== "ELIMINAR_COMPRA" || pendiente.facturaId !== id) {
    return showError("ERROR_DE_ELIMINACIÓN", [mensajeDeError(error)]);
  }
  showError(
    `No se pudo confirmar si la factura ${numeroFactura} quedó eliminada. Revisa la conexión y vuelve a intentar.`,
  );
}

/** A purchase changes stock and costs: it must be the account's own. What fails here is the caller's to tell. */
async function exigirIdentidad(): Promise<void> {
  const vigente = await validarIdentidadSesion(usuarioDeSesion(raiz()));
  if (vigente) return;
  // Only a plain false closes the session. Any other answer that isn't truthy means the identity
  // couldn't be checked, and the user stays signed in.
  if (vigente === false) {
    revocarSesion({ avisar: true });
    throw new Error("La sesión de seguridad venció. Ingresa nuevamente para guardar la factura.");
  }
  throw new Error("No fue posible validar la sesión de seguridad. Revisa la conexión e inténtalo de nuevo.");
}
