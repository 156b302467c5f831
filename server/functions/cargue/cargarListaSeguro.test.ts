/*
 * Runs cargarListaSeguro against one company that lives as long as the file, and checks both its
 * answers and what is stored afterwards. The tests go through cargar, which parses the text into
 * rows, calls the function and turns the warnings into their sentences. Since the company is
 * shared, the stock, price lists and categories left by one test are there for the next, so the
 * order of the tests matters. Several work in two steps: a review with soloRevisar, then a load
 * that carries back what the review had seen.
 */
import { randomUUID } from "node:crypto";
import { afterEach, expect, test } from "vitest";
import { type AvisoDeCargue, textoDeAviso } from "#domain/cargue/avisos";
import type { ListaCargada } from "#domain/cargue/funciones";
import { productosEnCsv } from "#domain/cargue/productos";
import { leerTabla } from "#domain/cargue/tabla";
import { clientesEnCsv } from "#domain/clientes/archivoClientes";
import type { Cliente } from "#domain/clientes/cliente";
import type { Json } from "#domain/documents";
import { precioBase } from "#domain/pedidos/precios";
import type { Producto } from "#domain/productos/producto";
import { comoRegistro } from "#domain/registro";
import { relacionesRotas } from "../../demo/relaciones/relaciones";
import { openDistribuidora, unaLinea, unPedido } from "../../testing/distribuidora";
import { forThisFile } from "../../testing/forThisFile";
import type { Person } from "../../testing/testCompany";

const empresa = await forThisFile(openDistribuidora);
// Client rows name their route and form of payment by these words, so the lists must stand before
// any client is loaded.
await empresa.write("configuracion", "maestroRutas", { items: [{ id: "r1", nombre: "Ruta Centro" }] });
await empresa.write("configuracion", "maestroSegmentos", { items: [{ id: "s1", nombre: "MINORISTA" }] });
await empresa.write("configuracion", "maestroFormasPago", { items: [{ id: "fp-1", nombre: "Contado" }] });
// Runs after every test, so one that leaves relacionesRotas something to report fails itself and
// not a later one.
afterEach(async () => expect(await relacionesRotas(empresa.store)).toEqual([]));

async function cargar(
  lista: ListaCargada,
  texto: string,
  campos: object = {},
  quien: Person = empresa.admin,
): Promise<{ [campo: string]: Json }> {
  // campos is spread last, so a test can send its own requestId and repeat a request; otherwise
  // each call has a new one and is worked out afresh.
  const solicitud = { requestId: randomUUID(), lista, tabla: leerTabla(texto), ...campos };
  const resultado = await empresa.call(quien, "cargarListaSeguro", solicitud);
  const avisos = resultado.avisos as unknown as AvisoDeCargue[];
  return { ...resultado, avisos: avisos.map(textoDeAviso) };
}

const TODO = { conCostos: true, conPrecios: true };
const producto = (sku: string) => empresa.read("productos", sku);

