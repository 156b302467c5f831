/*
 * The tests drive the till's operations from opening to closing against one counter that the whole
 * file shares, and compare the answers with the stored records, the journal's entries and the
 * unread notices. Each test works on registers made for it, so amounts, counts and notices of one
 * don't reach another. The people, the server's clock and the store are common to all, so a test
 * that changes a colleague or the clock sets it back. Expected amounts follow from the base, the
 * cash moved and the sales, with rice at 2,000 a unit. Once everything has run, the relations
 * between all stored records are checked together.
 */
import { randomUUID } from "node:crypto";
import { afterAll, expect, test } from "vitest";
import type { ControlCaja } from "#domain/punto-venta/caja";
import type { PagoEnviado, ResultadoPuntoVenta } from "#domain/punto-venta/funciones";
import { MEDIOS_DE_PAGO } from "#domain/punto-venta/medios";
import { CUENTAS_DEL_MOSTRADOR } from "#domain/tesoreria/registros";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { serverTime } from "../../serverClock";
import { forThisFile } from "../../testing/forThisFile";
import {
  type CambiosDeCaja,
  DERECHOS_DE_CAJERO,
  enEfectivo,
  type Mostrador,
  openMostrador,
  unaVenta,
} from "../../testing/mostrador";
import { moveServerClock } from "../../testing/moveServerClock";
import { porLeer } from "../../testing/porLeer";
import { saldosDeCuentas } from "../../testing/saldoDeCuenta";
import type { Person } from "../../testing/testCompany";

/**
 * Numbers the registers of this file. Code and name of the cash account come from it, so no two
 * registers share an account and a balance can be read for one till alone.
 */
let cuentas = 0;
const tienda = await forThisFile(openMostrador);
// Runs after the last test, on everything the tests have left in the store. A record that points
// to nothing fails the file here even where each test has passed.
afterAll(async () => expect(await relacionesRotas(tienda.store)).toEqual([]));

/** A register with a drawer of its own. */
async function unaCajaNueva(datos: CambiosDeCaja = {}): Promise<string> {
  // Counted up before the code is built, so the first register gets the account 11991 and the
  // second 11992. The account is written before the register that names it is configured.
  cuentas += 1;
  const codigo = `1199${cuentas}`;
  await tienda.write("tesoreria_cuentas", codigo, { codigo, nombre: codigo, tipo: "CAJA", activa: true });
  // What a test passes comes last and wins over the defaults: one test takes the account for cards
  // away like this, others bring their own rules for the count.
  return tienda.configurar({ nombre: `Caja ${cuentas}`, cuentaEfectivo: codigo, ...datos });
}

/**
 * Never accepts a handover. A test in which a shift is received from somebody else has to send
 * ABRIR itself.
 */
const abrir = (cajaId: string, base = 50_000, quien = tienda.cajera) =>
  tienda.operar(quien, { accion: "ABRIR", cajaId, base, aceptarRelevo: false });

/**
 * With these defaults the count carries no observation, so it closes a shift where the count is
 * exact and the till isn't counted blind; otherwise the server asks for one. The extra fields come
 * last and may replace a default or add to them, such as a corrected base or the amounts verified
 * at the bank.
 */
const cerrar = (cajaId: string, contado: number, campos: object = {}, quien = tienda.cajera) =>
  tienda.operar(quien, {
    accion: "CERRAR",
    cajaId,
    contado,
    observacion: "",
    paraRelevo: false,
    baseConservar: 0,
    ...campos,
  });

/** What the treasury's journal has entered for a movement of a register: [receives, gives, pesos]. */
async function asientosDe(documentoId: string | undefined): Promise<unknown[]> {
  const asientos = await tienda.store.query({
    collection: "tesoreria_movimientos",
    filters: [{ field: "documentoId", operator: "==", value: documentoId ?? "" }],
  });
  // Sorted without a comparator, so the rows are compared as text and the store's order doesn't
  // matter. Expected lists have to be written in that order: a row that begins with 1110 stands
  // before one that begins with 1199.
  return asientos.map(({ data }) => [data.cuentaDebe, data.cuentaHaber, data.importe]).sort();
}

/** What people have still to read about a till or a shift. */
const avisosDe = (refId: string) => porLeer(tienda.store, { refId });

test("a till and a shift that are older than a means of payment go on selling", async () => {
  const cajaId = await unaCajaNueva();
  const { cambios } = await abrir(cajaId);
  // Reads the whole record and writes it back without the named fields, which leaves it as it
  // would be had they never existed. The shift is opened first, for opening would need a complete
  // till and creates the record that is stripped here.
  const olvidar = async (collection: string, id: string, ...campos: string[]) => {
    const guardado = Object.entries((await tienda.store.get(collection, id)) ?? {});
    await tienda.write(
      collection,
      id,
      Object.fromEntries(guardado.filter(([campo]) => !campos.includes(campo))),
    );
  };
  await olvidar("pos_sesiones", cambios?.sesion?.id ?? "", "tarjeta", "devolucionesTarjeta");
  await olvidar("pos_cajas", cajaId, "cuentaTarjeta");
  // The payment lacks the card as well, as a page that doesn't know of it would send it. The type
  // demands the field, hence the cast below.
  const { tarjeta: _tarjeta, ...pago } = enEfectivo(2_000);
  const vendida = await tienda.operar(tienda.cajera, {
    accion: "VENDER",
    cajaId,
    listaPrecioId: "lista-1",
    items: [unaVenta("ARROZ", 1)],
    pago: pago as PagoEnviado,
  });
  // Fields that the stored shift lacks come back as 0 and not as undefined or NaN, which would
  // spoil the sums of the count. The close after this proves it: 50,000 + 2,000 is 52,000, and
  // without an observation any difference would be refused.
  expect(vendida.cambios?.sesion).toMatchObject({ efectivo: 2_000, tarjeta: 0, devolucionesTarjeta: 0 });
  await cerrar(cajaId, 52_000);
});

test("a cashier's day: base, cash in and out, a sale, and a close to the peso", async () => {
  const cajaId = await unaCajaNueva();
  const { cambios } = await abrir(cajaId);
  expect(cambios?.sesion).toMatchObject({ estado: "ABIERTA", base: 50_000, efectivo: 0, arqueoCiego: false });
  expect(cambios?.caja).toMatchObject({ sesionActual: cambios?.sesion?.id, basePendiente: null });
  expect(cambios?.movimiento).toMatchObject({ tipo: "APERTURA", importe: 50_000, usuarioNombre: "caro" });

  // The blanks around the reason are there on purpose: the answer must bring it back trimmed.
  const mover = (tipo: "INGRESO" | "RETIRO", importe: number) =>
    tienda.operar(tienda.cajera, {
      accion: "MOVIMIENTO",
      cajaId,
      tipo,
      importe,
      motivo: " Cambio ",
      contrapartida: "1110",
    });
  const ingreso = await mover("INGRESO", 20_000.5);
  expect(ingreso.cambios?.movimiento).toMatchObject({ motivo: "Cambio", importe: 20_000.5 });
  const cajon = ingreso.cambios?.caja?.cuentaEfectivo;
  // Cash that comes in debits the drawer's own account and credits the account it came from. A
  // withdrawal goes the other way round.
  expect(await asientosDe(ingreso.cambios?.movimiento?.id)).toEqual([[cajon, "1110", 20_000.5]]);
  // The drawer holds 50,000 + 20,000.50 = 70,000.50, so this asks for one cent too many. It shows
  // that fractions of a peso are compared exactly, and the refused withdrawal must leave no trace
  // in the close below.
  await expect(mover("RETIRO", 70_000.51)).rejects.toThrow("No hay suficiente efectivo en la caja.");
  await mover("RETIRO", 30_000);

  await tienda.operar(tienda.cajera, {
    accion: "VENDER",
    cajaId,
    listaPrecioId: "lista-1",
    items: [unaVenta("ARROZ", 3)],
    pago: enEfectivo(6_000, { entregado: 10_000 }),
  });
  // After the withdrawal 40,000.50 are left, and the sale adds 6,000: of the 10,000 handed over,
  // 4,000 went back as change and don't count. That makes 46,000.50, and a second close finds no
  // open shift.
  const cierre = await cerrar(cajaId, 46_000.5);
  expect(cierre.cambios?.sesion).toMatchObject({
    estado: "CERRADA",
    esperado: 46_000.5,
    contado: 46_000.5,
    diferencia: 0,
    closedByNombre: "caro",
  });
  expect(cierre.cambios?.caja).toMatchObject({ sesionActual: null, ultimoCierre: { esperado: 46_000.5 } });
  await expect(cerrar(cajaId, 0)).rejects.toThrow("Esta caja no tiene un turno abierto.");
});

