/*
 * Builds whole documents from a made-up sale and checks what ends up on the paper, for the receipt
 * of the till and, in many tests, for the letter too. Some checks look at the markup itself, for
 * escaping, images and page breaks. The others first reduce it to plain text and compare the words
 * in reading order. The makers of a line and of a sale return a new object on each call, so tests
 * don't affect each other.
 */
import { expect, test } from "vitest";
import { completarImpresion } from "#domain/configuracion/ajustesApp";
import type { RegistroEntrega } from "#domain/entregas/registros";
import type { DatosRecibo, LineaImpresa, PedidoImpreso } from "./pedidoImpreso";
import { buildLetterInvoiceHtml, buildReceiptHtml, buildReceiptWithCopies } from "./recibo";

/**
 * Two units at 1.000 make the subtotal of 2.000. Nothing is recalculated after the overrides, so a
 * test that changes units or discount states the matching subtotal itself. The label "Base" is one
 * that marcasFinales leaves out.
 */
const unaLinea = (campos: Partial<LineaImpresa> = {}): LineaImpresa => ({
  sku: "PAN",
  nombre: "Pan",
  precio: 1_000,
  unidades: 2,
  subtotal: 2_000,
  tag: "Base",
  ...campos,
});

/**
 * Overrides of the order are laid over its fields, but those in datos replace a whole field of the
 * sale: a test that passes its own ajustes loses the company name and must bring printSettings
 * along.
 */
function unaVenta(pedido: Partial<PedidoImpreso> = {}, datos: Partial<DatosRecibo> = {}): DatosRecibo {
  return {
    pedido: { id: "p1", facturaNum: "FV-7", clienteNombre: "El Vergel", items: [unaLinea()], ...pedido },
    ajustes: { companyName: "Distribuidora", printSettings: completarImpresion({}) },
    cliente: {},
    formasDePago: [],
    ...datos,
  };
}

/** The document as somebody reads it: text, blanks made one. */
function texto(documento: string): string {
  // Style and title go together with their contents, which nobody reads on the page. Other tags
  // become a blank rather than nothing, or the words of neighbouring cells would run together.
  return documento
    .replace(/<(style|title)>.*?<\/\1>/gs, "")
    .replace(/<[^>]*>/g, " ")
    .replace(/\s+/g, " ");
}

test("whatever clients and products are called, it stays text", () => {
  const nombre = `<img src=x onerror="alert('1')"> & Cía.`;
  const escrito = "&lt;img src=x onerror=&quot;alert(&#39;1&#39;)&quot;&gt; &amp; Cía.";
  const venta = unaVenta({ clienteNombre: nombre, items: [unaLinea({ nombre })], comentario: nombre });
  for (const documento of [buildReceiptHtml(venta), buildLetterInvoiceHtml(venta)]) {
    expect(documento).not.toContain("<img");
    // Splitting gives one piece more than there are matches, so 4 pieces mean three escaped names,
    // as many as the fields of the sale that hold it.
    expect(documento.split(escrito)).toHaveLength(4);
  }
});

test("a partial delivery prints what stayed with the client, and what he was charged for it", () => {
  const entrega = (sku: string, cantidadSolicitada: number, cantidadEntregada: number) => ({
    sku,
    nombre: sku,
    presentacion: "",
    precio: 1_000,
    causaNovedad: "OK" as const,
    cantidadSolicitada,
    cantidadEntregada,
  });
  const premio = { id: "r", nombre: "Premio", tipo: "PORCENTAJE", puntos: 1, valor: 10, tope: 500 } as const;
  // Of 5 PAN 3 were delivered, and of 2 SAL none. PAN then costs 3 × 1.000 less 10 %, 2.700; the
  // reward is 10 % of that, 270, instead of the 500 stated with the order; and 2.700 − 270 − 1.000
  // leaves 1.430.
  const venta = unaVenta({
    entregaInfo: { status: "ENTREGADO_PARCIAL" },
    registroEntrega: { items: [entrega("PAN", 5, 3), entrega("SAL", 2, 0)] } as RegistroEntrega,
    items: [
      unaLinea({ unidades: 5, descuento: 10, subtotal: 4_500 }),
      unaLinea({ sku: "SAL", nombre: "Sal" }),
    ],
    fidelizacionRecompensa: { ...premio, vigenciaDias: 30, combinarOfertas: true },
    // As it was ordered.
    descuentoFidelizacion: 500,
    saldoFavorAplicado: 1_000,
  });
  const impreso = texto(buildReceiptHtml(venta));
  expect(impreso).toMatch(/Pan \[PARCIAL\].* 3 10% \$ 2\.700 Sal \[NO RECIBIDO\].* 0 \$ 0/);
  expect(impreso).toContain(
    "SUBTOTAL PRODUCTOS: $ 3.000 DESCUENTO: -$ 300 Beneficio de fidelización − $ 270 Saldo a favor − $ 1.000 TOTAL: $ 1.430",
  );
});