test("a list of products makes the new ones and brings the others up to date", async () => {
  // Each row has another outcome: arroz in small letters finds ARROZ and changes it, PANELA is
  // new, and JABON with empty cells asks for nothing and counts as equal. 3.200,50 is read as
  // 3200.5, the point for thousands and the comma for decimals.
  const lista = [
    "Código;Nombre;Precio General;Costo;Existencias;Color",
    "arroz;ARROZ;$ 2.500;1.500;990;rojo",
    "PANELA;Panela;3.200,50;;24;",
    "JABON;;;;;",
  ].join("\r\n");
  expect(await cargar("PRODUCTOS", lista, { soloRevisar: true })).toMatchObject({
    nuevos: 1,
    cambiados: 1,
    iguales: 1,
    errores: [],
    ignoradas: ["Color"],
  });
  // The review has counted PANELA as new, but must not have stored it.
  expect(await empresa.store.get("productos", "PANELA")).toBeNull();
  const { avisos } = await cargar("PRODUCTOS", "Código;Nombre\nSAL;Sal", { soloRevisar: true });
  expect(avisos).toEqual(["Un producto nuevo no tiene precio: sin precio no factura ningún vendedor."]);
  // A point before a single digit cannot mark thousands, so 3.2 becomes 3,2 and falls under the
  // floor of 50. Ajo at 900 does not, hence one product in the warning.
  const enIngles = await cargar("PRODUCTOS", "Código;Nombre;Precio\nSAL;Sal;3.2\nAJO;Ajo;900", {
    soloRevisar: true,
  });
  expect(enIngles.avisos).toEqual([
    expect.stringMatching(/^Un producto nuevo cuesta menos de \$\s50: Sal, \$\s3,2/),
  ]);

  // The same requestId sent twice stands for a retry. The second answer still says one new
  // product, though PANELA exists by then, because the first answer is given again and marked
  // repetido.
  const requestId = randomUUID();
  expect(await cargar("PRODUCTOS", lista, { requestId })).toMatchObject({ nuevos: 1, repetido: false });
  expect(await cargar("PRODUCTOS", lista, { requestId })).toMatchObject({ nuevos: 1, repetido: true });
  // The margin is a share of the price, not of the cost: (2500 - 1500) / 2500 is 40 %.
  expect(await producto("ARROZ")).toMatchObject({
    nombre: "ARROZ",
    categoria: "Granos",
    costo: 1_500,
    stock_disponible: 990,
    precios: { General: { precio_base: 2_500, costo: 1_500, margen: 40 } },
  });
  expect(await producto("PANELA")).toMatchObject({
    sku: "PANELA",
    activo: true,
    validar_stock: false,
    stock_disponible: 24,
    precios: { General: { precio_base: 3_200.5 } },
  });
  expect(await cargar("PRODUCTOS", lista)).toMatchObject({ nuevos: 0, cambiados: 0, iguales: 3 });
  // Stock that a list sets also leaves a movement. PANELA goes from nothing to 24, and neither the
  // retry nor the equal reload may add a second one.
  const movidas = await empresa.store.query({
    collection: "historial_cambios_inventario",
    filters: [{ field: "sku", operator: "==", value: "PANELA" }],
  });
  expect(movidas).toMatchObject([{ data: { unidades: 24, origen: "AJUSTE", motivo: "Lista cargada" } }]);
});

test("a category and a packaging are stored as the company writes them", async () => {
  await empresa.write("configuracion", "maestroCategorias", {
    items: [{ id: "a", nombre: "Aceites y Salsas" }],
  });
  await empresa.write("configuracion", "maestroEmpaques", {
    items: [
      { id: "c", nombre: "Caja" },
      { id: "o", nombre: "Obsequio" },
    ],
  });
  // Case and doubled spaces do not matter when a name is matched, and the company's spelling is
  // what gets stored. Otra matches nothing in the list and is kept as written.
  await cargar(
    "PRODUCTOS",
    "Código;Nombre;Categoría;Empaque\nAJO;Ajo;aceites  y salsas;CAJA\nMAIZ;Maíz;Otra;",
  );
  expect(await producto("AJO")).toMatchObject({ categoria: "Aceites y Salsas", empaque: "Caja" });
  expect(await producto("MAIZ")).toMatchObject({ categoria: "Otra" });
  const { errores } = await cargar("PRODUCTOS", "Código;Empaque\nAJO;Obsequio", { soloRevisar: true });
  expect(errores).toEqual([
    { linea: 2, motivo: "Empaque habitual: «Obsequio» no es ninguno de estos: Unidad, Caja." },
  ]);
});