test("a till belongs to who opened it; a supervisor may count in her place, but not sell", async () => {
  const cajaId = await unaCajaNueva();
  await abrir(cajaId);
  await expect(abrir(cajaId, 0, tienda.otraCajera)).rejects.toThrow("Esta caja ya tiene un turno abierto.");
  // The supervisor is tried as well, since her rights over the till don't let her sell in somebody
  // else's shift.
  for (const ajena of [tienda.otraCajera, tienda.supervisora]) {
    const vendida = tienda.operar(ajena, {
      accion: "VENDER",
      cajaId,
      listaPrecioId: "lista-1",
      items: [unaVenta("JABON", 1)],
      pago: enEfectivo(1_500),
    });
    await expect(vendida).rejects.toThrow("Caja ocupada por otro cajero.");
  }
  // Another cashier learns that the till is taken but gets no shift with it, while the supervisor
  // below is shown whose it is.
  const suya = await tienda.operar(tienda.otraCajera, { accion: "ESTADO", cajaId });
  expect(suya).toMatchObject({ cajaId, ocupada: true, sesion: null });
  expect(await tienda.operar(tienda.supervisora, { accion: "ESTADO", cajaId })).toMatchObject({
    sesion: { usuarioNombre: "caro" },
  });
  await expect(cerrar(cajaId, 50_000, {}, tienda.otraCajera)).rejects.toThrow("Caja ocupada");
  const cierre = await cerrar(cajaId, 50_000, {}, tienda.supervisora);
  // The shift stays with the cashier who opened it, and the close names who counted. Both have to
  // be kept apart, since later rules ask for one or the other.
  expect(cierre.cambios?.sesion).toMatchObject({ usuarioNombre: "caro", closedByNombre: "sara" });
});

test("who counts blind learns nothing of what should be there, in no answer and in no list", async () => {
  const cajaId = await unaCajaNueva({ configuracion: { controlCaja: { arqueoCiego: true } } });
  await abrir(cajaId);
  const vendida = await tienda.operar(tienda.cajera, {
    accion: "VENDER",
    cajaId,
    listaPrecioId: "lista-1",
    items: [unaVenta("ARROZ", 1)],
    pago: enEfectivo(2_000),
  });
  const ocultos = ["efectivo", "totalVentas", "esperado", "diferencia", "cuadres", "devolucionesEfectivo"];
  // The records come out of optional chains and lookups in lists. The first check makes an absent
  // record fail for being absent, since it couldn't show that anything was hidden.
  const exigirCiego = (registro: object | null | undefined) => {
    expect(registro).toBeTruthy();
    for (const campo of ocultos) expect(registro).not.toHaveProperty(campo);
  };
  exigirCiego(vendida.cambios?.sesion);
  // 52,000 is exactly what should be there, and the observation is demanded all the same. Were it
  // asked for only where there is a difference, going without it would tell the cashier that her
  // count was right.
  await expect(cerrar(cajaId, 52_000)).rejects.toThrow("Escribe la observación del arqueo.");
  const cierre = await cerrar(cajaId, 51_000, { observacion: "Conté dos veces" });
  exigirCiego(cierre.cambios?.sesion);
  exigirCiego(cierre.cambios?.movimiento);
  exigirCiego(cierre.cambios?.caja?.ultimoCierre);
  const estado = await tienda.operar(tienda.cajera, { accion: "ESTADO", cajaId });
  exigirCiego(estado.movimientos.find(({ tipo }) => tipo === "CIERRE"));
  exigirCiego(estado.cajas.find(({ id }) => id === cajaId)?.ultimoCierre);

  const vista = await tienda.operar(tienda.supervisora, { accion: "ESTADO", cajaId });
  // The figures are hidden from her but not lost: the supervisor sees 50,000 + 2,000 expected
  // against 51,000 counted, so 1,000 are missing.
  expect(vista.movimientos[0]).toMatchObject({ tipo: "CIERRE", esperado: 52_000, diferencia: -1_000 });
});

test("who counts blind can't find out by withdrawals or refunds what should be there", async () => {
  const cajaId = await unaCajaNueva({ configuracion: { controlCaja: { arqueoCiego: true } } });
  await abrir(cajaId);
  const { pedidoId } = await tienda.operar(tienda.cajera, {
    accion: "VENDER",
    cajaId,
    listaPrecioId: "lista-1",
    items: [unaVenta("ARROZ", 3)],
    pago: enEfectivo(6_000),
  });
  // The drawer should hold 56,000, yet the cashier may take 60,000 and then refund 6,000, which
  // brings it to -10,000. A refusal would tell her how much is expected. The supervisor sees the
  // figures anyway, so she is refused even a single peso.
  const retirar = (importe: number, quien = tienda.cajera) =>
    tienda.operar(quien, {
      accion: "MOVIMIENTO",
      cajaId,
      tipo: "RETIRO",
      importe,
      motivo: "Al banco",
      contrapartida: "1110",
    });
  // Some colleague's notes lie there, too.
  await retirar(60_000);
  const devolucion = { cajaId, pedidoId, motivo: "Salió malo", confirmarReembolso: true } as const;
  await tienda.operar(tienda.cajera, { accion: "DEVOLVER", ...devolucion });
  await expect(retirar(1, tienda.supervisora)).rejects.toThrow("No hay suficiente efectivo en la caja.");
  await cerrar(cajaId, 5_000, { observacion: "Contado" });
  const { movimientos } = await tienda.operar(tienda.supervisora, { accion: "ESTADO", cajaId });
  // What is expected may be negative on a till that is counted blind: 5,000 counted against
  // -10,000 gives a difference of 15,000, not one cut off at zero.
  expect(movimientos[0]).toMatchObject({ tipo: "CIERRE", esperado: -10_000, diferencia: 15_000 });
});

test("a base with a zero too many is put right also where somebody who counts blind has handed out more since", async () => {
  const cajaId = await unaCajaNueva({ configuracion: { controlCaja: { arqueoCiego: true } } });
  await abrir(cajaId, 500_000);
  const retiro = { tipo: "RETIRO", importe: 60_000, motivo: "Al banco", contrapartida: "1110" } as const;
  await tienda.operar(tienda.cajera, { accion: "MOVIMIENTO", cajaId, ...retiro });
  // With the corrected base the withdrawal exceeds what there was: 50,000 - 60,000 is -10,000, and
  // nothing counted against that leaves 10,000 over. A till that isn't counted blind refuses such
  // a base, as a later test shows; here it has to pass, or the error could never be put right.
  const contado = { base: 50_000, observacion: "Eran 50.000" };
  const { cambios } = await cerrar(cajaId, 0, contado, tienda.supervisora);
  expect(cambios?.sesion).toMatchObject({ base: 50_000, esperado: -10_000, diferencia: 10_000 });
});

