import { aNumero, promedioDe } from "../../numero";
import { isAdminRoleName } from "../../permisos/categoriaRol";
import { aTexto, plegarCodigo } from "../../texto";
import { esDeMercaderista, esVisitaCancelada, isVisitCompleted } from "../../visitas/visita";
import { toDateKey } from "../calendario/periodos";
import type { VisitaKpi } from "../contexto";
import { buildClientAliasMap } from "../lectura/clientes";
import { clientKeyOf, visitDateKey } from "../lectura/contactos";
import { esContactoConVenta } from "../lectura/estados";
import { type LoteOperaciones, visitasDe } from "./lote";
import { NADIE, type Reglas } from "./tipos";

/** What merchandisers do at the clients, and what comes of it. */
export const reglasMercaderistas = {
  mer_total_visitas: (lote) => deMercaderista(lote).length,
  mer_efectividad_visita: visitasConVenta,
  mer_tienda_perfecta: puntajeMedio,
  mer_disponibilidad_anaquel: puntajeMedio,
  mer_fotos_tomadas: (lote) =>
    deMercaderista(lote).filter(({ imageUrl }) => aTexto(imageUrl).trim() !== "").length,
  mer_cumplimiento_ruta: clientesVisitados,
} satisfies Reglas<LoteOperaciones>;

export function deMercaderista(lote: LoteOperaciones): VisitaKpi[] {
  return visitasDe(lote).filter((visita) => esDeMercaderista(visita) && isVisitCompleted(visita));
}

/** Nobody was there yet, or ever will be. Sellers write a visit down once made; those of merchandisers are planned. */
export function nadieFue(visita: VisitaKpi): boolean {
  return esVisitaCancelada(visita) || (esDeMercaderista(visita) && !isVisitCompleted(visita));
}

/** How many visits of merchandisers fell on a day on which the client bought. */
function visitasConVenta(lote: LoteOperaciones): number {
  const clientes = buildClientAliasMap(lote.contexto.clientes ?? NADIE);
  const compras = new Set(
    lote.pedidos
      .filter(esContactoConVenta)
      .map((pedido) => `${clientKeyOf(pedido, clientes)}|${toDateKey(pedido.fecha || pedido.createdAt)}`),
  );
  return deMercaderista(lote).filter((visita) =>
    compras.has(`${clientKeyOf(visita, clientes)}|${visitDateKey(visita)}`),
  ).length;
}

/** The mean score of the last audits of the clients that merchandisers called on. */
function puntajeMedio(lote: LoteOperaciones): number {
  const visitados = new Set(deMercaderista(lote).map(({ clienteCodigo }) => aTexto(clienteCodigo)));
  const puntajes = (lote.contexto.clientes ?? NADIE)
    .filter(({ codigo, last_audit_score: puntaje }) => visitados.has(aTexto(codigo)) && puntaje != null)
    .map(({ last_audit_score: puntaje }) => aNumero(puntaje));
  return promedioDe(puntajes);
}

/** Percent of a person's clients who were called on; the office has all clients. */
function clientesVisitados(lote: LoteOperaciones): number {
  const { clientes = NADIE, userContext } = lote.contexto;
  const persona = userContext && !isAdminRoleName(userContext.roleId) ? userContext : null;
  const suyos = persona
    ? clientes.filter(
        ({ vendedor_id: suyo, vendedor, ruta }) =>
          (suyo && suyo === persona.id) ||
          (vendedor && (vendedor === persona.id || vendedor === persona.username)) ||
          (ruta && ruta === persona.id),
      )
    : clientes;
  const hechas = visitasDe(lote).filter((visita) => !nadieFue(visita));
  const visitados = new Set(hechas.map(({ clienteCodigo }) => plegarCodigo(clienteCodigo)));
  const atendidos = suyos.filter(({ codigo }) => visitados.has(plegarCodigo(codigo)));
  return suyos.length === 0 ? 0 : (atendidos.length / suyos.length) * 100;
}