test("a category that the company's list lacks joins it, as it was first written", async () => {
  // The list starts empty, so K1 sets the spelling Dulces that K2 and K3 then take, and two names
  // join it instead of four.
  await empresa.write("configuracion", "maestroCategorias", { items: [] });
  const lista = "Código;Nombre;Categoría\nK1;Uno;Dulces\nK2;Dos;dulces\nK3;Tres; DULCES \nK4;Cuatro;Aseo";
  expect(await cargar("PRODUCTOS", lista, { soloRevisar: true })).toMatchObject({ nuevos: 4 });
  await cargar("PRODUCTOS", lista);
  const suyas = await Promise.all(
    ["K1", "K2", "K3", "K4"].map(async (sku) => (await producto(sku)).categoria),
  );
  expect(suyas).toEqual(["Dulces", "Dulces", "Dulces", "Aseo"]);
  const { items } = await empresa.read("configuracion", "maestroCategorias");
  expect(items).toMatchObject([{ nombre: "Dulces" }, { nombre: "Aseo" }]);
  // The text still says dulces and DULCES, yet both compare equal to the stored Dulces, so no row
  // is a change.
  expect(await cargar("PRODUCTOS", lista)).toMatchObject({ iguales: 4 });
});

test("what is sold while a reviewed list waits to be loaded stays sold", async () => {
  const contar = "Código;Existencias\nJABON;700\nARROZ;800";
  const { habia } = await cargar("PRODUCTOS", contar, { soloRevisar: true });
  await empresa.call(empresa.admin, "crearPedidoSeguro", unPedido([unaLinea("JABON", 3)]));
  // habia holds the stock at the review, and the load applies the difference, not the count
  // itself. If JABON stood at h, the list asks for 700 - h more; the sale left h - 3, and the sum
  // is 697.
  await cargar("PRODUCTOS", contar, { habia });
  // Reviewed once more, the list differs from the stock only for JABON, 697 against 700; ARROZ is
  // at 800 already.
  const { avisos } = await cargar("PRODUCTOS", contar, { soloRevisar: true });
  expect(avisos).toEqual(["Un producto cambia sus existencias por las de la lista."]);
  expect([(await producto("JABON")).stock_disponible, (await producto("ARROZ")).stock_disponible]).toEqual([
    697, 800,
  ]);
});

test("two people who load the same count at once count once", async () => {
  const contar = "Código;Existencias\nJABON;750";
  const revisar = async () => {
    const { habia, revisadaEn } = await cargar("PRODUCTOS", contar, { soloRevisar: true });
    return { habia, revisadaEn };
  };
  // Both reviews see the 697 that the test before has left. After the sale 695 remain, and the
  // first load adds 750 - 697 = 53 to reach 748. Adding the same 53 again would give 801.
  const [una, otra] = [await revisar(), await revisar()];
  await empresa.call(empresa.admin, "crearPedidoSeguro", unPedido([unaLinea("JABON", 2)]));
  expect(await cargar("PRODUCTOS", contar, una)).toMatchObject({ cambiados: 1, errores: [] });
  // revisadaEn lets the second load see that a correction came after its review. The sale came
  // after both reviews too, but it is no correction and did not stop the first load.
  expect((await cargar("PRODUCTOS", contar, otra)).errores).toEqual([
    { linea: 2, motivo: "Alguien corrigió las existencias de JABON mientras revisabas la lista." },
  ]);
  expect(await producto("JABON")).toMatchObject({ stock_disponible: 748 });
});

test("a price of 0 takes the product off that list, and leaves the others", async () => {
  const listasPrecios = [
    { id: "lista-1", nombre: "General" },
    { id: "lista-2", nombre: "Mayorista" },
  ];
  await empresa.write("configuracion", "listasPrecios", { items: listasPrecios });
  await cargar("PRODUCTOS", "Código;Nombre;General;Mayorista\nCANELA;Canela;2.000;1.500");
  // An empty cell would leave the price alone; a 0 removes the whole Mayorista entry instead of
  // storing a price of nothing.
  await cargar("PRODUCTOS", "Código;Mayorista\nCANELA;0");
  // With a cost of 0 the margin is (2000 - 0) / 2000, which is 100 %.
  expect((await producto("CANELA")).precios).toEqual({
    General: { precio_base: 2_000, costo: 0, margen: 100 },
  });
});