test("too large a difference waits for somebody else, who may ask for a new count", async () => {
  const cajaId = await unaCajaNueva({
    configuracion: {
      controlCaja: {
        diferenciaMaxima: 500,
        aprobarDiferencias: true,
        cuadreMedios: true,
        contabilizarDiferencias: true,
        cuentaFaltante: CUENTAS_DEL_MOSTRADOR.faltantes,
        cuentaSobrante: CUENTAS_DEL_MOSTRADOR.sobrantes,
      },
    },
  });
  await abrir(cajaId);
  const contar = (contado: number, transferencia = 0) =>
    cerrar(
      cajaId,
      contado,
      { observacion: "Falta un billete", cuadres: { transferencia, tarjeta: 0 } },
      tienda.supervisora,
    );
  const resolver = (aprobar: boolean, solicitudId = "", quien = tienda.otraSupervisora) =>
    tienda.operar(quien, { accion: "RESOLVER_CIERRE", cajaId, aprobar, solicitudId, motivo: "Revisado" });

  // 1,000 are missing and 500 are allowed, so the count is kept as pending in the shift and in the
  // till, and the shift isn't closed yet.
  const primero = await contar(49_000);
  const pendiente = primero.cambios?.sesion?.cierrePendiente;
  expect(primero).toMatchObject({ requiereAprobacion: true, cambios: { caja: { cierrePendiente: {} } } });
  const avisos = await tienda.store.query({ collection: "crm_notificaciones" });
  // The notice goes to those who could review the count. Neither the supervisor who made it nor
  // the cashier whose shift it is can be of use there.
  const avisadas = avisos.filter(({ data }) => data.refId === cajaId).map(({ data }) => data.userId);
  expect(avisadas).toContain(tienda.otraSupervisora.userId);
  expect(avisadas).not.toContain(tienda.supervisora.userId);
  expect(avisadas).not.toContain(tienda.cajera.userId);
  // The count named two means of payment, but the stored one lists all of them in their fixed
  // order, so whoever reads it needn't allow for gaps.
  expect(Object.keys(pendiente?.cuadres ?? {})).toEqual(MEDIOS_DE_PAGO.map(({ medio }) => medio));
  await expect(contar(50_000)).rejects.toThrow("El conteo ya espera la revisión de otro supervisor.");
  await expect(resolver(true, pendiente?.solicitudId, tienda.supervisora)).rejects.toThrow("Otro usuario");
  // Refusing a count opens the shift again and takes the pending count away completely. Its id is
  // spent with that: a late approval of it is refused below instead of closing a shift that is
  // being counted anew.
  const rechazado = await resolver(false, pendiente?.solicitudId);
  expect(rechazado).toMatchObject({
    cierreAprobado: false,
    cambios: { sesion: { estado: "ABIERTA" }, caja: { cierrePendiente: null } },
  });
  expect(rechazado.cambios?.sesion).not.toHaveProperty("cierrePendiente");
  await expect(resolver(true, pendiente?.solicitudId)).rejects.toThrow("Este cierre ya fue revisado.");

  // Now the one who counted is told, with the reviewer's reason. The list must match in length
  // too, so the request for a review has been withdrawn from everybody else.
  const otroConteo = { userId: tienda.supervisora.userId, mensaje: expect.stringContaining("Revisado") };
  expect(await avisosDe(cajaId)).toMatchObject([otroConteo]);

  // 600 are missing, still above 500, and the bank shows 700 of transfers that no sale explains.
  // The new count also answers the notice to count again, which must be gone.
  const segundo = await contar(49_400, 700);
  expect((await avisosDe(cajaId)).map(({ titulo }) => titulo)).not.toContain("Cuenta la caja de nuevo");
  const solicitudId = segundo.cambios?.sesion?.cierrePendiente?.solicitudId;
  const aprobado = await resolver(true, solicitudId);
  expect(aprobado).toMatchObject({
    cierreAprobado: true,
    cambios: {
      sesion: {
        estado: "CERRADA",
        diferencia: -600,
        closedByNombre: "sol",
        revisionCierre: { aprobado: true },
      },
    },
  });
  const cajon = aprobado.cambios?.caja?.cuentaEfectivo;
  // Each means is booked by itself, for a surplus at the bank doesn't make up for missing notes:
  // 700 go into the bank's account against the surplus, and 600 leave the drawer's account as
  // missing. Netted, they would show 100 left over and hide both.
  expect(await asientosDe(aprobado.cambios?.movimiento?.id)).toEqual([
    ["1110", CUENTAS_DEL_MOSTRADOR.sobrantes, 700],
    [CUENTAS_DEL_MOSTRADOR.faltantes, cajon, 600],
  ]);
});

test("the only supervisor reviews his own count, for nobody else would ever open that till again", async () => {
  const controlCaja = { diferenciaMaxima: 500, aprobarDiferencias: true };
  const cajaId = await unaCajaNueva({ configuracion: { controlCaja } });
  await abrir(cajaId);
  // With these two inactive, the supervisor who counts is the only one left who could review it.
  // The next helper switches both in a single commit, so no state with just one of them exists.
  const colegas = [tienda.admin, tienda.otraSupervisora].map(({ userId }) => userId);
  const trabajan = (activo: boolean) =>
    tienda.store.commit(async (tx) => {
      for (const id of colegas) tx.update("usuarios", id, { activo });
    });
  await trabajan(false);
  const { cambios } = await cerrar(cajaId, 49_000, { observacion: "Faltan mil" }, tienda.supervisora);
  const { solicitudId = "", sinOtroRevisor } = cambios?.sesion?.cierrePendiente ?? {};
  expect(sinOtroRevisor).toBe(true);
  const aprobar = () =>
    tienda.operar(tienda.supervisora, {
      accion: "RESOLVER_CIERRE",
      cajaId,
      aprobar: true,
      solicitudId,
      motivo: "No hay otro supervisor",
    });
  // Who could review it may come and go.
  const seSabeQuien = async () => {
    // Whether another reviewer exists is asked again at each look and not read from the moment of
    // the count. The approval follows the same rule: with the colleagues back, his own is refused,
    // and without them it goes through.
    const { sesion } = await tienda.operar(tienda.supervisora, { accion: "ESTADO", cajaId });
    return sesion?.cierrePendiente?.sinOtroRevisor;
  };
  await trabajan(true);
  expect(await seSabeQuien()).toBe(false);
  await expect(aprobar()).rejects.toThrow("Otro usuario");
  await trabajan(false);
  expect(await seSabeQuien()).toBe(true);
  expect(await aprobar()).toMatchObject({ cierreAprobado: true });
  // The people belong to the whole file, so the colleagues have to be at work again for the tests
  // that follow.
  await trabajan(true);
});

test("without review a difference above the limit prevents the close, unless a supervisor answers for it", async () => {
  const cajaId = await unaCajaNueva({ configuracion: { controlCaja: { diferenciaMaxima: 0 } } });
  await abrir(cajaId);
  const observacion = "Se llevaron un billete";
  // A limit of 0 allows no difference at all, and here one peso is missing. The count is answered
  // and not thrown as an error, since it has to stay in the history as a SOLICITUD_CIERRE; the
  // shift remains open.
  expect(await cerrar(cajaId, 49_999, { observacion })).toMatchObject({
    conteoRechazado: "La diferencia supera el máximo permitido. Cuenta de nuevo el efectivo.",
    cambios: { sesion: { estado: "ABIERTA" }, movimiento: { tipo: "SOLICITUD_CIERRE", importe: 49_999 } },
  });
  const sinRazon = cerrar(cajaId, 30_000, {}, tienda.supervisora);
  await expect(sinRazon).rejects.toThrow("Escribe la observación del arqueo.");
  // The supervisor may close with 20,000 missing, but has to say why: the same count without an
  // observation is refused just before.
  const cierre = await cerrar(cajaId, 30_000, { observacion }, tienda.supervisora);
  expect(cierre.cambios?.movimiento).toMatchObject({ tipo: "CIERRE", diferencia: -20_000, observacion });
});

test("nobody finds out what should be there by trying amounts", async () => {
  const cajaId = await unaCajaNueva({
    configuracion: { controlCaja: { diferenciaMaxima: 0, arqueoCiego: true } },
  });
  await abrir(cajaId);
  const observacion = "Contado";
  const intentar = (contado: number, quien = tienda.cajera) =>
    cerrar(cajaId, contado, { observacion }, quien);
  // The amounts lie on both sides of the true 50,000. Each attempt is refused without the expected
  // sum, and after three of them the cashier can't count any more, so narrowing it down leads
  // nowhere.
  for (const contado of [10_000, 90_000, 30_000]) {
    const { cambios, conteoRechazado } = await intentar(contado);
    expect(conteoRechazado).toBeTruthy();
    expect(cambios?.movimiento).not.toHaveProperty("esperado");
  }
  // Also the right one says nothing any more.
  await expect(intentar(50_000)).rejects.toThrow("Un supervisor cuenta la caja y la cierra.");
  const avisos = await tienda.store.query({
    collection: "crm_notificaciones",
    filters: [{ field: "refId", operator: "==", value: cajaId }],
  });
  expect(avisos.map(({ data }) => data.userId)).toContain(tienda.supervisora.userId);

  // The supervisor's count closes the shift, and the id of the shift then serves as the id of the
  // request. Sending that close back opens the shift again and gives the cashier new attempts, so
  // her right count passes at last.
  const { cambios } = await intentar(50_000, tienda.supervisora);
  const solicitudId = cambios?.sesion?.id ?? "";
  const deNuevo = {
    accion: "RESOLVER_CIERRE",
    cajaId,
    aprobar: false,
    solicitudId,
    motivo: "Otra vez",
  } as const;
  await tienda.operar(tienda.supervisora, deNuevo);
  expect(await intentar(50_000)).toMatchObject({ cambios: { sesion: { estado: "CERRADA" } } });
});

