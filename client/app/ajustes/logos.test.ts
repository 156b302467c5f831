// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { resolverLogoLocal } from "./logos";

const PROPIO = "/marca.svg";
const LOGO = "https://empresa.co/logo.png";

/** Addresses that the browser can't show. */
let rotas: (direccion: string) => boolean;

beforeEach(() => {
  rotas = () => false;
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.stubGlobal(
    "Image",
    class {
      onload = () => {};
      onerror = () => {};
      decode = async () => {};
      set src(direccion: string) {
        // The answer comes in a microtask, after the code has finished setting up the image, and
        // the handler is looked up only then.
        queueMicrotask(() => (rotas(direccion) ? this.onerror() : this.onload()));
      }
    },
  );
});

const responder = (cuerpo: BlobPart, status = 200) => {
  const pedir = vi.fn(async () => new Response(new Blob([cuerpo]), { status }));
  vi.stubGlobal("fetch", pedir);
  return pedir;
};

test("a logo is downloaded once and then shown from the device", async () => {
  const pedir = responder("imagen");
  const mostrado = await resolverLogoLocal(LOGO, PROPIO);
  expect(mostrado).toMatch(/^blob:/);
  // The second call finds the logo in the module's map, so the same blob address comes back
  // without another fetch.
  expect(await resolverLogoLocal(LOGO, PROPIO)).toBe(mostrado);
  expect(pedir).toHaveBeenCalledTimes(1);
});

// All three fail before anything is kept, so they can share one address; it differs from LOGO,
// which the test above left in the map. The size is one byte over the limit of 3,145,728, and the
// 404 cases differ only in whether the browser can show the address itself.
test.each([
  ["answers 404 but shows", "x", 404, false, "https://empresa.co/2.png"],
  ["answers 404 and doesn't show", "x", 404, true, PROPIO],
  ["is too large to keep", new Uint8Array(3_145_729), 200, false, "https://empresa.co/2.png"],
])("a logo that %s", async (_caso, cuerpo, status, rota, esperado) => {
  responder(cuerpo, status);
  rotas = () => rota;
  expect(await resolverLogoLocal("https://empresa.co/2.png", PROPIO)).toBe(esperado);
});

test("the built-in logo is never asked for", async () => {
  const pedir = responder("x");
  expect(await resolverLogoLocal("", PROPIO)).toBe(PROPIO);
  expect(pedir).not.toHaveBeenCalled();
});
