/*
 * Checks the explanations for permissions that have no effect, from the one missing permission up
 * to the sentence for somebody to whom no module opens. The expected texts quote labels of the
 * permission catalogue, so a label changed there must change here too.
 */
import { expect, test } from "vitest";
import { motivoSinModulos, permisoQueFalta, porQueNoSirve } from "./modulos";

test("a right that works inside a module lacks the one that opens it, as long as none does", () => {
  const cobros = "contabilidad:registrar_cobros";
  // Two permissions open this module; the first in its list is the one named.
  expect(permisoQueFalta(cobros, [cobros])).toBe("contabilidad:ver_cartera");
  expect(permisoQueFalta(cobros, [cobros, "contabilidad:ver_cartera"])).toBe("");
  // Either opener is enough, so clientes:ver is not asked for beside clientes:ver_detalle.
  expect(permisoQueFalta("clientes:editar", ["clientes:ver_detalle"])).toBe("");
  expect(permisoQueFalta(cobros, ["admin:full_access"])).toBe("");
});

const SIN_PEDIDOS = "No abre nada sin «Ver Pedidos».";
const SIN_FORMULARIO = "No abre nada sin «Editar Pedidos Existentes» o «Crear Pedidos Nuevos».";

// The module is tested before the form: editing prices first lacks pedidos:ver, then one of the
// two that open the form. For discounts pos:ver settles it before both tests.
test.each<[permiso: string, con: string[], motivo: string]>([
  ["pedidos:editar_precios", [], SIN_PEDIDOS],
  ["pedidos:editar_precios", ["pedidos:ver"], SIN_FORMULARIO],
  ["pedidos:editar_precios", ["pedidos:ver", "pedidos:crear"], ""],
  ["pedidos:editar_descuentos", ["pedidos:ver"], SIN_FORMULARIO],
  ["pedidos:editar_descuentos", ["pos:ver"], ""],
  ["entregas:registrar", ["entregas:ver"], "Solo lo usan los entregadores."],
])("the role form says what %s lacks beside %j", (permiso, con, motivo) => {
  expect(porQueNoSirve(permiso, [permiso, ...con])).toBe(motivo);
});

// Missing openers are gathered without duplicates: two product rights and one for offers give two
// names and the plural. Holding pos:ver is answered earlier, so clientes:crear beside it doesn't
// ask for clientes:ver.
test.each([
  [
    ["contabilidad:registrar_cobros"],
    "A tu rol le falta «Ver cartera de clientes». Pídelo a un administrador.",
  ],
  [
    ["productos:editar_precios", "productos:editar_costos", "ofertas:crear"],
    "A tu rol le faltan «Ver Productos» y «Ver Ofertas». Pídelos a un administrador.",
  ],
  [["pos:administrar"], "A tu rol le falta «Acceder al punto de venta». Pídelo a un administrador."],
  [
    ["pos:ver", "pos:vender", "clientes:crear"],
    "Tu acceso al punto de venta está desactivado. Pide que lo activen a quien configura las cajas.",
  ],
  [["soporte:ver"], "Los módulos de tu rol aún no están disponibles en esta versión."],
  [["gastos:ver_por_cuenta"], "Los módulos de tu rol aún no están disponibles en esta versión."],
  // His work is in "Notificaciones".
  [["crm:actividades_finalizar"], ""],
  [[], "Tu rol aún no tiene módulos de oficina. Pide a un administrador que revise tus permisos."],
])("whoever holds %j reads why no module opens", (permisos, motivo) => {
  expect(motivoSinModulos(permisos)).toBe(motivo);
});
