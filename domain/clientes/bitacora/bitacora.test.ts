/*
 * Checks a client's log from its sources to the screen. Orders and deliveries are first rebuilt
 * into entries, then merged with stored ones; the remaining tests take the helpers that name an
 * entry's author and invoice, tidy its text and pick out a client's stored entries. The rebuilding
 * tests share one client and a fixed clock, so the results don't depend on the day they run.
 */
import { describe, expect, test } from "vitest";
import { Timestamp } from "../../documents";
import type { LineaEntrega } from "../../entregas/registros";
import {
  autorEntradaBitacora,
  combinarBitacoraCliente,
  comentariosDeCliente,
  extraerFacturaDeTexto,
  facturaDeEntrada,
  indiceDeAutores,
  limpiarCambioEstadoManual,
} from "./bitacora";
import { type EntregaConId, type PedidoConId, reconstruirHistorialEntregas } from "./reconstruccion";

const AHORA = Date.parse("2026-03-10T12:00:00Z");

function reconstruir(pedidos: PedidoConId[], entregas: EntregaConId[] = []) {
  return reconstruirHistorialEntregas({
    clienteCodigo: "C1",
    clienteNombre: "Tienda",
    pedidos,
    entregas,
    ahora: AHORA,
  });
}

/**
 * Has no final state, so by itself it yields no entry; each case adds the state that it is about.
 */
function entrega(cambios: EntregaConId = {}): EntregaConId {
  return { id: "e1", pedidoId: "p1", clienteId: "C1", fecha: "2026-03-01T10:00:00Z", ...cambios };
}

/**
 * Two were asked for: the default of 1 makes the line short, and 2 makes it complete.
 */
function linea(causaNovedad: string, cantidadEntregada = 1): LineaEntrega {
  return { causaNovedad, cantidadEntregada, cantidadSolicitada: 2 } as LineaEntrega;
}

describe("a delivery that fell short", () => {
  // In the first case the repeated reason is told once, and `MAL_EMPACADO` is left out because its
  // line arrived complete, 2 of 2. `CERRADO_AUSENTE` has no label of its own, so its underscore
  // becomes a blank.
  test.each<[string, EntregaConId, string | undefined]>([
    [
      "in part, each reason once",
      {
        estadoFinal: "ENTREGADO_PARCIAL",
        items: [
          linea("AVERIA_RUTA"),
          linea("AVERIA_RUTA"),
          linea("CERRADO_AUSENTE"),
          linea("MAL_EMPACADO", 2),
        ],
        observaciones: "Vuelvo",
      },
      "PARCIAL | Motivo: Avería en ruta | CERRADO AUSENTE | Comentario: Vuelvo",
    ],
    [
      "in part, of no reason",
      { estadoFinal: "ENTREGADO_PARCIAL", items: [linea("OK")] },
      "PARCIAL | Motivo: Sin detalle",
    ],
    [
      "another day",
      { estadoFinal: "NO_ENTREGADO", observaciones: "Reprogramación: Local Cerrado" },
      "REENVIO | Motivo: Local Cerrado",
    ],
    ["void", { estadoFinal: "RECHAZADO", observaciones: "No quiso" }, "ANULADO | Motivo: No quiso"],
    ["in full", { estadoFinal: "ENTREGADO_TOTAL" }, undefined],
    ["of another client", { estadoFinal: "RECHAZADO", clienteId: "C2" }, undefined],
  ])("%s", (_caso, cambios, comentario) => {
    // Where nothing is to be told the list is empty, and the missing first entry gives
    // `undefined`.
    expect(reconstruir([], [entrega(cambios)])[0]?.comentario).toBe(comentario);
  });

  test("the latest visit of an order tells how it ended", () => {
    const parcial = entrega({ estadoFinal: "ENTREGADO_PARCIAL" });
    const despues = entrega({ id: "e2", estadoFinal: "ENTREGADO_TOTAL", fecha: "2026-03-02T10:00:00Z" });
    // The later visit comes first in the list, so the date has to decide and not the position. It
    // was a full delivery, which has nothing to tell, and the earlier shortfall must not come back
    // in its place.
    expect(reconstruir([], [despues, parcial])).toEqual([]);
  });
});

