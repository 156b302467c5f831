/*
 * Checks the life of a client form: how it is begun for a new or an existing record, what it still
 * lacks, which code it may take, and what is finally saved. Several tests chain these steps,
 * passing a form built by one function to the one that finishes it. The day and the moment are
 * fixed and handed in, so no result hangs on the clock.
 */
import { describe, expect, test } from "vitest";
import {
  cambiaSoloLaDireccion,
  camposFaltantes,
  clienteInicial,
  formularioDeCliente,
  formularioNuevo,
  marcarProveedor,
  motivoCodigoRechazado,
  resolverOpcionPorIdONombre,
  siguienteCodigoLibre,
  terminarFormulario,
} from "./formulario";

const HOY = "2026-03-10";
const AHORA = Date.parse("2026-03-10T12:00:00Z");
const cuando = { hoy: HOY, ahora: AHORA };
const SIN_LISTAS = { rutas: [], segmentos: [], listasDePrecios: [], formasDePago: [] };
const maestros = { formasDePago: [{ id: "fp-9" }], vendedores: [{ id: "u1", username: "ana" }] };

test("missing fields are named in their order; no route is no answer", () => {
  // Each field holds a blank instead of nothing: blanks count as missing too.
  const vacio = Object.fromEntries(Object.keys(clienteInicial(HOY)).map((campo) => [campo, " "]));
  expect(camposFaltantes(vacio, "FULL").join(", ")).toBe(
    "Código, Nombre, Negocio, Segmento, NIT, Celular, Dirección, Ciudad, Ruta, Lista de Precios, Vendedor, Barrio",
  );
  expect(camposFaltantes({ nit: "1" }, "CONTACT")).toEqual(["Nombre o razón social"]);
  const completo = Object.fromEntries(Object.keys(clienteInicial(HOY)).map((campo) => [campo, "x"]));
  expect(camposFaltantes({ ...completo, ruta: "Sin Ruta" }, "FULL")).toEqual(["Ruta"]);
});

test("an existing client is shown with a seller's name and a channel", () => {
  // The seller field holds an id here, which is looked up before `vendedor_id`; that seller has no
  // `nombre`, so his username is shown. The absent price list stays empty instead of taking the
  // initial PRECIO_BASE, because the client's own texts are spread after the initial values.
  const formulario = formularioDeCliente({ codigo: "C1", vendedor: "u1", gps_lat: 4.4 }, maestros, cuando);
  expect(formulario).toMatchObject({
    vendedor: "ana",
    vendedor_id: "u1",
    canal: "DISTRIBUCIÓN",
    forma_de_pago_id: "fp-9",
    lista_precios: "",
    latitud: 4.4,
    ultimo_visita: "N/A",
  });
});

test("a client's seller is shown as he is called now", () => {
  const cliente = { codigo: "C1", vendedor: "Ana de antes", vendedor_id: "u1" };
  expect(formularioDeCliente(cliente, maestros, cuando)).toMatchObject({
    vendedor: "ana",
    vendedor_id: "u1",
  });
  // Neither the name nor the id belongs to a known seller, so both stay as stored and saving the
  // form doesn't lose them.
  const deOtro = { codigo: "C1", vendedor: "Wilson", vendedor_id: "se-fue" };
  expect(formularioDeCliente(deOtro, maestros, cuando)).toMatchObject(deOtro);
});

test("a new record begins with what is known", () => {
  expect(formularioNuevo(HOY, SIN_LISTAS, "Ana", { nit: " 9 " })).toMatchObject({
    nombre_negocio: "Ana",
    nit: "9",
    codigo: "",
  });
});

const listas = (...nombres: string[]) => nombres.map((nombre, lugar) => ({ id: `l${lugar}`, nombre }));
// The usual values are looked up first, by id or name. Without a match the price list falls back
// to the first one, but a segment only to a sole one: with NORTE and SUR somebody has to choose.
// The list is kept by its id, the segment by its name as the company spells it.
test.each([
  [
    "its first price list and its only segment",
    listas("Tienda", "Mayorista"),
    listas("TIENDAS"),
    ["l0", "TIENDAS"],
  ],
  [
    "the usual ones, where it has them",
    listas("Tienda", "PRECIO_BASE"),
    listas("OTRO", "Minorista"),
    ["l1", "Minorista"],
  ],
  ["no segment, where there are several", listas("Tienda"), listas("NORTE", "SUR"), ["l0", ""]],
  ["nothing that it doesn't have", [], [], ["", ""]],
])("a company's new client begins with %s", (_caso, listasDePrecios, segmentos, propuestos) => {
  const nuevo = formularioNuevo(HOY, { ...SIN_LISTAS, listasDePrecios, segmentos });
  expect([nuevo.lista_precios, nuevo.segmento]).toEqual(propuestos);
});

// Two options are called "Doble" in some spelling, so the name decides nothing and neither is
// picked.
test.each([
  ["its id", "l1", "l1"],
  ["its name in any letters", " mayorista ", "l2"],
  ["a name of two", "doble", undefined],
  ["nothing", "", undefined],
])("an option is found by %s", (_caso, valor, id) => {
  const listas = [
    { id: "l1", nombre: "Doble" },
    { id: "l2", nombre: "Mayorista" },
    { id: "l3", nombre: "DOBLE" },
  ];
  expect(resolverOpcionPorIdONombre(valor, listas)?.id).toBe(id);
});

