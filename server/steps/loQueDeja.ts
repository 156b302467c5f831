import type { FilterOf } from "#domain/colecciones";
import { type Fields, sameValue } from "#domain/documents";
import type { ManifiestoEntrega } from "#domain/entregas/registros";
import { type Encargo, encargosDe, puedeRecibir } from "#domain/identidad/encargos";
import { resolveUserDisplayName, type Usuario } from "#domain/identidad/usuario";
import { contar, enCifras } from "#domain/numero";
import type { SesionCaja } from "#domain/punto-venta/turno";
import { comoRegistro } from "#domain/registro";
import type { Transaction } from "../documents/transaction";
import { rutaSinEntregador } from "./manifiestos";
import { type Aviso, notificar, personalCon, retirarAvisos } from "./notificar";
import { agendaAbierta, visitasSinMercaderista } from "./visitas";

type Persona = Usuario & { id: string };

const TURNO_SIN_CAJERO = "Turno sin cajero";

/** Who is told when somebody can't end any more what he has in hand of a kind of work. */
interface Relevo {
  avisar: (tx: Transaction, persona: Persona) => Promise<void>;
  retirar: (tx: Transaction, persona: Persona) => Promise<void>;
}

const RELEVOS: Readonly<Record<Encargo, Relevo>> = {
  ACTIVIDADES: {
    avisar: avisarActividades,
    // What he has been given to do himself he still has to hear.
    retirar: (tx, { id }) => retirarAvisos(tx, id, ({ userId }) => userId !== id),
  },
  VISITAS: {
    avisar: avisarVisitas,
    retirar: (tx, { id }) => retirarAvisos(tx, visitasSinMercaderista(id)),
  },
  RUTAS: {
    avisar: avisarRutas,
    async retirar(tx, persona) {
      for (const { id } of await rutasAbiertas(tx, persona)) await retirarAvisos(tx, rutaSinEntregador(id));
    },
  },
  TURNOS: {
    avisar: avisarTurnos,
    async retirar(tx, persona) {
      // A count that went wrong there still waits for a supervisor.
      const deTurno = ({ titulo }: Fields) => titulo === TURNO_SIN_CAJERO;
      for (const { cajaId } of await turnosAbiertos(tx, persona)) await retirarAvisos(tx, cajaId, deTurno);
    },
  },
};

/**
 * Notes what these people, and all who have one of these roles, can be given to do from now on. Where somebody can't end what
 * he has begun any more, those who can take over are told: he may have the goods of a route in his hands, or the money of a
 * till. Once he can again, that message is withdrawn, or somebody would take his work from him.
 */
export async function anotarEncargos(
  tx: Transaction,
  personas: Iterable<string>,
  roles: Iterable<string> = [],
): Promise<void> {
  const ids = new Set(personas);
  for (const roleId of roles) {
    const filters = [{ field: "roleId", operator: "==", value: roleId } as const];
    for (const { id } of await tx.query({ collection: "usuarios", filters })) ids.add(id);
  }
  const cambios: CambioDeEncargos[] = [];
  for (const id of ids) cambios.push(...(await anotarEncargosDe(tx, id)));
  // Only now is it known who can take over: a colleague may have lost the same right.
  for (const { persona, antes, ahora } of cambios) {
    for (const encargo of antes) if (!ahora.includes(encargo)) await RELEVOS[encargo].avisar(tx, persona);
    for (const encargo of ahora) if (!antes.includes(encargo)) await RELEVOS[encargo].retirar(tx, persona);
  }
}

interface CambioDeEncargos {
  persona: Persona;
  antes: readonly Encargo[];
  ahora: readonly Encargo[];
}

/** Answers what changed, if anybody has to hear of it. */
async function anotarEncargosDe(tx: Transaction, id: string): Promise<CambioDeEncargos[]> {
  const guardada = await tx.get("usuarios", id);
  if (!guardada) return [];
  const persona = comoRegistro<Usuario>(id, guardada);
  const rol = persona.roleId ? await tx.get("roles", persona.roleId) : null;
  const { encargos: antes } = persona;
  const ahora = encargosDe(persona, rol ?? {});
  if (sameValue(antes, ahora)) return [];
  tx.update("usuarios", id, { encargos: ahora });
  // Somebody new has lost nothing, and of an older profile nobody knows what it could be given before.
  return antes ? [{ persona, antes, ahora }] : [];
}

/** Promises and calls to clients. */
async function avisarActividades(tx: Transaction, persona: Persona): Promise<void> {
  const { length } = (await agendaAbierta(tx, persona.id)).otras;
  if (length === 0) return;
  await avisar(tx, persona, ["crm:ver"], {
    titulo: "Actividades sin hacer",
    mensaje: `${nombreDe(persona)} ya no está y deja ${contar(length, "actividad", "actividades")} por hacer.`,
    tipo: "ACTIVIDAD",
    refId: persona.id,
  });
}

async function avisarVisitas(tx: Transaction, persona: Persona): Promise<void> {
  const { length } = (await agendaAbierta(tx, persona.id)).visitas;
  if (length === 0) return;
  await avisar(tx, persona, ["visitas:editar"], {
    titulo: "Visitas sin mercaderista",
    mensaje: `${nombreDe(persona)} ya no hace visitas y tiene ${enCifras(length)} por hacer. ${length === 1 ? "Asígnala" : "Asígnalas"} a otra persona.`,
    tipo: "VISITA_SOLICITADA",
    refId: visitasSinMercaderista(persona.id),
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

/** Who counts and closes the shift of somebody else: he may set up the tills, and close his own. */
export async function quienesCierranTurnos(tx: Transaction, menos: string): Promise<string[]> {
  const supervisores = await tx.getMany("usuarios", await personalCon(tx, ["pos:administrar"], menos));
  return [...supervisores]
    .filter(([id, data]) => puedeRecibir(comoRegistro<Usuario>(id, data), "TURNOS"))
    .map(([id]) => id);
}

async function avisarTurnos(tx: Transaction, persona: Persona): Promise<void> {
  for (const { cajaId, cajaNombre = "una caja" } of await turnosAbiertos(tx, persona)) {
    notificar(tx, await quienesCierranTurnos(tx, persona.id), {
      titulo: TURNO_SIN_CAJERO,
      mensaje: `${nombreDe(persona)} ya no atiende y dejó abierto su turno en ${cajaNombre}. Cuenta el efectivo y ciérralo.`,
      tipo: "TURNO_POR_CERRAR",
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
