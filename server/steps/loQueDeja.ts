import { estaAbierta } from "#domain/actividades/agenda";
import type { FilterOf } from "#domain/colecciones";
import type { Fields } from "#domain/documents";
import { puedeLlevarRutas } from "#domain/entregas/entregador";
import type { ManifiestoEntrega } from "#domain/entregas/registros";
import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import { contar } from "#domain/numero";
import { holds, type RegistroRol } from "#domain/permisos/permisos";
import { leerAcceso } from "#domain/punto-venta/accesos";
import type { SesionCaja } from "#domain/punto-venta/turno";
import { comoRegistro } from "#domain/registro";
import type { CrmActividad } from "#domain/visitas/registros";
import type { Transaction } from "../documents/transaction";
import { rutaSinEntregador } from "./manifiestos";
import { type Aviso, notificar, personalCon, retirarAvisos } from "./notificar";

type Persona = Usuario & { id: string };

const TURNO_SIN_CAJERO = "Turno sin cajero";

interface Puesto {
  persona: Persona;
  rol: RegistroRol;
}

/** What somebody has in hand, whether he can end it, and who is told when he can't any more. */
interface Tarea {
  puede: (puesto: Puesto) => boolean;
  avisar: (tx: Transaction, persona: Persona) => Promise<void>;
  retirar: (tx: Transaction, persona: Persona) => Promise<void>;
}

const TAREAS: readonly Tarea[] = [
  {
    puede: ({ persona }) => persona.activo !== false,
    avisar: avisarActividades,
    // What he has been given to do himself he still has to hear.
    retirar: (tx, { id }) => retirarAvisos(tx, id, ({ userId }) => userId !== id),
  },
  {
    puede: ({ persona, rol }) => puedeLlevarRutas(persona, rol),
    avisar: avisarRutas,
    async retirar(tx, persona) {
      for (const { id } of await rutasAbiertas(tx, persona)) await retirarAvisos(tx, rutaSinEntregador(id));
    },
  },
  {
    puede: atiendeCajas,
    avisar: avisarTurnos,
    async retirar(tx, persona) {
      // A count that went wrong there still waits for a supervisor.
      const deTurno = ({ titulo }: Fields) => titulo === TURNO_SIN_CAJERO;
      for (const { cajaId } of await turnosAbiertos(tx, persona)) await retirarAvisos(tx, cajaId, deTurno);
    },
  },
];

/**
 * Tells those who can go on with it what somebody leaves undone who can't end it any more: the goods and the money of a
 * route or of a till are in his hands. Once he can again, whoever still reads that would take it from him.
 */
export async function seguirPersona(tx: Transaction, antes: Persona, ahora: Persona): Promise<void> {
  await seguirPuesto(
    tx,
    { persona: antes, rol: await rolDe(tx, antes) },
    { persona: ahora, rol: await rolDe(tx, ahora) },
  );
}

/** The same for all who have a role, when it grants something else than before. */
export async function seguirRol(
  tx: Transaction,
  roleId: string,
  antes: RegistroRol,
  ahora: RegistroRol,
): Promise<void> {
  const filters = [{ field: "roleId", operator: "==", value: roleId } as const];
  for (const { id, data } of await tx.query({ collection: "usuarios", filters })) {
    const persona = comoRegistro<Usuario>(id, data);
    await seguirPuesto(tx, { persona, rol: antes }, { persona, rol: ahora });
  }
}

async function seguirPuesto(tx: Transaction, antes: Puesto, ahora: Puesto): Promise<void> {
  for (const { puede, avisar, retirar } of TAREAS) {
    const [podia, podra] = [puede(antes), puede(ahora)];
    if (podia && !podra) await avisar(tx, ahora.persona);
    if (podra && !podia) await retirar(tx, ahora.persona);
  }
}

async function rolDe(tx: Transaction, { roleId }: Persona): Promise<RegistroRol> {
  return (roleId && (await tx.get("roles", roleId))) || {};
}

/** A cashier whose access to the tills is switched off doesn't come in any more; who sets them up does. */
function atiendeCajas({ persona: { activo, accesoPos }, rol }: Puesto): boolean {
  const entra = leerAcceso(accesoPos).activo || holds(rol, "pos:administrar");
  return activo !== false && entra && holds(rol, "pos:cerrar");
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
