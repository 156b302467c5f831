import { aTexto, plegarEstado, primerPresente } from "../../texto";
import { recordarRespuestas } from "../memoria";

/** What people wrote on records of all ages, under whatever name the field had. */

const CAMPOS_COMENTARIO = [
  "comentarioRegistro",
  "observaciones",
  "comentario",
  "comentarios",
  "texto",
  "notas",
  "notes",
  "description",
  "razon",
  "body",
];

export function recordCommentText(registro: object): string {
  return aTexto(primerPresente(registro, CAMPOS_COMENTARIO)).trim();
}

const CAMPOS_MOTIVO = ["motivo", "motivoNoVenta", "razonNoVenta", "motivo_no_venta"];
const CAMPOS_MOTIVO_ESCRITO = [...CAMPOS_MOTIVO, "razon", "reason"];
const CAMPOS_MOTIVO_DECISIVO = [...CAMPOS_MOTIVO, "reason"];
const CAMPO_NO_VENTA = ["isNoVenta"];
const CAMPOS_TIPO = ["tipo", "type"];
const CAMPOS_NOTA = ["comentario", "texto", "comentarioRegistro", "notes"];

export function noSaleReason(visita: object): string {
  return aTexto(primerPresente(visita, CAMPOS_MOTIVO_ESCRITO)) || "No Venta";
}

const SENALES_NO_VENTA = /no venta|no compra|cerrado|no tiene dinero|stock lleno/;

const esTipoNoVenta = recordarRespuestas((tipo) => plegarEstado(tipo) === "NO VENTA");
const esTipoMercaderista = recordarRespuestas((tipo) => plegarEstado(tipo) === "MERCADERISTA");

/**
 * Whether nothing was sold on a visit: it says so, or gives a reason for it. A merchandiser sells nothing: what he writes
 * is why he was sent and what he found, and lowers nobody's effectiveness.
 */
export function isNoSaleVisit(visita: object): boolean {
  if (esTipoNoVenta(primerPresente(visita, CAMPOS_TIPO))) return true;
  if (primerPresente(visita, CAMPO_NO_VENTA) === true) return true;
  if (esTipoMercaderista(primerPresente(visita, CAMPOS_TIPO))) return false;
  if (aTexto(primerPresente(visita, CAMPOS_MOTIVO_DECISIVO)).length > 2) return true;
  const nota = primerPresente(visita, CAMPOS_NOTA);
  return SENALES_NO_VENTA.test(aTexto(nota).toLowerCase());
}
