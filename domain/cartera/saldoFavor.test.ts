import { expect, test } from "vitest";
import { saldoFavorAAplicar } from "./saldoFavor";

const pedido = { saldoFavorUsar: true, saldoFavorMaximo: 50_000, totalAntesSaldo: 80_000 };

test.each([
  [pedido, { disponible: 50_000 }, 50_000],
  [pedido, { disponible: 20_000, yaAplicado: 30_000 }, 50_000],
  [{ ...pedido, saldoFavorUsar: false }, { disponible: 0 }, 0],
  [{ ...pedido, saldoFavorMaximo: 0 }, { disponible: 0 }, 0],
])("%o with %o uses %d", (pedidoHecho, saldo, esperado) => {
  expect(saldoFavorAAplicar(pedidoHecho, saldo)).toBe(esperado);
});

test.each([
  [pedido, 49_999],
  [{ ...pedido, totalAntesSaldo: 40_000 }, 90_000],
])("a balance that doesn't go in whole refuses the order", (pedidoHecho, disponible) => {
  expect(() => saldoFavorAAplicar(pedidoHecho, { disponible })).toThrow(
    "El saldo a favor del cliente cambió.",
  );
});