test("of a product that is packed in no way only its code is printed", () => {
  const letra = (presentacion: string) =>
    texto(buildLetterInvoiceHtml(unaVenta({ items: [unaLinea({ presentacion })] })));
  // A presentation of "-" counts as none: it is missing after the name, and UN stands where the
  // next case has Bolsa.
  expect(letra("-")).toContain("Pan - Ref: PAN UN $ 1.000");
  expect(letra("Bolsa")).toContain("Pan Bolsa - Ref: PAN Bolsa $ 1.000");
});

test("a company that hasn't written its data yet prints none, nor words that lead to nothing", () => {
  const { receipt, letter, ...resto } = completarImpresion({});
  const conTodo = { ...receipt, showCompanyAddress: true, showCompanyPhone: true };
  const printSettings = { ...resto, receipt: conTodo, letter };
  const impreso = (ajustes: DatosRecibo["ajustes"]) => {
    // The client has a NIT as well, which the receipt can print below the header. Hence only the
    // header is examined.
    const venta = unaVenta({}, { ajustes: { printSettings, ...ajustes }, cliente: { nit: "79" } });
    return [buildReceiptHtml(venta), buildLetterInvoiceHtml(venta)].map(
      (documento) => /<header>.*<\/header>/s.exec(documento)?.[0] ?? "",
    );
  };
  for (const encabezado of impreso({
    companyName: "",
    companyNit: "",
    companyAddress: "",
    companyPhone: "",
  })) {
    expect(texto(encabezado)).not.toMatch(/NIT|Tel|Cel/);
    expect(encabezado).not.toMatch(/<p[^>]*><\/p>/);
  }
  // Without an address the phone follows the NIT directly. "Celular" is the receipt's word for it.
  for (const encabezado of impreso({ companyNit: "901.1", companyPhone: "608" })) {
    expect(texto(encabezado)).toMatch(/NIT:? 901\.1 (Tel|Celular): 608/);
  }
});

test("the paper names who sold the order, not who typed it", () => {
  const ajustes = { printSettings: { ...completarImpresion({}), showSeller: true } };
  const venta = unaVenta({ vendedorNombre: "Vera Ruiz", creadoPor: "Ana Gil" }, { ajustes });
  for (const documento of [buildReceiptHtml(venta), buildLetterInvoiceHtml(venta)]) {
    expect(texto(documento)).toMatch(/vendedor:? Vera Ruiz/i);
  }
});

test("a sale on credit doesn't read as paid, however its client pays otherwise", () => {
  const formasDePago = [{ id: "fp-1", nombre: "Contado" }];
  const impreso = (pedido: Partial<PedidoImpreso>) => {
    const venta = unaVenta({ forma_de_pago_id: "fp-1", ...pedido }, { formasDePago });
    return [texto(buildReceiptHtml(venta)), texto(buildLetterInvoiceHtml(venta))];
  };
  for (const documento of impreso({})) expect(documento).toMatch(/forma de pago:? Contado/i);
  // The order still points to "Contado"; creditoUsar has to win over it.
  for (const documento of impreso({ creditoUsar: true, creditoVencimiento: "2027-01-31" })) {
    expect(documento).toMatch(/forma de pago:? Crédito, vence 31\/01\/2027/i);
  }
  // Delivered on the first, with thirty days for the last instalment.
  const registroEntrega = { fecha: "2027-01-01T15:00:00.000Z" } as PedidoImpreso["registroEntrega"];
  // Thirty days after 1 January is 31 January. A due date before that day, such as the 18th, is
  // one instalment among several and reads "próximo vencimiento"; the day itself reads "vence".
  const enCuotas = (creditoVencimiento: string) =>
    impreso({ creditoUsar: true, creditoDias: 30, creditoVencimiento, registroEntrega }).join();
  expect(enCuotas("2027-01-18")).toMatch(/Crédito, próximo vencimiento 18\/01\/2027/);
  expect(enCuotas("2027-01-31")).toMatch(/Crédito, vence 31\/01\/2027/);
});