/**
 * Has differences booked in the journal, with one account for what is missing and one for what is
 * left over. Tests spread it into their own rules.
 */
const AJUSTES = {
  contabilizarDiferencias: true,
  cuentaFaltante: CUENTAS_DEL_MOSTRADOR.faltantes,
  cuentaSobrante: CUENTAS_DEL_MOSTRADOR.sobrantes,
};

test("a base with a zero too many is corrected where the till is counted, by who supervises it", async () => {
  const cajaId = await unaCajaNueva({
    configuracion: {
      controlCaja: { ...AJUSTES, diferenciaMaxima: 0, entregaCierre: true, cuentaEntrega: "1105" },
    },
  });
  await abrir(cajaId, 500_000);
  await expect(cerrar(cajaId, 50_000, { base: 50_000 })).rejects.toThrow("No tienes permiso");
  // The whole count stays in the drawer as the next base. Nothing is handed over and nothing
  // differs, so this close enters nothing in the journal.
  const conservar = { base: 50_000, baseConservar: 50_000 };
  const cierre = await cerrar(cajaId, 50_000, conservar, tienda.supervisora);
  expect(cierre.cambios?.sesion).toMatchObject({ base: 50_000, esperado: 50_000, diferencia: 0 });
  expect(await asientosDe(cierre.cambios?.movimiento?.id)).toEqual([]);

  // The last close had kept 50.000: the supervisor who opens with ten times as much books a surplus.
  const { cambios } = await abrir(cajaId, 500_000, tienda.supervisora);
  const cajon = cambios?.caja?.cuentaEfectivo;
  // Opening with more than the last close had kept is itself a difference: 500,000 - 50,000 makes
  // 450,000 that are booked as a surplus at once, before anything is sold.
  expect(await asientosDe(cambios?.movimiento?.id)).toEqual([[cajon, AJUSTES.cuentaSobrante, 450_000]]);
  await cerrar(cajaId, 49_000, { base: 49_000 }, tienda.supervisora);
  const { movimientos } = await tienda.operar(tienda.supervisora, { accion: "ESTADO", cajaId });
  // The first APERTURA isn't changed. The correction is a second one with the difference, 49,000 -
  // 500,000 = -451,000, so the history shows both.
  const correccion = movimientos.find(({ tipo, importe }) => tipo === "APERTURA" && importe === -451_000);
  expect(correccion?.motivo).toMatch(/^Base de .*500\.000 corregida a .*49\.000\.$/);
  // The 451,000 are split at the 50,000 that the last close had kept. 450,000 undo the surplus
  // booked at the opening, and the other 1,000 are really missing. Booked in one piece, they would
  // leave one of the two accounts wrong.
  expect(await asientosDe(correccion?.id)).toEqual([
    [AJUSTES.cuentaFaltante, cajon, 1_000],
    [AJUSTES.cuentaSobrante, cajon, 450_000],
  ]);
});

test.each([{ contabilizarDiferencias: false }, AJUSTES])(
  "a card that was entered as cash is returned after the close, and no cash leaves: %o",
  async (control) => {
    const cajaId = await unaCajaNueva({ configuracion: { controlCaja: control } });
    const vender = async (efectivo: number) => {
      const { pedidoId = "" } = await tienda.operar(tienda.cajera, {
        accion: "VENDER",
        cajaId,
        listaPrecioId: "lista-1",
        items: [unaVenta("ARROZ", efectivo / 2_000)],
        pago: enEfectivo(efectivo),
      });
      return pedidoId;
    };
    const devolver = (pedidoId: string, quien = tienda.supervisora) =>
      tienda.operar(quien, {
        accion: "DEVOLVER",
        cajaId,
        pedidoId,
        motivo: "Fue con tarjeta",
        confirmarReembolso: true,
        efectivoNuncaEntro: true,
      });

    const { cambios } = await abrir(cajaId, 0);
    const cajon = cambios?.caja?.cuentaEfectivo ?? "";
    // The three sales enter 20,000 as cash. While their shift hasn't been counted, nothing shows
    // that any of it is missing, so the return below is refused.
    const [conTarjeta, otra, mayor] = [await vender(6_000), await vender(6_000), await vender(8_000)];
    await expect(devolver(conTarjeta)).rejects.toThrow(
      "Al contar el turno de esa venta no faltaba tanto efectivo.",
    );
    // 7,000 are missing from 20,000. That covers the sale of 6,000 but not the one of 8,000, and
    // after the first return 1,000 are left, too little for the other 6,000.
    await cerrar(cajaId, 13_000, { observacion: "Faltan siete mil" });
    await abrir(cajaId, 1_000);
    await expect(devolver(conTarjeta, tienda.cajera)).rejects.toThrow("No tienes permiso");
    await expect(devolver(mayor)).rejects.toThrow("no faltaba tanto efectivo");
    const devuelta = await devolver(conTarjeta);
    // The return counts among the shift's returns but not among those paid in cash, so today's
    // drawer is expected to hold its 1,000 as before.
    expect(devuelta.cambios?.sesion).toMatchObject({ devolucionesEfectivo: 0, totalDevoluciones: 6_000 });
    // Where differences are booked, the close has already moved the missing money from the
    // drawer's account to that of what is missing, so the return credits the latter. Otherwise the
    // drawer's account still carries the money and is credited itself.
    expect(await asientosDe(devuelta.cambios?.movimiento?.id)).toEqual([
      ["1305", control.contabilizarDiferencias ? AJUSTES.cuentaFaltante : cajon, 6_000],
    ]);
    // What was missing has explained one sale, and not another.
    await expect(devolver(otra)).rejects.toThrow("no faltaba tanto efectivo");
    expect(await cerrar(cajaId, 1_000)).toMatchObject({ cambios: { sesion: { diferencia: 0 } } });
  },
);

test("what a returned sale has explained of a count isn't explained once more by a withdrawal", async () => {
  const cajaId = await unaCajaNueva({ configuracion: { controlCaja: AJUSTES } });
  await abrir(cajaId);
  const retiro = { tipo: "RETIRO", importe: 1_000, motivo: "Consignar", contrapartida: "1110" } as const;
  const { cambios } = await tienda.operar(tienda.cajera, { accion: "MOVIMIENTO", cajaId, ...retiro });
  const { pedidoId = "" } = await tienda.operar(tienda.cajera, {
    accion: "VENDER",
    cajaId,
    listaPrecioId: "lista-1",
    items: [unaVenta("ARROZ", 2)],
    pago: enEfectivo(4_000),
  });
  // 50,000 - 1,000 + 4,000 makes 53,000, so 4,000 are missing. The return that follows explains
  // all of them by a sale that was paid by card.
  await cerrar(cajaId, 49_000, { observacion: "Faltan cuatro mil" });
  await abrir(cajaId, 49_000);
  await tienda.operar(tienda.supervisora, {
    accion: "DEVOLVER",
    cajaId,
    pedidoId,
    motivo: "Fue con tarjeta",
    confirmarReembolso: true,
    efectivoNuncaEntro: true,
  });
  const corregir = (importe: number) =>
    tienda.operar(tienda.supervisora, {
      accion: "CORREGIR",
      cajaId,
      movimientoId: cambios?.movimiento?.id ?? "",
      importe,
      motivo: "Eran más",
    });
  // With 5,000 withdrawn the shift should have held 49,000, just what was counted. Nothing would
  // be missing, yet a return has already explained 4,000, so the same money would be accounted for
  // twice. With 500 it should have held 53,500: 4,500 are missing, which still covers the 4,000.
  await expect(corregir(5_000)).rejects.toThrow("Una venta devuelta ya aclaró el efectivo que faltaba");
  await corregir(500);
});

