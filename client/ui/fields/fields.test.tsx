// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { CampoCantidad, type CampoCantidadProps } from "./CampoCantidad";
import { CampoImporte, type CampoImporteProps } from "./CampoImporte";
import { CampoImporteOpcional } from "./CampoImporteOpcional";
import { NOTACION_DUDOSA } from "./CampoNumerico";
import { CampoSeleccion } from "./CampoSeleccion";

/**
 * Looks the field up anew at each call. The label is found as an aria-label as well as in a drawn
 * label.
 */
const campo = () => screen.getByLabelText<HTMLInputElement>("Valor");

/** Types as a browser does: each character at the caret. "←" deletes the one before it. */
function teclear(teclas: string) {
  // One event for each character: the field redraws in between, and the next turn reads the text
  // and the caret as it left them.
  for (const tecla of teclas) {
    const { value } = campo();
    const desde = campo().selectionStart ?? value.length;
    const hasta = campo().selectionEnd ?? desde;
    const borra = tecla === "←";
    // With a selection, "←" removes just what is selected; with a bare caret it takes one
    // character more.
    const antes = value.slice(0, borra && desde === hasta ? desde - 1 : desde);
    // React keeps its own setter on the element to remember the last value. Writing through it
    // would make the event look like no change, and onChange would not run.
    const setter = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")?.set;
    setter?.call(campo(), antes + (borra ? "" : tecla) + value.slice(hasta));
    const caret = antes.length + (borra ? 0 : 1);
    // Has to come before the event, because the field reads the caret from its target while
    // handling the change.
    campo().setSelectionRange(caret, caret);
    // The field reads both details: data tells it which key was pressed, and inputType tells
    // typing from a whole text put in by the browser.
    fireEvent(
      campo(),
      new InputEvent("input", {
        bubbles: true,
        inputType: borra ? "deleteContentBackward" : "insertText",
        data: borra ? null : tecla,
      }),
    );
  }
}

function pegar(texto: string) {
  // The field takes the text from the clipboard data and puts it in itself, so a getData is all
  // that the event must bring.
  fireEvent.paste(campo(), { clipboardData: { getData: () => texto } });
}

type Dueno<Props> = Partial<Props> & { alCambiar: (valor: number) => void };

/**
 * An owner that gives back each number it is told, as a form does, while alCambiar lets a test see
 * the calls.
 */
function DuenoDeImporte({ alCambiar, value = 0, ...props }: Dueno<CampoImporteProps>) {
  const [valor, setValor] = useState(value);
  const cambiar = (nuevo: number) => {
    alCambiar(nuevo);
    setValor(nuevo);
  };
  return <CampoImporte aria-label="Valor" {...props} value={valor} onValueChange={cambiar} />;
}

function DuenoDeCantidad({ alCambiar, value = 0, ...props }: Dueno<CampoCantidadProps>) {
  const [valor, setValor] = useState(value);
  const cambiar = (nuevo: number) => {
    alCambiar(nuevo);
    setValor(nuevo);
  };
  return <CampoCantidad aria-label="Valor" {...props} value={valor} onValueChange={cambiar} />;
}

function conImporte(props: Partial<CampoImporteProps> = {}) {
  const alCambiar = vi.fn<(valor: number) => void>();
  render(<DuenoDeImporte {...props} alCambiar={alCambiar} />);
  // Whatever is typed next goes behind the amount already shown.
  campo().setSelectionRange(campo().value.length, campo().value.length);
  return alCambiar;
}

// The amount stands as "25.500", so 6 is its end and 2 lies before the dot. The first digit
// replaces the whole, and the others follow it. In the last row the deletion already counts as
// typing, so the 5 joins the digits that are left.
test.each([
  ["behind it", 6, "50000", "50.000", 50_000],
  ["in its middle", 2, "50000", "50.000", 50_000],
  ["to correct its end", 6, "←5", "25.505", 25_505],
])("what is typed into a proposed amount %s", (_donde, cursor, teclas, mostrado, valor) => {
  const alCambiar = conImporte({ value: 25_500, propuesto: true });
  campo().setSelectionRange(cursor, cursor);
  teclear(teclas);
  expect(campo().value).toBe(mostrado);
  expect(alCambiar).toHaveBeenLastCalledWith(valor);
  // From then on it is his own.
  campo().setSelectionRange(mostrado.length, mostrado.length);
  // A 0 is now added behind instead of replacing the amount: 50.000 becomes 500.000.
  teclear("0");
  expect(alCambiar).toHaveBeenLastCalledWith(valor * 10);
});