test("a wrong price list is told by its largest changes, and the downloaded products undo it", async () => {
  const listas = [
    { id: "lista-1", nombre: "General" },
    { id: "lista-2", nombre: "Mayorista" },
  ];
  await empresa.write("configuracion", "listasPrecios", { items: listas });
  const leer = async () => {
    const guardados = await empresa.store.query({ collection: "productos" });
    return guardados.map(({ id, data }) => comoRegistro<Producto>(id, data));
  };
  const precios = async () =>
    (await leer()).map(({ sku, costo, precios = {} }) => {
      // Only the base price of each list is compared, so figures worked out from it, such as the
      // margin, have no say in whether the prices came back.
      const deLista = Object.entries(precios).map(([lista, precio]) => [lista, precioBase(precio)]);
      return [sku, costo, Object.fromEntries(deLista)];
    });
  await cargar(
    "PRODUCTOS",
    "Código;Nombre;General;Costo;Cantidad mínima\nCLAVO;Clavo, de olor;1.234,5;900,25;1,1250",
  );
  // The prices and the file are taken together, before the wrong list is loaded, so the file can
  // later be held against antes.
  const [antes, archivo] = [await precios(), productosEnCsv(await leer(), listas, TODO)];
  expect(await cargar("PRODUCTOS", archivo)).toMatchObject({
    nuevos: 0,
    cambiados: 0,
    errores: [],
    ignoradas: [],
  });

  const mala = "Código;General;Mayorista\nCLAVO;12.345;1.000\nARROZ;2.600;\nJABON;300;";
  // CLAVO goes from 1.234,5 to 12.345, about ten times as much, and is named first. In the
  // pattern, the dot after the dollar sign stands for whatever space the formatter puts there, and
  // the optional digit admits 1.234,50 too.
  const { avisos } = await cargar("PRODUCTOS", mala, { soloRevisar: true });
  expect(avisos).toEqual([
    expect.stringMatching(
      /^Los mayores cambios de precio: Clavo, de olor \(General\), de \$.1\.234,5\d? a \$.12\.345; JABON/,
    ),
  ]);
  await cargar("PRODUCTOS", mala);
  expect(await precios()).not.toEqual(antes);
  // A sale falls between the download and the undo. The older file must bring the prices back but
  // leave the stock where the sale put it. CLAVO had no Mayorista price in antes, so the wrong
  // 1.000 has to vanish as well.
  await empresa.call(empresa.admin, "crearPedidoSeguro", unPedido([unaLinea("ACEITE", 1)]));
  const { stock_disponible } = await producto("ACEITE");
  await cargar("PRODUCTOS", archivo);
  expect(await precios()).toEqual(antes);
  expect(await producto("ACEITE")).toMatchObject({ stock_disponible });

  const [titulos = ""] = productosEnCsv(await leer(), listas, { conCostos: false, conPrecios: true }).split(
    "\n",
  );
  expect(titulos).toMatch(/;Activo;General;Mayorista$/);
  expect(titulos).not.toContain("Costo");
});

test("what was downloaded goes in again, whatever older records hold that nobody could enter today", async () => {
  // Sent back as they are stored, these odd values compare equal and are no change, so none of
  // them may be refused.
  const viejo = {
    sku: "VIEJO",
    nombre: "Viejo\rde antes",
    precios: { General: { precio_base: 3_333.3333 } },
    costo: 1_250.123456,
    codigoBarras: "7E12",
    min_pedido: -1,
  };
  await empresa.write("productos", "VIEJO", viejo);
  const listas = [{ id: "lista-1", nombre: "General" }];
  const archivo = productosEnCsv(
    [viejo, comoRegistro<Producto>("ARROZ", await producto("ARROZ"))],
    listas,
    TODO,
  );
  expect(await cargar("PRODUCTOS", archivo)).toMatchObject({ cambiados: 0, iguales: 2, errores: [] });
  // The file writes 3333,3333 without a point for thousands, so that is the text to replace. The
  // one edited cell changes its price alone, and the odd fields beside it neither fail the row nor
  // get tidied.
  const conPrecio = archivo.replace("3333,3333", "3.400");
  expect(await cargar("PRODUCTOS", conPrecio)).toMatchObject({ cambiados: 1, errores: [] });
  expect(await producto("VIEJO")).toMatchObject({ ...viejo, precios: { General: { precio_base: 3_400 } } });
  await empresa.store.commit(async (tx) => tx.delete("productos", "VIEJO"));
});

