// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, describe, expect, test, vi } from "vitest";
import type { LineaPedido } from "#domain/pedidos/pedido";
import { DIA_MS } from "#domain/tiempo";
import type { LocalFirstOrders } from "../../data/pedidos/consultasCliente";
import type { LocalOrder } from "../../data/pedidos/registroPedido";
import { failure, fake } from "../../testing/fakeSession";
import { abrirOficina } from "../../testing/oficina";
import { cambiar, raiz, reiniciarRaiz } from "../estado/raiz";
import { seguirBorradorPedido } from "./borradorPedido";
import { manejadoresEditor } from "./editorPedido";

/**
 * Mock factories are moved above the imports and may run before this module's own constants exist.
 * `vi.hoisted` moves this object up with them.
 */
const dispositivo = vi.hoisted(() => ({
  pedido: null as unknown,
  mayorFactura: 0,
  /** What comes in while the device looks for the highest invoice. */
  entraPedido: () => undefined as unknown,
}));
vi.mock("../../data/backendSession", () => import("../../testing/fakeSession"));
vi.mock("./pedidoLocal", () => ({ leerPedido: async () => dispositivo.pedido }));
vi.mock("../../data/pedidos/numeracion", () => ({
  // Fails when the orders have moved on since the caller took its revision. `entraPedido` runs
  // before the comparison, so a test can let an order come in right in the middle of the search.
  getLocalMaxInvoiceNumber: async (_scope: object, revision: number) => {
    dispositivo.entraPedido();
    if (revision !== raiz().historia.pedidos?.revision) {
      throw new Error("Pedidos cambiaron durante la consulta local de numeración.");
    }
    return dispositivo.mayorFactura;
  },
}));

const {
  handleAdminAddPedido,
  handleAdminEditPedido,
  handleAdminSavePedido,
  handleAdminSaveNewPedido,
  handleAdminPedidoHallado,
} = manejadoresEditor;

/**
 * Drafts are found by a part of their key, whichever page wrote them.
 */
const borradores = () => Object.keys(localStorage).filter((clave) => clave.includes("working_draft"));

/** Another page of this browser, after the one that has written the draft is gone. */
async function recuperar(): Promise<void> {
  for (const clave of borradores()) {
    // The last part of the key is replaced, so "a:b:c" becomes "a:b:cerrada". The draft then
    // belongs to a page other than this one.
    localStorage.setItem(clave.replace(/:[^:]*$/, ":cerrada"), localStorage.getItem(clave) ?? "");
    localStorage.removeItem(clave);
  }
  const dejar = seguirBorradorPedido();
  // Lets the recovery finish before the following ends. `process.nextTick` isn't among the timers
  // that the draft tests replace, so this wait also ends while their clock stands still.
  await new Promise((listo) => process.nextTick(listo));
  await Promise.resolve();
  dejar();
}

const linea: LineaPedido = { sku: "ARROZ", precio: 2000, unidades: 3, subtotal: 6000 };
/**
 * The line says `unidades: 1` and `qty: 3` on purpose: the total of 6000 is 3 at 2000, and the
 * tests expect the editor to show 3. `num_ediciones` is 2, the count that an edit begun from here
 * must state.
 */
const guardado: LocalOrder = {
  id: "P1",
  clienteId: "C1",
  clienteNombre: "Tienda",
  vendedorId: "vera",
  facturaNum: "FV9",
  fecha: "2026-03-01",
  comentario: "Urgente",
  total: 6000,
  estado: "FACTURADO",
  num_ediciones: 2,
  items: [{ ...linea, unidades: 1, qty: 3, oferta_aplicada_id: "O1" }],
  updatedAt: "2026-03-01T10:00:00.000Z",
};

let avisos: string[];
beforeEach(() => {
  avisos = abrirOficina();
  dispositivo.pedido = guardado;
  cambiar("bases", { clientes: [{ id: "C1", codigo: "C1", nombre: "Tienda" }] });
  cambiar("maestros", { numeraciones: [{ prefijo: "FV", siguienteNum: 120, activa: true }] });
  // Creating answers FV131 whatever number the editor proposed, so a notice with FV131 shows that
  // the server's number was used.
  fake.answer = () => ({ pedidoId: "P7", numeroFactura: "FV131", updatedAtMs: 1 });
});

