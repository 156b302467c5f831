/*
 * Runs the counter's actions as a supervisor, a cashier and people with limited access, and checks
 * both the answers and the refusals. All tests work on the one shop that is opened at the top. A
 * test that needs a till asks the shop for a free drawer first, because an active till keeps its
 * cash account to itself. Refusals are matched by a part of their message, so a change of wording
 * in the actions shows up here.
 */
import { expect, test } from "vitest";
import { CUENTAS_DEL_MOSTRADOR } from "#domain/tesoreria/registros";
import { forThisFile } from "../../testing/forThisFile";
import { type CambiosDeCaja, openMostrador, unaCaja } from "../../testing/mostrador";

const tienda = await forThisFile(openMostrador);

/**
 * What stands in campos is spread last and wins. That is how a test names an existing till, sends
 * a revision or slips in fields that a form must not write.
 */
const configurar = (datos: CambiosDeCaja, campos: object = {}) =>
  tienda.operar(tienda.supervisora, { accion: "CONFIGURAR", cajaId: "", ...unaCaja(datos), ...campos });

/** The accounts that the form offers for a drawer. */
async function cajonesLibres(): Promise<string[]> {
  const { cajas, cuentas } = await tienda.operar(tienda.supervisora, { accion: "ESTADO", cajaId: "" });
  // Only active tills hold their drawer, as in the check that the action itself makes.
  const enUso = cajas.filter(({ activa }) => activa).map(({ cuentaEfectivo }) => cuentaEfectivo);
  // 1105 is never offered, even while no till uses it: a later test needs it as the account that a
  // till delivers to.
  return cuentas
    .filter(({ tipo, codigo }) => tipo === "CAJA" && codigo !== "1105" && !enUso.includes(codigo))
    .map(({ codigo }) => codigo);
}

test("a new company opens one till after the other, each with a drawer of its own", async () => {
  for (const nombre of ["Una", "Dos", "Tres"]) {
    // Asked for anew in each round, since the till of the round before has taken its drawer. With
    // none free the empty code would be sent, and the action refuses that.
    const [cuentaEfectivo = ""] = await cajonesLibres();
    const { cambios } = await configurar({ nombre, cuentaEfectivo });
    expect(cambios?.caja).toMatchObject({ nombre, cuentaEfectivo, revision: 1, sesionActual: null });
  }
  // Three drawers are taken and one is free still, because each save ends by seeing to a free
  // account for the next till.
  expect(await cajonesLibres()).toHaveLength(1);
});

// Each row spoils one thing in a till that is otherwise accepted. The name " a " is trimmed to one
// character, below the minimum of two; [100, 100] names a value twice; 2.5 copies is no whole
// number. Account 110510 appears twice, as a drawer and as a place to deliver to, and is refused
// both times because an active till uses it.
test.each<[que: string, datos: CambiosDeCaja, mensaje: string]>([
  ["a name", { nombre: " a " }, "Completa el nombre y la cuenta de efectivo de la caja."],
  ["a drawer", { cuentaEfectivo: "" }, "Completa el nombre y la cuenta de efectivo de la caja."],
  [
    "an account of the right kind",
    { cuentaEfectivo: "1110" },
    "Selecciona cuentas activas del tipo correcto.",
  ],
  [
    "a drawer that nobody else uses",
    { cuentaEfectivo: "110510" },
    "Otra caja activa usa esta cuenta de efectivo.",
  ],
  ["a warehouse", { bodegaId: "sur" }, "Selecciona una bodega activa."],
  [
    "a client",
    { configuracion: { ventas: { clientePredeterminadoId: "X" } } },
    "Selecciona un cliente de mostrador activo.",
  ],
  [
    "a numbering in use",
    { configuracion: { facturacion: { numeracionId: "x" } } },
    "Selecciona una numeración activa",
  ],
  [
    "coins",
    { configuracion: { controlCaja: { denominaciones: [100, 100] } } },
    "Revisa los billetes y monedas",
  ],
  ["whole copies", { configuracion: { impresion: { copias: 2.5 } } }, "Se imprimen entre 1 y 10 copias."],
  [
    "a goal above nothing",
    { configuracion: { metas: { DIARIO: { activo: true, metrica: "VENTAS", meta: 0.5 } } } },
    "Revisa las metas de la caja.",
  ],
  [
    "a limit to review",
    { configuracion: { controlCaja: { aprobarDiferencias: true } } },
    "Define la diferencia máxima",
  ],
  [
    "somewhere else to deliver to",
    { configuracion: { controlCaja: { entregaCierre: true, cuentaEntrega: "110510" } } },
    "Selecciona para la entrega otra cuenta",
  ],
  [
    "accounts for differences",
    { configuracion: { controlCaja: { contabilizarDiferencias: true, cuentaFaltante: "1110" } } },
    "Selecciona las cuentas de faltantes y de sobrantes.",
  ],
])("a till needs %s", async (_que, datos, mensaje) => {
  const [cuentaEfectivo = ""] = await cajonesLibres();
  // The free drawer comes first, so that the rows about the drawer can replace it with their own.
  await expect(configurar({ cuentaEfectivo, ...datos })).rejects.toThrow(mensaje);
});

