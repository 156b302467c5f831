import { aTexto, plegarEstado, primerPresente } from "../texto";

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

export function noSaleReason(visita: object): string {
  return aTexto(primerPresente(visita, [...CAMPOS_MOTIVO, "razon", "reason"])) || "No Venta";
}

const SENALES_NO_VENTA = /no venta|no compra|cerrado|no tiene dinero|stock lleno/;

/** Whether nothing was sold on a visit: it says so, or gives a reason for it. */
export function isNoSaleVisit(visita: object): boolean {
  if (plegarEstado(primerPresente(visita, ["tipo", "type"])) === "NO VENTA") return true;
  if (primerPresente(visita, ["isNoVenta"]) === true) return true;
  if (aTexto(primerPresente(visita, [...CAMPOS_MOTIVO, "reason"])).length > 2) return true;
  const nota = primerPresente(visita, ["comentario", "texto", "comentarioRegistro", "notes"]);
  return SENALES_NO_VENTA.test(aTexto(nota).toLowerCase());
}