test("a spreadsheet's list finds again what stands under codes whose zeros it has taken away", async () => {
  await cargar(
    "PRODUCTOS",
    "Código;Nombre;Precio;Existencias\n00451;Comino;900;5\n0452;Laurel;900;5\n00452;Tomillo;900;5",
  );
  // 451 fits only 00451 and is taken for it. 452 could be 0452 or 00452, so neither is chosen and
  // the row makes a new product.
  const editada = "Código;Nombre;Precio;Existencias\n451;Comino;950;8\n452;Otro;900;5";
  const { habia, avisos, ...revisada } = await cargar("PRODUCTOS", editada, { soloRevisar: true });
  // Which of two codes 452 was, nobody can say.
  expect(revisada).toMatchObject({ nuevos: 1, cambiados: 1 });
  expect(avisos).toContain(
    "A un código le faltan los ceros del comienzo, y se toma el que ya existe: 451 es 00451.",
  );
  // The stock goes from 5 to 4 between review and load. habia says 5 and the row 8, so 3 are added
  // and 7 result. revisadaEn is not sent back and falls to the moment of the load, so this
  // correction does not block it.
  await cargar("PRODUCTOS", "Código;Existencias\n00451;4");
  await cargar("PRODUCTOS", editada, { habia });
  expect(await producto("00451")).toMatchObject({
    stock_disponible: 7,
    precios: { General: { precio_base: 950 } },
  });

  await empresa.write("clientes", "0077", {
    codigo: "0077",
    nombre: "Tienda Siete",
    lista_precios: "lista-1",
  });
  // Without the search for lost zeros this row would be a new client that lacks nearly all the
  // data a new one needs.
  expect(await cargar("CLIENTES", "Código;Celular\n77;3001112233")).toMatchObject({
    cambiados: 1,
    errores: [],
  });
  expect(await empresa.read("clientes", "0077")).toMatchObject({ celular: "3001112233" });
  await empresa.store.commit(async (tx) => tx.delete("clientes", "0077"));
});

test("whoever has copied a barcode down the column is told before the counter notices", async () => {
  await cargar("PRODUCTOS", "Código;Nombre;Precio;Código de barras\nMORA;Mora;900;7701\nLULO;Lulo;900;7702");
  const revisar = async (...filas: string[]) => {
    const lista = ["Código;Nombre;Precio;Código de barras", ...filas].join("\n");
    return (await cargar("PRODUCTOS", lista, { soloRevisar: true })).avisos;
  };
  // Owners from the list come before stored ones, which is why UVA is named ahead of MORA. PERA
  // alone has 7703 and adds nothing.
  expect(await revisar("PERA;Pera;900;7703", "UVA;Uva;900;7701")).toEqual([
    "Un código de barras queda en más de un producto, y así la caja no vende ninguno de ellos: 7701 es de UVA y de MORA.",
  ]);
  // Here two rows of the same list clash, with no stored product involved.
  expect(await revisar("PERA;Pera;900;7703", "UVA;Uva;900;7703")).toHaveLength(1);
  // They were in each other's place.
  expect(await revisar("MORA;;;7702", "LULO;;;7701")).toEqual([]);
});

test("one wrong row keeps all of them out, and each is told with its line", async () => {
  const respuesta = await cargar(
    "PRODUCTOS",
    [
      "Código\tNombre\tPrecio\tCódigo de barras",
      "SAL\tSal\t1.000\t770123",
      "",
      "CAFE\t\t9.000\t",
      "TE\tTé\t50,000\t7,70E+12",
      "sal\tOtra sal\t900\t",
      "a/b\tBarra\t900\t",
    ].join("\n"),
  );
  expect(respuesta.errores).toEqual([
    { linea: 4, motivo: "Falta el nombre de un producto nuevo." },
    {
      linea: 5,
      motivo: expect.stringMatching(/General: «50,000» puede ser 50.000 o 50\..*Código de barras: .*cifras/),
    },
    { linea: 6, motivo: "El código SAL ya está en la línea 2." },
    { linea: 7, motivo: "El código A/B tiene caracteres no permitidos." },
  ]);
  expect(await empresa.store.get("productos", "SAL")).toBeNull();
  // A missing code column fails the whole call, since there is no row to blame.
  await expect(cargar("PRODUCTOS", "Nombre;Precio\nSal;900")).rejects.toThrow("la columna Código");
});

