/*
 * Picks the latest dealing with a client and the latest comment from the office, each as a text
 * with a smaller line of detail. Both functions turn raw records into candidates with an instant
 * in milliseconds, let masReciente choose one and join the hint with detalles. An instant of 0
 * stands for no usable date: it leaves no dealing to show, while a comment still appears with a
 * text in place of its day. What clienteDe answers goes first in the hint, and by default it is
 * empty and so left out.
 */
import type { Usuario } from "../../identidad/usuario";
import { aNumero } from "../../numero";
import { isDeliveryRoleName, isMerchandiserRoleName, isSellerRoleName } from "../../permisos/categoriaRol";
import { enMinusculas, primerPresente, primerTexto } from "../../texto";
import { diaEnBogota } from "../../tiempo";
import { nombreDePersona, nombresDeUsuario } from "../lectura/personas";
import { isNoSaleVisit, noSaleReason, recordCommentText } from "../lectura/textosDeRegistro";
import { escribirFechaYHora, recordTimeMillis } from "../lectura/tiempoDeRegistro";

/** A figure that is a text, with a smaller line that says when and by whom. */
export interface TextoConDetalle {
  value: string;
  hint: string;
}

/** Whose a record is; empty where its reader knows it already. */
export type ClienteDeRegistro = (registro: object) => string;

const YA_SE_SABE: ClienteDeRegistro = () => "";

/** Small texts beside each other; those that are empty are left out. */
export function detalles(...partes: readonly string[]): string {
  return partes.filter((parte) => parte !== "").join(" • ");
}

/** The last time that the company sold to somebody or called on him. */
export function ultimaInteraccion(
  pedidos: readonly object[],
  visitas: readonly object[],
  clienteDe = YA_SE_SABE,
): TextoConDetalle {
  const ventas = pedidos.map((pedido) => ({
    registro: pedido,
    instante: recordTimeMillis(pedido),
    texto: queFue(pedido),
  }));
  // Merchandisers' visits go before the dates are compared, so that a later one cannot hide an
  // earlier sale.
  const contactos = visitas
    .filter((visita) => primerTexto(visita, ["tipo"]) !== "Mercaderista")
    .map((visita) => ({
      registro: visita,
      instante: recordTimeMillis(visita),
      texto: isNoSaleVisit(visita) ? `No Venta: ${noSaleReason(visita)}` : "Visita",
    }));
  // Orders stand before visits and a tie keeps the first, so an order wins over a visit of the
  // same millisecond.
  const ultima = masReciente([...ventas, ...contactos]);
  if (!ultima || ultima.instante === 0) return { value: "Sin interacciones registradas", hint: "" };
  const { registro, instante, texto } = ultima;
  return { value: texto, hint: detalles(clienteDe(registro), escribirFechaYHora(instante)) };
}

function queFue(pedido: object): string {
  // The state is asked before the amount: a voided order with a negative total is still "Pedido
  // Anulado".
  if (primerTexto(pedido, ["estado"]) === "ANULADO") return "Pedido Anulado";
  // Whoever only gave goods back bought nothing.
  return aNumero(primerPresente(pedido, ["total"])) < 0 ? "Devolución" : "Venta";
}

/** The last comment from the office on a client: those from the road are about their visits. */
export function ultimoComentario(
  comentarios: readonly object[],
  usuarios: readonly Usuario[],
  clienteDe = YA_SE_SABE,
): TextoConDetalle {
  // All names of a user lead to one person, and a name shared by two users goes to the later one.
  // Writers are looked up in lower case, so the keys must be in lower case as well.
  const directorio = new Map<string, { nombre: string; rol: string }>();
  for (const usuario of usuarios) {
    const persona = { nombre: nombreDePersona(usuario), rol: usuario.roleId ?? "" };
    for (const nombre of nombresDeUsuario(usuario)) directorio.set(nombre, persona);
  }
  const candidatos = comentarios.flatMap((comentario) => {
    const escrito = primerTexto(comentario, ["usuario", "user"]);
    const persona = directorio.get(enMinusculas(escrito));
    const texto = recordCommentText(comentario);
    // A writer missing from the directory has no role to judge by, so his comment stays unless its
    // origin is a visit.
    if (primerTexto(comentario, ["origen"]) === "VISITA" || (persona && trabajaEnCalle(persona.rol)))
      return [];
    if (texto.length < 2 || texto === "Sin texto") return [];
    // An empty name must fall through to the next choice, which ?? would not do.
    const autor = persona?.nombre || escrito || "Usuario";
    return { registro: comentario, texto, autor, instante: recordTimeMillis(comentario) };
  });
  const ultimo = masReciente(candidatos);
  if (!ultimo) return { value: "Sin comentarios administrativos en el periodo", hint: "" };
  const { registro, texto, autor, instante } = ultimo;
  return { value: texto, hint: detalles(clienteDe(registro), autor, diaCorto(instante)) };
}

function masReciente<Registro extends { instante: number }>(registros: readonly Registro[]) {
  // The first of equal instants is kept, and an empty list gives undefined.
  return registros.reduce<Registro | undefined>(
    (ultimo, registro) => (ultimo && ultimo.instante >= registro.instante ? ultimo : registro),
    undefined,
  );
}

function trabajaEnCalle(rol: string): boolean {
  return isSellerRoleName(rol) || isMerchandiserRoleName(rol) || isDeliveryRoleName(rol);
}

function diaCorto(instante: number): string {
  if (instante === 0) return "Fecha no disponible";
  // Number drops the leading zeros, so "2026-03-02" becomes 2/3/2026.
  const [ano, mes, dia] = diaEnBogota(instante).split("-").map(Number);
  return `${dia}/${mes}/${ano}`;
}
