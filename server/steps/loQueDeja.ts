import { estaAbierta } from "#domain/actividades/agenda";
import type { FilterOf } from "#domain/colecciones";
import type { Fields } from "#domain/documents";
import { puedeLlevarRutas } from "#domain/entregas/entregador";
import type { ManifiestoEntrega } from "#domain/entregas/registros";
import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import { contar } from "#domain/numero";
import { holds, type RegistroRol } from "#domain/permisos/permisos";
import type { SesionCaja } from "#domain/punto-venta/turno";
import { comoRegistro } from "#domain/registro";
import type { CrmActividad } from "#domain/visitas/registros";
import type { Transaction } from "../documents/transaction";
import { rutaSinEntregador } from "./manifiestos";
import { type Aviso, notificar, personalCon, retirarAvisos } from "./notificar";

type Persona = Usuario & { id: string };

const TURNO_SIN_CAJERO = "Turno sin cajero";

/**
 * Tells those who can go on with it what somebody leaves undone who is switched off now, or works elsewhere: the goods
 * and the money of a route or of a till are in his hands, and he can't end either any more.
 */
export async function avisarLoQueDeja(tx: Transaction, persona: Persona): Promise<void> {
  const rol = await rolDe(tx, persona);
  if (persona.activo === false) await avisarActividades(tx, persona);
  if (!puedeLlevarRutas(persona, rol)) await avisarRutas(tx, persona);
  if (!atiendeCajas(persona, rol)) await avisarTurnos(tx, persona);
}

/** He is back, or had never gone: whoever still reads that he left something would take it from him. */
export async function retirarLoQueDejaba(tx: Transaction, persona: Persona): Promise<void> {
  const rol = await rolDe(tx, persona);
  // What he has been given to do himself he still has to hear.
  const deOtros = ({ userId }: Fields) => userId !== persona.id;
  if (persona.activo !== false) await retirarAvisos(tx, persona.id, deOtros);
  if (puedeLlevarRutas(persona, rol)) {
    for (const { id } of await rutasAbiertas(tx, persona)) await retirarAvisos(tx, rutaSinEntregador(id));
  }
  if (atiendeCajas(persona, rol)) {
    // A count that went wrong there still waits for a supervisor.
    const deTurno = ({ titulo }: Fields) => titulo === TURNO_SIN_CAJERO;
    for (const { cajaId } of await turnosAbiertos(tx, persona)) await retirarAvisos(tx, cajaId, deTurno);
  }
}

async function rolDe(tx: Transaction, { roleId }: Persona): Promise<RegistroRol> {
  return (roleId && (await tx.get("roles", roleId))) || {};
}

function atiendeCajas({ activo }: Persona, rol: RegistroRol): boolean {
  return activo !== false && holds(rol, "pos:cerrar");
}

/** Visits, promises and calls to clients. */
async function avisarActividades(tx: Transaction, persona: Persona): Promise<void> {
  const filters = [
    { field: "owner_id", operator: "==", value: persona.id } as const,
    { field: "completada", operator: "==", value: false } as const,
  ];
  const actividades = await tx.query({ collection: "crm_actividades", filters });
  const abiertas = actividades.filter(({ id, data }) => estaAbierta(comoRegistro<CrmActividad>(id, data)));
  if (abiertas.length === 0) return;
  await avisar(tx, persona, ["crm:ver"], {
    titulo: "Actividades sin hacer",
    mensaje: `${nombreDe(persona)} ya no está y deja ${contar(abiertas.length, "actividad", "actividades")} por hacer.`,
    tipo: "ACTIVIDAD",
    refId: persona.id,
  });
}

async function rutasAbiertas(tx: Transaction, { id: entregadorId }: Persona) {
  const filters: FilterOf<"manifiestos_entrega">[] = [
    { field: "entregadorId", operator: "==", value: entregadorId },
    { field: "estado", operator: "in", value: ["ASIGNADO", "EN_CURSO"] },
  ];
  const rutas = await tx.query({ collection: "manifiestos_entrega", filters });
  return rutas.map(({ id, data }) => comoRegistro<ManifiestoEntrega>(id, data));
}

async function avisarRutas(tx: Transaction, persona: Persona): Promise<void> {
  for (const { id, numeroManifiesto = id } of await rutasAbiertas(tx, persona)) {
    await avisar(tx, persona, ["entregas:asignar", "entregas:editar"], {
      titulo: "Ruta sin entregador",
      mensaje: `${nombreDe(persona)} ya no entrega y tiene la ruta ${numeroManifiesto} sin terminar. Dásela a otra persona o ciérrala.`,
      tipo: "MANIFIESTO",
      refId: rutaSinEntregador(id),
    });
  }
}

async function turnosAbiertos(tx: Transaction, persona: Persona) {
  const filters = [{ field: "estado", operator: "==", value: "ABIERTA" } as const];
  const turnos = await tx.query({ collection: "pos_sesiones", filters });
  return turnos
    .map(({ id, data }) => comoRegistro<SesionCaja>(id, data))
    .filter(({ usuarioId }) => usuarioId === persona.id);
}

async function avisarTurnos(tx: Transaction, persona: Persona): Promise<void> {
  for (const { cajaId, cajaNombre = "una caja" } of await turnosAbiertos(tx, persona)) {
    await avisar(tx, persona, ["pos:administrar"], {
      titulo: TURNO_SIN_CAJERO,
      mensaje: `${nombreDe(persona)} ya no atiende y dejó abierto su turno en ${cajaNombre}. Cuenta el efectivo y ciérralo.`,
      tipo: "CIERRE_POR_REVISAR",
      refId: cajaId,
    });
  }
}

async function avisar(
  tx: Transaction,
  { id }: Persona,
  permisos: readonly string[],
  aviso: Aviso,
): Promise<void> {
  notificar(tx, await personalCon(tx, permisos, id), aviso);
}

function nombreDe(persona: Persona): string {
  return resolveUserDisplayName(persona, persona.id);
}