test("no till takes for its drawer the account that another one delivers to", async () => {
  const [cuentaEfectivo = ""] = await cajonesLibres();
  // While entregaCierre is on, 1105 belongs to the cash accounts of this till although it is not
  // its drawer. The second till is refused for that alone.
  const controlCaja = { entregaCierre: true, cuentaEntrega: "1105" };
  await configurar({ cuentaEfectivo, configuracion: { controlCaja } });
  await expect(configurar({ cuentaEfectivo: "1105" })).rejects.toThrow("Otra caja activa usa esta cuenta");
});

test("the form sends back what it was given, and can't write the cash of a till with it", async () => {
  const [cuentaEfectivo = ""] = await cajonesLibres();
  const { cambios } = await configurar({ cuentaEfectivo });
  const caja = cambios?.caja;
  const cajaId = caja?.id;
  // None of these may reach the stored till. The schema drops the base, the shift and the last
  // count, and the revision is only compared: 7 is sent, yet the till goes from 1 to 2.
  const ajeno = { basePendiente: 9_000_000, sesionActual: "x", ultimoCierre: { contado: 1 }, revision: 7 };
  const cambiada = await configurar(
    { cuentaEfectivo, nombre: "Otro nombre" },
    { ...caja, ...ajeno, cajaId, nombre: "Otro nombre" },
  );
  expect(cambiada.cambios?.caja).toMatchObject({
    nombre: "Otro nombre",
    revision: 2,
    basePendiente: null,
    sesionActual: null,
  });
  expect(cambiada.cambios?.caja).not.toHaveProperty("ultimoCierre");
  // The till stands at 2 by now, so a form that was opened at 1 is out of date.
  await expect(configurar({ cuentaEfectivo }, { cajaId, revision: 1 })).rejects.toThrow(
    "La caja cambió mientras la editabas.",
  );

  await tienda.operar(tienda.cajera, {
    accion: "ABRIR",
    cajaId: cajaId ?? "",
    base: 0,
    aceptarRelevo: false,
  });
  // The open shift is looked at before the revision, so the refusal speaks of the shift.
  await expect(configurar({ cuentaEfectivo }, { cajaId, revision: 3 })).rejects.toThrow(
    "Cierra el turno antes",
  );
});

test("somebody who may work at one till sees that one; who may at none sees no list", async () => {
  // An unknown till, or null in its place, is no error for ESTADO: the list of tills still comes
  // back.
  const { cajas } = await tienda.operar(tienda.supervisora, { accion: "ESTADO", cajaId: "desconocida" });
  expect(
    await tienda.call(tienda.supervisora, "operarPuntoVenta", { accion: "ESTADO", cajaId: null }),
  ).toHaveProperty("cajas");
  const [una, otra] = cajas.map(({ id }) => id);
  const acceso = { activo: true, todasCajas: false, cajas: [otra ?? ""] };
  const nueva = await tienda.addPerson({ roleId: "cajero", profile: { accesoPos: acceso } });
  // She asks for a till that is not hers and gets her own instead, without the adjustment
  // accounts. ABRIR is stricter: for the same till it refuses.
  const vista = await tienda.operar(nueva, { accion: "ESTADO", cajaId: una ?? "" });
  expect(vista).toMatchObject({ cajaId: otra, cajas: [{ id: otra }], cuentasAjuste: [] });
  const abrir = (cajaId = "") =>
    tienda.operar(nueva, { accion: "ABRIR", cajaId, base: 0, aceptarRelevo: false });
  await expect(abrir(una)).rejects.toMatchObject({ code: "permission-denied" });
  // The till is still listed in this access, but activo is off, and that outweighs the list.
  const fuera = await tienda.addPerson({
    roleId: "cajero",
    profile: { accesoPos: { ...acceso, activo: false } },
  });
  expect(await tienda.operar(fuera, { accion: "ESTADO", cajaId: "" })).toMatchObject({
    cajaId: "",
    cajas: [],
    sesion: null,
  });
});

