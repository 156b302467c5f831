/*
 * Publishes figures from the server while an administrator's page stays open, and records which
 * published files that page downloads. The test goes from a full first download to a change that
 * touches only the dashboard, and then to one that touches a single client. Each step counts on
 * the downloads that the step before has left in the list.
 */
import { expect, test } from "vitest";
import type { WriteFields } from "#domain/documents";
import { forThisFile } from "../server/testing/forThisFile";
import { startTestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { crearAdministrador, ingresar } from "./ingresar";

/** The office's first view follows the published figures. */

const server = await forThisFile(startTestServer);

/**
 * The records go in with one commit and are published only after it, so that the publisher finds
 * them all.
 */
async function publicar(registros: readonly [coleccion: string, id: string, data: WriteFields][]) {
  const { store, summaries } = server.host();
  await store.commit(async (tx) => {
    for (const [coleccion, id, data] of registros) tx.set(coleccion, id, data);
  });
  await summaries.publisher.publish();
}

test("an open page takes new figures in, and downloads nothing that it has", async () => {
  const { summaries } = server.host();
  const administrador = await crearAdministrador(server);
  await summaries.publisher.publishDefinitions();
  const clientes = Array.from({ length: 600 }, (_, i) => ["clientes", `C${i}`, { codigo: `C${i}` }] as const);
  await publicar(clientes.map(([coleccion, id, data]) => [coleccion, id, { ...data, nombre: id }]));

  const browser = await launchBrowser();
  try {
    const page = await browser.newPage();
    const descargas: string[] = [];
    page.on("response", (respuesta) => {
      // A response from elsewhere has no second part and is skipped. So is revision.json, which
      // would blur the count.
      const archivo = respuesta.url().split("/kpi_analytics/")[1];
      if (archivo && !archivo.endsWith("revision.json")) descargas.push(archivo);
    });
    await page.goto(server.url);
    await ingresar(page, "Administrativo", administrador);
    // The 600 clients arrive as four pieces, 4-0 to 4-3.
    const enPiezas = ["0", "1", "2", "3"].map((pieza) => `lists/clients/4-${pieza}.json`);
    await expect
      .poll(() => descargas.toSorted(), { timeout: 30_000 })
      .toEqual(["dashboard.json", ...enPiezas]);

    descargas.length = 0;
    await publicar([["pedidos", "N1", { clienteId: "C1", fecha: "2026-03-10", total: 1000 }]]);
    await expect.poll(() => descargas).toEqual(["dashboard.json"]);
    await publicar([["clientes", "C7", { codigo: "C7", nombre: "Otro nombre" }]]);
    // The list still holds the dashboard.json of the order, so three means two new downloads: the
    // dashboard and the one piece with C7 in it.
    await expect.poll(() => descargas).toHaveLength(3);
    expect(enPiezas).toContain(descargas.at(-1));
  } finally {
    await browser.close();
  }
});
