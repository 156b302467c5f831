/*
 * Checks what validarEstrategia accepts and refuses, and which strategies can stand on an invoice.
 * Two tables of cases go through the helper validar, which builds a document and hands back only
 * its messages: none for a valid case, the exact list for a refused one. Several refused cases
 * spoil a sample that passes elsewhere, so the message comes from what they add. The last two
 * tests walk the keys of politicasComerciales, so a strategy added there is tried without being
 * listed here.
 */
import { expect, test } from "vitest";
import { aplicaEnFactura, politicasComerciales } from "./politicas";
import type { BeneficioComercial, EstrategiaComercial } from "./registros";
import { validarEstrategia } from "./validacion";

/**
 * The fields in campos are spread last, so a case can replace even the id "o": one does so with "
 * o " to show that blanks around an id don't hide a conflict with itself.
 */
const validar = (
  estrategia_id: string,
  beneficio: BeneficioComercial = {},
  campos: EstrategiaComercial = {},
) => validarEstrategia({ id: "o", estrategia_id, beneficio, ...campos }).errores;

/**
 * Enough for MADRUGON to pass, so cases built on it fail through their key or their other fields.
 * The key may be in lower case, but " MADRUGON" with a leading blank is not found.
 */
const madrugon = { hora_limite: "10:00", beneficio_porcentaje: 5 };
/**
 * Two lists with different prices, because an additional discount is held against each of them.
 * The lower one, 150, sets the bound: 149.99 passes and 150 is refused, though it is well below
 * 200.
 */
const combo: BeneficioComercial = {
  productos_combo: [
    { sku: "A", cantidad: 1 },
    { sku: "B", cantidad: 2 },
  ],
  precio_combo: { General: 200, Mayorista: 150 },
};
/**
 * The discount comes on top of the combo's price. The same amount is not bounded by the lists when
 * modo_combo is "descuento": there even 9e6 passes.
 */
const conDescuento = (descuento: number): BeneficioComercial => ({
  ...combo,
  beneficio_adicional_combo: { tipo: "DESCUENTO", descuento },
});
/**
 * One sentence covers both limits, so two cases share it: 150 equals the Mayorista price, and
 * 10.005 has three decimals.
 */
const DESCUENTO_ADICIONAL =
  "El descuento adicional debe ser mayor que cero y menor que el precio de cada lista, con máximo dos decimales.";
/**
 * Has no dates on purpose. With a fecha_inicio alone it is valid; without any it gets the message
 * about measuring the goal.
 */
const billete: BeneficioComercial = { skus_lider: ["A"], meta_unidades: 10, monto_incentivo: 5000 };
const productos = [{ sku: "A", cantidad: 1 }];

// biome-ignore format: a table
test.each<[string, string, BeneficioComercial, EstrategiaComercial?]>([
  ["an early hour", "madrugon", madrugon],
  ["a priority that is absent", "MADRUGON", madrugon, { prioridad: undefined }],
  ["exclusive without a mode", "MADRUGON", madrugon, { combinable: false }],
  ["a discount below every list's price", "COMBO_CANDADO", conDescuento(149.99)],
  ["any discount off a combo that is a discount", "COMBO_CANDADO", { ...conDescuento(9e6), modo_combo: "descuento", descuento_combo: 5 }],
  ["an older kit", "KIT_PRO", { skus_kit: ["A", "B"], precio_kit: 100, temporada: "Escolar" }],
  ["an older activity", "TOMA_BARRIO", { tipo_activacion: "Feria", recursos_necesarios: "Carpa" }],
  ["an older prize", "BILLETE_PREM", billete, { fecha_inicio: "2026-01-01" }],
  ["a shop that is paid in products", "EXHIBICION", { tipo_exhibicion: "Punta", metros_cuadrados: 2, cumplimiento: { tipo: "PRODUCTOS", productos, bodegaId: "principal" } }],
])("valid: %s", (_titulo, clave, beneficio, campos) => {
  // Compares the messages and not just valida, so a failure shows which sentence was not expected.
  expect(validar(clave, beneficio, campos)).toEqual([]);
});

