/*
 * Checks that the warning about a missing tax number depends on the settings and comes once per
 * loaded module.
 */
import { expect, test, vi } from "vitest";
import { AJUSTES_APP_PREDETERMINADOS } from "../app/ajustes/ajustesApp";
import { showWarning } from "../ui/notifier";
import { avisarSinNit } from "./documentos";

vi.mock("../ui/notifier");

test("an invoice without the company's tax number says once where to write it", () => {
  const nueva = AJUSTES_APP_PREDETERMINADOS;
  avisarSinNit({ ...nueva, companyNit: "901.482.337-2" });
  expect(showWarning).not.toHaveBeenCalled();
  avisarSinNit(nueva);
  // The second call must add nothing: the module remembers that it has warned.
  avisarSinNit(nueva);
  expect(vi.mocked(showWarning).mock.calls).toEqual([[expect.stringContaining("Datos de la empresa")]]);
});