test("what a bank has verified that the till has no account of is missing or left over nowhere", async () => {
  const cajaId = await unaCajaNueva({
    cuentaTarjeta: "",
    configuracion: { controlCaja: { ...AJUSTES, cuadreMedios: true } },
  });
  await abrir(cajaId);
  // Nothing was sold by card, so any verified amount would be left over and would need an account
  // to be booked in, which this till lacks. An amount of 0 leaves nothing to book and closes as
  // usual.
  const verificado = (tarjeta: number) =>
    cerrar(cajaId, 50_000, { observacion: "Vi un cobro", cuadres: { transferencia: 0, tarjeta } });
  await expect(verificado(7_000)).rejects.toThrow("Esta caja no tiene cuenta de datáfono.");
  await verificado(0);
});

test("no base is less than what has left the drawer", async () => {
  const cajaId = await unaCajaNueva();
  await abrir(cajaId, 50_000);
  await tienda.operar(tienda.cajera, {
    accion: "MOVIMIENTO",
    cajaId,
    tipo: "RETIRO",
    importe: 20_000,
    motivo: "Consignar",
    contrapartida: "1110",
  });
  // 20,000 have left the drawer, so a base of 19,999 can't be true. With exactly 20,000 nothing
  // should remain, and a count of 0 closes without a difference.
  const corregir = (base: number) => cerrar(cajaId, 0, { base }, tienda.supervisora);
  await expect(corregir(19_999)).rejects.toThrow("Con esa base habría salido más efectivo");
  await corregir(20_000);
});

test("the last count is done anew until the next shift begins, and what it had brought about goes", async () => {
  const cajaId = await unaCajaNueva({
    configuracion: {
      controlCaja: {
        ...AJUSTES,
        relevo: true,
        entregaCierre: true,
        cuentaEntrega: "1105",
        baseConservar: 20_000,
      },
    },
  });
  await abrir(cajaId);
  const observacion = "Conté dos veces";
  const entrega = { observacion, baseConservar: 20_000, paraRelevo: true };
  // 500,000 are typed for 50,000. The close therefore books a surplus of 450,000 and, keeping
  // 20,000, hands over 480,000 that never existed. All of this has to be undone below.
  const equivocado = await cerrar(cajaId, 500_000, entrega);
  const solicitudId = equivocado.cambios?.sesion?.id ?? "";
  const cajon = equivocado.cambios?.caja?.cuentaEfectivo;
  const contarDeNuevo = (quien = tienda.supervisora) =>
    tienda.operar(quien, {
      accion: "RESOLVER_CIERRE",
      cajaId,
      aprobar: false,
      solicitudId,
      motivo: "Un cero de más",
    });

  await expect(contarDeNuevo(tienda.cajera)).rejects.toThrow("No tienes permiso");
  const reabierto = await contarDeNuevo();
  expect(reabierto).toMatchObject({
    cierreAprobado: false,
    cambios: {
      caja: { sesionActual: solicitudId, basePendiente: null, relevoPendiente: null },
      sesion: { id: solicitudId, estado: "ABIERTA", usuarioId: "caro", revisionCierre: { aprobado: false } },
      movimiento: { tipo: "REVISION_CIERRE", importe: 500_000, motivo: "Un cero de más" },
    },
  });
  // A partial match says nothing about fields that are still there, so each trace of the void
  // count is looked for by name.
  for (const campo of ["contado", "diferencia", "entrega", "closedAt", "observacion"]) {
    expect(reabierto.cambios?.sesion).not.toHaveProperty(campo);
  }
  expect(await avisosDe(cajaId)).toMatchObject([{ userId: "caro", titulo: "Cuenta la caja de nuevo" }]);
  // The entries of the close come again with both accounts exchanged, dated to the review and not
  // deleted: 480,000 return to the drawer's account, and the surplus of 450,000 is taken out.
  expect(await asientosDe(reabierto.cambios?.movimiento?.id)).toEqual([
    [cajon, "1105", 480_000],
    [AJUSTES.cuentaSobrante, cajon, 450_000],
  ]);
  await expect(contarDeNuevo()).rejects.toThrow("Este cierre ya fue revisado.");

  // 50,000 counted less 20,000 kept makes 30,000 handed over. No handover to a colleague was asked
  // for this time, and the one from the void count must not linger in the till.
  const cierre = await cerrar(cajaId, 50_000, { baseConservar: 20_000 });
  expect(cierre.cambios?.caja).toMatchObject({ basePendiente: 20_000, relevoPendiente: null });
  expect(await avisosDe(cajaId)).toEqual([]);
  expect(await asientosDe(cierre.cambios?.movimiento?.id)).toEqual([["1105", cajon, 30_000]]);
  // From here on the drawer holds the next shift's money, so counting it again says nothing about
  // the last one. The refusal points to the history, where the old count can still be corrected on
  // paper.
  await abrir(cajaId, 20_000, tienda.otraCajera);
  await expect(contarDeNuevo()).rejects.toThrow("Corrige en el historial de la caja");
  await cerrar(cajaId, 20_000, {}, tienda.otraCajera);
  // Somebody has gone on from the first shift's count.
  await expect(contarDeNuevo()).rejects.toThrow("Este cierre ya fue revisado.");
});

/** The count of a till on which 7,000 of a sale lay that the server hadn't heard of. */
const MIENTRAS_TANTO: [
  que: string,
  control: Partial<ControlCaja>,
  sigue: (cajaId: string) => Promise<unknown>,
][] = [
  ["was closed", {}, async () => undefined],
  ["was closed, and somebody else sells", {}, (cajaId) => abrir(cajaId, 57_000, tienda.otraCajera)],
  ["waits for its review", { diferenciaMaxima: 500, aprobarDiferencias: true }, async () => undefined],
];

test.each(MIENTRAS_TANTO)(
  "a sale whose request got lost isn't left over in its shift when that %s",
  async (_que, control, sigue) => {
    const cajaId = await unaCajaNueva({ configuracion: { controlCaja: { ...AJUSTES, ...control } } });
    const { cuentaEfectivo = "" } = (await abrir(cajaId)).cambios?.caja ?? {};
    // Taken while the shift is open and before its count. The sale sent later bears this time, and
    // by it the server finds the shift that the money belongs to.
    const acordadaMs = Date.now();
    const llega = (campos: object = {}) =>
      tienda.operar(tienda.cajera, {
        accion: "VENDER",
        cajaId,
        listaPrecioId: "lista-1",
        items: [unaVenta("ARROZ", 3.5)],
        pago: enEfectivo(7_000),
        acordadaMs,
        ...campos,
      });
    // 50,000 should be there, and the 7,000 of the unknown sale lie with them, so the count shows
    // a surplus of 7,000. The late sale has to make that vanish and not add to today's drawer.
    const contado = await cerrar(cajaId, 57_000, { observacion: "Sobra" }, tienda.supervisora);
    const sesionId = contado.cambios?.sesion?.id ?? "";
    await sigue(cajaId);
    // Read after the next cashier may have opened, for that is the state which the late sale must
    // leave alone.
    const antes = await tienda.store.get("pos_cajas", cajaId);

    // Without a time the sale counts as one of now, and now the cashier has no shift that takes
    // it. Each of the three situations has its own message, hence the pattern. A time of an hour
    // ago lies before the shift began, and money that came after the count can't have been in it.
    await expect(llega({ acordadaMs: undefined })).rejects.toThrow(/^(Abre la caja|Caja ocupada|El turno)/);
    await expect(llega({ acordadaMs: acordadaMs - 3_600_000 })).rejects.toThrow();
    // Whoever was still looking for his money then had none of it counted.
    await expect(llega({ pagadaMs: Date.now() })).rejects.toThrow(/^(Abre la caja|Caja ocupada|El turno)/);
    const { pedido } = await llega();
    expect(pedido).toMatchObject({ total: 7_000, puntoVenta: { sesionId } });

    const turno = await tienda.store.get("pos_sesiones", sesionId);
    // A count that waits for its review keeps its figures in the pending part of the shift, a
    // closed one in the shift itself. Both are recalculated from the same 57,000 counted, and the
    // observation is carried over.
    const cuenta = turno?.cierrePendiente ?? turno;
    expect(cuenta).toMatchObject({ esperado: 57_000, contado: 57_000, diferencia: 0, observacion: "Sobra" });
    const despues = await tienda.store.get("pos_cajas", cajaId);
    // The till stands where it stood.
    const { sesionActual, basePendiente, relevoPendiente, cierrePendiente } = antes ?? {};
    expect(despues).toMatchObject({ sesionActual, basePendiente, relevoPendiente, cierrePendiente });
    const filters = [{ field: "cajaId", operator: "==", value: cajaId } as const];
    const asientos = await tienda.store.query({ collection: "tesoreria_movimientos", filters });
    const saldos = saldosDeCuentas(asientos.map(({ data }) => data));
    // The drawer's account ends with the 7,000 of the sale, and the surplus with 0: where the
    // close had booked one, it was reversed when the close was entered anew. Both balances are
    // needed, since a sale booked beside the old surplus would count the money twice.
    expect([saldos.get(cuentaEfectivo), saldos.get(AJUSTES.cuentaSobrante) ?? 0]).toEqual([7_000, 0]);
  },
);

