/*
 * Enters the visits of the demo company on behalf of the office, the merchandiser and the sellers.
 * A planned or requested visit is written together with its calendar activity; programar answers
 * the visit's id, which completar and cancelar take to end it. A seller's own visit is written
 * already finished, along with the client's last visit day. People, ids, random choices and writes
 * all come from the Empresa that is passed in, and leerClientes reads the clients that the others
 * work on.
 */
import type { Cliente } from "#domain/clientes/cliente";
import { comoRegistro } from "#domain/registro";
import type { Dia, Hora } from "#domain/tiempo";
import { programarVisita } from "#domain/visitas/programacion";
import { crearSolicitudVisita, idActividadDeSolicitud } from "#domain/visitas/solicitud";
import { MOTIVOS_NO_VENTA, MOTIVOS_VISITA } from "../start/firstLists";
import { campos } from "./campos";
import { CIERRES_VISITA, COMENTARIOS_MERCADEO } from "./datos/visitas";
import { dibujarEstante } from "./dibujo";
import type { Empresa } from "./empresa";

/** How the people in the field enter their visits, each as his page does it. */

const VISITAS = "clientes_visitas";
const ACTIVIDADES = "crm_actividades";

export type ClienteDemo = Cliente & { id: string };

/** The office plans a visit for the merchandiser; answers its id. */
export async function programar(
  empresa: Empresa,
  cliente: ClienteDemo,
  fecha: Dia,
  hora: Hora,
): Promise<string> {
  // The id is drawn first because the visit, its activity and the caller all depend on it.
  const id = empresa.id("visita");
  const asistente = empresa.usuario("asistente");
  const mercaderista = empresa.usuario("mercaderista");
  const { visita, actividad } = programarVisita(id, {
    cliente,
    fecha,
    hora,
    comentario: "",
    motivo: empresa.azar.uno(MOTIVOS_VISITA),
    mercaderistaId: mercaderista,
    mercaderistaNombre: empresa.datos.personas[mercaderista]?.nombre ?? "",
    actorId: asistente,
    actorName: empresa.datos.personas[asistente]?.nombre,
    actorRole: "asistente",
  });
  // The visit points to its activity through crmActividadId, so both go in one call and the two
  // ids must match: visit "v1" has activity "v1__crm". The field comes after the spread, so it
  // wins over one that programarVisita may have set.
  await empresa.escribirDirecto(
    asistente,
    { type: "create", collection: VISITAS, id, data: { ...campos(visita), crmActividadId: `${id}__crm` } },
    { type: "create", collection: ACTIVIDADES, id: `${id}__crm`, data: campos(actividad) },
  );
  return id;
}

/** The merchandiser reports what she has done, every other time with a photo. */
export async function completar(empresa: Empresa, cliente: ClienteDemo, visitaId: string): Promise<void> {
  const mercaderista = empresa.usuario("mercaderista");
  const conFoto = empresa.azar.ocurre(60);
  // The photo is uploaded while the arguments are being built, so its result is there before the
  // visit is reported, and a failed upload leaves the visit unreported. Without a photo, imageUrl
  // is null.
  await empresa.llamar(mercaderista, "completarVisitaMercaderista", {
    visitaId,
    clienteId: cliente.id,
    clienteCodigo: cliente.id,
    comentario: empresa.azar.uno(COMENTARIOS_MERCADEO),
    imageUrl: conFoto
      ? await empresa.subir(mercaderista, "visitas_images", cliente.id, dibujarEstante(empresa.azar))
      : null,
  });
}

/**
 * The office changes nothing but the visit's estado, by a direct update, where completar goes
 * through a called function.
 */
export async function cancelar(empresa: Empresa, visitaId: string): Promise<void> {
  await empresa.escribirDirecto(empresa.usuario("asistente"), {
    type: "update",
    collection: VISITAS,
    id: visitaId,
    data: { estado: "Cancelada" },
  });
}

/** A seller asks for the merchandiser. */
export async function solicitar(
  empresa: Empresa,
  cliente: ClienteDemo,
  fecha: Dia,
  comentario: string,
): Promise<void> {
  // The request's id becomes the visit's own id, and the activity's id is derived from it below,
  // not with the "__crm" ending that programar uses.
  const requestId = empresa.id("solicitud");
  // The client's own seller asks, and the write is made in his name; the demo's seller stands in
  // where the client has none.
  const id = cliente.vendedor_id ?? empresa.usuario("vendedor");
  const { visita, actividad } = crearSolicitudVisita({
    requestId,
    cliente,
    fecha,
    hora: "10:00",
    comentario,
    motivo: empresa.azar.uno(MOTIVOS_VISITA),
    actor: { id, nombre: empresa.datos.personas[id]?.nombre ?? "", rol: "Vendedor" },
  });
  const actividadId = idActividadDeSolicitud(requestId);
  await empresa.escribirDirecto(
    id,
    { type: "create", collection: VISITAS, id: requestId, data: campos(visita) },
    { type: "create", collection: ACTIVIDADES, id: actividadId, data: campos(actividad) },
  );
}

/** What a seller's own visit came to: he sold something, or a reason why not. */
export async function anotarVisitaDeVenta(
  empresa: Empresa,
  cliente: ClienteDemo,
  fecha: Dia,
  hora: Hora,
  { noVenta }: { noVenta: boolean },
): Promise<void> {
  const { azar, datos } = empresa;
  const vendedorId = cliente.vendedor_id ?? empresa.usuario("vendedor");
  const usuario = datos.personas[vendedorId]?.nombre ?? "";
  const motivoNoVenta = azar.uno(MOTIVOS_NO_VENTA);
  // A visit without a sale carries the same reason as motivoNoVenta, motivo and, further down,
  // comentario. A sale leaves these flags and reasons out altogether instead of setting them to
  // false.
  const resultado = noVenta
    ? { tipo: "NO VENTA", isNoVenta: true, noSale: true, motivoNoVenta, motivo: motivoNoVenta }
    : { tipo: "Venta" };
  // Uploaded before the write begins, so the callback below holds nothing but the two record
  // changes.
  const foto = azar.ocurre(50)
    ? await empresa.subir(vendedorId, "visitas_images", cliente.id, dibujarEstante(azar))
    : null;
  // The finished visit and the client's ultimo_visita are changed in the same write because
  // ultimasVisitas compares them: a completed visit later than that day is reported as broken.
  await empresa.escribir(vendedorId, async (call) => {
    call.create(VISITAS, empresa.id("visita"), {
      clienteCodigo: cliente.id,
      clienteNombre: cliente.nombre_negocio,
      fecha,
      hora,
      usuario,
      usuarioId: vendedorId,
      vendedorId,
      ruta: cliente.ruta,
      ciudad: cliente.ciudad,
      ...resultado,
      estado: "Finalizada",
      comentario: noVenta ? motivoNoVenta : azar.uno(CIERRES_VISITA),
      imageUrl: foto,
      completedById: vendedorId,
      completedByNombre: usuario,
    });
    // The day is set without looking at the one already there, so a client's visits have to be
    // entered in order of date; an earlier one entered last would move ultimo_visita back.
    call.update("clientes", cliente.id, { ultimo_visita: fecha });
  });
}

/**
 * Reads the clients without a filter and joins each document's id to its data, since the functions
 * above use cliente.id both as key and as clienteCodigo.
 */
export async function leerClientes({ store }: Empresa): Promise<ClienteDemo[]> {
  const guardados = await store.query({ collection: "clientes" });
  return guardados.map(({ id, data }) => comoRegistro<Cliente>(id, data));
}