const DATOS_DE_NUEVO = "codigo;nombre;nit;celular;direccion;ciudad;vendedor;ruta";

test("a new client is made as the form makes him, and the downloaded file changes nobody", async () => {
  const titulos = DATOS_DE_NUEVO;
  const fila = "T-1;Tienda Ñandú;901555;310 555 0199;Cra 4 # 12;Ibagué";
  // Both rows carry T-1, yet the second is not told as repeated, because a row with a reason of
  // its own gets that one. centro is refused since a route goes by its whole name.
  const { errores } = await cargar("CLIENTES", `${titulos}\n${fila};nadie así;\n${fila};;centro`);
  expect(errores).toEqual([
    { linea: 2, motivo: "No existe «nadie así» como vendedor." },
    { linea: 3, motivo: "No existe «centro» como ruta." },
  ]);
  const { username } = await empresa.read("usuarios", "vera");
  const lista = `${titulos};forma de pago\n${fila};${username};RUTA CENTRO;contado`;
  expect(await cargar("CLIENTES", lista)).toMatchObject({ nuevos: 1 });
  expect(await cargar("CLIENTES", lista)).toMatchObject({ cambiados: 0, iguales: 1 });
  expect(await empresa.read("clientes", "T-1")).toMatchObject({
    codigo: "T-1",
    codigoClave: "T-1",
    nombre_negocio: "Tienda Ñandú",
    barrio: "Sin Barrio",
    ruta: "Ruta Centro",
    vendedor_id: "vera",
    lista_precios: "lista-1",
    creditoComprometido: 0,
  });

  // What older hands have left there is nothing that the file says anew.
  await empresa.store.commit(async (tx) => tx.update("clientes", "C2", { celular: "N/A", exige: "Nada" }));
  const guardados = await empresa.store.query({ collection: "clientes" });
  const archivo = clientesEnCsv(guardados.map(({ id, data }) => comoRegistro<Cliente>(id, data)));
  expect(await cargar("CLIENTES", archivo)).toMatchObject({ iguales: 5, cambiados: 0, errores: [] });
  // C2's stored N/A passed just above because the file only repeated it. For T-1, who has a real
  // number, the same text is a change and is judged.
  expect((await cargar("CLIENTES", "Código,Celular\nt-1,N/A")).errores).toEqual([
    { linea: 2, motivo: "Celular: «N/A» no es un número completo." },
  ]);
  expect(await cargar("CLIENTES", "Código,Celular\nt-1,3001112233")).toMatchObject({ cambiados: 1 });
  expect(await empresa.read("clientes", "T-1")).toMatchObject({ celular: "3001112233", ciudad: "Ibagué" });
});

test("a file's link moves a client on every map, and the same link leaves him where he is", async () => {
  const link = "https://maps.example.com/?q=4.5,-75.1";
  await empresa.write("clientes", "C3", {
    codigo: "C3",
    nombre: "Tres",
    lat: 4.43,
    lng: -75.23,
    gps_url: "x",
  });
  const lugar = async (gps_url: string) => {
    await cargar("CLIENTES", `Código;Ubicación\nC3;${gps_url}`);
    const { lat, gps_lat, latitud } = await empresa.read("clientes", "C3");
    return [lat, gps_lat, latitud];
  };
  // The stored link is x as well, so the row says nothing new and the other two fields stay
  // unfilled.
  expect(await lugar("x")).toEqual([4.43, undefined, undefined]);
  // A new link has to reach each field that holds a latitude, latitud as text; one left behind
  // would keep the old place.
  expect(await lugar(link)).toEqual([4.5, 4.5, "4.5"]);
});