test("the counter decides for itself how a product is sold, once for two who change it", async () => {
  const guardar = (campos: object = {}) =>
    tienda.operar(tienda.supervisora, {
      accion: "GUARDAR_PRODUCTO_POS",
      id: "",
      sku: "JABON",
      minimo: 0.25,
      activo: true,
      imagenUrl: "",
      revision: 0,
      ...campos,
    });
  expect((await guardar()).comercial?.producto).toMatchObject({ id: "JABON", minimo: 0.25, revision: 1 });
  // The very same call still says revision 0 while 1 is stored, just as a second editor's form
  // would.
  await expect(guardar()).rejects.toThrow("Este producto cambió mientras lo editabas.");
  await expect(guardar({ revision: 1, minimo: 0.0005 })).rejects.toThrow("El mínimo va de 0,001");
  await expect(guardar({ revision: 1, imagenUrl: "javascript:alert(1)" })).rejects.toThrow(
    "La dirección de la imagen",
  );
  // Revision 0 is right for a product without an adjustment, so what fails here is the catalogue.
  await expect(guardar({ sku: "NADA" })).rejects.toThrow("ya no está en el catálogo");
  const { productos } = await tienda.operar(tienda.cajera, { accion: "CONSULTAR_COMERCIAL" });
  expect(productos).toMatchObject([{ sku: "JABON", revision: 1 }]);
  // The catalogue writes its code otherwise by now.
  const cambiado = await guardar({ sku: "jabon", revision: 1, minimo: 2 });
  // The id stays as it was first written, and the revision goes on from 1 to 2: it is the same
  // adjustment, not a second one.
  expect(cambiado.comercial?.producto).toMatchObject({ id: "JABON", minimo: 2, revision: 2 });
});

test("the history of all tills can be looked through by day, till, kind and person, page after page", async () => {
  // An empty string leaves that filter out.
  const filtros = { cajaId: "", desde: "", hasta: "", tipo: "", cajero: "" };
  const consultar = (campos: object = {}) =>
    tienda.operar(tienda.supervisora, { accion: "CONSULTAR_HISTORIAL_ADMIN", ...filtros, ...campos });
  const [cuentaEfectivo = ""] = await cajonesLibres();
  const cajaId = await tienda.configurar({ nombre: "Historial", cuentaEfectivo });
  await tienda.operar(tienda.cajera, { accion: "ABRIR", cajaId, base: 0, aceptarRelevo: false });
  // 55 movements need two pages. Each has an amount of its own, so a gap, a repetition or a wrong
  // order where the pages meet would show in the list, which runs from 55 down to 1.
  for (let i = 1; i <= 55; i += 1) {
    await tienda.operar(tienda.cajera, {
      accion: "MOVIMIENTO",
      cajaId,
      tipo: "INGRESO",
      importe: i,
      motivo: "Cambio",
      contrapartida: "1110",
    });
  }
  const primera = await consultar({ cajaId, tipo: "INGRESO" });
  const segunda = await consultar({ cajaId, tipo: "INGRESO", cursor: primera.siguiente });
  const importes = [...primera.movimientos, ...segunda.movimientos].map(({ importe }) => importe);
  expect(importes).toEqual(Array.from({ length: 55 }, (_, i) => 55 - i));
  expect(segunda.siguiente).toBeNull();
  expect((await consultar({ cajaId, hasta: "2020-01-01" })).movimientos).toEqual([]);
  expect((await consultar({ cajaId, cajero: "sara" })).movimientos).toEqual([]);
  await expect(consultar({ cursor: "e30" })).rejects.toThrow("La página solicitada no es válida.");
  await expect(consultar({ desde: "ayer" })).rejects.toThrow("Selecciona fechas válidas.");
  await expect(
    tienda.operar(tienda.cajera, { accion: "CONSULTAR_HISTORIAL_ADMIN", ...filtros }),
  ).rejects.toMatchObject({ code: "permission-denied" });
});

test("the tills' accounts of a company are there from its first day", async () => {
  const { cuentas, cuentasAjuste } = await tienda.operar(tienda.supervisora, {
    accion: "ESTADO",
    cajaId: "",
  });
  const codigos = [...cuentas, ...cuentasAjuste].map(({ codigo }) => codigo);
  // The accounts come in two lists, so they are joined first. Others may be among them, in
  // whatever order; only a missing one fails.
  expect(codigos).toEqual(expect.arrayContaining(Object.values(CUENTAS_DEL_MOSTRADOR)));
});
