// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { fake, resetFake } from "../testing/fakeSession";
import { fotoReducida, subirImagenReducida } from "./imagenReducida";

vi.mock("../data/backendSession", () => import("../testing/fakeSession"));

const subidas: string[] = [];

beforeEach(() => {
  resetFake();
  subidas.length = 0;
  // The random name becomes "x", so that only folder and ending are compared: "logos/ab-12.webp"
  // is noted as "logos/x.webp".
  fake.upload = (path) => subidas.push(path.replace(/[\w-]+\./, "x."));
});

/** A browser that writes these kinds, each so heavy. Asked for another one, it answers with a PNG. */
function navegador(pesos: { [tipo: string]: number }) {
  vi.stubGlobal("createImageBitmap", async () => ({ width: 4000, height: 3000, close: () => undefined }));
  const dibujo = { drawImage: () => undefined, fillRect: () => undefined };
  vi.spyOn(HTMLCanvasElement.prototype, "getContext").mockReturnValue(dibujo as never);
  // The answer's type matters as much as its weight: `dibujar` learns from it whether WebP was
  // written.
  vi.spyOn(HTMLCanvasElement.prototype, "toBlob").mockImplementation((alTener, pedido = "image/png") => {
    const tipo = pedido in pesos ? pedido : "image/png";
    alTener(new Blob([new Uint8Array(pesos[tipo] ?? 0)], { type: tipo }));
  });
}

const KB = 1024;
/**
 * The PNG is above the 512 KB that may be stored, which forces the second attempt as JPEG. The 20
 * KB logo below stays a PNG.
 */
const DE_APPLE = { "image/png": 3000 * KB, "image/jpeg": 300 * KB };
const foto = new File([new Uint8Array(4000 * KB)], "IMG_1.HEIC.jpeg", { type: "image/jpeg" });

test.each([
  ["writes WebP", { "image/webp": 200 * KB }, "x.webp"],
  ["can't write it", DE_APPLE, "x.jpeg"],
  [
    "can't write it, and draws a logo, which may let the page shine through",
    { "image/png": 20 * KB },
    "x.png",
  ],
])("a picture is stored from a browser that %s", async (_cual, pesos, guardada) => {
  navegador(pesos);
  await subirImagenReducida("logos_empresa/logos", foto);
  expect(subidas).toEqual([`logos_empresa/logos/${guardada}`]);
});

test("a picture that stays too heavy is refused", async () => {
  // WebP was written, so `dibujar` returns it whatever its weight. The lighter JPEG is never
  // tried, and 600 KB exceeds the limit.
  navegador({ "image/webp": 600 * KB, "image/jpeg": 300 * KB });
  await expect(subirImagenReducida("logos_empresa/logos", foto)).rejects.toThrow("demasiado pesada");
});

test("a photograph goes up small from an iPhone, too", async () => {
  navegador(DE_APPLE);
  const { name, size } = await fotoReducida(foto);
  // Only the last ending is replaced, so ".HEIC" stays in the name. At 300 KB against 4000 KB the
  // reduced file is the one taken.
  expect({ name, size }).toEqual({ name: "IMG_1.HEIC.jpeg", size: 300 * KB });
});
