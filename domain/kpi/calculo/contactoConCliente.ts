import type { Usuario } from "../../identidad/usuario";
import { isDeliveryRoleName, isMerchandiserRoleName, isSellerRoleName } from "../../permisos/categoriaRol";
import { enMinusculas, primerTexto } from "../../texto";
import { diaEnBogota } from "../../tiempo";
import { nombreDePersona, nombresDeUsuario } from "../lectura/personas";
import { isNoSaleVisit, noSaleReason, recordCommentText } from "../lectura/textosDeRegistro";
import { escribirFechaYHora, recordTimeMillis } from "../lectura/tiempoDeRegistro";

/** A figure that is a text, with a smaller line that says when and by whom. */
export interface TextoConDetalle {
  value: string;
  hint: string;
}

/** The last time that the company sold to a client or called on him. The records are the client's own. */
export function ultimaInteraccion(pedidos: readonly object[], visitas: readonly object[]): TextoConDetalle {
  const ventas = pedidos.map((pedido) => ({
    instante: recordTimeMillis(pedido),
    texto: primerTexto(pedido, ["estado"]) === "ANULADO" ? "Pedido Anulado" : "Venta",
  }));
  const contactos = visitas
    .filter((visita) => primerTexto(visita, ["tipo"]) !== "Mercaderista")
    .map((visita) => ({
      instante: recordTimeMillis(visita),
      texto: isNoSaleVisit(visita) ? `No Venta: ${noSaleReason(visita)}` : "Visita",
    }));
  const ultima = masReciente([...ventas, ...contactos]);
  if (!ultima || ultima.instante === 0) return { value: "Sin interacciones registradas", hint: "" };
  const { instante, texto } = ultima;
  return { value: texto, hint: escribirFechaYHora(instante) };
}

/**
 * The last comment from the office on a client: those from the road are about their visits. The comments are the
 * client's own.
 */
export function ultimoComentario(
  comentarios: readonly object[],
  usuarios: readonly Usuario[],
): TextoConDetalle {
  const directorio = new Map<string, { nombre: string; rol: string }>();
  for (const usuario of usuarios) {
    const persona = { nombre: nombreDePersona(usuario), rol: usuario.roleId ?? "" };
    for (const nombre of nombresDeUsuario(usuario)) directorio.set(nombre, persona);
  }
  const candidatos = comentarios.flatMap((comentario) => {
    const escrito = primerTexto(comentario, ["usuario", "user"]);
    const persona = directorio.get(enMinusculas(escrito));
    const texto = recordCommentText(comentario);
    if (primerTexto(comentario, ["origen"]) === "VISITA" || (persona && trabajaEnCalle(persona.rol)))
      return [];
    if (texto.length < 2 || texto === "Sin texto") return [];
    return { texto, autor: persona?.nombre || escrito || "Usuario", instante: recordTimeMillis(comentario) };
  });
  const ultimo = masReciente(candidatos);
  if (!ultimo) return { value: "Sin comentarios administrativos en el periodo", hint: "" };
  return { value: ultimo.texto, hint: `${ultimo.autor} • ${diaCorto(ultimo.instante)}` };
}

function masReciente<Registro extends { instante: number }>(registros: readonly Registro[]) {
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
  const [ano, mes, dia] = diaEnBogota(instante).split("-").map(Number);
  return `${dia}/${mes}/${ano}`;
}
