/*
 * Saves, creates and deletes clients, and exports them as a file. The server decides first; only
 * after its answer is the list in the shared state changed, so a refused call leaves the list as
 * it was. Saving through a form tells the user the result and answers true or false, whereas
 * onCrearCliente gives no notice and throws. Listed clients are found by code or id through
 * clienteListado, which all of these but the export rely on.
 */
import { clientesEnCsv } from "#domain/clientes/archivoClientes";
import { type Cliente, nombreALaVista } from "#domain/clientes/cliente";
import { siguienteCodigoLibre } from "#domain/clientes/formulario";
import { contar } from "#domain/numero";
import { MODULOS } from "#domain/permisos/modulos";
import { holdsAny } from "#domain/permisos/permisos";
import { comoRegistro } from "#domain/registro";
import { primerTexto } from "#domain/texto";
import { aMilisegundos, aTextoIso, diaEnBogota } from "#domain/tiempo";
import type { VisitaCliente } from "#domain/visitas/registros";
import { estaPorHacer } from "#domain/visitas/visita";
import { backendDb, serverNow } from "../../data";
import { crearCliente, deleteDocument, failureCode, guardarClienteSeguro } from "../../services";
import { descargarTabla } from "../../ui/descargar";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showConfirm, showError, showSuccess, showWarning } from "../../ui/notifier";
import { cambiar, raiz } from "../estado/raiz";
import type { ClienteBase, RegistroCliente } from "../estado/registros";
import { categoriaRol } from "../estado/sesion";
import { irA } from "../navegacion/irA";
import type { ManejadoresClientes } from "./contrato";
import { avisarNoEliminado } from "./rechazo";

export const manejadoresClientes: Pick<
  ManejadoresClientes,
  "onSaveCliente" | "onCrearCliente" | "onDeleteClient" | "handleAdminDownloadClients"
> = {
  async onSaveCliente(
    cliente,
    { silencioso = false, quedarse = false, nuevo = false, ...solicitud } = {},
  ): Promise<boolean> {
    const registro = conNombres(cliente);
    // A form for a new client must not find the one who already has its code, or it would
    // overwrite him instead of being refused.
    const existente = nuevo ? undefined : clienteListado(cliente);
    // The listed id goes first, as it may differ from the code. With neither id nor code this is
    // empty, which picks the general error message below.
    const id = primerTexto(existente, ["id"]) || primerTexto(cliente, ["id", "codigo"]);
    const version = aMilisegundos(cliente.updatedAt) || aMilisegundos(cliente.createdAt);
    // Kept to be compared by identity after the wait: another object then means that the user has
    // moved on.
    const { vistas } = raiz();
    try {
      const { creado, updatedAtMs } = await guardarClienteSeguro(id, registro, {
        ...solicitud,
        ...(nuevo || (!existente && !silencioso) ? { createOnly: true } : {}),
        // Who had a version is no new client, although he has left the list meanwhile.
        ...(!nuevo && !silencioso && version > 0 ? { expectedUpdatedAtMs: version } : {}),
      });
      // The server's time becomes the listed updatedAt, so a form opened from the list next sends
      // the version that is stored now.
      mostrarCliente({ ...registro, id, updatedAt: aTextoIso(updatedAtMs) });
      if (!silencioso) showSuccess(creado ? "CLIENTE_CREADO_EXITO" : "CLIENTE_ACTUALIZADO_EXITO");
    } catch (error) {
      const clave = id === "" ? "GENERIC_ERROR_GUARDAR" : "CLIENTE_GUARDAR_ERROR_CRITICO";
      showError(clave, [mensajeDeError(error)]);
      return false;
    }
    // Whoever has gone on to something else meanwhile stays there.
    if (categoriaRol(raiz()) === "admin" && !quedarse && raiz().vistas === vistas) mostrarLista();
    // Only the step from active to inactive counts, and a client without the field is active. The
    // look at his visits isn't awaited, so it doesn't hold up the answer.
    const sale = existente && existente.activo !== false && registro.activo === false;
    if (sale) void avisarVisitasPorHacer(id);
    return true;
  },

  async onCrearCliente(cliente, solicitud, { otroCodigo = false } = {}) {
    let codigo = primerTexto(cliente, ["codigo", "id"]);
    // Has no end condition: it leaves by return or by throw. With the limit at 20, refusals 1 to
    // 19 may lead to another code and the 20th is thrown.
    for (let intentos = 1; ; intentos += 1) {
      const registro = { ...conNombres(cliente), codigo };
      try {
        const { clienteId: id, repetido, updatedAtMs } = await crearCliente(registro, solicitud);
        // Of one who had arrived before, what the list shows is newer.
        if (!repetido || !clienteListado({ id })) {
          mostrarCliente({ ...registro, id, codigo: id, updatedAt: aTextoIso(updatedAtMs) });
        }
        return id;
      } catch (error) {
        // Only a taken code is worth another try. Any other failure, such as a lost connection, is
        // thrown at once, as another code wouldn't help.
        const ocupado = otroCodigo && failureCode(error) === "functions/already-exists";
        const libre = ocupado && intentos < CODIGOS_POR_PROBAR;
        codigo = libre ? siguienteCodigoLibre(codigo, raiz().bases.clientes) : "";
        // Empty when no further try is allowed or no free code was found; the caller then gets the
        // last refusal unchanged.
        if (codigo === "") throw error;
      }
    }
  },

  onDeleteClient(codigo) {
    const titulo = `Eliminar ${nombreALaVista(clienteListado({ codigo }), codigo)}`;
    showConfirm("CLIENTE_ELIMINAR_CONFIRMAR", () => void eliminarCliente(codigo), [], titulo);
  },

  handleAdminDownloadClients() {
    const { clientes } = raiz().bases;
    if (clientes.length === 0) showWarning("CLIENTES_DESCARGA_VACIO");
    else descargarTabla(`clientes_${diaEnBogota(serverNow())}`, clientesEnCsv(clientes));
  },
};