const enviados = () => fake.calls.map(({ request }) => request);
/**
 * `Object` turns a missing request into an empty object, so the id is then undefined and the test
 * fails at its comparison instead of here.
 */
const solicitud = (indice: number) => Object(enviados()[indice]?.opciones).requestId;

/** Without orders of this device the next number can't be told. */
function conPedidos(revision = 1): void {
  const scope = { userId: "ana", roleId: "administrador" };
  // The tests need just the scope and the revision of the orders, hence the cast. Calling this
  // again with another revision stands for an order that came in.
  cambiar("historia", { pedidos: { access: { scope }, revision } as LocalFirstOrders });
}

describe("a new order", () => {
  beforeEach(async () => {
    conPedidos();
    await handleAdminAddPedido();
    elegir();
  });
  // The `beforeEach` above may use this constant, as it runs after the whole block has been read.
  // It must come after `handleAdminAddPedido`, which empties the editor.
  const elegir = () =>
    cambiar("editorPedido", {
      ordenActual: [linea],
      editingPedidoClienteId: "C1",
      editingPedidoCreadoPor: "vendedor",
    });

  // With a highest invoice of 130 the next is 131, beyond the numbering's 120. With 100 it would
  // be 101, so the 120 of the numbering holds.
  test.each([
    [130, "FV131"],
    [100, "FV120"],
  ])("follows the highest invoice, here %i, and the numbering", async (mayorFactura, siguiente) => {
    dispositivo.mayorFactura = mayorFactura;
    await handleAdminAddPedido();
    expect(raiz().editorPedido).toMatchObject({ nextFacturaNum: siguiente, editingPedidoClienteId: "" });
    expect(raiz().vistas.vistaAdministrativa).toBe("ADMIN_PEDIDO_CREATE");
  });

  test("is begun although another one comes in at that moment, and only once", async () => {
    // The revision goes from 1 to 2 during the first search only. That search fails, and the order
    // must still be begun without a notice to the user.
    const entrante = vi.spyOn(dispositivo, "entraPedido").mockImplementationOnce(() => conPedidos(2));
    cambiar("vistas", { vistaAdministrativa: "PEDIDOS_LIST" });
    const pulsado = handleAdminAddPedido();
    const otraVez = handleAdminAddPedido();
    await pulsado;
    elegir();
    // The second press came while the first was being worked on. If it began an order of its own,
    // it would wipe the line chosen in between.
    await otraVez;
    entrante.mockRestore();
    expect(avisos).toEqual([]);
    expect(raiz().vistas.vistaAdministrativa).toBe("ADMIN_PEDIDO_CREATE");
    expect(raiz().editorPedido).toMatchObject({ nextFacturaNum: "FV120", ordenActual: [linea] });

    // Whoever goes to another view during the search isn't pulled back into the editor when it
    // ends.
    const despacio = handleAdminAddPedido();
    cambiar("vistas", { vistaAdministrativa: "PRODUCTOS" });
    await despacio;
    expect(raiz().vistas.vistaAdministrativa).toBe("PRODUCTOS");
  });

  test("is created, and the editor closes", async () => {
    // The editor's comment travels as the order's `notas`.
    cambiar("editorPedido", { visitaComentario: "Tarde" });
    await handleAdminSaveNewPedido({ creditoUsar: true });
    expect(enviados()).toMatchObject([
      { pedido: { clienteId: "C1", vendedorId: "vendedor", total: 6000, notas: "Tarde", creditoUsar: true } },
    ]);
    expect(raiz().editorPedido).toMatchObject({ ordenActual: [], isAdminOrdenLocked: false });
    expect(raiz().vistas.vistaAdministrativa).toBe("PEDIDOS_LIST");
    expect(avisos).toEqual(["success: Pedido FV131 creado con éxito."]);
  });

  test("keeps its id after a lost answer, also on a page that was opened anew", async () => {
    const responder = fake.answer;
    fake.answer = () => {
      throw failure("functions/unavailable", "Sin conexión.");
    };
    await handleAdminSaveNewPedido();
    expect(avisos).toEqual([expect.stringContaining("No llegó la respuesta del servidor.")]);
    // After a lost answer the lines stay and the editor is unlocked, so that the same order can be
    // sent again.
    expect(raiz().editorPedido).toMatchObject({ ordenActual: [linea], isAdminOrdenLocked: false });

    const { sesion } = raiz();
    // Stands for a reload: the shared state is emptied, and the session and the clients are put
    // back by hand. The order itself has to come from the draft.
    reiniciarRaiz();
    cambiar("sesion", sesion);
    cambiar("bases", { clientes: [{ id: "C1", codigo: "C1", nombre: "Tienda" }] });
    await recuperar();
    fake.answer = responder;
    await handleAdminSaveNewPedido();
    // The `requestId` has survived the reload with the draft. With a new one the server couldn't
    // tell the repeated order from a second one.
    expect(solicitud(1)).toBe(solicitud(0));

    await handleAdminAddPedido();
    elegir();
    await handleAdminSaveNewPedido();
    // Once the order is confirmed its id is used up, and the next order gets one of its own, even
    // with the same contents.
    expect(solicitud(2)).not.toBe(solicitud(0));
  });

  test("that had arrived and was voided since is no success, and goes as another one", async () => {
    const responder = fake.answer;
    // The order was stored by an earlier sending and voided since. Telling a success here would
    // leave the client without an order.
    fake.answer = () => ({ pedidoId: "P7", numeroFactura: "FV131", updatedAtMs: 7, anulado: true });
    await handleAdminSaveNewPedido();
    expect(avisos).toEqual([expect.stringContaining("FV131, y la oficina lo anuló.")]);
    expect(raiz().editorPedido).toMatchObject({ ordenActual: [linea] });
    fake.answer = responder;
    await handleAdminSaveNewPedido();
    // Under the old id the server would find the voided order again, so the next sending needs a
    // new one.
    expect(solicitud(1)).not.toBe(solicitud(0));
  });

  describe("that an earlier sending had stored, without its last changes,", () => {
    beforeEach(async () => {
      // `conOtrosDatos` says that an order is stored under this id, but with contents other than
      // those just sent. The answer set after it is for whatever the user decides.
      fake.answer = () => ({ pedidoId: "P7", numeroFactura: "FV131", updatedAtMs: 7, conOtrosDatos: true });
      await handleAdminSaveNewPedido();
      fake.answer = () => ({ pedidoId: "P8", numeroFactura: "FV132", updatedAtMs: 9, num_ediciones: 1 });
    });

    test("is asked about, with everything still in the editor", () => {
      // Neither success nor failure is told yet. The order that was found waits in `pedidoHallado`
      // for the user's word.
      expect(avisos).toEqual([]);
      expect(raiz().editorPedido).toMatchObject({ ordenActual: [linea], pedidoHallado: { numero: "FV131" } });
    });

    test("becomes what stands in the editor", async () => {
      await handleAdminPedidoHallado(true);
      // The order found is edited, not created again. The patch rests on the version 7 that came
      // with the answer, which named no edits, hence the 0.
      expect(enviados()[1]).toMatchObject({
        pedidoId: "P7",
        patch: { items: [{ sku: "ARROZ" }] },
        opciones: { expectedUpdatedAtMs: 7, expectedNumEdiciones: 0 },
      });
      expect(raiz().vistas.vistaAdministrativa).toBe("PEDIDOS_LIST");
    });

    test("is another one", async () => {
      await handleAdminPedidoHallado(false);
      // As an order of its own it goes under a new `requestId`, and P7 is left as it is.
      expect(solicitud(1)).not.toBe(solicitud(0));
      expect(avisos).toEqual(["success: Pedido FV132 creado con éxito."]);
    });
  });

  test("is sent once, however often the button is pressed", async () => {
    // Both calls start before either is answered, so the second must find the first under way.
    await Promise.all([handleAdminSaveNewPedido(), handleAdminSaveNewPedido()]);
    expect(enviados()).toHaveLength(1);
  });

  // Each case spoils one thing of an order that could otherwise be sent.
  test.each([
    [{ editingPedidoClienteId: "" }, "Debe seleccionar un cliente y un vendedor"],
    [{ editingPedidoCreadoPor: "" }, "Debe seleccionar un cliente y un vendedor"],
    [{ editingPedidoClienteId: "C9" }, "No se encontró el cliente seleccionado."],
    [{ ordenActual: [] }, "No se puede crear un pedido vacío."],
  ])("isn't sent with %j", async (editor, motivo) => {
    cambiar("editorPedido", editor);
    await handleAdminSaveNewPedido();
    expect(enviados()).toEqual([]);
    expect(avisos).toEqual([expect.stringContaining(motivo)]);
    // A refusal must not leave the editor locked, or the user couldn't put right what is lacking.
    expect(raiz().editorPedido.isAdminOrdenLocked).toBe(false);
  });
});