// biome-ignore format: a table
test.each<[string, string, BeneficioComercial, EstrategiaComercial, string[]]>([
  ["an unknown strategy", " MADRUGON", madrugon, {}, ["La estrategia no tiene una política comercial registrada."]],
  ["no priority at all", "MADRUGON", madrugon, { prioridad: 0 }, ["La prioridad comercial debe ser un número mayor que cero."]],
  ["exclusive and combinable", "MADRUGON", madrugon, { modo_concurrencia: "EXCLUSIVA" }, ["Una acción combinable debe usar concurrencia MEJOR_PRECIO."]],
  ["its own enemy", "MADRUGON", madrugon, { ofertasIncompatibles: ["o"] }, ["Una acción no puede ser incompatible consigo misma."]],
  ["its own enemy, with blanks around its id", "MADRUGON", madrugon, { id: " o ", ofertasIncompatibles: ["o"] }, ["Una acción no puede ser incompatible consigo misma."]],
  ["numbers in place of SKUs", "COMBO_CANDADO", JSON.parse('{"productos_combo":[{"sku":1,"cantidad":1},{"sku":2,"cantidad":1}],"precio_combo":100}'), {}, ["El combo requiere al menos dos productos con cantidades válidas."]],
  ["a number in place of a concept", "TOMA_BARRIO", JSON.parse('{"tipo_activacion":"Feria","recursos_actividad":[{"concepto":5,"valor":1}]}'), {}, ["Completa cada concepto y su valor, desde cero, sin superar 100 conceptos."]],
  ["days in the wrong order", "MADRUGON", madrugon, { fecha_inicio: "2026-03-01", fecha_fin: "2026-02-28" }, ["La fecha final no puede ser anterior a la fecha inicial."]],
  ["an unfinished audience", "MADRUGON", madrugon, { regla_activacion: [{ criterio: "cliente_zona", valor: [""] }] }, ["Completa el público seleccionado antes de guardar."]],
  ["a client's code with the wrong operator", "MADRUGON", madrugon, { regla_activacion: [{ criterio: "CLIENTE_CODIGO", operador: ">=", valor: ["C1"] }] }, ["Selecciona al menos un cliente específico válido."]],
  ["an order's rule outside an invoice", "OP_FACHADA", { inversion_branding: 1, periodo_contrato_meses: 1 }, { regla_activacion: [{ criterio: "PEDIDO_MIN_VAL", valor: 1 }] }, ["La regla PEDIDO_MIN_VAL no es coherente con OP_FACHADA."]],
  ["goals that one rule could replace", "MADRUGON", madrugon, { operadorRegla: "OR", regla_activacion: [{ criterio: "CLIENTE_MONTO_ACUMULADO", valor: { cantidad: 1 } }] }, ["Las metas de compras deben cumplirse junto con el público elegido. Usa la combinación de todas las condiciones."]],
  ["a limit that nobody counts", "MADRUGON", madrugon, JSON.parse('{"limite_uso":[{"criterio":"MAX_DIA","valor":0,"operador":">="}]}'), ["El límite MAX_DIA no tiene evaluador.", "El límite MAX_DIA debe ser mayor que cero.", "El límite MAX_DIA debe usar el operador máximo <=."]],
  ["as much off as one list costs", "COMBO_CANDADO", conDescuento(150), {}, [DESCUENTO_ADICIONAL]],
  ["three decimals off", "COMBO_CANDADO", conDescuento(10.005), {}, [DESCUENTO_ADICIONAL]],
  ["two levels alike", "ESCALERA_VOL", { alcance_escalera: "PRODUCTO", tiers: [{ cantidad: 6, descuento: 1 }, { cantidad: 6, descuento: 2 }] }, {}, ["La escalera no admite cantidades repetidas."]],
  ["a prize without its days", "BILLETE_PREM", billete, {}, ["Selecciona una vigencia válida para medir la meta."]],
  ["a kit of halves", "KIT_PRO", { productos_kit: [{ sku: "A", cantidad: 0.5 }], precio_kit: 1, temporada: "x" }, {}, ["El kit requiere al menos dos productos.", "Define una cantidad entera y mayor que cero para cada producto del kit."]],
  ["a shop that is paid twice", "ARRIENDO_ESP", { ubicacion_requerida: "Caja", periodo_exclusividad_meses: 1, cumplimiento: { tipo: "DINERO", monto: 0, excepcionesClientes: [{ clienteCodigo: "1", formaDinero: "SALIDA" }, { clienteCodigo: " 1", formaDinero: "SALIDA" }] } }, {}, ["Indica el importe del beneficio monetario.", "Elige salida de dinero o descuento en factura para el beneficio monetario.", "Selecciona los clientes y su forma de cumplimiento sin repetirlos."]],
])("refused: %s", (_titulo, clave, beneficio, campos, mensajes) => {
  // The whole list is compared, so wording, number and order of the messages all count. The limit
  // MAX_DIA with value 0 and operator ">=" must give its three sentences in the order in which
  // validarLimite checks them.
  expect(validar(clave, beneficio, campos)).toEqual(mensajes);
});

// Twelve values for each of sixteen strategies, each in two documents, make 384 checks. An
// exception fails the test just as a document taken for valid does.
test("whatever a document holds, checking it gives sentences and never fails", () => {
  const valores = [null, 0, "", "x", -1, true, [], [null], [{}], {}, { tipo: 3 }, [["a"]]];
  const campos = ["productos_combo", "tiers", "cumplimiento", "blindaje", "pasaporte", "micro_exhibidor"];
  for (const clave of Object.keys(politicasComerciales)) {
    for (const valor of valores) {
      const beneficio = Object.fromEntries(
        [...campos, "productos_config", "productos_kit", "skus_lider", "recursos_actividad"].map((campo) => [
          campo,
          valor,
        ]),
      );
      // The same wrong value goes into the benefit's fields, the rules and the limits at once.
      // What JSON.parse returns has no static type, so these shapes reach the validator without
      // the compiler objecting.
      const documento = { estrategia_id: clave, beneficio, regla_activacion: valor, limite_uso: valor };
      expect(validarEstrategia(JSON.parse(JSON.stringify(documento))).valida).toBe(false);
      // Here the value stands in place of the whole benefit. With null, beneficioDe turns to
      // parametros_mecanica, which is absent too, and the check must still end in messages.
      expect(validarEstrategia(JSON.parse(JSON.stringify({ ...documento, beneficio: valor }))).valida).toBe(
        false,
      );
    }
  }
});

test("eleven strategies can stand on an invoice, five can't", () => {
  const claves = Object.keys(politicasComerciales);
  const fuera = claves.filter((estrategia_id) => !aplicaEnFactura({ estrategia_id }));
  // A new policy changes this number, and whoever adds it has to decide whether it belongs among
  // the five below.
  expect(claves).toHaveLength(16);
  // Sorted, so the order in which the policies are declared doesn't matter.
  expect(fuera.sort()).toEqual(["ARRIENDO_ESP", "BILLETE_PREM", "EXHIBICION", "OP_FACHADA", "TOMA_BARRIO"]);
  // A document that has a tipo but no strategy key does not count as one for an invoice.
  expect(aplicaEnFactura({ tipo: "DESCUENTO_PRODUCTO" })).toBe(false);
});
