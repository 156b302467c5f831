/*
 * Fills the client follow-up of the demo company: comments during the last days, then tasks and a
 * tidy list of notifications at the close. The comments are events that jornada hands out one per
 * day, while cerrar writes the tasks first and goes through the stored notifications last.
 * Clients, people and dates come from the shared Empresa, and so does the random source that picks
 * clients and texts.
 */
import { randomUUID } from "node:crypto";
import { Timestamp } from "#domain/documents";
import { aTexto } from "#domain/texto";
import { aMilisegundos, DIA_MS, diasEntre, momentoEnBogota, sumarDias } from "#domain/tiempo";
import type { CrearCapitulo } from "../capitulo";
import { COMENTARIOS_VENTA, TAREAS } from "../datos/visitas";
import { dibujarEstante } from "../dibujo";
import type { Empresa } from "../empresa";
import { leerClientes } from "../visita";

const COMENTARIOS_DIAS = 60;
const CADA_FOTO = 20;
/** Older notifications have been cleared away, the newest are still to be read. */
const AVISOS = 8;
const AVISOS_SIN_LEER = 5;

/** What people note about clients, what they still have to do, and what the system has told them. */
export const crm: CrearCapitulo = (empresa) => ({
  jornada(dia) {
    const hace = diasEntre(dia, empresa.hoy);
    // Comments cover today and the 59 days before it, and only in a company whose visits go back
    // at least as far.
    if (hace >= COMENTARIOS_DIAS || empresa.datos.visitas < COMENTARIOS_DIAS) return [];
    // Photos come with the comments of today, 20 days ago and 40 days ago.
    return [{ hora: "16:50", ocurrir: () => comentar(empresa, hace % CADA_FOTO === 0) }];
  },
  async cerrar() {
    await escribirTareas(empresa);
    await leerAvisos(empresa);
  },
});

async function comentar(empresa: Empresa, conFoto: boolean): Promise<void> {
  const { azar, historia, datos } = empresa;
  const clientes = (await leerClientes(empresa)).filter(({ es_proveedor }) => es_proveedor !== true);
  const { id, nombre_negocio, vendedor_id: usuarioId = "" } = azar.uno(clientes);
  // The picture is uploaded before the comment is written because the comment stores the result of
  // the upload. Drawing it receives the same random source as the choices around it, so moving
  // this step can change the texts picked afterwards.
  const imagen = conFoto
    ? await empresa.subir(usuarioId, "clientes_comentarios_images", id, dibujarEstante(azar))
    : null;
  await empresa.escribirDirecto(usuarioId, {
    type: "create",
    collection: "clientes_comentarios",
    id: randomUUID(),
    data: {
      clienteCodigo: id,
      clienteNombre: nombre_negocio,
      usuarioId,
      imageUrl: imagen,
      usuario: datos.personas[usuarioId]?.nombre,
      comentario: azar.uno(COMENTARIOS_VENTA),
      fecha: new Date(historia.now).toISOString(),
    },
  });
}

async function escribirTareas(empresa: Empresa): Promise<void> {
  const clientes = await leerClientes(empresa);
  const autor = empresa.usuario("administrador");
  for (const [tipo, titulo, descripcion, rol, dentroDe, completada] of TAREAS) {
    // The client is recognised by its name inside the title. A missing name must not become an
    // empty text, which every title includes.
    const cliente = clientes.find(({ nombre_negocio = "-" }) => titulo.includes(nombre_negocio));
    // Tasks about a client that this company doesn't have are somebody else's.
    if (!cliente && tipo !== "LLAMADA") continue;
    // The task belongs to whoever has the role in the row, though the administrator writes it.
    const owner = empresa.usuario(rol);
    const dia = sumarDias(empresa.hoy, dentroDe);
    await empresa.escribirDirecto(autor, {
      type: "create",
      collection: "crm_actividades",
      id: empresa.id("tarea"),
      data: {
        tipo,
        titulo,
        descripcion,
        completada,
        horario: "09:00",
        cliente_id: cliente?.id ?? "",
        fecha: Timestamp.fromMillis(momentoEnBogota(dia, "09:00")),
        owner_id: owner,
        owner_nombre: empresa.datos.personas[owner]?.nombre,
        createdById: autor,
        createdByNombre: empresa.datos.personas[autor]?.nombre,
        resultado: completada ? "Hecho" : "",
      },
    });
  }
}

async function leerAvisos({ store, ahora }: Empresa): Promise<void> {
  // Newest first is essential: the count below takes the notifications already seen for a user as
  // the newer ones.
  const avisos = await store.query({
    collection: "crm_notificaciones",
    orderBy: { field: "createdAt", direction: "desc" },
  });
  await store.commit(async (tx) => {
    const vistos = new Map<string, number>();
    for (const { id, data } of avisos) {
      const usuario = aTexto(data.userId);
      const antes = vistos.get(usuario) ?? 0;
      vistos.set(usuario, antes + 1);
      const viejo = ahora - aMilisegundos(data.createdAt) > 10 * DIA_MS;
      // Of ten recent notifications for one user, the first five stay as they are, the next three
      // are marked as read and the last two are deleted. Anything older than ten days goes,
      // whatever its place.
      if (antes >= AVISOS || viejo) tx.delete("crm_notificaciones", id);
      else if (antes >= AVISOS_SIN_LEER) tx.update("crm_notificaciones", id, { read: true });
    }
  });
}
