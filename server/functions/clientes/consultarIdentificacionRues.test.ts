/*
 * Runs the registry lookup against a small HTTP server on this machine that plays the registry.
 * The server notes what it is asked, and its answer depends on the path: a company, a failure, a
 * body of the wrong shape or a 404. One company whose settings point to that server serves most
 * tests; the demo company is opened apart and reads its answers from its own store.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, test } from "vitest";
import { forThisFile } from "../../testing/forThisFile";
import { openTestCompany } from "../../testing/testCompany";

const NAME = "consultarIdentificacionRues";

const asked: string[] = [];

/** Knows one company, is out of order for others, and wants its key. */
const registry = await forThisFile(async () => {
  const server = createServer((request, response) => {
    asked.push(`${request.url} ${request.headers.authorization}`);
    if (request.url === "/900123456") {
      // The number is sent as a JSON number on purpose, since the lookup has to answer it as text.
      response.end(
        JSON.stringify({ tipoDocumento: "NIT", identificacion: 900123456, razonSocial: "Tienda SAS" }),
      );
    } else if (request.url === "/222222") {
      // Status 200 with a bare string: only the check of the body's shape can tell that this is no
      // answer.
      response.end(JSON.stringify("En mantenimiento"));
    } else {
      response.writeHead(request.url === "/111111" ? 500 : 404).end();
    }
  });
  // Port 0 lets the system pick a free one, which is read back below.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  return server;
});
const { port } = registry.address() as AddressInfo;
/**
 * The closing slash must not be doubled: the server knows "/900123456", not "//900123456".
 */
const environment = { REGISTRY_URL: `http://127.0.0.1:${port}/`, REGISTRY_TOKEN: "llave" };
const company = await forThisFile(() => openTestCompany({ environment }));
const clerk = await company.addPerson({ permissions: ["clientes:crear"] });

test.each([" 900.123.456-7 ", "900123456 - 7"])(
  "a company is found by its number, whatever stands between the digits: %s",
  async (identificacion) => {
    expect(await company.call(clerk, NAME, { identificacion })).toEqual({
      encontrado: true,
      resultado: {
        tipoDocumento: "NIT",
        identificacion: "900123456",
        razonSocial: "Tienda SAS",
        nombre: "",
        estadoMatricula: "",
      },
    });
    expect(asked).toContain("/900123456 Bearer llave");
  },
);

test("an unknown number is an answer, a registry out of order is not", async () => {
  expect(await company.call(clerk, NAME, { identificacion: "52123456" })).toEqual({
    encontrado: false,
    resultado: null,
  });
  // 111111 fails by its status 500, 222222 by its body; the caller sees the same code for both.
  for (const identificacion of ["111111", "222222"]) {
    const pregunta = company.call(clerk, NAME, { identificacion });
    await expect(pregunta).rejects.toMatchObject({ code: "unavailable" });
  }
});

// Four digits are one too few, thirteen one too many, and the other two hold no digit.
test.each(["1234", "1234567890123", "NIT", ""])("%s is no number", async (identificacion) => {
  await expect(company.call(clerk, NAME, { identificacion })).rejects.toMatchObject({
    code: "invalid-argument",
    message: "Escribe un NIT o una cédula válida.",
  });
});

test("the demo company has answers of its own", async () => {
  const demo = await openTestCompany({ project: "demo" });
  try {
    const person = await demo.addPerson({ permissions: ["clientes:crear"] });
    await demo.store.commit(async (tx) =>
      tx.set("configuracion", "registroMuestras", {
        items: [{ tipoDocumento: "CEDULA", identificacion: "52123456", nombre: "Ana Niño" }],
      }),
    );
    expect(await demo.call(person, NAME, { identificacion: "52123456" })).toMatchObject({
      resultado: { tipoDocumento: "CEDULA", nombre: "Ana Niño" },
    });
  } finally {
    await demo.stop();
  }
});
