import { estaAbierta } from "#domain/actividades/agenda";
import { agruparPor } from "#domain/kpi/sumas";
import { esVisitaCerrada } from "#domain/visitas/cierre";
import { esDeMercaderista, esNoVenta, estaPorHacer, isVisitCompleted } from "#domain/visitas/visita";
import type { Relacion } from "./libros";

/**
 * What a merchandiser reported of a visit stands once in the log of its client, as it was said last, and goes with the
 * visit.
 */
export const informesDeVisitas: Relacion = async (libros) => {
  const comentarios = await libros.todos("clientes_comentarios");
  const informes = agruparPor(
    comentarios.filter(({ origen }) => origen === "VISITA"),
    ({ visitaId = "" }) => visitaId,
  );
  const visitas = await libros.porId("clientes_visitas");
  const hechas = [...visitas.values()].filter(
    (visita) => esVisitaCerrada(visita) && esDeMercaderista(visita),
  );
  const sueltos = [...informes.keys()]
    .filter((visitaId) => !visitas.has(visitaId))
    .map((visitaId) => `La bitácora cuenta la visita ${visitaId}, que ya no existe.`);
  const distintos = hechas.flatMap(({ id, comentario }) => {
    const suyos = (informes.get(id) ?? []).map((informe) => informe.comentario);
    if (suyos.length === 1 && suyos[0] === comentario) return [];
    return [`De la visita ${id} dice la bitácora "${suyos.join(" / ")}", y el informe es "${comentario}".`];
  });
  return [...sueltos, ...distintos];
};

/** Only who is to make a visit has it in his calendar, and only while it is ahead. */
export const agendaDeVisitas: Relacion = async (libros) => {
  const visitas = await libros.porId("clientes_visitas");
  const actividades = await libros.todos("crm_actividades");
  return actividades.flatMap((actividad) => {
    const { id, visitaId, owner_id: quien } = actividad;
    if (!visitaId || !estaAbierta(actividad)) return [];
    const visita = visitas.get(visitaId);
    if (visita && estaPorHacer(visita) && (quien || "") === (visita.mercaderistaId || "")) return [];
    return [`La actividad ${id} sigue abierta para ${quien}, y la visita ${visitaId} no es suya.`];
  });
};

/** A client isn't due again before his last visit, and on one day nobody finds twice that he buys nothing. */
export const ultimasVisitas: Relacion = async (libros) => {
  const hechas = (await libros.todos("clientes_visitas")).filter(isVisitCompleted);
  const porCliente = agruparPor(hechas, ({ clienteCodigo = "" }) => clienteCodigo);
  const atrasados = (await libros.todos("clientes")).flatMap(({ id, ultimo_visita: ultima = "" }) => {
    const dias = (porCliente.get(id) ?? []).map(({ fecha = "" }) => fecha);
    const debida = dias.sort().at(-1) ?? "";
    return debida > ultima ? [`A ${id} lo visitaron el ${debida}, no el ${ultima} por última vez.`] : [];
  });
  const veces = agruparPor(hechas.filter(esNoVenta), ({ clienteCodigo, fecha, usuarioId }) =>
    [clienteCodigo, fecha, usuarioId].join(" "),
  );
  const repetidas = [...veces].filter(([, suyas]) => suyas.length > 1);
  return [...atrasados, ...repetidas.map(([cual]) => `"No venta" está dos veces: ${cual}.`)];
};