/** Rice that was paid then, and of which the server hears now. */
const llegaTarde = (cajaId: string, pagadaMs: number, unidades = 1) =>
  tienda.operar(tienda.cajera, {
    accion: "VENDER",
    cajaId,
    listaPrecioId: "lista-1",
    items: [unaVenta("ARROZ", unidades)],
    pago: enEfectivo(unidades * 2_000),
    acordadaMs: pagadaMs,
    pagadaMs,
  });

/** How the money that a late sale left missing is accounted for. */
const QUE_ACLARA: [como: string, aclara: (cajaId: string, venta: ResultadoPuntoVenta) => Promise<unknown>][] =
  [
    [
      "the drawer is counted anew",
      (cajaId, { cambios }) =>
        tienda.operar(tienda.supervisora, {
          accion: "RESOLVER_CIERRE",
          cajaId,
          aprobar: false,
          solicitudId: cambios?.sesion?.id ?? "",
          motivo: "Faltó contar un fajo",
        }),
    ],
    [
      "its money turns out never to have come",
      async (cajaId, { pedidoId = "" }) => {
        // The return belongs to a later shift than the sale, so one has to be open. It explains
        // 6,000 of the 8,000 missing, and the 2,000 that remain are within the limit, so the
        // notice goes.
        await abrir(cajaId, 50_000);
        await tienda.operar(tienda.supervisora, {
          accion: "DEVOLVER",
          cajaId,
          pedidoId,
          motivo: "Se pagó con tarjeta",
          confirmarReembolso: true,
          efectivoNuncaEntro: true,
        });
      },
    ],
  ];

test.each(QUE_ACLARA)(
  "a sale that leaves money missing in a counted shift is told to whoever reviews the tills, until %s",
  async (_como, aclara) => {
    const cajaId = await unaCajaNueva({
      configuracion: { controlCaja: { ...AJUSTES, diferenciaMaxima: 2_000 } },
    });
    await abrir(cajaId);
    const pagadaMs = Date.now();
    const sesionId = (await cerrar(cajaId, 50_000)).cambios?.sesion?.id ?? "";
    const avisados = async () => (await avisosDe(sesionId)).map(({ userId }) => userId);
    // Expected are now 52,000 against 50,000 counted. Missing 2,000 isn't more than the 2,000
    // allowed, so nobody is told.
    await llegaTarde(cajaId, pagadaMs);
    expect(await avisados()).toEqual([]);
    // Three units add 6,000, so 8,000 are missing and the limit is passed. The notice is filed
    // under the shift and not under the till, since it is about that one count.
    const venta = await llegaTarde(cajaId, pagadaMs, 3);
    expect(await avisados()).toContain(tienda.supervisora.userId);
    await aclara(cajaId, venta);
    expect(await avisados()).toEqual([]);
  },
);

test("a sale from before the last shift but one isn't expected in the drawer of today", async () => {
  const cajaId = await unaCajaNueva();
  await abrir(cajaId);
  const ayer = Date.now();
  try {
    await cerrar(cajaId, 50_000);
    await abrir(cajaId, 50_000, tienda.otraCajera);
    await cerrar(cajaId, 50_000, {}, tienda.otraCajera);
    // An hour on, the cashier has a new shift, and the last count at this till is her colleague's.
    // The old sale fits neither, so it is refused instead of making a difference in today's
    // drawer.
    moveServerClock(3_600_000);
    await abrir(cajaId);
    await expect(llegaTarde(cajaId, ayer)).rejects.toThrow(
      "Esta venta se pagó en un turno anterior, que ya se contó.",
    );
    // Paid a second ago is later than the last count, so no counted shift can have held the money,
    // and it goes into the open one.
    expect((await llegaTarde(cajaId, serverTime() - 1_000)).cambios?.sesion).toMatchObject({
      totalVentas: 2_000,
    });
  } finally {
    // The clock is shared, so it goes back even when an expectation above fails.
    moveServerClock(0);
  }
});

test("a withdrawal with a zero too many is put right at once, and when others have gone on from its count", async () => {
  const cajaId = await unaCajaNueva({ configuracion: { controlCaja: { ...AJUSTES, arqueoCiego: true } } });
  const cajon = (await abrir(cajaId)).cambios?.caja?.cuentaEfectivo;
  const retirar = async () => {
    const retiro = { tipo: "RETIRO", importe: 300_000, motivo: "Consignar", contrapartida: "1110" } as const;
    const { cambios } = await tienda.operar(tienda.cajera, { accion: "MOVIMIENTO", cajaId, ...retiro });
    return cambios?.movimiento?.id ?? "";
  };
  const corregir = (movimientoId: string, importe: number, quien = tienda.cajera) =>
    tienda.operar(quien, { accion: "CORREGIR", cajaId, movimientoId, importe, motivo: "Un cero de más" });
  // Two withdrawals of 300,000 from a drawer of 50,000 pass because this till is counted blind.
  // One is corrected while the shift is open, the other after the next shift has begun.
  const [primero, segundo] = [await retirar(), await retirar()];

  // Hers while she sells, however often she mistypes it.
  await corregir(primero, 3_000);
  const corregido = await corregir(primero, 30_000);
  // The first correction left 3,000, so this one enters the 27,000 still lacking to 30,000. It
  // starts from the amount as last corrected; starting from the 300,000 first typed, it would go
  // wrong by the earlier correction.
  expect(corregido.cambios?.movimiento).toMatchObject({
    tipo: "RETIRO",
    importe: 27_000,
    motivo: expect.stringMatching(/^Retiro de \$\s3\.000 corregido a \$\s30\.000\. Un cero de más$/),
  });
  expect(await asientosDe(corregido.cambios?.movimiento?.id)).toEqual([["1110", cajon, 27_000]]);
  await expect(corregir(primero, 30_000)).rejects.toThrow("ya es el que está anotado");

  await cerrar(cajaId, 20_000, { observacion: "Contado" });
  await abrir(cajaId, 20_000, tienda.otraCajera);
  await expect(corregir(segundo, 0)).rejects.toThrow("No tienes permiso");
  await corregir(segundo, 0, tienda.supervisora);
  const { movimientos, sesion } = await tienda.operar(tienda.supervisora, { accion: "ESTADO", cajaId });
  // The next shift gets none of the 300,000 that weren't withdrawn after all. They belong to the
  // shift that was counted, whose close is entered anew: 50,000 - 30,000 makes 20,000, just what
  // was counted.
  expect(sesion).toMatchObject({ usuarioId: tienda.otraCajera.userId, base: 20_000, ingresos: 0 });
  const cierre = movimientos.find(({ tipo }) => tipo === "CIERRE");
  expect(cierre).toMatchObject({ esperado: 20_000, contado: 20_000, diferencia: 0, observacion: "Contado" });

  await cerrar(cajaId, 20_000, { observacion: "Contado" }, tienda.otraCajera);
  // Once another shift has been closed as well, the earlier close is no longer the till's last one
  // and can't be entered anew.
  await expect(corregir(segundo, 10_000, tienda.supervisora)).rejects.toThrow("ya se cerró otro turno");
});

test("cash in with a zero too many is put right by a supervisor also where nobody may take cash out", async () => {
  const cajaId = await unaCajaNueva({ configuracion: { controlCaja: { limiteRetiro: 0 } } });
  await abrir(cajaId);
  const ingreso = { tipo: "INGRESO", importe: 500_000, motivo: "Cambio", contrapartida: "1110" } as const;
  const { cambios } = await tienda.operar(tienda.cajera, { accion: "MOVIMIENTO", cajaId, ...ingreso });
  const movimientoId = cambios?.movimiento?.id ?? "";
  // Lowering cash in from 500,000 to 50,000 takes 450,000 out of what should be there, as a
  // withdrawal would. A cashier whose till allows no withdrawals could otherwise get round that,
  // so the supervisor has to do it. The final count is 50,000 + 50,000.
  const corregir = (quien: Mostrador["cajera"]) =>
    tienda.operar(quien, { accion: "CORREGIR", cajaId, movimientoId, importe: 50_000, motivo: "Un cero" });
  await expect(corregir(tienda.cajera)).rejects.toThrow("Pide a un supervisor que lo corrija.");
  await corregir(tienda.supervisora);
  expect(await cerrar(cajaId, 100_000)).toMatchObject({ cambios: { sesion: { diferencia: 0 } } });
});

