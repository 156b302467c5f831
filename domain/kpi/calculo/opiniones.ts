/*
 * Answers what was last heard of a client with one short text per rule. The rules take the same
 * lote and read the client from its context; without a client all records stay in and the detail
 * names whose record was chosen. Orders, visits and comments bear different fields, so they are
 * narrowed by `suyos` and compared only by the moment that `recordTimeMillis` reads from them. The
 * feedback rule brings the three kinds into one shape before it looks for the latest, and ties
 * fall to the record that stands first.
 */
import { nombreALaVista } from "../../clientes/cliente";
import {
  isAdminRoleName,
  isDeliveryRoleName,
  isMerchandiserRoleName,
  isSellerRoleName,
} from "../../permisos/categoriaRol";
import { aTexto, primerPresente, primerTexto } from "../../texto";
import { diaEnBogota } from "../../tiempo";
import { isDateInPeriod } from "../calendario/periodos";
import type { PedidoKpi, VisitaKpi } from "../contexto";
import type { UsuarioKpi } from "../cuotas";
import { buildClientAliasMap, findClientForRecord } from "../lectura/clientes";
import { nombresDeUsuario } from "../lectura/personas";
import { isNoSaleVisit, recordCommentText } from "../lectura/textosDeRegistro";
import { escribirFecha, escribirFechaYHora, recordTimeMillis } from "../lectura/tiempoDeRegistro";
import { recordarPorLista } from "../memoria";
import { textoConSecundario } from "../textoDeResultado";
import {
  type ClienteDeRegistro,
  detalles,
  type TextoConDetalle,
  ultimaInteraccion,
  ultimoComentario,
} from "./contactoConCliente";
import { type LoteOperaciones, visitasDe } from "./lote";
import { NADIE, type Reglas } from "./tipos";

/** What was last heard of a client: how his order stands, who was there, and what anybody wrote. */
export const reglasOpiniones = {
  cli_ultimo_estado_pedido: ultimoEstado,
  cli_ultima_interaccion: interaccionDeCliente,
  cli_ultimo_comentario: comentarioDeCliente,
  ven_ultimo_feedback: ultimoFeedback,
} satisfies Reglas<LoteOperaciones>;

/** The client whom a client's dashboard is about; empty where it is about all of them. */
function clienteDelContexto({ contexto }: LoteOperaciones): string {
  return aTexto(contexto.forcedContextId).trim();
}

/** Among the records of all clients the reader must be told whose one is. */
function nombradorDe(lote: LoteOperaciones): ClienteDeRegistro {
  // On one client's dashboard the name would say nothing new, so the alias map isn't built and
  // each record gets an empty name.
  if (clienteDelContexto(lote) !== "") return () => "";
  const porAlias = buildClientAliasMap(lote.contexto.clientes ?? NADIE);
  return (registro) =>
    nombreALaVista(
      findClientForRecord(registro, porAlias),
      primerTexto(registro, ["clienteNombre", ...CAMPOS_CLIENTE_VISITA]),
    );
}

/**
 * These serve for comments too, which bear the same client fields as orders.
 */
const CAMPOS_CLIENTE_PEDIDO = ["clienteId", "clienteCodigo"];
const CAMPOS_CLIENTE_VISITA = ["clienteCodigo", "clienteId", "codigo_cliente"];

/** A record may know its client under two codes. */
function suyos<Registro extends object>(
  registros: readonly Registro[],
  campos: readonly string[],
  cliente: string,
): readonly Registro[] {
  // Without a client the list itself is returned, not a copy: callers must not change it.
  if (cliente === "") return registros;
  return registros.filter((registro) =>
    campos.some((campo) => aTexto(primerPresente(registro, [campo])).trim() === cliente),
  );
}

function ultimoEstado(lote: LoteOperaciones): string {
  const ultimo = masReciente(lote.pedidos);
  if (!ultimo) return "Sin Pedidos en el periodo";
  // A moment of 0 or less stands for a record without a usable date: its state is still shown,
  // only the date is left out.
  const instante = recordTimeMillis(ultimo);
  return textoConSecundario(
    ultimo.estado || "Desconocido",
    detalles(nombradorDe(lote)(ultimo), instante > 0 ? escribirFecha(instante) : ""),
  );
}

/** Of records of one moment the first counts. */
function masReciente<Registro extends object>(registros: readonly Registro[]): Registro | undefined {
  let ultimo: Registro | undefined;
  // Starting below every number lets a record with moment 0 be chosen too, so a list of undated
  // records still yields its first one. Only an empty list gives undefined.
  let instante = Number.NEGATIVE_INFINITY;
  for (const registro of registros) {
    const suyo = recordTimeMillis(registro);
    // With `<` a later record of the same moment would take over. Of moments 5, 9 and 9 the second
    // record is kept, and `ultimoFeedback` relies on this for its order of precedence.
    if (suyo <= instante) continue;
    ultimo = registro;
    instante = suyo;
  }
  return ultimo;
}

function enUnTexto({ value, hint }: TextoConDetalle): string {
  return textoConSecundario(value, hint);
}

/** Of all time, not only of the window. */
function interaccionDeCliente(lote: LoteOperaciones): string {
  // Taken from the context and not from the lote's own lists, with no test against `start` and
  // `end`.
  const { peds = NADIE, visits = NADIE } = lote.contexto;
  const cliente = clienteDelContexto(lote);
  return enUnTexto(
    ultimaInteraccion(
      suyos(peds, CAMPOS_CLIENTE_PEDIDO, cliente),
      suyos(visits, CAMPOS_CLIENTE_VISITA, cliente),
      nombradorDe(lote),
    ),
  );
}