// A dot typed last is shown as a comma, as in the second row. In "50.000" the third 0 therefore
// has to turn it back into a dot for thousands, while "0.500" keeps its comma.
test.each([
  ["25000", "25.000", 25_000],
  ["25000.", "25.000,", 25_000],
  ["25000.5", "25.000,5", 25_000.5],
  ["25000,50", "25.000,50", 25_000.5],
  // Typed with its dots: nobody means fifty pesos and three decimals.
  ["50.000", "50.000", 50_000],
  ["1.500.000", "1.500.000", 1_500_000],
  ["1.500.000,5", "1.500.000,5", 1_500_000.5],
  ["0.500", "0,500", 0.5],
  ["12345←←", "123", 123],
])("«%s» typed shows «%s»", (teclas, mostrado, valor) => {
  // With emptyZero the field starts empty, so no 0 stands before the first key.
  const alCambiar = conImporte({ emptyZero: true });
  teclear(teclas);
  expect(campo().value).toBe(mostrado);
  expect(campo().selectionStart).toBe(mostrado.length);
  expect(alCambiar).toHaveBeenLastCalledWith(valor);
});

test("the caret stays on its digit", () => {
  conImporte({ value: 1234 });
  campo().setSelectionRange(1, 1);
  // Deleting the 1 of "1.234" leaves ".234" with the caret at 0. Grouping then drops the dot, and
  // the caret must not move with it.
  teclear("←");
  expect([campo().value, campo().selectionStart]).toEqual(["234", 0]);
});

test("copied amounts come in both notations, and what could mean two things is refused", () => {
  // The simulated page can only divide by steps that a computer holds exactly.
  const alCambiar = conImporte({ emptyZero: true, step: 0.5 });
  pegar("12345.50");
  expect([campo().value, alCambiar.mock.lastCall]).toEqual(["12.345,50", [12_345.5]]);
  pegar("1,234.56");
  // A refused paste sets the message on the input and changes no state. Nothing is redrawn, so the
  // earlier text stays and the message isn't worked out again.
  expect([campo().value, campo().validationMessage]).toEqual(["12.345,50", NOTACION_DUDOSA]);
  expect(alCambiar).toHaveBeenCalledOnce();
  // Leaving the field checks the text that is still there, which is a valid amount, and so clears
  // the message.
  fireEvent.blur(campo());
  expect(campo().validationMessage).toBe("");
});

test("what is typed stays until the field is left, and the owner's own changes are shown", () => {
  const { rerender } = render(
    <CampoImporte aria-label="Valor" step={0.5} value={25_000} onValueChange={() => {}} />,
  );
  campo().setSelectionRange(6, 6);
  teclear(",");
  // The owner repeats the number it already held. That must not count as news, or the comma just
  // typed would vanish before its decimals could follow.
  rerender(<CampoImporte aria-label="Valor" step={0.5} value={25_000} onValueChange={() => {}} />);
  expect(campo().value).toBe("25.000,");
  fireEvent.blur(campo());
  expect(campo().value).toBe("25.000");
  // This number differs from the one last held and from the one last told, so the text is made
  // anew from it.
  rerender(<CampoImporte aria-label="Valor" step={0.5} value={1234.5} onValueChange={() => {}} />);
  expect(campo().value).toBe("1.234,50");
});

test("what is no amount is shown with its reason and not told", () => {
  const alCambiar = conImporte({ value: 12 });
  teclear("x");
  expect(campo().value).toBe("12x");
  expect(campo().validationMessage).toBe("Introduce un importe válido, por ejemplo 25.000,50.");
  expect(alCambiar).not.toHaveBeenCalled();
});

