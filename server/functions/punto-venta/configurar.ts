/*
 * Makes a till or changes the settings of one. The request is filled up with defaults and cut down
 * to the fields a form may set, then laid over the stored till. The result is checked against the
 * accounts, the company's lists and the other active tills, and each check refuses by throwing,
 * ahead of the save. Goals whose terms change get a new version with that save, and at the end an
 * account is kept free for the next till.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import { recordsIn } from "#domain/documents";
import { type Caja, normalizarConfiguracionCaja, sonDenominacionesValidas } from "#domain/punto-venta/caja";
import { MEDIOS_DE_PAGO, porMedio } from "#domain/punto-venta/medios";
import { esMetaValida, METRICAS_META, type MetasCaja, PERIODOS_META } from "#domain/punto-venta/metas";
import { esRegistro } from "#domain/registro";
import { Refusal } from "../../refusal";
import type { Call } from "../function";
import { idOpcional } from "../payload";
import { definirAccion } from "./accion";
import { ADMINISTRAR, type CajaGuardada, confirmar, guardarCaja, leerCaja, leerCajas } from "./caja";
import { leerClienteDeVenta } from "./clienteDeVenta";
import { cuentaActiva, cuentaFueraDeCajones, dejarCuentaLibre, tieneCuentasDeAjuste } from "./cuentas";
import { importePos } from "./esquemas";

const FALTA_LO_PRINCIPAL = "Completa el nombre y la cuenta de efectivo de la caja.";
const REVISA_META = "Revisa las metas de la caja.";
const REVISA_DENOMINACIONES = "Revisa los billetes y monedas: entre 1 y 30 valores distintos.";

const opcion = z.boolean();
/**
 * Null says that no limit is set, which differs from a limit of 0. exigirControl insists on a
 * number where differences have to be approved.
 */
const limite = importePos.nullable();

/**
 * The message stands at each level, so a missing goal, an unknown metric and an amount that is out
 * of range all get the same answer.
 */
export const metaSchema = z
  .object(
    { activo: opcion, metrica: z.enum(METRICAS_META, REVISA_META), meta: z.number(REVISA_META) },
    REVISA_META,
  )
  .refine(esMetaValida, REVISA_META);

/**
 * Keys that are not named here are dropped without an error, and the outcome replaces the stored
 * configuration as a whole. A new setting must therefore be added here too, or it is lost with the
 * next save.
 */
const configuracionSchema = z.object({
  version: z.literal(1),
  facturacion: z.object({ numeracionId: z.string() }),
  metas: z.object({ DIARIO: metaSchema, SEMANAL: metaSchema, MENSUAL: metaSchema }),
  ventas: z.object({
    listaPrecioId: z.string(),
    clientePredeterminadoId: idOpcional,
    categoriasPermitidas: z.array(z.string().trim()),
    descuentosHabilitados: opcion,
    descuentoMaximo: z
      .number("El descuento máximo va de 0 a 100.")
      .min(0, "El descuento máximo va de 0 a 100.")
      .max(100, "El descuento máximo va de 0 a 100."),
    mostrarStock: opcion,
    mostrarImagenes: opcion,
  }),
  pagos: z.object({ ...porMedio(MEDIOS_DE_PAGO, "medio", () => opcion), mixto: opcion }),
  controlCaja: z.object({
    baseSugerida: importePos,
    limiteRetiro: limite,
    diferenciaMaxima: limite,
    conteoApertura: opcion,
    conteoCierre: opcion,
    arqueoCiego: opcion,
    aprobarDiferencias: opcion,
    topeEfectivo: limite,
    denominaciones: z
      .array(z.number(REVISA_DENOMINACIONES), REVISA_DENOMINACIONES)
      .max(30, REVISA_DENOMINACIONES)
      .refine(sonDenominacionesValidas, REVISA_DENOMINACIONES),
    cuadreMedios: opcion,
    relevo: opcion,
    entregaCierre: opcion,
    baseConservar: importePos,
    cuentaEntrega: idOpcional,
    contabilizarDiferencias: opcion,
    cuentaFaltante: idOpcional,
    cuentaSobrante: idOpcional,
    imprimirCierre: opcion,
  }),
  impresion: z.object({
    automatica: opcion,
    copias: z
      .number("Se imprimen entre 1 y 10 copias.")
      .int("Se imprimen entre 1 y 10 copias.")
      .min(1, "Se imprimen entre 1 y 10 copias.")
      .max(10, "Se imprimen entre 1 y 10 copias."),
  }),
});