/** The device may not know yet who has come since: then the server refuses a few that look free here. */
const CODIGOS_POR_PROBAR = 20;

/** Nothing is called off by itself: somebody may have to fetch a display from there. */
async function avisarVisitasPorHacer(codigo: string): Promise<void> {
  // A failed query counts as no visits: the client is saved already, and nobody awaits this call
  // to catch an error.
  const visitas = await backendDb
    .query({
      collection: "clientes_visitas",
      filters: [{ field: "clienteCodigo", operator: "==", value: codigo }],
    })
    .catch(() => []);
  const cuantas = visitas.filter(({ id, data }) =>
    estaPorHacer(comoRegistro<VisitaCliente>(id, data)),
  ).length;
  if (cuantas === 0) return;
  const texto = `Tiene ${contar(cuantas, "visita programada", "visitas programadas")}.`;
  // Whoever may not open the visits is just told of them; the others are offered the way there.
  if (!holdsAny(raiz().sesion.rolAsignado, MODULOS.VISITAS.abren)) return showWarning(texto);
  const verlas = () => irA({ vistaAdministrativa: "CLIENTE_VISITAS_LIST", clienteSeleccionadoId: codigo });
  showConfirm(texto, verlas, [], "Cliente actualizado. ¿Ver sus visitas?");
}

function mostrarLista(): void {
  cambiar("vistas", { vistaAdministrativa: "CLIENTES_LIST", clienteSeleccionadoId: "" });
}

function conNombres(cliente: RegistroCliente) {
  const { nombre, nombre_negocio } = cliente;
  return {
    ...cliente,
    nombre: nombre || nombre_negocio || "Sin Nombre",
    nombre_negocio: nombre_negocio || nombre || "Sin Negocio",
  };
}

/**
 * An empty code or id is never compared, or two clients who both lack one would be taken for the
 * same.
 */
function clienteListado({ id, codigo }: RegistroCliente): ClienteBase | undefined {
  return raiz().bases.clientes.find(
    (listado) => (codigo && listado.codigo === codigo) || (id && listado.id === id),
  );
}

/** Whoever has just saved a client goes on with him: he must be in the list by now. */
function mostrarCliente(guardado: Cliente & { id: string; nombre: string }): void {
  const { clientes } = raiz().bases;
  const anterior = clienteListado(guardado);
  // Fields that only the listed client has are kept, and what was saved wins. He is replaced in
  // his place so that the order of the list holds; one not listed goes to the end.
  const siguiente = { ...anterior, ...guardado, codigo: guardado.codigo || guardado.id };
  cambiar("bases", {
    clientes: anterior
      ? clientes.map((cliente) => (cliente === anterior ? siguiente : cliente))
      : [...clientes, siguiente],
  });
}

async function eliminarCliente(codigo: string): Promise<void> {
  const id = clienteListado({ codigo })?.id || codigo;
  try {
    await deleteDocument("clientes", id);
    // The list is read again after the wait, so clients who came or changed during the deletion
    // aren't lost.
    cambiar("bases", { clientes: raiz().bases.clientes.filter((cliente) => cliente.codigo !== codigo) });
    // His record would go on as a form for a new client.
    if (raiz().vistas.clienteSeleccionadoId === codigo) mostrarLista();
    showSuccess("CLIENTE_ELIMINADO_EXITO", [codigo]);
  } catch (error) {
    // Reached before the list was touched if the server refuses, so the client stays visible.
    avisarNoEliminado("CLIENTE_ELIMINAR_ERROR", error);
  }
}