// Each row has the keys, the props, the text while typing, the text after leaving and the last
// number told. With a min of 5, the 1 on the way to 12 must be left alone: raised to 5 at once, it
// would end as 52.
test.each<[string, Partial<CampoCantidadProps>, string, string, number]>([
  ["1.000", {}, "1.000", "1.000", 1000],
  ["1,5", { decimales: 1 }, "1,5", "1,5", 1.5],
  ["1.5", { decimales: 3 }, "1,5", "1,5", 1.5],
  ["1.335", { decimales: 3, esPeso: true }, "1,335", "1,335", 1.335],
  ["1335", { decimales: 3, esPeso: true }, "1.335", "1.335", 1335],
  // Half a box doesn't exist: the owner keeps what he last heard, and the field says so when it is left.
  ["1,5", {}, "1,5", "1", 1],
  ["1.500", {}, "1.500", "1.500", 1500],
  ["100", { max: 12 }, "12", "12", 12],
  ["007", {}, "7", "7", 7],
  ["0,50", { decimales: 2 }, "0,50", "0,5", 0.5],
  ["7-", {}, "7-", "7", 7],
  ["-4", {}, "0", "0", 0],
  ["12", { min: 5 }, "12", "12", 12],
])("«%s» typed as a quantity with %o", (teclas, props, mostrado, alSalir, valor) => {
  const alCambiar = vi.fn<(valor: number) => void>();
  render(<DuenoDeCantidad fueraDeLimites="seAjusta" {...props} alCambiar={alCambiar} />);
  // Selects the first character, so that the first key takes its place.
  campo().setSelectionRange(0, 1);
  teclear(teclas);
  expect(campo().value).toBe(mostrado);
  fireEvent.blur(campo());
  expect([campo().value, alCambiar.mock.lastCall]).toEqual([alSalir, [valor]]);
});

// The same kind of input without "seAjusta": nothing is corrected, and the wrong text has to block
// the form instead.
test.each<[string, Partial<CampoCantidadProps>, string]>([
  ["100", { max: 12 }, "100"],
  ["1,5", {}, "1,5"],
  ["-4", {}, "-4"],
  ["7-", {}, "7-"],
  ["4", { min: 5 }, "4"],
  // Emptied.
  ["", { min: 1, value: 6 }, ""],
])("in a form «%s» stays in sight with %o, and the form isn't sent", (teclas, props, mostrado) => {
  const { container } = render(
    <form>
      <DuenoDeCantidad {...props} alCambiar={() => {}} />
    </form>,
  );
  campo().setSelectionRange(0, 1);
  // No keys means the emptied field: "←" removes the selected 6.
  teclear(teclas || "←");
  fireEvent.blur(campo());
  expect(campo().value).toBe(mostrado);
  // An empty text gets no message of the field's own, so the last row holds only if the input is
  // required.
  expect(container.querySelector("form")?.checkValidity()).toBe(false);
});

// The owner here notes the 9 but goes on passing 8, so the field has to return to 8 by itself.
test("where the owner decides, he hears what was typed and keeps what he holds", () => {
  const dichas: number[] = [];
  render(
    <CampoCantidad
      aria-label="Valor"
      fueraDeLimites="decideElDueno"
      value={8}
      onValueChange={(cantidad) => dichas.push(cantidad)}
    />,
  );
  campo().setSelectionRange(0, 1);
  teclear("9");
  fireEvent.blur(campo());
  expect([dichas, campo().value]).toEqual([[9], "8"]);
});

function DuenoDeLimite({ dichos }: { dichos: (number | null)[] }) {
  const [limite, setLimite] = useState<number | null>(25_000);
  const cambiar = (nuevo: number | null) => {
    dichos.push(nuevo);
    setLimite(nuevo);
  };
  return <CampoImporteOpcional aria-label="Valor" value={limite} onValueChange={cambiar} />;
}

test("an emptied limit is none, and 0 is a limit", () => {
  const dichos: (number | null)[] = [];
  render(<DuenoDeLimite dichos={dichos} />);
  expect(campo().value).toBe("25.000");
  campo().setSelectionRange(0, 6);
  // The two keys are told apart: the deletion gives null, then the 0 gives 0. Inside, none is NaN,
  // which Object.is finds equal to itself; compared with ===, it would look like a new number at
  // every drawing.
  teclear("←0");
  expect(dichos).toEqual([null, 0]);
  teclear("←");
  fireEvent.blur(campo());
  expect([dichos.at(-1), campo().value]).toEqual([null, ""]);
});

test("a choice that is gone from its list looks like none, and any other can take its place", () => {
  const alElegir = vi.fn();
  const opciones = [
    { valor: "1105", etiqueta: "Caja general" },
    { valor: "1110", etiqueta: "Bancos" },
  ];
  // "1199" is not among the choices, so the field adds a disabled, empty one that holds it.
  render(<CampoSeleccion etiqueta="Valor" opciones={opciones} value="1199" onValueChange={alElegir} />);
  const lista = screen.getByLabelText<HTMLSelectElement>("Valor");
  expect(lista.selectedOptions[0]?.text).toBe("");
  // If the list had fallen back to its first choice, picking "1105" would be no change and the
  // owner would hear nothing.
  fireEvent.change(lista, { target: { value: "1105" } });
  expect(alElegir).toHaveBeenCalledWith("1105");
});
