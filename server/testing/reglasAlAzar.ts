/*
 * Draws one change of the rules at random and hands it back as a name and a function that carries
 * it out on a running company. Most changes first read what is stored, then flip it or send it
 * back altered, so that repeated draws go back and forth instead of drifting away. Where a record
 * carries a revision or version, the one just read goes along with the request. The changes go out
 * as the admin or the supervisor, except the night's jobs, which work on the store directly.
 */
import { randomUUID } from "node:crypto";
import type { azarCon } from "#domain/azar";
import type { Cliente } from "#domain/clientes/cliente";
import { recordsIn, versionOf } from "#domain/documents";
import { ofertaPosNueva } from "#domain/punto-venta/ofertaEditada";
import type { MovimientoCaja } from "#domain/punto-venta/turno";
import { comoRegistro } from "#domain/registro";
import { RuleFailure } from "#domain/ruleFailure";
import { idDePlan } from "#domain/rutas/planVendedor";
import { CUENTAS_DEL_MOSTRADOR } from "#domain/tesoreria/registros";
import { diaEnBogota, sumarDias } from "#domain/tiempo";
import { avisarFidelizacion } from "../jobs/avisarFidelizacion";
import { recordarCobros } from "../jobs/recordarCobros";
import { serverTime } from "../serverClock";
import type { Mostrador } from "./mostrador";
import { oneOf } from "./randomRecords";
import { signInAgain } from "./testCompany";

type Azar = ReturnType<typeof azarCon>;

/** What the office changes of the rules by which others work, while they do. */
const CAMBIOS_DE_REGLAS = {
  apagarPersona,
  cambiarDeTrabajo,
  configurarCaja,
  corregirEfectivo,
  cambiarOfertaDeCaja,
  retirarDeLaCaja,
  cambiarListasDePrecios,
  cambiarNumeraciones,
  planearRuta,
  inscribirCliente,
  quitarCredito,
  trabajarDeNoche,
} satisfies { [que: string]: (empresa: Mostrador, azar: Azar) => Promise<unknown> };

export function cambioDeReglasAlAzar(
  empresa: Mostrador,
  azar: Azar,
): [que: string, hacer: () => Promise<unknown>] {
  const [que, hacer] = oneOf(azar, Object.entries(CAMBIOS_DE_REGLAS));
  // Which change it is has been drawn by now; its details are drawn only when the function runs,
  // from the same `azar`.
  return [que, () => hacer(empresa, azar)];
}

const TRABAJOS = {
  vera: "vendedor",
  ener: "entregador",
  mera: "mercaderista",
  caro: "cajero",
} as const;
const PERSONAS = ["vera", "ener", "mera", "caro"] as const;

const cambiarPersona = (
  { writeAs, admin }: Mostrador,
  id: string,
  data: { activo?: boolean; roleId?: string },
) => writeAs(admin, { type: "update", collection: "usuarios", id, data });

/** One at a time is switched off by mistake, and missed soon. */
async function apagarPersona(empresa: Mostrador, azar: Azar): Promise<void> {
  const { store, vendedora, entregador, mercaderista, cajera } = empresa;
  // Whoever is found switched off comes back before anybody else is switched off, so this leaves
  // at most one of the four out at a time.
  for (const persona of [vendedora, entregador, mercaderista, cajera]) {
    const { activo } = await empresa.read("usuarios", persona.userId);
    if (activo !== false) continue;
    await cambiarPersona(empresa, persona.userId, { activo: true });
    // Only after the switch back on: the old token gets a session again, so callers can go on
    // using the same person.
    return signInAgain(store, persona);
  }
  await cambiarPersona(empresa, oneOf(azar, PERSONAS), { activo: false });
}

async function cambiarDeTrabajo(empresa: Mostrador, azar: Azar): Promise<void> {
  for (const id of PERSONAS) {
    const { roleId } = await empresa.read("usuarios", id);
    // The first person found in another job returns to his own, and nothing else happens in that
    // call.
    if (roleId !== TRABAJOS[id]) return cambiarPersona(empresa, id, { roleId: TRABAJOS[id] });
  }
  // One draw in four hits the job that the person already has, and changes nothing.
  await cambiarPersona(empresa, oneOf(azar, PERSONAS), { roleId: oneOf(azar, Object.values(TRABAJOS)) });
}