/** Their `fecha` is a moment in UTC: its text begins with the next day from the evening on. */
function comentariosDe({ contexto, start, end }: LoteOperaciones) {
  return (contexto.allComentarios ?? NADIE).filter((comentario) => {
    // Bogotá is five hours behind UTC: a comment of 02:30 UTC on 1 May was written at 21:30 on 30
    // April and belongs to April's window. Comments without a usable moment are dropped, since no
    // window can claim them.
    const instante = recordTimeMillis(comentario);
    return instante > 0 && isDateInPeriod(diaEnBogota(instante), start, end);
  });
}

function comentarioDeCliente(lote: LoteOperaciones): string {
  const comentarios = suyos(comentariosDe(lote), CAMPOS_CLIENTE_PEDIDO, clienteDelContexto(lote));
  return enUnTexto(ultimoComentario(comentarios, lote.contexto.adminUsers ?? NADIE, nombradorDe(lote)));
}

interface Opinion {
  /**
   * Kept as the very object that was read, because `ultimoFeedback` finds the opinion again by
   * identity. A copy here would never match.
   */
  registro: object;
  etiqueta: string;
  texto: string;
}

/** The last thing that anybody wrote about a client, or about all of them. */
function ultimoFeedback(lote: LoteOperaciones): string {
  const cliente = clienteDelContexto(lote);
  const roles = rolesPorNombre(lote.contexto.adminUsers ?? NADIE);
  // The order of the three lists decides between records of one moment: order, then visit, then
  // comment. Comments that came from a scheduled visit are left out. Empty texts go before the
  // latest is sought; otherwise a newer visit without a word would hide an older remark.
  const opiniones: Opinion[] = [
    ...suyos(lote.pedidos, ["clienteId"], cliente).map(opinionDePedido),
    ...suyos(visitasDe(lote), CAMPOS_CLIENTE_VISITA, cliente).map(opinionDeVisita),
    ...suyos(comentariosDe(lote), CAMPOS_CLIENTE_PEDIDO, cliente)
      .filter(({ origen }) => origen !== "VISITA_PROGRAMADA")
      .map((comentario) => ({
        registro: comentario,
        etiqueta: etiquetaDeAutor(
          roles.get(primerTexto(comentario, ["usuario", "user"]).toLowerCase()) ?? "",
        ),
        texto: recordCommentText(comentario),
      })),
  ].filter(({ texto }) => texto !== "");
  // `masReciente` reads the time from a record, not from an opinion, so the records are compared
  // first and the winner is then traced back to its label and text.
  const ultimo = masReciente(opiniones.map(({ registro }) => registro));
  const opinion = opiniones.find(({ registro }) => registro === ultimo);
  if (!opinion) return "Sin feedback reciente en el periodo";
  const instante = recordTimeMillis(opinion.registro);
  return textoConSecundario(
    `${opinion.etiqueta}: ${opinion.texto}`,
    detalles(nombradorDe(lote)(opinion.registro), instante > 0 ? escribirFechaYHora(instante) : ""),
  );
}

/** Those who wrote a comment are known by whatever name they had then. */
const rolesPorNombre = recordarPorLista((usuarios: readonly UsuarioKpi[]) => {
  const roles = new Map<string, string>();
  for (const usuario of usuarios) {
    // The author's name is looked up in lower case, so a key with capitals would not be found.
    // Where two users share a name, the later one in the list gives the role.
    for (const nombre of nombresDeUsuario(usuario)) roles.set(nombre, aTexto(usuario.roleId).toLowerCase());
  }
  return roles;
});

function etiquetaDeAutor(rol: string): string {
  // The first test that fits decides, so a role name that passes several of them gets the
  // uppermost label.
  if (isDeliveryRoleName(rol)) return "ENTREGADOR";
  if (isMerchandiserRoleName(rol)) return "Visita Mercadeo";
  if (isSellerRoleName(rol)) return "VENDEDOR";
  // An author who isn't among the users arrives with an empty role. The guard keeps him from being
  // labelled ADMIN, whatever the test says of an empty name.
  return rol !== "" && isAdminRoleName(rol) ? "ADMIN" : "COMENTARIO";
}

function opinionDePedido(pedido: PedidoKpi): Opinion {
  const comentario = recordCommentText(pedido);
  const { estado, motivoRechazo, entregaInfo } = pedido;
  if (estado === "DEVOLUCION" || estado === "RECHAZADO") {
    // "Cerrado" and "volver el lunes" become "Cerrado - volver el lunes"; if one is missing, no
    // dash is left over. If both are, the text is empty and `ultimoFeedback` drops the order.
    const texto = [motivoRechazo, comentario].filter(Boolean).join(" - ");
    return { registro: pedido, etiqueta: "DEVOLUCIÓN", texto };
  }
  // What was noted at the door counts only for a delivered order, and then goes before the order's
  // own comment. If blank, the order speaks with its own comment, under the label PEDIDO.
  const enPuerta = estado === "ENTREGADO" ? aTexto(entregaInfo?.comentario).trim() : "";
  return enPuerta !== ""
    ? { registro: pedido, etiqueta: "ENTREGA", texto: enPuerta }
    : { registro: pedido, etiqueta: "PEDIDO", texto: comentario };
}

function opinionDeVisita(visita: VisitaKpi): Opinion {
  const texto = recordCommentText(visita);
  // Tested before the reason for not selling, so a merchandiser's visit is never labelled NO
  // VENTA.
  if (visita.tipo === "Mercaderista") return { registro: visita, etiqueta: "Visita Mercadeo", texto };
  return { registro: visita, etiqueta: isNoSaleVisit(visita) ? "NO VENTA" : "VISITA", texto };
}
