/*
 * Draws random changes to clients and carries out the two kinds of change that aren't a single
 * server call. The drawing part touches no data: it describes who does what with which request,
 * and the flags `directo` and `version` in that request later decide how guardarCliente writes.
 * Saving reads the client first, builds a partial record from the fields that were asked for, and
 * reads the client again to check the price list.
 */
import { randomUUID } from "node:crypto";
import type { azarCon } from "#domain/azar";
import type { Cliente } from "#domain/clientes/cliente";
import { versionOf } from "#domain/documents";
import { camposDeEnlace } from "#domain/mapas/enlaceMapa";
import { aTexto } from "#domain/texto";
import type { Distribuidora } from "./distribuidora";
import type { Operacion } from "./operacionesAlAzar";
import { oneOf } from "./randomRecords";

/** Nobody in the office gives it to anybody. */
const LISTA_DE_LA_VENDEDORA = "Mayorista";

/** He is entered, deleted as long as nothing hangs on him, and entered again. */
export const CLIENTE_DE_PASO = "C4";

/** What people change on a client: he moves, gets another name, and stops buying and begins again. */
export function operacionDeClienteAlAzar(azar: ReturnType<typeof azarCon>): Operacion {
  const quien = oneOf<Operacion["quien"]>(azar, ["admin", "vendedora"]);
  // One draw in four concerns the passing client. Half of those delete him and half enter him,
  // under the same id, so that the two meet on one document.
  if (azar(4) === 0) {
    if (azar(2) === 0) return { quien: "admin", nombre: "eliminarCliente", solicitud: {} };
    const cliente = { nombre: "De paso", activo: true, lista_precios: "lista-1" };
    const opciones = { requestId: randomUUID(), createOnly: true };
    const solicitud = { clienteId: CLIENTE_DE_PASO, cliente, opciones };
    return { quien, nombre: "guardarClienteSeguro", solicitud };
  }
  // One in three is written directly. `version` is false once in twelve, which makes
  // guardarCliente send an outdated time.
  const solicitud = { directo: azar(3) === 0, version: azar(12) > 0 };
  if (azar(3) === 0) {
    // By the second the tills sell to whoever gives no name.
    const clienteId = oneOf(azar, ["C3", "MOSTRADOR"]);
    // `soloContacto` is a boolean here, so the contact type is written either way; the changes
    // further down leave it out.
    const cambio = { activo: azar(4) > 0, soloContacto: azar(4) === 0 };
    return { quien, nombre: "guardarCliente", solicitud: { ...solicitud, clienteId, ...cambio } };
  }
  const clienteId = oneOf(azar, ["C1", "C2", "CREDITO", "MOROSO"]);
  // The four candidates are built before one is chosen, so the unchosen ones use up draws too.
  // Reordering them changes what the later draws give.
  const cambio = oneOf(azar, [
    { telefono: `300${azar(10_000_000)}`, segmento: oneOf(azar, ["MINORISTA", "MAYORISTA"]) },
    { enlace: azar(4) > 0 ? `https://mapas.example?q=4.${1 + azar(99)},-75.${1 + azar(99)}` : "" },
    { lista: true },
    { negocio: `Tienda ${azar(1_000)}` },
  ]);
  // Whoever is switched off is soon missed.
  const activo = azar(15) > 0;
  return { quien, nombre: "guardarCliente", solicitud: { ...solicitud, clienteId, activo, ...cambio } };
}

/** As the form does it, or a list in which one field is changed. */
export async function guardarCliente(
  empresa: Distribuidora,
  quien: Operacion["quien"],
  solicitud: Operacion["solicitud"],
): Promise<void> {
  const { telefono, segmento, enlace, lista, activo, soloContacto, negocio } = solicitud;
  const clienteId = aTexto(solicitud.clienteId);
  const suya = quien === "vendedora" ? LISTA_DE_LA_VENDEDORA : "lista-1";
  const antes = (await empresa.store.get("clientes", clienteId)) ?? {};
  // A field that wasn't asked for is left out rather than set to undefined. An empty link still
  // counts as asked for and goes through camposDeEnlace with the earlier data.
  const cliente: Cliente = {
    ...(telefono !== undefined && { telefono: aTexto(telefono) }),
    ...(negocio !== undefined && { nombre_negocio: aTexto(negocio) }),
    ...(segmento !== undefined && { segmento: aTexto(segmento) }),
    ...(enlace !== undefined && camposDeEnlace(aTexto(enlace), antes)),
    ...(lista === true && { lista_precios: suya }),
    ...(typeof activo === "boolean" && { activo }),
    ...(soloContacto !== undefined && {
      tipo_contacto: soloContacto === true ? "BENEFICIARIO_PROVEEDOR" : "CLIENTE",
    }),
  };
  if (solicitud.directo === true) {
    await empresa.writeAs(empresa[quien], {
      type: "update",
      collection: "clientes",
      id: clienteId,
      data: cliente,
    });
  } else {
    // If the client was last changed at 1000, a good request expects 1000 and an outdated one 999.
    const visto = versionOf(antes);
    const opciones = {
      requestId: randomUUID(),
      expectedUpdatedAtMs: visto - (solicitud.version === true ? 0 : 1),
    };
    await empresa.call(empresa[quien], "guardarClienteSeguro", { clienteId, cliente, opciones });
  }
  // Checked on what is stored, whichever way it was written. A plain Error isn't taken for a
  // refusal by comoResulto, so it stops the run.
  const guardado = await empresa.store.get("clientes", clienteId);
  if (guardado?.lista_precios === LISTA_DE_LA_VENDEDORA) {
    throw new Error(`A seller has chosen the prices of ${clienteId}.`);
  }
}

export function eliminarCliente(empresa: Distribuidora, quien: Operacion["quien"]): Promise<void> {
  return empresa.writeAs(empresa[quien], { type: "delete", collection: "clientes", id: CLIENTE_DE_PASO });
}