async function configurarCaja({ store, operar, supervisora }: Mostrador, azar: Azar): Promise<unknown> {
  const { id, data } = oneOf(azar, await store.query({ collection: "pos_cajas" }));
  const caja = comoRegistro(id, data);
  const { controlCaja } = caja.configuracion;
  // These accounts are sent only along with the switch for posting differences.
  const ajustes = {
    cuentaFaltante: CUENTAS_DEL_MOSTRADOR.faltantes,
    cuentaSobrante: CUENTAS_DEL_MOSTRADOR.sobrantes,
  };
  // Each choice flips one switch from its stored state, so drawing it again turns it back.
  const otroControl = oneOf(azar, [
    { relevo: !controlCaja.relevo },
    { arqueoCiego: !controlCaja.arqueoCiego },
    { ...ajustes, contabilizarDiferencias: !controlCaja.contabilizarDiferencias },
  ]);
  // The whole register is sent back, with its settings spread at each level, so that only the
  // drawn switch and the warehouse differ.
  return operar(supervisora, {
    ...caja,
    accion: "CONFIGURAR",
    cajaId: id,
    bodegaId: oneOf(azar, ["principal", "norte"]),
    configuracion: { ...caja.configuracion, controlCaja: { ...controlCaja, ...otroControl } },
  });
}

/** An amount in or out had a zero too many, or was none at all. */
async function corregirEfectivo({ store, operar, supervisora }: Mostrador, azar: Azar): Promise<unknown> {
  // Those of earlier shifts can't be corrected any more.
  const orderBy = { field: "fecha", direction: "asc" } as const;
  const movimientos = await store.query({ collection: "pos_movimientos", orderBy });
  const tipos = oneOf(azar, [["INGRESO", "RETIRO"], ["APERTURA"], ["CIERRE"]]);
  // Entries that correct another one are passed over.
  const deEfectivo = movimientos
    .map(({ id, data }) => comoRegistro<MovimientoCaja>(id, data))
    .filter(({ tipo, corrige }) => tipos.includes(tipo) && !corrige);
  const { id: movimientoId, cajaId, importe = 0 } = ultimoDe(deEfectivo, azar);
  // For an entry of 2000 the choices are 0, 500, 2000 and 2500, so a correction may also leave the
  // amount as it was.
  const solicitud = {
    cajaId,
    movimientoId,
    importe: oneOf(azar, [0, 500, importe, importe + 500]),
    motivo: "Mal tecleado",
  };
  return operar(supervisora, { accion: "CORREGIR", ...solicitud });
}

function ultimoDe<Uno>(lista: readonly Uno[], azar: Azar): Uno {
  // One of the last three. In a list with a single entry, two draws of three reach past its start
  // and end in the refusal below.
  const uno = lista.at(-1 - azar(3));
  if (!uno) throw new RuleFailure("No hay nada que corregir.");
  return uno;
}

async function cambiarOfertaDeCaja({ store, operar, supervisora }: Mostrador, azar: Azar): Promise<unknown> {
  const { id, data } = oneOf(azar, await store.query({ collection: "pos_ofertas" }));
  // The defaults of a new offer come first, so that the fields after them win. The percentage runs
  // from 5 to 14, and two draws of three leave the offer active.
  return operar(supervisora, {
    ...ofertaPosNueva(serverTime()),
    accion: "GUARDAR_OFERTA_POS",
    id,
    revision: data.revision ?? 0,
    nombre: data.nombre ?? id,
    skus: ["ARROZ"],
    porcentaje: 5 + azar(10),
    activo: azar(3) > 0,
  });
}

async function retirarDeLaCaja({ store, operar, supervisora }: Mostrador, azar: Azar): Promise<unknown> {
  const sku = oneOf(azar, ["ARROZ", "JABON"]);
  // A product that isn't in the catalogue yet is sent with revision 0.
  const revision = (await store.get("pos_catalogo", sku))?.revision;
  return operar(supervisora, {
    accion: "GUARDAR_PRODUCTO_POS",
    id: sku,
    sku,
    minimo: 1,
    imagenUrl: "",
    activo: azar(3) > 0,
    revision: typeof revision === "number" ? revision : 0,
  });
}