test("a file says that it changes no client's price list for who sets no prices", async () => {
  const items = [
    { id: "lista-1", nombre: "General" },
    { id: "lista-2", nombre: "Mayorista" },
  ];
  await empresa.write("configuracion", "listasPrecios", { items });
  const auxiliar = await empresa.addPerson({ permissions: ["cargue:clientes"] });
  const archivo = "Código;Lista de precios;Celular\nC1;Mayorista;3001112233\nC2;General;";
  const avisos = [
    "Un cliente no toma la lista de precios del archivo: la cambia quien puede modificar precios.",
  ];
  // C2 has General already, so only C1 is warned about. He still counts as changed, because his
  // celular is taken.
  expect(await cargar("CLIENTES", archivo, {}, auxiliar)).toMatchObject({ cambiados: 1, avisos });
  expect(await empresa.read("clientes", "C1")).toMatchObject({
    lista_precios: "lista-1",
    celular: "3001112233",
  });
  const nuevo = `${DATOS_DE_NUEVO};Lista de precios\nT-2;Tienda Ibis;901556;310 555 0198;Cra 5 # 12;Ibagué;vera;Ruta Centro;Mayorista`;
  expect(await cargar("CLIENTES", nuevo, {}, auxiliar)).toMatchObject({
    nuevos: 1,
    avisos: [expect.any(String)],
  });
  // A new client has no earlier list to keep and gets lista-1 instead of the Mayorista asked for.
  expect(await empresa.read("clientes", "T-2")).toMatchObject({ lista_precios: "lista-1" });
  expect(await cargar("CLIENTES", archivo)).toMatchObject({ avisos: [] });
  expect(await empresa.read("clientes", "C1")).toMatchObject({ lista_precios: "lista-2" });
});

test("each kind of figure needs its right", async () => {
  const de = async (...permissions: string[]) => empresa.addPerson({ permissions });
  const tendero = await de("cargue:precios");
  // One of the loading rights is enough to call the function; the columns sent then decide whether
  // it suffices.
  expect(await cargar("PRODUCTOS", "Código;Precio\nACEITE;11.000", {}, tendero)).toMatchObject({
    cambiados: 1,
  });
  const contable = await de("cargue:costos");
  expect(await cargar("PRODUCTOS", "Código;Costo\nACEITE;6.000", {}, contable)).toMatchObject({
    cambiados: 1,
  });
  // Each text needs a right that its sender lacks, and the whole call is refused. Passing texto to
  // expect makes a failure name its case.
  for (const [quien, lista, texto] of [
    [tendero, "PRODUCTOS", "Código;Costo\nACEITE;7.000"],
    [contable, "PRODUCTOS", "Código;Precio\nACEITE;7.000"],
    [contable, "PRODUCTOS", "Código;Nombre\nACEITE;Otro"],
    [await de("cargue:productos"), "PRODUCTOS", "Código;Existencias\nACEITE;5"],
    [tendero, "CLIENTES", "Código;Nombre\nC1;Otro"],
    [empresa.vendedora, "CLIENTES", "Código;Nombre\nC1;Otro"],
  ] as const) {
    await expect(cargar(lista, texto, {}, quien), texto).rejects.toMatchObject({ code: "permission-denied" });
  }
});

test("thousands of new products are one list, and more than one transaction can hold are refused", async () => {
  // Rows P0 to P4999 are exactly the limit; the added UNO makes 5001, and the payload check turns
  // the list away before any row is read.
  const filas = Array.from({ length: 5_000 }, (_, i) => `P${i};Producto ${i};${1_000 + i};12`);
  const texto = ["Código;Nombre;Precio;Existencias", ...filas].join("\n");
  expect(await cargar("PRODUCTOS", texto)).toMatchObject({ nuevos: 5_000, errores: [] });
  await expect(cargar("PRODUCTOS", `${texto}\nUNO;Más;1;1`)).rejects.toThrow("más de 5000 filas");
});