test("an order tells its state when no delivery does, and its note always", () => {
  const pedidos: PedidoConId[] = [
    {
      id: "p1",
      estado: "RECHAZADO",
      facturaNum: "F-1",
      notas: "Timbre azul",
      fecha: "2026-02-01",
      vendedorNombre: "Ana",
      updatedBy: "El repartidor",
    },
    { id: "p2", estado: "ANULADO", updatedAt: Timestamp.fromMillis(AHORA), updatedBy: "Eva" },
    { id: "p3", estado: "ENTREGADO" },
  ];
  // p1 is told by its delivery, so its own state gives no second entry, while its note still does.
  // p2 has no delivery and speaks for itself; p3 went well and stays silent.
  const entradas = reconstruir(pedidos, [entrega({ estadoFinal: "RECHAZADO" })]);
  expect(entradas.map(({ id }) => id)).toEqual([
    "rebuild-entrega-e1",
    "rebuild-pedido-p2",
    "rebuild-factura-comment-p1",
  ]);
  // The delivery holds no invoice number; this one is looked up in its order.
  expect(entradas[0]?.facturaNum).toBe("F-1");
  expect(entradas[1]).toMatchObject({
    comentario: "ANULADO | Motivo: Sin motivo registrado",
    fecha: "2026-03-10T12:00:00.000Z",
    usuario: "Eva",
    facturaNum: "p2",
  });
  // The order was last changed by somebody else, yet the note belongs to who sold it.
  expect(entradas[2]?.usuario).toBe("Ana");
});

test("what was written hides what was only rebuilt", () => {
  const una = (id: string, origen: string, pedidoId: string, fecha: string) => ({
    id,
    origen,
    pedidoId,
    fecha,
  });
  const guardadas = [
    una("a", "ENTREGA", "p1", "2026-03-01"),
    una("b", "PEDIDO", "p2", "2026-03-02"),
    una("c", "COMENTARIO_FACTURA", "p2", "2026-03-05"),
    { id: "d", fecha: "2026-03-03" },
  ];
  const reconstruidas = [
    una("r1", "ENTREGA_RECONSTRUIDA", "p1", "2026-03-09"),
    una("r2", "COMENTARIO_FACTURA_RECONSTRUIDO", "p1", "2026-03-04"),
    una("r3", "COMENTARIO_FACTURA_RECONSTRUIDO", "p2", "2026-03-09"),
    una("r4", "PEDIDO_RECONSTRUIDO", "p2", "2026-03-09"),
  ];
  // r1 gives way to the stored delivery of p1, and r3 to the stored notes of p2. r2 and r4 stay,
  // since a stored note doesn't hide a change of state, nor the other way round. Of the two notes
  // on p2, b is older than c and drops out; d has no order and is kept.
  const bitacora = combinarBitacoraCliente(guardadas, reconstruidas);
  expect(bitacora.map(({ id }) => id)).toEqual(["r4", "c", "r2", "d", "a"]);
});

// A known person is shown by username, whichever name or id the entry holds. "Sistema" counts as
// no name in any case of letters: then the id is shown, and without an id the role that fits the
// entry's mark.
test.each([
  [{ usuario: "U1" }, "ana"],
  [{ usuario: "sistema", usuarioId: "u1" }, "ana"],
  [{ usuario: "Otra" }, "Otra"],
  [{ usuario: "Sistema", usuarioId: "x9" }, "x9"],
  [{ usuario: "SISTEMA", origen: "ENTREGA" }, "Entregador"],
  [{ origen: "GESTION_NOVEDAD" }, "Administrador"],
  [{}, "No registrado"],
])("the author of %o is %s", (entrada, autor) => {
  const autores = indiceDeAutores([{ id: "u1", username: "ana", displayName: "Ana Ríos" }]);
  expect(autorEntradaBitacora({ id: "x", ...entrada }, autores)).toBe(autor);
});

// Letters before the number are optional after the word "factura", but digits are required:
// "(ver)" is no invoice.
test.each([
  ["Cambio (FV-123): listo", "FV-123"],
  ["sobre la Factura #  88", "88"],
  ["la factura FE901 llegó", "FE901"],
  ["sin número (ver)", ""],
])("%s names the invoice %s", (texto, factura) => {
  expect(extraerFacturaDeTexto(texto)).toBe(factura);
});

test("a comment that is nearly all blanks is looked through at once", () => {
  // Guards the pattern against blanks that could be shared out between two neighbouring repeats:
  // with 300,000 of them, trying every split would take billions of steps.
  expect(extraerFacturaDeTexto(`factura${" ".repeat(300_000)}`)).toBe("");
});

test("an entry shows the invoice of its order", () => {
  expect(facturaDeEntrada({ id: "x", pedidoId: "p1" }, new Map([["p1", "F-1"]]))).toBe("F-1");
});

test("a change of state by hand loses its bracket", () => {
  // The bracket before the colon goes; the one after it is part of what somebody wrote and stays.
  expect(limpiarCambioEstadoManual("Cambio  estado manual (FV-1) :  ANULADO (por error)")).toBe(
    "Cambio estado manual : ANULADO (por error)",
  );
});

test("stored entries are found under both names of the client field", () => {
  const comentarios = [{ id: "1", clienteCodigo: " C1" }, { id: "2", clienteId: "C1" }, { id: "3" }];
  expect(comentariosDeCliente(comentarios, "C1")).toHaveLength(2);
  expect(comentariosDeCliente(comentarios, "")).toEqual([]);
});