/**
 * The form sends the register back as it holds it, its cash and its shift included. Only what stands here is taken:
 * the rest is the server's.
 */
const solicitud = z.object({
  cajaId: idOpcional,
  revision: z.number().optional(),
  nombre: z.string(FALTA_LO_PRINCIPAL).trim().min(2, FALTA_LO_PRINCIPAL).max(80, FALTA_LO_PRINCIPAL),
  sede: z.string().trim().max(120, "La sede no puede tener más de 120 caracteres.").default(""),
  bodegaId: idOpcional.transform((bodegaId) => bodegaId || "principal").default("principal"),
  ...porMedio(MEDIOS_DE_PAGO, "cuenta", () => idOpcional.default("")),
  cuentaEfectivo: idOpcional.refine((cuenta) => cuenta !== "", FALTA_LO_PRINCIPAL),
  activa: z.boolean(),
  configuracion: configuracionSchema,
});

/** Makes a register, or changes one while nobody works at it. */
export const configurar = definirAccion("CONFIGURAR", {
  permisos: [ADMINISTRAR],
  // What an older form leaves out has its default.
  solicitud: z.preprocess(
    (recibida) =>
      esRegistro(recibida) ? { ...recibida, configuracion: normalizarConfiguracionCaja(recibida) } : recibida,
    solicitud,
  ),
  async ejecutar(call, { cajaId, revision, ...datos }) {
    const antes = cajaId ? await leerCaja(call, cajaId) : null;
    if (antes) exigirDesocupada(antes, revision);
    // The stored till comes first and the form's fields over it, so what the form may not set,
    // such as the shift or the pending base, stays as it was. cajaId and revision were taken out
    // of datos and can't overwrite anything. A new till starts at 0 and has revision 1 once it is
    // saved.
    const caja: CajaGuardada = { ...(antes ?? { id: randomUUID(), revision: 0 }), ...datos };
    // The till itself is left out, or it would clash with its own drawer at each change. Inactive
    // tills hold no account.
    const otras = (await leerCajas(call)).filter(({ id, activa }) => activa && id !== caja.id);
    await exigirCuentas(call, caja, otras);
    await exigirMaestros(call, caja, antes);
    await exigirControl(call, caja);

    const cambiadas = metasQueCambian(antes?.configuracion.metas, datos.configuracion.metas);
    // A goal that changes goes up by one from its last version, or from 0: the first time it gets
    // 1, then 2. The other periods keep theirs, because the new numbers are spread over the old
    // ones.
    const versiones = cambiadas.map((periodo) => [periodo, (antes?.versionesMetas?.[periodo] ?? 0) + 1]);
    const guardada = await guardarCaja(call, {
      ...caja,
      versionesMetas: { ...antes?.versionesMetas, ...Object.fromEntries(versiones) },
    });
    // Comes after the checks and takes this till in its new state, so the drawer that it has just
    // been given is counted as taken.
    await dejarCuentaLibre(call, [caja, ...otras]);
    return confirmar(call, { caja: guardada });
  },
});

function exigirDesocupada(antes: CajaGuardada, revision: number | undefined): void {
  if (antes.sesionActual) {
    throw new Refusal("failed-precondition", "Cierra el turno antes de cambiar la configuración de la caja.");
  }
  if (antes.relevoPendiente) {
    throw new Refusal(
      "failed-precondition",
      "Hay un relevo pendiente. Recíbelo o cancélalo antes de cambiar la caja.",
    );
  }
  // A request without a revision counts as 0 and is refused for a till that has been saved before.
  // With 2 stored, a form that was opened at 1 is refused as well.
  if ((revision ?? 0) < antes.revision) {
    throw new Refusal("failed-precondition", "La caja cambió mientras la editabas. Ábrela de nuevo.");
  }
}

async function exigirCuentas(call: Call, caja: Caja, otras: readonly Caja[]): Promise<void> {
  for (const { cuenta, tipoDeCuenta } of MEDIOS_DE_PAGO) {
    const codigo = caja[cuenta];
    // An empty code means that this means of payment has no account here, which is allowed. For
    // cash it can't happen: the schema has refused it already.
    if (codigo === "" || (await cuentaActiva(call, codigo, [tipoDeCuenta]))) continue;
    throw new Refusal("failed-precondition", "Selecciona cuentas activas del tipo correcto.");
  }
  // An inactive till may name a drawer that is in use; the clash is looked for once it is to be
  // active. This covers its drawer against the others' accounts, while exigirControl looks at the
  // account it delivers to.
  if (caja.activa && otras.some((otra) => cuentasDeSuEfectivo(otra).includes(caja.cuentaEfectivo))) {
    throw new Refusal("failed-precondition", "Otra caja activa usa esta cuenta de efectivo.");
  }
}

