import { type AddressInfo, connect, createServer, type Socket } from "node:net";
import { Transform } from "node:stream";
import type { Page } from "playwright-core";

/** The network between one device and the server, which can be taken away. */
export interface Red {
  origin: string;
  /** Leads from now on to another copy of the server, as after a restart. */
  llevarA(serverUrl: string): void;
  cortar(): void;
  reponer(): void;
  /** What comes from the server takes its time from now on. */
  frenar(bytesPorSegundo: number): void;
  /** The signal is too weak: nothing fails, and nothing comes. `llega`: what the device sends still arrives. */
  colgar(como?: { llega: boolean }): void;
  cerrar(): Promise<void>;
}

export async function tenderRed(serverUrl: string): Promise<Red> {
  let { hostname, port } = new URL(serverUrl);
  const sockets = new Set<Socket>();
  let cortada = false;
  let velocidad = Number.POSITIVE_INFINITY;
  /** All connections of the device share its line. */
  let libreDesde = 0;
  let colgada: "no" | "respuestas" | "todo" = "no";
  const atascados = new Set<() => void>();
  /** Holds back what passes for as long as it hangs. */
  const compuerta = (pasa: () => boolean) =>
    new Transform({
      transform(trozo: Buffer, _codificacion, seguir) {
        if (pasa()) seguir(null, trozo);
        else atascados.add(() => seguir(null, trozo));
      },
    });
  const lento = () =>
    new Transform({
      highWaterMark: 1024,
      transform(trozo: Buffer, _codificacion, seguir) {
        libreDesde = Math.max(libreDesde, Date.now()) + (trozo.length / velocidad) * 1000;
        const espera = libreDesde - Date.now();
        if (espera < 1) seguir(null, trozo);
        else setTimeout(() => seguir(null, trozo), espera);
      },
    });
  const server = createServer((device) => {
    if (cortada) return void device.destroy();
    const upstream = connect(Number(port), hostname);
    for (const [from, to] of [
      [device, upstream],
      [upstream, device],
    ] as const) {
      sockets.add(from);
      if (from === upstream)
        from
          .pipe(lento())
          .pipe(compuerta(() => colgada === "no"))
          .pipe(to);
      else from.pipe(compuerta(() => colgada !== "todo")).pipe(to);
      from.on("error", () => to.destroy());
      from.on("close", () => {
        sockets.delete(from);
        to.destroy();
      });
    }
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  const cortar = () => {
    cortada = true;
    for (const socket of sockets) socket.destroy();
  };
  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    llevarA(otherUrl) {
      ({ hostname, port } = new URL(otherUrl));
      for (const socket of sockets) socket.destroy();
    },
    cortar,
    reponer: () => {
      cortada = false;
      colgada = "no";
      for (const soltar of atascados) soltar();
      atascados.clear();
    },
    colgar: ({ llega } = { llega: false }) => {
      colgada = llega ? "respuestas" : "todo";
    },
    frenar: (bytesPorSegundo) => {
      velocidad = bytesPorSegundo;
    },
    cerrar: () => {
      cortar();
      return new Promise((resolve) => server.close(() => resolve()));
    },
  };
}

/** The server does what the next such call asks for, and the page never hears of it. */
export async function perderRespuesta(page: Page, llamada: string | RegExp): Promise<void> {
  let perdida = false;
  await page.route("**/call", async (ruta) => {
    if (perdida || !ruta.request().postData()?.match(llamada)) return ruta.fallback();
    perdida = true;
    await ruta.fetch();
    await ruta.abort();
  });
}

/** What the server tells this page by itself, or that part of it, waits until it may hear again. */
export async function ensordecer(page: Page, que: RegExp = /(?:)/): Promise<{ oir: (oye: boolean) => void }> {
  let oye = true;
  const pendientes: (() => void)[] = [];
  await page.routeWebSocket(/.*/, (pagina) => {
    const servidor = pagina.connectToServer();
    servidor.onMessage((mensaje) => {
      if (oye || !que.test(mensaje.toString())) pagina.send(mensaje);
      else pendientes.push(() => pagina.send(mensaje));
    });
  });
  await page.reload();
  return {
    oir(ahora) {
      oye = ahora;
      if (oye) for (const entregar of pendientes.splice(0)) entregar();
    },
  };
}