// There are no orders in the state here, so the highest invoice can't be searched. The numbering's
// own 120 is proposed as it stands, and with no numberings at all a placeholder takes its place.
test.each([
  ["with the number that the numbering says", [{ prefijo: "FV", siguienteNum: 120, activa: true }], "FV120"],
  ["without one where the numberings haven't come either", [], "PENDIENTE"],
])("before the company's orders are here an order is begun %s", async (_caso, numeraciones, numero) => {
  cambiar("maestros", { numeraciones });
  await handleAdminAddPedido();
  expect(raiz().editorPedido.nextFacturaNum).toBe(numero);
  expect(raiz().vistas.vistaAdministrativa).toBe("ADMIN_PEDIDO_CREATE");
});

// Here the numberings have come and none is active. Unlike an empty list, that is for the user to
// mend, so the view doesn't change.
test("without an active numbering no order is begun", async () => {
  cambiar("maestros", { numeraciones: [{ prefijo: "FV", activa: false }] });
  await handleAdminAddPedido();
  expect(avisos).toEqual(["error: No hay una numeración activa. Revisa los Ajustes."]);
  expect(raiz().vistas.vistaAdministrativa).toBe("DASHBOARD");
});

describe("a stored order", () => {
  test("is edited with all that its lines hold, by the edits that were seen", async () => {
    await handleAdminEditPedido("P1");
    expect(raiz().editorPedido.ordenActual).toMatchObject([{ unidades: 3, empaque: "UNIDAD" }]);
    // Somebody has edited the order after it was opened. The save still states the 2 edits that
    // the user saw, while `updatedAt` is that of the order as it is read at the moment of saving.
    dispositivo.pedido = { ...guardado, num_ediciones: 3, updatedAt: "2026-03-02T10:00:00.000Z" };
    await handleAdminSavePedido({ fecha: "2026-03-05" });
    expect(enviados()).toMatchObject([
      {
        patch: { fecha: "2026-03-05", total: 6000, items: [{ oferta_aplicada_id: "O1", qty: 3 }] },
        opciones: { expectedNumEdiciones: 2, expectedUpdatedAtMs: Date.parse("2026-03-02T10:00:00.000Z") },
      },
    ]);
    expect(avisos).toEqual(["success: Pedido FV9 actualizado con éxito."]);
  });

  test("whose edit was stored although its answer was lost takes the later changes on top", async () => {
    // Two saves by the user make three sendings: the edit whose answer is lost, the same one
    // repeated, and the later comment as an edit of its own.
    const respuestas = [
      () => {
        throw failure("functions/unavailable", "Sin conexión.");
      },
      () => ({ pedidoId: "P1", updatedAtMs: 70, num_ediciones: 3, conOtrosDatos: true }),
      () => ({ pedidoId: "P1", updatedAtMs: 80, num_ediciones: 4 }),
    ];
    // A sending beyond the three would get an empty answer.
    fake.answer = () => respuestas.shift()?.() ?? {};
    await handleAdminEditPedido("P1");
    await handleAdminSavePedido();
    cambiar("editorPedido", { visitaComentario: "Por la tarde" });
    await handleAdminSavePedido();
    // The repeated edit keeps its `requestId` and is found stored, without the new comment. The
    // third sending therefore rests on what that answer said, 3 edits and version 70, instead of
    // the 2 that were first seen.
    expect(enviados()).toMatchObject([
      { opciones: { expectedNumEdiciones: 2 } },
      { opciones: { requestId: solicitud(0) } },
      { patch: { notas: "Por la tarde" }, opciones: { expectedNumEdiciones: 3, expectedUpdatedAtMs: 70 } },
    ]);
    expect(solicitud(2)).not.toBe(solicitud(0));
    expect(avisos.at(-1)).toBe("success: Pedido FV9 actualizado con éxito.");
  });

  test("whose edit is answered late leaves alone the order that was opened meanwhile", async () => {
    // P2 is opened while the server is still working on P1. The answer for P1 must not close or
    // empty an editor that now holds another order.
    fake.answer = async () => {
      await handleAdminEditPedido("P2", false, { ...guardado, id: "P2" });
      return { pedidoId: "P1", updatedAtMs: 5, num_ediciones: 3 };
    };
    await handleAdminEditPedido("P1");
    await handleAdminSavePedido();
    expect(raiz().editorPedido).toMatchObject({ editingPedidoId: "P2", ordenActual: [{ sku: "ARROZ" }] });
    expect(raiz().vistas.vistaAdministrativa).toBe("ADMIN_PEDIDO_EDIT");
  });

  test("that somebody else has changed stays in the editor", async () => {
    // A refusal with a reason isn't a lost answer: the user reads the server's words and keeps his
    // changes in an unlocked editor.
    fake.answer = () => {
      throw failure("functions/failed-precondition", "Otro usuario modificó este pedido.");
    };
    await handleAdminEditPedido("P1");
    await handleAdminSavePedido();
    expect(avisos).toEqual(["error: Error al actualizar pedido: Otro usuario modificó este pedido."]);
    expect(raiz().editorPedido).toMatchObject({ editingPedidoId: "P1", isAdminOrdenLocked: false });
  });

  test("that is delivered opens to be read only, and isn't saved when it was delivered meanwhile", async () => {
    // The order is still FACTURADO when it is opened and delivered by the time it is saved, so the
    // save has to look at the stored state again.
    await handleAdminEditPedido("P1");
    dispositivo.pedido = { ...guardado, estado: "Entregado" };
    await handleAdminSavePedido();
    expect(avisos.at(-1)).toMatch(/^warning: El pedido fue marcado como Entregado/);
    await handleAdminEditPedido("P1");
    expect(avisos.at(-1)).toMatch(/^warning: Un pedido entregado no se puede editar/);
    // Opened with `bloqueado` it can be read. The save that follows is left without effect by the
    // lock.
    await handleAdminEditPedido("P1", true);
    await handleAdminSavePedido();
    expect(raiz().editorPedido.isAdminOrdenLocked).toBe(true);
    expect(enviados()).toEqual([]);
  });

  test("that this device doesn't have is neither opened nor saved", async () => {
    await handleAdminSavePedido();
    dispositivo.pedido = null;
    await handleAdminEditPedido("P1");
    // Handed over directly, the order opens although the device doesn't have it. The save then
    // looks for it on the device and fails, which is the third notice.
    await handleAdminEditPedido("P1", false, guardado);
    await handleAdminSavePedido();
    expect(avisos).toEqual([
      "error: Error: No se encontró el ID del pedido a actualizar.",
      "error: Error: Pedido no encontrado para editar.",
      "error: Error: No se encontró la factura original en el estado local.",
    ]);
  });
});