test("a count with a zero too many is put right once the next shift is open, and the money handed over with it", async () => {
  const cajaId = await unaCajaNueva({
    configuracion: {
      controlCaja: { ...AJUSTES, entregaCierre: true, cuentaEntrega: "1105", relevo: true },
    },
  });
  const cajon = (await abrir(cajaId, 60_000)).cambios?.caja?.cuentaEfectivo;
  const entrega = { baseConservar: 50_000, observacion: "Contado", paraRelevo: true };
  // 600,000 are typed for 60,000, and 50,000 of them are kept, so the close hands over 550,000.
  // The next cashier has received the 50,000 by the time it is corrected.
  const cierre = await cerrar(cajaId, 600_000, entrega);
  await tienda.operar(tienda.otraCajera, { accion: "ABRIR", cajaId, base: 50_000, aceptarRelevo: true });
  const corregir = (importe: number, quien = tienda.supervisora) =>
    tienda.operar(quien, {
      accion: "CORREGIR",
      cajaId,
      movimientoId: cierre.cambios?.movimiento?.id ?? "",
      importe,
      motivo: "Un cero de más",
    });
  await expect(corregir(60_000, tienda.cajera)).rejects.toThrow("No tienes permiso");
  // The 50,000 kept are already the base of the open shift, so the corrected count can't be lower
  // than that.
  await expect(corregir(49_000)).rejects.toThrow("La base no puede superar el efectivo contado.");
  const { cambios } = await corregir(60_000);
  expect(cambios?.sesion).toMatchObject({ estado: "CERRADA", contado: 60_000, diferencia: 0 });
  expect(cambios?.sesion?.entrega).toMatchObject({ baseConservada: 50_000, importe: 10_000 });
  // The new close stands for itself: 60,000 - 50,000 makes 10,000 handed over, and there is no
  // difference to book. The wrong amounts were reversed with the close that was annulled.
  expect(await asientosDe(cambios?.movimiento?.id)).toEqual([["1105", cajon, 10_000]]);
  // The close that was wrong is void: it can't be put right twice.
  await expect(corregir(70_000)).rejects.toThrow("Solo se corrige el último turno que se contó");
  const { sesion } = await tienda.operar(tienda.supervisora, { accion: "ESTADO", cajaId });
  expect(sesion).toMatchObject({ estado: "ABIERTA", usuarioId: tienda.otraCajera.userId, base: 50_000 });
});

test("a shift is handed over with its cash, and received by somebody else", async () => {
  const cajaId = await unaCajaNueva({
    configuracion: {
      controlCaja: {
        relevo: true,
        entregaCierre: true,
        cuentaEntrega: "1105",
        conteoApertura: true,
        denominaciones: [1_000, 500],
      },
    },
  });
  // The base is given in thousands and matches the notes listed, as this till demands a count at
  // the opening. The plain helper sends no notes, so its opening is refused.
  const recibir = (quien: Mostrador["cajera"], miles: number, aceptarRelevo = true) =>
    tienda.operar(quien, {
      accion: "ABRIR",
      cajaId,
      aceptarRelevo,
      base: miles * 1_000,
      conteo: [
        { valor: 1_000, cantidad: miles },
        { valor: 500, cantidad: 0 },
      ],
    });
  await expect(abrir(cajaId, 1_000)).rejects.toThrow("El conteo no coincide con la base.");
  await recibir(tienda.cajera, 90, false);
  const entrega = { paraRelevo: true, baseConservar: 40_000 };
  await expect(cerrar(cajaId, 90_000, { ...entrega, baseConservar: 90_001 })).rejects.toThrow(
    "La base no puede",
  );
  const cierre = await cerrar(cajaId, 90_000, entrega);
  expect(cierre.cambios?.caja).toMatchObject({
    basePendiente: 40_000,
    relevoPendiente: { entregadoPorId: "caro", entregadoPorNombre: "caro" },
    ultimoCierre: { entrega: { importe: 50_000, cuentaDestinoNombre: "Caja general", paraRelevo: true } },
  });
  const cajon = cierre.cambios?.caja?.cuentaEfectivo;
  expect(await asientosDe(cierre.cambios?.movimiento?.id)).toEqual([["1105", cajon, 50_000]]);

  // Three things are required to receive a handover: it has to be somebody other than who gave it,
  // the receipt has to be confirmed, and the base has to be the 40,000 that were kept. Each
  // refusal leaves the handover pending for the next attempt.
  await expect(recibir(tienda.cajera, 40)).rejects.toThrow("Quien entregó el turno no puede recibirlo.");
  await expect(recibir(tienda.otraCajera, 40, false)).rejects.toThrow("Confirma que recibiste");
  await expect(recibir(tienda.otraCajera, 39)).rejects.toThrow("La base contada debe ser");
  const recibido = await recibir(tienda.otraCajera, 40);
  expect(recibido.cambios).toMatchObject({
    caja: { relevoPendiente: null, basePendiente: null },
    sesion: { recepcion: { entregadoPorNombre: "caro", recibidoPorNombre: "cira" } },
  });
});

test("a handover that nobody receives can be called off, and the cash stays", async () => {
  const cajaId = await unaCajaNueva({ configuracion: { controlCaja: { relevo: true } } });
  await abrir(cajaId);
  // This till hands no money over at its close, so the whole 50,000 stay as the next base although
  // the request keeps 0. Calling the handover off leaves them there.
  const { cambios } = await cerrar(cajaId, 50_000, { paraRelevo: true });
  const cancelar = (sesionAnteriorId = "") =>
    tienda.operar(tienda.supervisora, {
      accion: "CANCELAR_RELEVO",
      cajaId,
      motivo: "No vino",
      sesionAnteriorId,
    });
  // The request names the shift whose handover it means, so a page that shows an old one can't
  // call off another.
  await expect(cancelar("otra")).rejects.toThrow("El relevo ya fue recibido o cancelado.");
  const cancelado = await cancelar(cambios?.caja?.relevoPendiente?.sesionId);
  expect(cancelado.cambios).toMatchObject({
    caja: { relevoPendiente: null, basePendiente: 50_000 },
    movimiento: { tipo: "CANCELACION_RELEVO", importe: 50_000 },
  });
  // A drawer with money missing can still be opened, by somebody who answers for it.
  const abierta = await abrir(cajaId, 45_000, tienda.supervisora);
  expect(abierta.cambios?.movimiento?.observacion).toMatch(
    /^Base conservada .*50\.000, contada .*45\.000\.$/,
  );
});

test("a withdrawal keeps to the limit of its till: none is no limit, zero allows nothing", async () => {
  // Every attempt has a till of its own, so the limit is the one thing that differs. With a limit
  // of 9,999 a withdrawal of 10,000 is one peso too much.
  const intentar = async (limiteRetiro: number | null) => {
    const cajaId = await unaCajaNueva({ configuracion: { controlCaja: { limiteRetiro } } });
    await abrir(cajaId);
    return tienda.operar(tienda.cajera, {
      accion: "MOVIMIENTO",
      cajaId,
      tipo: "RETIRO",
      importe: 10_000,
      motivo: "Consignar",
      contrapartida: "1110",
    });
  };
  await expect(intentar(0)).rejects.toThrow("Esta caja no permite retiros.");
  await expect(intentar(9_999)).rejects.toThrow("El retiro supera el límite de esta caja.");
  await expect(intentar(null)).resolves.toMatchObject({ cambios: { sesion: { retiros: 10_000 } } });
});

