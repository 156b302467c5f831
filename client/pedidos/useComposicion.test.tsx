// @vitest-environment happy-dom
import { act, renderHook } from "@testing-library/react";
import { useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { Cliente } from "#domain/clientes/cliente";
import type { ComprasDeCliente } from "#domain/ofertas/comprasDeCliente";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { normalizeRole } from "#domain/permisos/roles";
import { type Dia, diaEnBogota, sumarDias } from "#domain/tiempo";
import { PermissionsProvider } from "../auth";
import { fake, resetFake } from "../testing/fakeSession";
import { showWarning } from "../ui/notifier";
import type { OfertaDePedido } from "./tarjeta/propiedades";
import { useComposicion } from "./useComposicion";

// Vitest lifts these calls above the imports, so the hook already loads with the fake session.
vi.mock("../data/backendSession", () => import("../testing/fakeSession"));
vi.mock("../ui/notifier");

beforeEach(() => {
  // Answers and warnings of one test would otherwise count in the next, and several tests check
  // that no warning came.
  resetFake();
  vi.mocked(showWarning).mockClear();
});

/**
 * May edit discounts but not prices. The first is also what lets a new order take another day than
 * today, which the test with the changed day rests on.
 */
const VENDEDOR = normalizeRole({
  id: "vendedor",
  permissions: ["pedidos:crear", "pedidos:editar_descuentos"],
});
const LISTAS = [
  { id: "l1", nombre: "General", activa: true },
  { id: "l2", nombre: "Mayorista", activa: true },
];
/**
 * Of the 40 coffees 38 lie in another warehouse, so 2 can be sold: enough for one combo and not
 * for two.
 */
const CATALOGO = [
  { sku: "ARROZ", nombre: "Arroz", validar_stock: true, stock_disponible: 50 },
  // All but two of it lies elsewhere.
  { sku: "CAFE", nombre: "Café", validar_stock: true, stock_disponible: 40, stock_bodegas: { norte: 38 } },
  { sku: "JABON", nombre: "Jabón", validar_stock: true, stock_disponible: 0 },
].map((producto) => ({ ...producto, activo: true, precios: { General: 2_000, Mayorista: 1_500 } }));
/**
 * Priced for General only. With Mayorista the combo has no price and has to leave the order.
 */
const COMBO: OfertaDePedido = {
  id: "desayuno",
  nombre: "Combo desayuno",
  activo: true,
  estrategia_id: "COMBO_CANDADO",
  beneficio: {
    productos_combo: [
      { sku: "ARROZ", cantidad: 1 },
      { sku: "CAFE", cantidad: 2 },
    ],
    precio_combo: { General: 5_000 },
  },
};
const cliente = (codigo: string, lista_precios: string): Cliente => ({
  codigo,
  nombre: codigo,
  lista_precios,
});

/**
 * Mounts the hook on lines that stay as they were given: alCambiar only records. To go on from a
 * changed order, a test passes the recorded lines to another call.
 */
function componer(
  lineas: readonly LineaPedido[],
  ofertas: readonly OfertaDePedido[] = [COMBO],
  estado?: string,
  lista = "l1",
) {
  const alCambiar = vi.fn<(nuevas: readonly LineaPedido[]) => void>();
  const { result, rerender } = renderHook(
    ({ fecha }: { fecha?: Dia }) =>
      useComposicion({
        fecha,
        clave: "nuevo",
        lineas,
        alCambiar,
        cliente: cliente("C1", lista),
        catalogo: CATALOGO,
        ofertas,
        estado,
        listasDePrecios: LISTAS,
        empaques: [],
      }),
    {
      initialProps: {},
      wrapper: ({ children }) => (
        <PermissionsProvider roleId="vendedor" roles={[VENDEDOR]}>
          {children}
        </PermissionsProvider>
      ),
    },
  );
  // Gives back the lines that the hook last reported, or none if it has reported nothing.
  const conUnoMas = () => {
    result.current.handleAgregarOfertaGlobal(COMBO);
    return alCambiar.mock.lastCall?.[0] ?? [];
  };
  // composicion is the result of the first render; a later alDia doesn't renew it.
  return { composicion: result.current, conUnoMas, alCambiar, alDia: (fecha: Dia) => rerender({ fecha }) };
}

test("a combo whose goods lie in another warehouse can't be chosen, and says of which there are too few", () => {
  const { composicion, conUnoMas } = componer([]);
  expect(composicion.evaluarDisponibilidadOferta(COMBO)).toEqual({ disponible: true });
  const conUno = conUnoMas();
  expect(conUno).toMatchObject([{ sku: "COMBO-desayuno", unidades: 1 }]);
  // The first combo takes both coffees. A second would need 4 in all, and 2 can be had.
  expect(componer(conUno).composicion.evaluarDisponibilidadOferta(COMBO)).toEqual({
    disponible: false,
    mensaje: 'Stock insuficiente para "Café". Disponible: 2.',
  });
  // The goods may have come by the time that it is invoiced.
  const pendiente = componer(conUno, [COMBO], "PENDIENTE").composicion;
  // The same lines in a pending order pass, because the state alone decides here whether stock is
  // looked at.
  expect(pendiente.evaluarDisponibilidadOferta(COMBO)).toEqual({ disponible: true });
});

test.each([
  ["JABON", 'Stock insuficiente para "Jabón". Disponible: 0.'],
  ["ARROZ", undefined],
])("an offer that gives %s is refused before the order is sent, if at all", (sku_bonificado, mensaje) => {
  // The 12 units reach cada_unidades exactly, so one unit is given. Of soap there is none; of rice
  // there are 50, enough for 12 sold and 1 given.
  const docena = {
    id: "docena",
    nombre: "Docena",
    activo: true,
    estrategia_id: "DOCENA_13",
    beneficio: { sku_lider: "ARROZ", sku_bonificado, cada_unidades: 12, bonificacion_cantidad: 1 },
  };
  const doce = { sku: "ARROZ", nombre: "Arroz", precio: 2_000, unidades: 12, subtotal: 24_000 };
  expect(componer([doce], [docena]).composicion.evaluarDisponibilidadOferta(docena)).toEqual(
    mensaje ? { disponible: false, mensaje } : { disponible: true },
  );
});

test("a combo that another client's list has no price for doesn't leave the order without a word", () => {
  const conUno = componer([]).conUnoMas();
  const { composicion } = componer(conUno);
  // The list may be named by its id or by its name: "General" is the same as "l1", so the combo
  // keeps its price. This comes first because the next line looks for silence.
  expect(composicion.repreciarPara(cliente("C2", "General"))).toHaveLength(1);
  expect(showWarning).not.toHaveBeenCalled();
  // On "l2" the combo goes, and as it was the only line, nothing is left.
  expect(composicion.repreciarPara(cliente("C3", "l2"))).toEqual([]);
  expect(showWarning).toHaveBeenCalledWith(
    'Con este cliente el pedido queda sin "Combo desayuno". Revisa lo que lleva.',
  );
});

test("a combo that goes because the client got another price list doesn't go without a word", () => {
  const conUno = componer([]).conUnoMas();
  const arroz = { sku: "ARROZ", nombre: "Arroz", precio: 2_000, unidades: 1, subtotal: 2_000 };
  const lineas = [arroz, ...conUno];
  // Changes the rice from 1 unit to 2, which has nothing to do with the combo: if the combo goes,
  // the price list is the reason.
  const cambiado = (lista: string) => {
    const { composicion, alCambiar } = componer(lineas, [COMBO], undefined, lista);
    composicion.handleUpdateLine(0, "unidades", 2);
    return alCambiar.mock.lastCall?.[0];
  };
  expect(cambiado("l1")).toHaveLength(2);
  expect(showWarning).not.toHaveBeenCalled();
  expect(cambiado("l2")).toHaveLength(1);
  // Compares the whole list of calls, so a second warning for the same loss would fail too.
  expect(vi.mocked(showWarning).mock.calls).toEqual([
    ['Con los precios y las ofertas de ahora el pedido queda sin "Combo desayuno". Revisa lo que lleva.'],
  ]);
});

test("an order that gets another day says which offers it loses by that", () => {
  const hoy = diaEnBogota(Date.now());
  // Valid on this one day, so a step to the day before is enough to end it. The id stays the same,
  // and the combo line made with COMBO still belongs to it.
  const deHoy = { ...COMBO, fecha_inicio: hoy, fecha_fin: hoy };
  const { alCambiar, alDia } = componer(componer([]).conUnoMas(), [deHoy]);
  alDia(sumarDias(hoy, -1));
  // lastCall holds the arguments: one argument, which is an empty list of lines.
  expect(alCambiar.mock.lastCall).toEqual([[]]);
  expect(showWarning).toHaveBeenCalledWith(expect.stringContaining('sin "Combo desayuno"'));
});

test("who changes a stored order before his client's purchases have come keeps the offer that rests on them", async () => {
  const vuelve: OfertaDePedido = {
    id: "vuelve",
    nombre: "Vuelve",
    activo: true,
    estrategia_id: "REMATAZO",
    beneficio: { skus_remate: ["ARROZ"], descuento_agresivo: 10, motivo_remate: "Volvió" },
    regla_activacion: [{ criterio: "CLIENTE_NUM_FACTURAS", operador: "<=", valor: 0 }],
  };
  // 10 units at 2 000 make 20 000; less 10 percent that is the 18 000 of the stored line.
  const arroz = { sku: "ARROZ", nombre: "Arroz", precio: 2_000, unidades: 10, subtotal: 20_000 };
  const conOferta = { ...arroz, descuento: 10, subtotal: 18_000, oferta_aplicada_id: "vuelve" };
  const original = { id: "P1", clienteId: "C1", estado: "FACTURADO", items: [conOferta], total: 18_000 };
  let responder: (compras: ComprasDeCliente) => void = () => undefined;
  // The promise stays open until the test calls responder, which leaves time to change the order
  // before the purchases are known.
  fake.answer = () => new Promise((resolver) => (responder = resolver));
  const { result } = renderHook(
    () => {
      // Unlike in componer, the lines live in state here: the change and the later repricing have
      // to build on each other.
      const [lineas, alCambiar] = useState<readonly LineaPedido[]>(original.items);
      return useComposicion({
        clave: "P1",
        lineas,
        alCambiar,
        original,
        // It is his first order, and his record counts it.
        cliente: { ...cliente("C1", "l1"), numeroFacturas: 1 },
        catalogo: CATALOGO,
        ofertas: [vuelve],
        listasDePrecios: LISTAS,
        empaques: [],
      });
    },
    {
      wrapper: ({ children }) => (
        <PermissionsProvider roleId="vendedor" roles={[VENDEDOR]}>
          {children}
        </PermissionsProvider>
      ),
    },
  );
  // Done while the question is still open. The client's record counts 1 invoice and the offer
  // allows 0, so going by the record alone would cost him the offer.
  act(() => result.current.handleUpdateLine(0, "unidades", 11));
  // The answer counts 0 invoices, which meets the rule of the offer.
  responder({ compras: [], ticketPromedio: 0, numeroFacturas: 0, ultimaCompra: null });
  // 11 units at 2 000 make 22 000, less 10 percent 19 800; without the offer it would stay at 22
  // 000. Polled, because the answer reaches the hook only after the promise has settled.
  await expect.poll(() => result.current.totalFinal).toBe(19_800);
});
