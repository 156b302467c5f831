// @vitest-environment happy-dom
import { render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { ContextoPedidos } from "../../data/pedidos";
import { ListaDePedidos } from "./ListaDePedidos";

test("a page to which no orders come says so, and promises none", () => {
  const { randomUUID, getRandomValues } = crypto;
  vi.stubGlobal("crypto", { randomUUID, getRandomValues });
  render(
    <ContextoPedidos value={{ estado: "en-camino", pedidos: null, reintentar: () => undefined }}>
      <ListaDePedidos clientes={[]} alAbrir={() => undefined} />
    </ContextoPedidos>,
  );
  screen.getByText(/^Esta página no es segura/);
  expect(screen.queryByRole("button", { name: "Reintentar" })).toBeNull();
});
