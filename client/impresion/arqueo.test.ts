/*
 * Checks the printed cash report by its words: each test builds the HTML from a partial record,
 * strips the markup and looks for what must or must not stand there.
 */
import { expect, test } from "vitest";
import { buildCashClosingReportHtml } from "./arqueo";

/**
 * The style block goes first with its content, because removing tags alone would leave the CSS as
 * text. Tags become blanks so that neighbouring cells don't run together.
 */
const texto = (documento: string) =>
  documento
    .replace(/<style>.*<\/style>/s, "")
    .replace(/<[^>]*>/g, " ")
    .replace(/\s+/g, " ");

test("what a blind count doesn't know is left out, and a zero is printed", () => {
  const impreso = texto(buildCashClosingReportHtml({ base: 0, contado: 95_000, fecha: "2026-10-05" }));
  expect(impreso).toMatch(/Cierre: 2026-10-05 Base \$ 0 Efectivo contado \$ 95\.000/);
  expect(impreso).not.toMatch(/esperado|Diferencia/);
});

test("where every means was verified, the cash stands in the table alone", () => {
  const efectivo = { esperado: 100_000, contado: 95_000, diferencia: -5_000 };
  const impreso = texto(
    buildCashClosingReportHtml({ ...efectivo, cuadres: { efectivo }, cajaNombre: "Caja <1> & 2" }),
  );
  expect(impreso).toMatch(/Diferencia Efectivo \$ 100\.000 \$ 95\.000 - \$ 5\.000/);
  expect(impreso).not.toContain("Efectivo esperado");
  expect(impreso).toContain("Caja &lt;1&gt; &amp; 2");
});

test("a count that was taken back says so, also when it is printed again", () => {
  expect(texto(buildCashClosingReportHtml({ contado: 500_000, anulado: true }))).toContain("ARQUEO ANULADO");
  expect(texto(buildCashClosingReportHtml({ contado: 50_000 }))).not.toContain("ANULADO");
});

test("notes and coins of which there were none have no row", () => {
  const conteoCierre = [
    { valor: 50_000, cantidad: 2 },
    { valor: 100, cantidad: 0 },
  ];
  const impreso = texto(buildCashClosingReportHtml({ conteoCierre }));
  expect(impreso).toMatch(/\$ 50\.000 2 \$ 100\.000\s/);
  // The blank after the figure keeps $ 100 from matching the start of $ 100.000.
  expect(impreso).not.toMatch(/\$ 100\s/);
});
