/*
 * Checks with made-up permission lists that being offered a screen and being allowed to open it
 * are separate questions: pedidos:ver alone leaves "Tomar pedido" off the first screen, yet
 * pantallaPermitida still finds REGISTRAR_VENTA.
 */
import { expect, test } from "vitest";
import { pantallaPermitida, pantallasDeInicio } from "./pantallas";

test("whoever only looks at orders is offered none to take, and can open those that there are", () => {
  const con =
    (...suyos: string[]) =>
    (permisos: readonly string[]) =>
      permisos.some((uno) => suyos.includes(uno));
  const ofrecidas = (...suyos: string[]) => pantallasDeInicio(con(...suyos)).map(({ label }) => label);
  expect(ofrecidas("pedidos:ver")).toEqual(["Mis pedidos"]);
  expect(ofrecidas("pedidos:crear")).toEqual(["Tomar pedido"]);
  expect(pantallaPermitida("REGISTRAR_VENTA", con("pedidos:ver"))).toBeDefined();
});
