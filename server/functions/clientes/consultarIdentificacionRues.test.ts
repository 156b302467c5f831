import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, expect, test } from "vitest";
import { openTestCompany, type Person, type TestCompany } from "../../testing/testCompany";

const NAME = "consultarIdentificacionRues";

let registry: Server;
let company: TestCompany;
let clerk: Person;
const asked: string[] = [];

/** A registry that knows one company, is out of order for others, and wants its key. */
beforeAll(async () => {
  registry = createServer((request, response) => {
    asked.push(`${request.url} ${request.headers.authorization}`);
    if (request.url === "/900123456") {
      response.end(
        JSON.stringify({ tipoDocumento: "NIT", identificacion: 900123456, razonSocial: "Tienda SAS" }),
      );
    } else if (request.url === "/222222") {
      response.end(JSON.stringify("En mantenimiento"));
    } else {
      response.writeHead(request.url === "/111111" ? 500 : 404).end();
    }
  });
  await new Promise<void>((resolve) => registry.listen(0, "127.0.0.1", resolve));
  const { port } = registry.address() as AddressInfo;
  company = await openTestCompany({
    environment: { REGISTRY_URL: `http://127.0.0.1:${port}/`, REGISTRY_TOKEN: "llave" },
  });
  clerk = await company.addPerson({ permissions: ["clientes:crear"] });
});
afterAll(async () => {
  registry.close();
  await company.stop();
});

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
  for (const identificacion of ["111111", "222222"]) {
    const pregunta = company.call(clerk, NAME, { identificacion });
    await expect(pregunta).rejects.toMatchObject({ code: "unavailable" });
  }
});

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