test("what was asked twice is done once, and its outcome can be looked up", async () => {
  const cajaId = await unaCajaNueva();
  const requestId = randomUUID();
  const consultar = (quien = tienda.cajera) => tienda.operar(quien, { accion: "RESULTADO", requestId });
  expect(await consultar()).toEqual({ resultado: null });
  const solicitud = { accion: "ABRIR", requestId, cajaId, base: 1_000, aceptarRelevo: false } as const;
  // Both requests are sent at once with the same id. Either may come first, so the marks are
  // sorted before they are compared: one did the work, and the other got its outcome back.
  const [una, otra] = await Promise.all([1, 2].map(() => tienda.operar(tienda.cajera, solicitud)));
  expect([una?.repetido, otra?.repetido].sort()).toEqual([false, true]);
  expect(una?.cambios).toEqual(otra?.cambios);
  expect(await consultar()).toMatchObject({ resultado: { repetido: true, cambios: una?.cambios } });
  // The outcome is given to the person who asked for the action. To anybody else the id looks
  // unused.
  expect(await consultar(tienda.otraCajera)).toEqual({ resultado: null });
});

test("what nobody could ask for again isn't done", async () => {
  // No request id is sent, so a lost answer could neither be looked up nor asked for again. The
  // same input gives a person without rights permission-denied, which shows that rights are judged
  // before the input.
  const abrirSinId = { accion: "ABRIR", cajaId: await unaCajaNueva(), base: 1_000, aceptarRelevo: false };
  const pedir = (quien: Person) => tienda.call(quien, "operarPuntoVenta", abrirSinId);
  await expect(pedir(tienda.cajera)).rejects.toMatchObject({ code: "invalid-argument" });
  await expect(pedir(tienda.nadie)).rejects.toMatchObject({ code: "permission-denied" });
});

test("whoever has lost his register moves none of its money, and can still hand it over", async () => {
  const cajaId = await unaCajaNueva();
  const quien = await tienda.addPerson({ roleId: "cajero" });
  await abrir(cajaId, 50_000, quien);
  const { pedidoId = "" } = await tienda.operar(quien, {
    accion: "VENDER",
    cajaId,
    listaPrecioId: "lista-1",
    items: [unaVenta("ARROZ", 1)],
    pago: enEfectivo(2_000),
  });
  // The access is taken away while the shift is open. Withdrawals and returns stop at once, but
  // looking at the till and closing it must still work, or its 52,000 would stay locked in a shift
  // that its owner can't end.
  const accesoPos = { activo: false, todasCajas: true, cajas: [] };
  await tienda.store.commit(async (tx) => tx.merge("usuarios", quien.userId, { accesoPos }));
  const motivo = "Cambio de idea";
  const devolver = { accion: "DEVOLVER", cajaId, pedidoId, motivo, confirmarReembolso: true } as const;
  const retirar = { accion: "MOVIMIENTO", cajaId, tipo: "RETIRO", importe: 1, motivo } as const;
  await expect(tienda.operar(quien, devolver)).rejects.toThrow("No tienes acceso a esta caja.");
  await expect(tienda.operar(quien, { ...retirar, contrapartida: "1110" })).rejects.toThrow("acceso");
  expect(await tienda.operar(quien, { accion: "ESTADO", cajaId })).toMatchObject({
    cajaId,
    cajas: [{ id: cajaId }],
    sesion: { estado: "ABIERTA" },
  });
  expect(await cerrar(cajaId, 52_000, {}, quien)).toMatchObject({
    cambios: { caja: { sesionActual: null } },
  });
});

test("what two shifts have gone on from is put right in the books by its difference today", async () => {
  const cajaId = await unaCajaNueva();
  const mover = (tipo: "INGRESO" | "RETIRO", importe: number) => {
    const movimiento = { tipo, importe, motivo: "Al banco", contrapartida: "1110" } as const;
    return tienda.operar(tienda.supervisora, { accion: "MOVIMIENTO", cajaId, ...movimiento });
  };
  await abrir(cajaId);
  // 2.000 have gone.
  const { movimiento } = (await mover("RETIRO", 20_000)).cambios ?? {};
  // The books have 20,000 withdrawn and expect 30,000, but 2,000 really went, so the count of
  // 48,000 shows 18,000 left over. Two closes later that count can't be entered anew.
  await cerrar(cajaId, 48_000, { observacion: "Sobra" });
  await abrir(cajaId, 48_000);
  await cerrar(cajaId, 48_000);
  await abrir(cajaId, 48_000);
  const corregida = tienda.operar(tienda.supervisora, {
    accion: "CORREGIR",
    cajaId,
    movimientoId: movimiento?.id ?? "",
    importe: 2_000,
    motivo: "Un cero de más",
  });
  await expect(corregida).rejects.toThrow("registra hoy un ingreso o retiro por la diferencia");
  // The difference is entered as cash in, though no note moves. Today's drawer should then hold
  // 66,000 against 48,000 counted, so 18,000 are missing here and make up for the surplus of the
  // old count.
  await mover("INGRESO", 18_000);
  await cerrar(cajaId, 48_000, { observacion: "Sobraba en el conteo de aquel turno" });
  const asientos = await tienda.store.query({
    collection: "tesoreria_movimientos",
    filters: [{ field: "cajaId", operator: "==", value: cajaId }],
  });
  // An entry that debits the bank adds to it, and the others are taken to credit it: 20,000 -
  // 18,000 leaves the 2,000 that were really brought there.
  const alBanco = asientos.map(({ data: { cuentaDebe, importe } }) =>
    cuentaDebe === "1110" ? importe : -importe,
  );
  expect(alBanco.reduce((suma, importe) => suma + importe, 0)).toBe(2_000);
});

test("a cashier who may not take cash out isn't left alone with too much of it", async () => {
  const rol = { tipo: "POS", posVersion: 2, descuentoMaximo: 0 };
  const permissions = DERECHOS_DE_CAJERO.filter((permiso) => permiso !== "pos:retiros");
  const nueva = await tienda.addPerson({ userId: "nina", roleId: "solo-vende", permissions, rol });
  const cajaId = await unaCajaNueva({ configuracion: { controlCaja: { topeEfectivo: 52_000 } } });
  await abrir(cajaId, 50_000, nueva);
  const vender = (unidades: number) =>
    tienda.operar(nueva, {
      accion: "VENDER",
      cajaId,
      listaPrecioId: "lista-1",
      items: [unaVenta("ARROZ", unidades)],
      pago: enEfectivo(2_000 * unidades),
    });
  // 52,000 is exactly the limit and not above it, so no one is told. The next two sales both pass
  // it, but each person has the notice once.
  await vender(1);
  expect(await avisosDe(cajaId)).toEqual([]);
  await vender(1);
  await vender(1);
  const leen = (await avisosDe(cajaId)).map(({ userId }) => userId);
  expect(leen).toContain(tienda.supervisora.userId);
  expect(leen).not.toContain(tienda.cajera.userId);
  expect(new Set(leen).size).toBe(leen.length);
  const retiro = { tipo: "RETIRO", importe: 30_000, motivo: "Al banco", contrapartida: "1110" } as const;
  // 56,000 less 30,000 leaves 26,000, which is below the limit again, so the notice is withdrawn
  // without anybody having read it.
  await tienda.operar(tienda.supervisora, { accion: "MOVIMIENTO", cajaId, ...retiro });
  expect(await avisosDe(cajaId)).toEqual([]);
});

test("cash that goes from one till to another is known at both", async () => {
  const [una, otra] = [await unaCajaNueva(), await unaCajaNueva()];
  const { cambios } = await abrir(otra, 10_000, tienda.otraCajera);
  const cajon = cambios?.caja?.cuentaEfectivo ?? "";
  await abrir(una);
  const mover = (cajaId: string, tipo: "INGRESO" | "RETIRO", contrapartida: string) => {
    const movimiento = { tipo, importe: 5_000, motivo: "Monedas", contrapartida } as const;
    return tienda.operar(tienda.supervisora, { accion: "MOVIMIENTO", cajaId, ...movimiento });
  };
  // The other till's drawer can't be the counterpart, for that shift would hold 5,000 it knows
  // nothing of. The money goes through 1105 instead, out of one till and into the other, so both
  // counts come out: 45,000 and 15,000.
  await expect(mover(una, "RETIRO", cajon)).rejects.toThrow("se anota en las dos");
  await mover(una, "RETIRO", "1105");
  await mover(otra, "INGRESO", "1105");
  await cerrar(una, 45_000);
  expect(await cerrar(otra, 15_000, {}, tienda.otraCajera)).toMatchObject({
    cambios: { sesion: { diferencia: 0 } },
  });
});
