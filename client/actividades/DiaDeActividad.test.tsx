// @vitest-environment happy-dom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { DiaDeActividad } from "./DiaDeActividad";

test("of a thousand calls a few are drawn, and the others are one touch away", () => {
  const actividades = Array.from({ length: 1000 }, (_, i) => ({ id: `llamada ${i}` }));
  render(
    <DiaDeActividad
      titulo="Hoy"
      atrasado={false}
      actividades={actividades}
      ficha={({ id }) => <li key={id}>{id}</li>}
    />,
  );
  // The 1000 calls are more than the 30 drawn at first, so the button offers the other 970. One
  // touch adds the next 30, which makes 60 rows: a touch does not draw the whole rest.
  expect(screen.getAllByRole("listitem")).toHaveLength(30);
  fireEvent.click(screen.getByRole("button", { name: "Mostrar más (970)" }));
  expect(screen.getAllByRole("listitem")).toHaveLength(60);
});
