/*
 * Checks the texts, the timing and the merging of alerts without a real dialog: reports go to a
 * fake one placed in `alertDialogRef`. The notifier keeps state between tests. Its texts and the
 * dialog reference are put back afterwards, but the time of the last success stays, so each test
 * of timing sets clock times well away from the earlier ones.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import {
  type AlertType,
  alertDialogRef,
  createPressGuard,
  formatMessage,
  setMessageOverrides,
  showConfirm,
  showError,
  showSuccess,
  stripStatusTag,
  withAdded,
} from "./notifier";

// Without an argument this drops every override, so the next test starts from the built-in texts.
afterEach(() => setMessageOverrides());

describe("the text of a key", () => {
  // Filling is a single pass over the stored text: a "{1}" that comes in as an argument is not
  // looked at again, and 3 lands only where the text itself had {1}. "constructor" is found on any
  // plain object by inheritance, so the lookup has to ask for own properties.
  test.each([
    ["an argument is filled in", "PEDIDO_NUEVO_EXITO", ["A-12"], "Pedido A-12 creado con éxito."],
    ["a missing argument leaves its placeholder", "PEDIDO_NUEVO_EXITO", [], "Pedido {0} creado con éxito."],
    ["a zero is an argument", "GENERIC_SUCCESS_GUARDAR", [0], "0"],
    [
      "an argument is never filled in again",
      "VENDEDOR_PRODUCTO_AGREGADO",
      ["{1}", 3],
      "{1} agregado (3 unidades)",
    ],
    ["a key without a text shows its words", "SIN_INTERNET", ["x"], "SIN INTERNET"],
    ["a ready sentence shows unchanged", "Ruta iniciada", [], "Ruta iniciada"],
    ["an inherited property is no text", "constructor", [], "constructor"],
  ])("%s", (_, key, args, text) => {
    expect(formatMessage(key, args)).toBe(text);
  });

  test("overrides replace each other as a whole and win over the built-in texts", () => {
    setMessageOverrides({ SIN_INTERNET: "No hay internet.", CLIENTE_CREADO_EXITO: "" });
    expect(formatMessage("SIN_INTERNET")).toBe("No hay internet.");
    expect(formatMessage("CLIENTE_CREADO_EXITO")).toBe("CLIENTE CREADO EXITO");
    // The second call builds on the built-in texts again, so both earlier overrides are gone. 7 is
    // no text and is passed over, which leaves the built-in one.
    setMessageOverrides({ DB_TEST_ERROR: 7 });
    expect(formatMessage("SIN_INTERNET")).toBe("SIN INTERNET");
    expect(formatMessage("CLIENTE_CREADO_EXITO")).toBe("Cliente creado");
    expect(formatMessage("DB_TEST_ERROR")).toMatch(/^ERROR al escribir/);
  });

  test("only the added product loses the check mark that old texts begin with", () => {
    // Both texts begin with the mark, but stripping is tied to one key. It takes the spaces around
    // the mark too.
    setMessageOverrides({ VENDEDOR_PRODUCTO_AGREGADO: " ✓ {0} listo", CLIENTE_CREADO_EXITO: "✓ Creado" });
    expect(formatMessage("VENDEDOR_PRODUCTO_AGREGADO", ["Arroz"])).toBe("Arroz listo");
    expect(formatMessage("CLIENTE_CREADO_EXITO")).toBe("✓ Creado");
  });
});

// Tags go only from the end, several at once, if a space comes before them and the number is 0 or
// from 100 to 599.
test.each<[AlertType, string, string]>([
  ["error", "No se pudo guardar [500]", "No se pudo guardar"],
  ["warning", "Fallo [0] [503] ", "Fallo"],
  ["error", "Fallo [600]", "Fallo [600]"],
  ["error", "Fallo[500]", "Fallo[500]"],
  ["error", "[500] Fallo", "[500] Fallo"],
  ["success", "Guardado [200]", "Guardado [200]"],
])("the status at the end of an %s text: %j shows as %j", (type, text, shown) => {
  expect(stripStatusTag(text, type)).toBe(shown);
});

describe("reporting", () => {
  const show = vi.fn();
  beforeEach(() => {
    vi.useFakeTimers({ now: 1_000_000 });
    show.mockClear();
    alertDialogRef.current = { show, confirm: vi.fn() };
  });
  afterEach(() => {
    alertDialogRef.current = null;
  });

  test("successes within a second of the last one shown stay silent, errors never", () => {
    // The interval excludes its end: 999 ms after "uno" is silent, 1000 ms is not. The silenced
    // "dos" doesn't restart the count, or "cuatro", 1 ms later, would be lost.
    vi.setSystemTime(2_000_000);
    showSuccess("uno");
    vi.setSystemTime(2_000_999);
    showSuccess("dos");
    showError("tres");
    vi.setSystemTime(2_001_000);
    showSuccess("cuatro");
    expect(show.mock.calls.map(([text]) => text)).toEqual(["uno", "tres", "cuatro"]);
  });

  test("a success that nobody could see silences nothing", () => {
    const dialog = alertDialogRef.current;
    // Were the time noted without a dialog, "visible" would come 10 ms after it and be swallowed.
    vi.setSystemTime(3_000_000);
    alertDialogRef.current = null;
    showSuccess("perdido");
    alertDialogRef.current = dialog;
    vi.setSystemTime(3_000_010);
    showSuccess("visible");
    expect(show).toHaveBeenCalledExactlyOnceWith("visible", "success");
  });

  test("a clock set back an hour does not silence the next success", () => {
    // The span is -3,600,000 ms. A check for less than 1000 alone would take that as recent.
    vi.setSystemTime(9_000_000);
    showSuccess("antes");
    vi.setSystemTime(5_400_000);
    showSuccess("después");
    expect(show).toHaveBeenCalledTimes(2);
  });

  test("nothing is confirmed where nobody can be asked", () => {
    alertDialogRef.current = null;
    const remove = vi.fn();
    showConfirm("CONFIG_DELETE_CONFIRM", remove);
    expect(remove).not.toHaveBeenCalled();
  });
});

test("what comes while something has to be read is added to it, each by its name; a success makes way", () => {
  const unread = (message: string, about: string) => ({
    kind: "alert" as const,
    type: "warning" as const,
    message,
    about,
  });
  const one = withAdded(
    { kind: "alert", type: "success", message: "Venta confirmada" },
    unread("Sin precio", "Pan"),
  );
  expect(one.message).toBe("Sin precio");
  // Names appear once there are two alerts to tell apart. The merged text already carries them, so
  // a third is appended without a name before the whole.
  const two = withAdded(one, unread("Sin existencias", "Leche"));
  expect(two.message).toBe("Pan: Sin precio\n\nLeche: Sin existencias");
  expect(withAdded(two, unread("Sin precio", "Té")).message).toBe(`${two.message}\n\nTé: Sin precio`);
  const question = { kind: "confirm" as const, type: "warning" as const, message: "¿Salir?", title: "" };
  expect(withAdded(question, unread("Sin precio", "Pan"))).toEqual({
    ...question,
    message: "¿Salir?\n\nPan: Sin precio",
  });
});

test("of presses that follow each other closely only the first counts", () => {
  const mayPress = createPressGuard();
  // Refused presses don't prolong the wait: 1259 is 259 ms after 1000 and refused, 1260 passes,
  // and 1300 is measured from 1260.
  expect([1000, 1100, 1259, 1260, 1300].map(mayPress)).toEqual([true, false, false, true, false]);
});
