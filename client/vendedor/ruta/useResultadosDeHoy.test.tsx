// @vitest-environment happy-dom
import { renderHook, waitFor } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { formatCop } from "#domain/dinero";
import { momentoEnBogota, sumarDias } from "#domain/tiempo";
import type { Visita } from "../../data";
import { leerVentasDelDia } from "../../services";
import { noVentas } from "../pedido/noVentas";
import { useResultadosDeHoy } from "./useResultadosDeHoy";

// The hook waits 3000 ms before it asks the server when the device has no orders. Only that delay
// is replaced, and ends at once; the rest of the module stays real.
vi.mock("../../base/waiting", async (original) => ({
  ...(await original<object>()),
  delay: async () => null,
}));
vi.mock("../../services", () => ({ leerVentasDelDia: vi.fn() }));

const HOY = "2026-03-05";
const visitas = [
  { id: "v", clienteCodigo: "C-2", fecha: HOY, usuarioId: "vera", estado: "COMPLETADA" },
] as unknown as Visita[];
/**
 * Null for pedidos sends the hook to leerVentasDelDia, so each test decides there what the server
 * knows.
 */
const mirar = () =>
  renderHook(() => useResultadosDeHoy(null, visitas, { hoy: HOY, usuarioId: "vera" })).result;

// Takes away the answer that the test before has set.
beforeEach(() => {
  vi.mocked(leerVentasDelDia).mockReset();
});

test("where the device has no orders the server says whom the seller has sold to", async () => {
  vi.mocked(leerVentasDelDia).mockResolvedValue([
    { id: "p", clienteId: "C-1", vendedorId: "vera", total: 5000, estado: "FACTURADO" },
  ]);
  const resultados = mirar();
  // The first render comes before the read has ended, and null must not be taken for "nobody
  // seen". The keys below follow the order in which the Map got them: the visit to C-2, then the
  // sale to C-1.
  expect(resultados.current).toBeNull();
  await waitFor(() => expect([...(resultados.current?.keys() ?? [])]).toEqual(["c-2", "c-1"]));
});

test("whose order still waits on this phone, or has just left it, needs no other visit", async () => {
  vi.mocked(leerVentasDelDia).mockResolvedValue([
    { id: "p", clienteId: "C-3", vendedorId: "vera", total: 5000, estado: "ANULADO" },
  ]);
  // C-3 has left the phone, but the server already knows its order, and as ANULADO: it gets
  // neither "Enviado" nor a sum. C-4 is unknown there and stays "Enviado".
  const enviados = { porEnviar: ["C-1"], llegados: ["C-3", "C-4"] };
  const { result } = renderHook(() =>
    useResultadosDeHoy(null, [], { hoy: HOY, usuarioId: "vera", enviados }),
  );
  // What the company knows of an order counts, as soon as it is here.
  await waitFor(() =>
    expect([...(result.current ?? [])]).toEqual([
      ["c-1", "Por enviar"],
      ["c-4", "Enviado"],
    ]),
  );
});

test("who bought nothing where there was no signal was seen, on that day and no other", async () => {
  vi.mocked(leerVentasDelDia).mockResolvedValue([]);
  // Kept on the device and not passed in visitas: the hook has to add it through
  // useVisitasConPropias.
  noVentas.guardar({
    requestId: "r-1",
    clienteId: "C-7",
    clienteNombre: "Tienda Siete",
    motivo: "Tiene inventario",
    comentario: "",
    fecha: HOY,
    hora: "16:40",
  });
  const deHoy = mirar();
  await waitFor(() => expect(deHoy.current?.get("c-7")).toBe("No venta"));
  const { result } = renderHook(() =>
    useResultadosDeHoy(null, [], { hoy: sumarDias(HOY, 1), usuarioId: "vera" }),
  );
  // Size 0 and not null: the orders of that day are known, and nobody was seen.
  await waitFor(() => expect(result.current?.size).toBe(0));
  // What noVentas keeps outlives the rendered hook. Left there, C-7 would turn up among the keys
  // of the next test, which has the same day and seller.
  noVentas.olvidar({ requestId: "r-1" });
});

test("without the server the visits have to do", async () => {
  // A failed read with no device orders counts as an empty list of orders, so only the visit to
  // C-2 remains.
  vi.mocked(leerVentasDelDia).mockRejectedValue(new Error("Sin red."));
  const resultados = mirar();
  await waitFor(() => expect([...(resultados.current?.keys() ?? [])]).toEqual(["c-2"]));
});

test("what he sold his clients adds up to what his figures say that he sold", async () => {
  // The sum is 5000 + 2000 = 7000: the applied balance of 1500 isn't subtracted, a RECHAZADO order
  // still counts, and the 9000 of the ANULADO one don't.
  const pedido = { clienteId: "C-1", vendedorId: "vera", estado: "FACTURADO" } as const;
  vi.mocked(leerVentasDelDia).mockResolvedValue([
    { ...pedido, id: "con saldo", total: 5000, saldoFavorAplicado: 1500 },
    { ...pedido, id: "rechazado", total: 2000, estado: "RECHAZADO" },
    { ...pedido, id: "anulado", total: 9000, estado: "ANULADO" },
  ]);
  const resultados = mirar();
  await waitFor(() => expect(resultados.current?.get("c-1")).toBe(formatCop(7000)));
});

test("whom he sold to without signal counts as seen that day, and in the sales of the day on which the order came", async () => {
  const pedido = { vendedorId: "vera", estado: "FACTURADO", total: 5000, fecha: "2026-03-06" } as const;
  // Both orders carry the date of the 6th. Only the first has a cerradoEn on the 5th, so it alone
  // marks its client as seen that day, with the date of the order in place of a sum.
  vi.mocked(leerVentasDelDia).mockResolvedValue([
    { ...pedido, id: "en espera", clienteId: "C-1", cerradoEn: momentoEnBogota(HOY) + 1000 },
    { ...pedido, id: "de hoy", clienteId: "C-3" },
  ]);
  const resultados = mirar();
  await waitFor(() => expect(resultados.current?.get("c-1")).toBe("Enviado el 6 mar"));
  expect(resultados.current?.has("c-3")).toBe(false);
});