test.each([
  ["c1", "Ya existe un cliente con el código c1."],
  ["../roles", "El identificador contiene caracteres no permitidos."],
  ["C2", null],
])("the code %s for a new client: %s", (codigo, motivo) => {
  // The stored code has a trailing blank and a capital, yet "c1" clashes with it; the message
  // repeats the code as it was typed.
  expect(motivoCodigoRechazado(codigo, [{ codigo: "C1 " }])).toBe(motivo);
});

// Counting starts after the given number, not after the highest: from C001, both c002 and C003 are
// taken, so C004 is free although C005 exists. The letters keep their case, and the width is only
// a minimum, so T99 leads to T100.
test.each([
  ["C001", "C004"],
  [" c001 ", "c004"],
  ["C003", "C004"],
  ["T99", "T100"],
  ["TIENDA", ""],
])("instead of the code %s, which is taken, %s is free", (codigo, libre) => {
  const clientes = ["C001", "c002", "C003", "C005", "T99"].map((uno) => ({ codigo: uno }));
  expect(siguienteCodigoLibre(codigo, clientes)).toBe(libre);
});

// Kinds are told apart by their exact letters, so "c003" doesn't count towards C. C has two codes
// and wins with its highest, C014. The number of eight digits is too long to count as a code, and
// with no numbered code at all the search starts from C000.
test.each([
  [["C001", "C014", "c003", "T99", "52123456", "MOSTRADOR"], "C015"],
  [["MOSTRADOR"], "C001"],
])("among the codes %j a new client can have %s", (codigos, propuesto) => {
  const clientes = codigos.map((codigo) => ({ codigo }));
  expect(siguienteCodigoLibre("", clientes)).toBe(propuesto);
});

describe("the record to save", () => {
  const nuevo = { ...clienteInicial(HOY), codigo: "C9", canal: "Tienda" };

  test("a new client", () => {
    expect(terminarFormulario(nuevo, { forma: "FULL", original: null, ...cuando })).toMatchObject({
      id: "C9",
      tipo_contacto: "CLIENTE",
      barrio: "Sin Barrio",
      canal_origen: "MANUAL",
      ultimo_visita: HOY,
    });
  });

  // A channel that differs only in case or accent is no new choice, so it isn't marked as chosen
  // by a person.
  test.each([
    ["TIENDA", undefined],
    ["Mayorista", "MANUAL"],
  ])("the channel %s beside a stored Tiendá: %s", (canal, origen) => {
    const guardado = terminarFormulario(
      { ...nuevo, canal },
      { forma: "FULL", original: { canal: "Tiendá" }, ...cuando },
    );
    expect(guardado.canal_origen).toBe(origen);
  });

  // The form carries "N/A" here, which is no day, so the field is left out of the record.
  test("a client never visited keeps no visit", () => {
    const formulario = formularioDeCliente({ codigo: "C1" }, maestros, cuando);
    const guardado = terminarFormulario(formulario, { forma: "FULL", original: { codigo: "C1" }, ...cuando });
    expect(guardado).not.toHaveProperty("ultimo_visita");
  });

  // Dots are stripped and the hyphen stays. Where nothing usable is left, the moment stands in for
  // the number.
  test.each([
    ["900.123.456-7", "CONTACTO-900123456-7"],
    [" . ", `CONTACTO-${AHORA}`],
    ["S/N", `CONTACTO-${AHORA}`],
  ])("a contact of NIT %s gets the code %s", (nit, codigo) => {
    const formulario = formularioNuevo(HOY, SIN_LISTAS, "Proveedor", { nit });
    expect(terminarFormulario(formulario, { forma: "CONTACT", original: null, ...cuando })).toMatchObject({
      id: codigo,
      codigo,
      tipo_contacto: "BENEFICIARIO_PROVEEDOR",
      es_proveedor: true,
    });
  });

  test("a contact that becomes a client", () => {
    const contacto = {
      ...nuevo,
      id: "CONTACTO-1",
      codigo: "CONTACTO-1",
      tipo_contacto: "BENEFICIARIO_PROVEEDOR",
    };
    // With an original present, the whole form alone wouldn't change the kind of contact; the
    // price list handed in does.
    const guardado = terminarFormulario(contacto, {
      forma: "FULL",
      original: contacto,
      convertirConLista: "l1",
      ...cuando,
    });
    expect(guardado).toMatchObject({ tipo_contacto: "CLIENTE", es_proveedor: false, lista_precios: "l1" });
    expect(marcarProveedor(contacto, false)).toMatchObject({ tipo_contacto: "CLIENTE", es_proveedor: false });
  });
});

// Only address and city count as moving, compared without regard to case or outer blanks. New
// coordinates settle the matter, as in the last case.
test.each([
  [{ direccion: "Calle 9 # 2-10" }, true],
  [{ ciudad: "Espinal" }, true],
  [{ barrio: "Belén" }, false],
  [{ direccion: " carrera 3 # 12-40" }, false],
  [{ nombre_negocio: "La Otra Esquina" }, false],
  [{ direccion: "Calle 9 # 2-10", lat: 4.5, lng: -75.2 }, false],
])("a client who moves has another place on the map, or somebody is asked: %o", (cambios, seDuda) => {
  const antes = { direccion: "Carrera 3 # 12-40", ciudad: "Ibagué", lat: 4.43, lng: -75.23 };
  expect(cambiaSoloLaDireccion(antes, { ...antes, ...cambios })).toBe(seDuda);
  // Without an earlier place on the map there is no old one to be sent to, so the answer is no for
  // every change.
  const sinLugar = { direccion: "Carrera 3 # 12-40" };
  expect(cambiaSoloLaDireccion(sinLugar, { ...sinLugar, ...cambios })).toBe(false);
});