async function cambiarListasDePrecios({ store, writeAs, admin }: Mostrador, azar: Azar): Promise<void> {
  const id = "listasPrecios";
  const guardadas = recordsIn((await store.get("configuracion", id))?.items);
  const otra = { id: `lista-${2 + azar(3)}`, nombre: `Otra ${azar(1_000)}`, activa: true };
  // With more than two lists one is taken out at random, otherwise one is added: two become three,
  // and three become two.
  const items = guardadas.length > 2 ? guardadas.toSpliced(azar(guardadas.length), 1) : [...guardadas, otra];
  await writeAs(admin, { type: "merge", collection: "configuracion", id, data: { items } });
}

/** A second one is switched on in place of the first, and off again. */
async function cambiarNumeraciones({ store, writeAs, admin }: Mostrador): Promise<void> {
  const id = "maestroNumeraciones";
  const [primera, segunda] = recordsIn((await store.get("configuracion", id))?.numeraciones);
  // The stored second numbering is spread last, so its own prefix and next number win over these
  // defaults, which only serve the first time.
  const nueva = { id: "nv", prefijo: "NV", siguienteNum: 1, ...segunda };
  // Exactly one of the two is active. Without a second one, the first goes off and the new one on;
  // the next call finds the second active and turns both round.
  const numeraciones = [
    { ...primera, activa: segunda?.activa === true },
    { ...nueva, activa: segunda?.activa !== true },
  ];
  await writeAs(admin, { type: "merge", collection: "configuracion", id, data: { numeraciones } });
}

async function planearRuta({ store, call, admin }: Mostrador, azar: Azar): Promise<unknown> {
  // Today or one of the two days after it, by the calendar of Bogotá.
  const dia = sumarDias(diaEnBogota(serverTime()), azar(3));
  const guardada = await store.get("rutas", idDePlan("vera", dia, "NORMAL"));
  // Version 0 stands for a day that has no plan yet.
  const dias = [{ dia, version: guardada ? versionOf(guardada) : 0 }];
  // From all three customers (0 drawn) down to an empty plan (3 drawn).
  const clientes = ["C1", "C2", "C3"].slice(azar(4));
  const plan = { vendedorId: "vera", tipo: "NORMAL", dias, clientes, anteriores: [] };
  return call(admin, "planearRutaVendedor", { requestId: randomUUID(), ...plan });
}

function inscribirCliente({ call, admin }: Mostrador, azar: Azar): Promise<unknown> {
  const solicitud = {
    clienteId: oneOf(azar, ["C1", "C2", "CREDITO"]),
    programaId: oneOf(azar, ["p1", "p2"]),
  };
  return call(admin, "inscribirClienteFidelizacion", solicitud);
}

/** Somebody who owes something buys no more on credit, and soon does again. */
async function quitarCredito({ read, call, admin }: Mostrador, azar: Azar): Promise<unknown> {
  const clienteId = "CREDITO";
  const { creditoConfiguracion } = comoRegistro<Cliente>(clienteId, await read("clientes", clienteId));
  // A customer without credit settings counts as switched off at version 0, so the first call
  // switches credit on.
  const { version = 0, habilitado = false } = creditoConfiguracion ?? {};
  // The limit runs from 100,000 to 900,000 and the term from 1 to 30 days, drawn anew even when
  // credit is switched off.
  const solicitud = {
    clienteId,
    habilitado: !habilitado,
    cupo: 100_000 * (1 + azar(9)),
    dias: 1 + azar(30),
    version,
  };
  return call(admin, "configurarCreditoCliente", solicitud);
}

async function trabajarDeNoche({ store }: Mostrador): Promise<void> {
  // One job after the other, each with the server time at its own start; nothing is drawn here.
  await recordarCobros(store, serverTime());
  await avisarFidelizacion(store, serverTime());
}