describe("the draft of the editor", () => {
  // Only the clock and the timeouts stand still. Other ways of waiting go on as usual, and
  // `recuperar` relies on that.
  beforeEach(() => vi.useFakeTimers({ now: Date.now(), toFake: ["Date", "setTimeout", "clearTimeout"] }));

  const enDispositivo = borradores;
  // The session is kept because a reload doesn't sign anybody out; everything else must come from
  // the draft.
  const recargar = () => {
    const { sesion } = raiz();
    reiniciarRaiz();
    cambiar("sesion", sesion);
    return recuperar();
  };

  test("is kept 180 ms after the last change, found again after a reload and let go after a day", async () => {
    const dejar = seguirBorradorPedido();
    await handleAdminEditPedido("P1");
    // Each change comes 179 ms after the last and starts the wait anew. Nothing is kept until 180
    // ms have passed without a change, which is 179 and then 1 below.
    for (const unidades of [4, 5, 6]) {
      vi.advanceTimersByTime(179);
      cambiar("editorPedido", { ordenActual: [{ ...linea, unidades }], visitaComentario: "Nuevo" });
    }
    vi.advanceTimersByTime(179);
    expect(enDispositivo()).toEqual([]);
    vi.advanceTimersByTime(1);
    expect(enDispositivo()).toHaveLength(1);
    dejar();

    // At exactly one day the draft still counts; one millisecond more, further down, is too old.
    vi.advanceTimersByTime(DIA_MS);
    await recargar();
    expect(raiz().vistas.vistaAdministrativa).toBe("ADMIN_PEDIDO_EDIT");
    // The recovered original takes up what was typed, in `notas` and `qty`, but keeps its 2 edits.
    // A save after the reload thus still rests on the version that was seen.
    expect(raiz().editorPedido).toMatchObject({
      editingPedidoId: "P1",
      ordenActual: [{ unidades: 6 }],
      visitaComentario: "Nuevo",
      editingPedidoOriginal: { num_ediciones: 2, notas: "Nuevo", items: [{ qty: 6 }] },
    });
    expect(avisos).toEqual([
      "warning: Se recuperó el pedido que estaba en edición antes del cierre inesperado.",
    ]);

    vi.advanceTimersByTime(DIA_MS + 1);
    await recargar();
    expect(raiz().vistas.vistaAdministrativa).toBe("DASHBOARD");
    expect(enDispositivo()).toEqual([]);
    // Who comes back on Monday is told which one it was.
    expect(avisos.at(-1)).toMatch(/^warning: Los cambios del pedido FV9, del .+, ya no se pueden retomar\.$/);
  });

  test("is let go by whoever leaves it for another view, not by who is signed out", async () => {
    const dejar = seguirBorradorPedido();
    const { sesion } = raiz().sesion;
    const escribir = async () => {
      await handleAdminEditPedido("P1");
      vi.advanceTimersByTime(180);
      expect(enDispositivo()).toHaveLength(1);
    };
    await escribir();
    // Going to another view while signed in gives the draft up at once, without waiting for a
    // timer.
    cambiar("vistas", { vistaAdministrativa: "CLIENTES_LIST" });
    expect(enDispositivo()).toEqual([]);
    await escribir();
    // The session has to go before the view changes. The same change of view would otherwise count
    // as the user leaving his order.
    cambiar("sesion", { sesion: null });
    cambiar("vistas", { vistaAdministrativa: "DASHBOARD" });
    expect(enDispositivo()).toHaveLength(1);
    cambiar("sesion", { sesion });
    dejar();
  });

  test("may have arrived when whoever had no answer leaves it, and he hears so", async () => {
    const dejar = seguirBorradorPedido();
    await handleAdminEditPedido("P1");
    fake.answer = () => {
      throw failure("functions/unavailable", "Sin conexión.");
    };
    await handleAdminSavePedido();
    // Emptied in place, because later notices are added to this same array.
    avisos.length = 0;
    // The edit was sent without an answer, so closing can't promise that nothing was stored. The
    // user is warned that it may have arrived.
    manejadoresEditor.handleAdminCloseEditor();
    expect(avisos).toEqual([expect.stringContaining("quizá llegó")]);

    avisos.length = 0;
    await handleAdminEditPedido("P1");
    fake.answer = () => ({ pedidoId: "P1", updatedAtMs: 70, num_ediciones: 3 });
    await handleAdminSavePedido();
    // Once the order is confirmed, closing the editor has nothing uncertain to warn of: the
    // success is the only notice.
    expect(avisos).toEqual([expect.stringMatching(/^success/)]);
    dejar();
  });

  test("holds what was typed last when the page closes at once", async () => {
    const dejar = seguirBorradorPedido();
    await handleAdminEditPedido("P1");
    cambiar("editorPedido", { visitaComentario: "Temprano" });
    // The clock hasn't moved, so the 180 ms aren't over. Leaving the page has to write the draft
    // by itself.
    window.dispatchEvent(new Event("pagehide"));
    dejar();
    await recargar();
    expect(raiz().editorPedido.visitaComentario).toBe("Temprano");
  });

  test("that was discarded doesn't come back with a save that was waiting", async () => {
    const dejar = seguirBorradorPedido();
    await handleAdminEditPedido("P1");
    manejadoresEditor.onDiscardAdminOrderDraft();
    // The change is still waiting to be kept when the draft is discarded. Neither the closing page
    // nor the timer, given 1000 ms, may write it after that.
    window.dispatchEvent(new Event("pagehide"));
    vi.advanceTimersByTime(1000);
    expect(enDispositivo()).toEqual([]);
    dejar();
  });
});
