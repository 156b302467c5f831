// @vitest-environment happy-dom
import { beforeEach, describe, expect, test, vi } from "vitest";
import { alertDialogRef } from "../../ui/notifier";
import {
  abrirPedido,
  type BorradorPedido,
  borradorVigente,
  cargarPedidosEnCurso,
  conservarBorrador,
  olvidarBorrador,
  ponerBorrador,
  seguirPedidosEnCurso,
  usePedidosEnCurso,
} from "./borradores";

vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));

// The invoice stands at 2 edits. A draft begun at 2 isn't behind; one begun at 1 is, and is given
// up, unless enviado says that the second edit may be its own.
test.each([
  ["as the invoice stands", { numEdiciones: 2, enviado: false }, true],
  ["on an invoice that somebody has changed since", { numEdiciones: 1, enviado: false }, false],
  ["which may have been that change", { numEdiciones: 1, enviado: true }, true],
])("a correction that was begun %s goes on: %o", (_, borrador, sigue) => {
  // The cast is enough because borradorVigente reads only enviado and numEdiciones.
  usePedidosEnCurso.setState({ borradores: { "pedido:P1": borrador as BorradorPedido } });
  expect(borradorVigente("pedido:P1", 2) !== undefined).toBe(sigue);
});

describe("orders on the device", () => {
  const unPedido = (requestId: string, comentario = ""): BorradorPedido => ({
    clienteId: "C1",
    clienteNombre: "Tienda",
    pedidoId: "",
    numEdiciones: 0,
    lineas: [],
    comentario,
    pedidoOrigenId: "",
    recompensa: { fidelizacionCupon: "", fidelizacionRecompensa: null },
    creditoUsar: false,
    requestId,
    enviado: false,
    porEnviar: null,
    cerradoEn: 0,
    devuelto: "",
    guardadoEn: 0,
  });
  const enPantalla = () => usePedidosEnCurso.getState().borradores["cliente:C1"];
  // The stored key also carries a scope, so it is looked up by a part of it. It exists only once
  // something has been written, which beforeEach sees to.
  const clave = () => Object.keys(localStorage).find((una) => una.includes("pedidos_en_curso")) ?? "";
  /** What another window has written in the meantime. */
  const otraVentana = (borrador: BorradorPedido | null) => {
    // The stamp is fixed at 5, unlike the clock time that ponerBorrador sets, so this record can't
    // pass for one that this page has kept.
    const borradores = borrador ? { "cliente:C1": { ...borrador, guardadoEn: 5 } } : {};
    localStorage.setItem(clave(), JSON.stringify({ abierto: null, borradores }));
  };
  // A browser sends the storage event only to other windows, so a write from this one has to be
  // announced by hand.
  const avisar = () => window.dispatchEvent(new StorageEvent("storage", { key: clave() }));

  // The order counts: loading after the clearing resets the store and what was still to be kept,
  // and the draft is then stored, so each test begins with "una" on the screen and on the device.
  beforeEach(() => {
    localStorage.clear();
    cargarPedidosEnCurso();
    ponerBorrador("cliente:C1", unPedido("una"));
    conservarBorrador("cliente:C1");
  });

  test("follow what another window does to them", () => {
    // Called after the loading, which sets the user whose key it listens to.
    const dejar = seguirPedidosEnCurso();
    // Nothing waits to be kept here, so the other window's version replaces the one on the screen;
    // an unsaved change would have won.
    otraVentana(unPedido("una", "Urgente"));
    avisar();
    expect(enPantalla()).toMatchObject({ comentario: "Urgente" });
    otraVentana(null);
    avisar();
    expect(enPantalla()).toBeUndefined();
    dejar();
  });

  test("that two windows begin in one moment have one name; one that is renamed keeps its new one", () => {
    // Forgetting also drops the known request id. The "una" that is written below therefore counts
    // as begun elsewhere.
    olvidarBorrador("cliente:C1");
    ponerBorrador("cliente:C1", unPedido("otra", "Tarde"));
    otraVentana({ ...unPedido("una"), enviado: true });
    expect(conservarBorrador("cliente:C1")).toBe(true);
    // The id and enviado come from the stored draft, the comment from this page: one request, with
    // the latest text.
    expect(enPantalla()).toMatchObject({ requestId: "una", enviado: true, comentario: "Tarde" });
    // The page now knows that the device has "una", so a different id is a deliberate renaming and
    // is kept.
    ponerBorrador("cliente:C1", unPedido("nueva"));
    expect(conservarBorrador("cliente:C1")).toBe(true);
    expect(enPantalla()).toMatchObject({ requestId: "nueva" });
  });

  test("that were on their way when the page went are off the table; opened again, they are taken back", () => {
    abrirPedido({ clienteId: "C1" });
    // This has to follow abrirPedido, which would set porEnviar back to null. An empty object is
    // enough, since the loading only asks whether there is one.
    ponerBorrador("cliente:C1", { ...unPedido("una"), enviado: true, porEnviar: {} });
    conservarBorrador("cliente:C1");
    // The stored abierto points to an order with porEnviar, so the loading answers true and clears
    // the table but leaves the order waiting.
    expect(cargarPedidosEnCurso()).toBe(true);
    expect(usePedidosEnCurso.getState().abierto).toBeNull();
    expect(enPantalla()).toMatchObject({ porEnviar: {} });
    abrirPedido({ clienteId: "C1" });
    // Opening it has stored porEnviar as null, so the same loading now finds an ordinary open
    // order.
    expect(cargarPedidosEnCurso()).toBe(false);
    expect(enPantalla()).toMatchObject({ enviado: true, porEnviar: null });
  });

  test("stay on the screen when the device is full, and the person is told once", () => {
    const avisos: string[] = [];
    alertDialogRef.current = { show: (texto) => void avisos.push(texto), confirm: () => undefined };
    // Held before the global is replaced, so that the stub can still read from the real storage.
    const almacen = localStorage;
    const setItem = () => {
      throw new DOMException("Full.", "QuotaExceededError");
    };
    // Reading works and only writing fails: the stored stamp stays the old one, and by that
    // difference the draft is known not to be kept.
    vi.stubGlobal("localStorage", { getItem: (una: string) => almacen.getItem(una), setItem });
    for (const comentario of ["Uno", "Dos"]) {
      ponerBorrador("cliente:C1", unPedido("una", comentario));
      expect(conservarBorrador("cliente:C1")).toBe(false);
      expect(enPantalla()).toMatchObject({ comentario });
    }
    // The first failure sets avisado, and the second finds it set. It is cleared once nothing is
    // left to keep.
    expect(avisos).toHaveLength(1);
    vi.unstubAllGlobals();
    // The draft was still marked as not kept, so it is written now without another ponerBorrador.
    expect(conservarBorrador("cliente:C1")).toBe(true);
  });
});
