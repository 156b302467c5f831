/*
 * Creates a user on a test server with the command, changes his password and then signs in with
 * it. `ejecutar` hands back the exit code together with what was printed, so the tests can judge
 * both.
 */
import { afterEach, expect, test, vi } from "vitest";
import { forThisFile } from "../testing/forThisFile";
import { startTestServer } from "../testing/testServer";
import { runUserCommand } from "./userCommand";

const server = await forThisFile(startTestServer);
afterEach(() => vi.restoreAllMocks());

async function ejecutar(...palabras: string[]): Promise<{ codigo: number; dicho: string }> {
  const dicho: string[] = [];
  for (const salida of ["log", "error"] as const) {
    // Both outputs go into one list in the order of the calls, so `dicho` holds refusals as well
    // as results.
    vi.spyOn(console, salida).mockImplementation((texto) => void dicho.push(String(texto)));
  }
  const codigo = await runUserCommand(new Map([["production", server.host()]]), palabras);
  return { codigo, dicho: dicho.join("\n") };
}

test("whoever has lost his password is named as he signs in, however that is written", async () => {
  await ejecutar("crear", "José Pérez", "--rol", "vendedor", "--clave", "la primera");
  for (const [nombre, clave] of [
    ["jose.perez", "la segunda"],
    ["JOSÉ  PÉREZ", "la tercera"],
  ] as const) {
    // Both spellings have to lead to the one login `jose.perez`, and the sign-in below proves that
    // the new password was stored there.
    expect(await ejecutar("clave", nombre, "--clave", clave)).toMatchObject({ codigo: 0 });
    const email = `jose.perez@${server.host().settings.page.loginDomain}`;
    expect(await server.ask("signIn", { email, password: clave })).toMatchObject({ email });
  }
  expect(await ejecutar("clave", "nadie")).toEqual({ codigo: 1, dicho: 'No existe el usuario "nadie".' });
});

test("an option that doesn't exist is answered with those that do", async () => {
  // The first has an unknown option, the second an option without its value.
  for (const palabras of [
    ["clave", "jose.perez", "--contraseña", "x"],
    ["crear", "ana", "--rol"],
  ]) {
    expect(await ejecutar(...palabras)).toMatchObject({
      codigo: 1,
      dicho: expect.stringContaining("usuario clave <nombre>"),
    });
  }
});
