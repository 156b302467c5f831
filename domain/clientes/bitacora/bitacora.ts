import type { Usuario } from "../../identidad/usuario";
import { aTexto, enMinusculas } from "../../texto";
import { aMilisegundos } from "../../tiempo";
import type { ComentarioCliente } from "../../visitas/registros";
import { type EntradaBitacoraCliente, ORIGEN_NOTA } from "./reconstruccion";

/** What wrote an entry, by its mark. */
type Familia = "ENTREGA" | "ESTADO" | "NOTA" | "";

function familiaDe({ origen = "" }: Pick<EntradaBitacoraCliente, "origen">): Familia {
  if (origen.startsWith("ENTREGA")) return "ENTREGA";
  if (origen.includes("CAMBIO_ESTADO") || origen.includes("GESTION_NOVEDAD")) return "ESTADO";
  return origen === "PEDIDO" || origen.includes("COMENTARIO_FACTURA") ? "NOTA" : "";
}

/** The stored entries of one client. */
export function comentariosDeCliente(
  comentarios: readonly (ComentarioCliente & { id: string; clienteId?: string })[],
  clienteCodigo: string,
): EntradaBitacoraCliente[] {
  if (clienteCodigo === "") return [];
  return comentarios.filter(
    (comentario) =>
      comentario.clienteCodigo?.trim() === clienteCodigo || comentario.clienteId?.trim() === clienteCodigo,
  );
}

/**
 * The log, newest first. What people or the server wrote hides what was only rebuilt of the same event, and of the
 * notes on one order the newest stands.
 */
export function combinarBitacoraCliente(
  guardadas: readonly EntradaBitacoraCliente[],
  reconstruidas: readonly EntradaBitacoraCliente[],
): EntradaBitacoraCliente[] {
  const pedidosCon = (...familias: Familia[]) =>
    new Set(
      guardadas
        .filter((entrada) => entrada.pedidoId && familias.includes(familiaDe(entrada)))
        .map(({ pedidoId }) => pedidoId),
    );
  const conNota = pedidosCon("NOTA");
  const conHistoria = pedidosCon("ENTREGA", "ESTADO");
  const nuevas = reconstruidas.filter(
    ({ pedidoId, origen }) => !pedidoId || !(origen === ORIGEN_NOTA ? conNota : conHistoria).has(pedidoId),
  );

  const porId = new Map([...guardadas, ...nuevas].map((entrada) => [entrada.id, entrada]));
  const ordenadas = [...porId.values()]
    .map((entrada) => ({ entrada, instante: aMilisegundos(entrada.fecha) }))
    .sort((a, b) => b.instante - a.instante)
    .map(({ entrada }) => entrada);

  const anotados = new Set<string>();
  return ordenadas.filter((entrada) => {
    if (!entrada.pedidoId || familiaDe(entrada) !== "NOTA") return true;
    if (anotados.has(entrada.pedidoId)) return false;
    anotados.add(entrada.pedidoId);
    return true;
  });
}

/** People by everything that an entry may call them. Made once for a log. */
export function indiceDeAutores(usuarios: readonly Usuario[]): Map<string, string> {
  const indice = new Map<string, string>();
  for (const { id, username, name, displayName } of usuarios) {
    const mostrado = username?.trim() || name || displayName || id || "";
    for (const clave of [id, username, name, displayName].map(enMinusculas)) {
      if (clave !== "") indice.set(clave, mostrado);
    }
  }
  return indice;
}

const AUTOR_POR_FAMILIA: Readonly<Record<Familia, string>> = {
  ENTREGA: "Entregador",
  ESTADO: "Administrador",
  NOTA: "Vendedor/Admin",
  "": "No registrado",
};

export function autorEntradaBitacora(
  entrada: EntradaBitacoraCliente,
  autores: ReadonlyMap<string, string>,
): string {
  const usuario = aTexto(entrada.usuario).trim();
  const id = aTexto(entrada.usuarioId).trim() || aTexto(entrada.updatedById).trim();
  const conocido = autores.get(enMinusculas(usuario)) ?? autores.get(enMinusculas(id));
  if (conocido) return conocido;
  if (usuario !== "" && usuario.toLowerCase() !== "sistema") return usuario;
  return id || AUTOR_POR_FAMILIA[familiaDe(entrada)];
}

/** The invoice that an entry is about; empty when it names none. */
export function facturaDeEntrada(
  entrada: EntradaBitacoraCliente,
  facturas: ReadonlyMap<string, string>,
): string {
  const deSuPedido = entrada.pedidoId ? facturas.get(entrada.pedidoId) : "";
  return entrada.facturaNum?.trim() || deSuPedido || extraerFacturaDeTexto(entrada.comentario ?? "");
}

/** An invoice number written in a text: "(FV-123)" or "factura: FV123". */
export function extraerFacturaDeTexto(texto: string): string {
  const escrita =
    /\(([a-z]{1,6}-?\d{2,})\)/i.exec(texto) ?? /factura\s*(?:[:#-]\s*)?([a-z]{0,6}-?\d{2,})/i.exec(texto);
  return escrita?.[1] ?? "";
}

/** A manual change of state names its invoice in brackets, which the entry shows apart. */
export function limpiarCambioEstadoManual(texto: string): string {
  return texto
    .replace(/(cambio\s+estado\s+manual[^(:]*?)\s*\([^)]*\)(?=\s*:)/i, "$1")
    .replace(/\s+/g, " ")
    .trim();
}