/** Its drawer, and where that is emptied: without it the shift that is open there could deliver nothing at its end. */
function cuentasDeSuEfectivo({ cuentaEfectivo, configuracion: { controlCaja } }: Caja): string[] {
  // The delivery account counts only while delivery is switched on, so a code left over in the
  // settings blocks nobody.
  return controlCaja.entregaCierre ? [cuentaEfectivo, controlCaja.cuentaEntrega] : [cuentaEfectivo];
}

/** What the register names of the company's lists must be there, and in use where it is chosen anew. */
async function exigirMaestros(call: Call, caja: Caja, antes: Caja | null): Promise<void> {
  const { facturacion, ventas } = caja.configuracion;
  const maestros = await call.getMany("configuracion", ["maestroNumeraciones", "listasPrecios"]);
  const exigir = (cumple: boolean, mensaje: string) => {
    if (!cumple) throw new Refusal("failed-precondition", mensaje);
  };
  const bodega = await call.get("inventario_bodegas", caja.bodegaId);
  // A warehouse without the mark counts as active; only an explicit false rules it out.
  const bodegaActiva = bodega !== null && bodega.activa !== false;
  // A till may keep the warehouse it already has, even one that is no longer active, so that its
  // other settings can still be changed. A new till has no earlier one and needs an active
  // warehouse.
  exigir(bodegaActiva || caja.bodegaId === antes?.bodegaId, "Selecciona una bodega activa.");
  const numeracion = recordsIn(maestros.get("maestroNumeraciones")?.numeraciones).find(
    ({ id }) => id === facturacion.numeracionId,
  );
  // Unlike the warehouse, a numbering must carry the mark itself: without activa set to true it is
  // refused. An empty id means that none is chosen.
  exigir(
    facturacion.numeracionId === "" || numeracion?.activa === true,
    "Selecciona una numeración activa para la caja.",
  );
  const listas = recordsIn(maestros.get("listasPrecios")?.items);
  exigir(
    ventas.listaPrecioId === "" || listas.some(({ id }) => id === ventas.listaPrecioId),
    "Selecciona una lista de precios que exista.",
  );
  // The client is read only if one is named. leerClienteDeVenta gives null both for an unknown
  // code and for a client who may not be sold to, so both are refused alike.
  exigir(
    ventas.clientePredeterminadoId === "" ||
      (await leerClienteDeVenta(call, ventas.clientePredeterminadoId)) !== null,
    "Selecciona un cliente de mostrador activo.",
  );
}

async function exigirControl(call: Call, caja: Caja): Promise<void> {
  const control = caja.configuracion.controlCaja;
  // A limit of 0 is a limit and passes; only null is refused.
  if (control.aprobarDiferencias && control.diferenciaMaxima === null) {
    throw new Refusal(
      "failed-precondition",
      "Define la diferencia máxima para que otro supervisor revise lo que la supera.",
    );
  }
  if (control.entregaCierre && !(await cuentaFueraDeCajones(call, caja, control.cuentaEntrega))) {
    throw new Refusal(
      "failed-precondition",
      "Selecciona para la entrega otra cuenta de caja o banco que ninguna caja activa use.",
    );
  }
  // The accounts for shortages and surpluses matter only if differences are posted, so without
  // that they may stay empty.
  if (!control.contabilizarDiferencias) return;
  if (await tieneCuentasDeAjuste(call, control)) return;
  throw new Refusal("failed-precondition", "Selecciona las cuentas de faltantes y de sobrantes.");
}

/** Goals that count anew: sales made before a goal was set are none of its sales. */
function metasQueCambian(antes: MetasCaja | undefined, despues: MetasCaja) {
  // A goal that is off changes only by having been on before. One that is on changes if it was off
  // or missing, or if its metric or amount differs. Raising an active goal from 10 to 20 counts
  // anew; saving it untouched does not, nor does editing the amount of a goal that stays off.
  return PERIODOS_META.filter((periodo) => {
    const [vieja, nueva] = [antes?.[periodo], despues[periodo]];
    if (!nueva.activo) return vieja?.activo === true;
    return !vieja?.activo || vieja.metrica !== nueva.metrica || vieja.meta !== nueva.meta;
  });
}