test("whoever loads an order reads which product lies in another warehouse", () => {
  const deOtra = unaLinea({ nombre: "Exhibidor", bodegaSalida: "b2", bodegaSalidaNombre: "Norte" });
  const venta = unaVenta({ items: [unaLinea(), deOtra] });
  for (const documento of [buildReceiptHtml(venta), buildLetterInvoiceHtml(venta)]) {
    expect(texto(documento).match(/Sale de: Norte/g)).toHaveLength(1);
    expect(texto(documento)).toMatch(/Exhibidor.*Sale de: Norte/);
  }
});

test("an exchange is handed over for nothing, and what comes back is listed apart", () => {
  const cambio = unaLinea({
    sku: "SAL",
    nombre: "Sal",
    tag: "Cambio por avería",
    subtotal: 0,
    cambioRecibido: { sku: "SAL", nombre: "Sal rota", unidades: 2, motivo: "Empaque roto" },
  });
  // The exchange comes first in the order, yet the pattern wants it printed after Pan.
  const impreso = texto(buildReceiptHtml(unaVenta({ items: [cambio, unaLinea()] })));
  expect(impreso).toMatch(/Pan .*Cambio · Entregar Sal .*\$ 0 .*CAMBIOS A RECOGER Sal rota/);
  // cambioRecibido leaves reintegrarInventario out, and only an explicit true prints that goods
  // return to stock.
  expect(impreso).toContain("NO REINTEGRA INVENTARIO Motivo: Empaque roto CANTIDAD 2");
});

test("the totals tell how the amount came about, and no more than that", () => {
  const devuelta = unaLinea({ tag: "Devolución", unidades: -1, subtotal: -1_000 });
  const conTodo = unaVenta({
    items: [unaLinea({ descuento: 12.5, subtotal: 1_750 }), devuelta],
    descuentoFidelizacion: 100,
    saldoFavorAplicado: 5_000,
  });
  // The discount is 12,5 % of 2.000, 250. The lines add up to 1.750 − 1.000 = 750, the benefit
  // leaves 650, and a credit of 5.000 would make that negative, so the total stops at 0.
  const filas = [
    "SUBTOTAL PRODUCTOS: $ 2.000",
    "DESCUENTO: -$ 250",
    "DESC. DEVOLUCIÓN: - $ 1.000",
    "Beneficio de fidelización − $ 100",
    "Saldo a favor − $ 5.000",
    "TOTAL: $ 0",
  ];
  expect(texto(buildReceiptHtml(conTodo))).toContain(filas.join(" "));
  expect(texto(buildReceiptHtml(conTodo))).toContain("12,5%");
  expect(texto(buildLetterInvoiceHtml(conTodo))).toContain("12.5%");
  // With no discount and no return the subtotal row is dropped, and the total follows the amount
  // of the last line.
  expect(texto(buildReceiptHtml(unaVenta()))).toMatch(/\$ 2\.000 TOTAL: \$ 2\.000/);
});

// Below 1 counts as 1 and above 10 as 10; a fraction or a text, even "3", gives a single copy.
test.each([
  [0, 1],
  [3, 3],
  [25, 10],
  [2.5, 1],
  ["3", 1],
])("%s copies print the receipt %i times", (copias, veces) => {
  const documento = buildReceiptWithCopies(unaVenta(), copias);
  expect(documento.match(/Factura #:/g)).toHaveLength(veces);
  // Breaks stand between copies, so there is one fewer. A single copy has none, and match then
  // returns null.
  expect(documento.match(/break-after: page/g) ?? []).toHaveLength(veces - 1);
  expect(documento.match(/<body/g)).toHaveLength(1);
});

test("an electronic invoice prints as it was issued, or not at all", () => {
  const pagina = { ancho: 612, alto: 792, imagen: "https://archivos/factura-1.png" };
  const emitida = unaVenta({ relacionCobroAlegra: { id: 1 }, paginasElectronicas: [pagina, pagina] });
  const documento = buildReceiptHtml(emitida);
  expect(documento.match(/<img/g)).toHaveLength(2);
  expect(texto(documento).trim()).toBe("");
  expect(() => buildReceiptHtml(unaVenta({ relacionCobroAlegra: { id: 1 } }))).toThrow(
    "Falta preparar el PDF original antes de imprimir la electrónica.",
  );
  // Pages alone don't make a sale electronic: without the relation the ordinary document is
  // printed.
  expect(texto(buildReceiptHtml(unaVenta({ paginasElectronicas: [pagina] })))).toContain("REMISIÓN");
});
