import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as espera } from "node:timers/promises";
import type { Browser, BrowserContext, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { COMPLETA } from "../server/demo/datos/completa";
import { type Acceso, llenarProyecto } from "../server/demo/llenar";
import { startTestServer, type TestServer } from "../server/testing/testServer";
import { launchBrowser } from "./browser";
import { ingresar } from "./ingresar";
import { abrirCaja } from "./punto-venta/caja";
import { type Entrada, entradas, llegar } from "./recorrido/entradas";
import { explorar, prepararPagina, reposar, verPantalla } from "./recorrido/explorar";
import { faltas } from "./recorrido/faltas";

/**
 * Everything that people can open without changing anything for good, as they find it in a company that has worked for
 * months. Nobody lists the screens: the walk presses what leads somewhere. What it has seen stands in `.cache/recorrido`,
 * with `FOTOS=1` in pictures, too.
 */
const CARPETA = ".cache/recorrido";

const ANCHOS = [375, 1440];
/** Much longer than a module takes on a busy machine. */
const SIN_CONTESTAR_MS = 150_000;

/** Several windows keep one copy of the orders: what one reads while another one writes is read again. */
const SE_MOVIO = /cambi(ó|aron) (durante|antes de)/;

interface Persona {
  rol: string;
  /** On the first screen. */
  tarjeta: string;
  /** Whoever can open most goes with several windows. */
  ventanas?: number;
  /** What lies behind a day's work that has begun. At the other width it hasn't. */
  empezar?: { width: number; hacer: (page: Page) => Promise<void> };
}

const PERSONAS: readonly Persona[] = [
  { rol: "Administrador", tarjeta: "Administrativo", ventanas: 4 },
  { rol: "Vendedor", tarjeta: "Vendedor", ventanas: 2 },
  { rol: "Entregador", tarjeta: "Entregador" },
  { rol: "Cajero", tarjeta: "Punto de venta", empezar: { width: 1440, hacer: (page) => abrirCaja(page) } },
  { rol: "Supervisor de caja", tarjeta: "Punto de venta" },
  { rol: "Contabilidad", tarjeta: "Cartera" },
  { rol: "Asistente", tarjeta: "Administrativo" },
  { rol: "Supervisor", tarjeta: "Supervisor" },
  { rol: "Mercaderista", tarjeta: "Mercaderista" },
];

let browser: Browser;
let server: TestServer;
let accesos: Acceso[];

beforeAll(async () => {
  browser = await launchBrowser();
  server = await startTestServer();
  accesos = await llenarProyecto(server.host(), COMPLETA, { reemplazar: false });
  const { publisher } = server.host().summaries;
  await publisher.publishDefinitions();
  await publisher.publish();
}, 180_000);
afterAll(async () => {
  await browser?.close();
  await server?.stop();
});

/** What those who walk at one width share: nobody looks at or presses what another one has. */
const COMUN = ANCHOS.map((width) => ({
  width,
  carpeta: join(CARPETA, `${width}`),
  vistas: new Set<string>(),
  pulsados: new Set<string>(),
  pantallas: [] as string[],
}));

beforeAll(() => {
  for (const { carpeta } of COMUN) mkdirSync(carpeta, { recursive: true });
});
afterAll(() => {
  for (const { carpeta, pantallas } of COMUN) writeFileSync(`${carpeta}.txt`, `${pantallas.join("\n")}\n`);
});

const RECORRIDOS = PERSONAS.flatMap((persona) => COMUN.map((comun) => ({ ...persona, ...comun })));

test.concurrent.each(RECORRIDOS)(
  "$rol finds every screen whole at $width px",
  { timeout: 600_000 },
  async ({ rol, tarjeta, ventanas = 1, empezar, width, carpeta, vistas, pulsados, pantallas }) => {
    const context = await abrirNavegador(width);
    const halladas: string[] = [];
    const mudas: string[] = [];

    async function abrir(): Promise<Ventana> {
      const page = await context.newPage();
      const ventana: Ventana = { page, donde: tarjeta };
      const anotar = (falta: string) => halladas.push(`${rol} › ${ventana.donde}, at ${width} px: ${falta}`);
      page.on("pageerror", ({ message }) => anotar(message));
      page.on("console", (mensaje) => {
        if (mensaje.type() === "error" && !SE_MOVIO.test(mensaje.text())) anotar(mensaje.text());
      });
      await prepararPagina(page);
      await page.goto(server.url);
      return ventana;
    }

    async function mirar(ventana: Ventana, camino: readonly string[]): Promise<void> {
      ventana.donde = camino.join(" › ");
      const lugar = pantallas.push(`${rol} › ${ventana.donde}`);
      const foto = join(carpeta, `${String(lugar).padStart(3, "0")}.png`);
      if (process.env.FOTOS) await ventana.page.screenshot({ path: foto });
      for (const falta of await faltas(ventana.page)) {
        halladas.push(`${rol} › ${ventana.donde}, at ${width} px: ${falta}`);
      }
    }

    const primera = await abrir();
    // At each width somebody else, if there are several: nobody does two things at once.
    const suyos = accesos.filter((uno) => uno.rol === rol && uno.activo);
    const { usuario = "", clave = "" } = (width === ANCHOS[0] && suyos[1]) || suyos[0] || {};
    await ingresar(primera.page, tarjeta, { usuario, clave, recordar: true });
    await primera.page.getByLabel("Contraseña").waitFor({ state: "detached" });
    await reposar(primera.page, 10_000);
    if (empezar?.width === width) await empezar.hacer(primera.page);

    // First where each way leads, so that nobody takes a module for a screen of the one that has a button to it.
    const todas = await entradas(primera.page, tarjeta);
    const otras = await Promise.all(Array.from({ length: ventanas - 1 }, abrir));
    await Promise.all(otras.map(({ page }) => llegar(page)));
    const abiertas = [primera, ...otras];
    const repartir = async (hacer: (ventana: Ventana, entrada: Entrada) => Promise<void>) => {
      const porHacer = [...todas];
      const trabajar = async (lugar: number) => {
        for (let una = porHacer.shift(); una; una = porHacer.shift()) {
          const ventana = abiertas[lugar] ?? primera;
          const contesta = await Promise.race([
            hacer(ventana, una).then(() => true),
            espera(SIN_CONTESTAR_MS, false, { ref: false }),
          ]);
          if (contesta) continue;
          // Another window goes on; twice is a fault.
          mudas.push(`${una.nombre} › ${ventana.donde}`);
          if (mudas.length > 1) throw new Error(`Windows that don't answer: ${mudas.join(", ")}`);
          await ventana.page.close();
          const nueva = await abrir();
          await llegar(nueva.page);
          abiertas[lugar] = nueva;
        }
      };
      await Promise.all([...abiertas.keys()].map(trabajar));
    };
    const comoRecorrido = (ventana: Ventana) => ({
      page: ventana.page,
      vistas,
      pulsados,
      mirar: (camino: readonly string[]) => mirar(ventana, camino),
    });
    await repartir(async (ventana, { nombre, ir }) => {
      await ir(ventana.page);
      await verPantalla(comoRecorrido(ventana), [nombre]);
    });
    await repartir(async (ventana, { nombre, ir }) => {
      await explorar(comoRecorrido(ventana), nombre, () => ir(ventana.page));
    });
    await context.close();
    expect(halladas).toEqual([]);
  },
);

interface Ventana {
  page: Page;
  /** By which presses it has come where it is. */
  donde: string;
}

async function abrirNavegador(width: number): Promise<BrowserContext> {
  const context = await browser.newContext({
    viewport: { width, height: 900 },
    hasTouch: width < 800,
    locale: "es-CO",
    timezoneId: "America/Bogota",
    reducedMotion: "reduce",
    permissions: ["geolocation"],
    geolocation: { latitude: 4.4389, longitude: -75.2322 },
  });
  // The tiles of the map come from elsewhere.
  await context.route(/tile\.openstreetmap\.org/, (pedido) =>
    pedido.fulfill({ contentType: "image/svg+xml", body: "<svg xmlns='http://www.w3.org/2000/svg'/>" }),
  );
  return context;
}
