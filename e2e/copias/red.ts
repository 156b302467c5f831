import { type AddressInfo, connect, createServer, type Socket } from "node:net";

/** The network between one device and the server, which can be taken away. */
export interface Red {
  origin: string;
  /** Leads from now on to another copy of the server, as after a restart. */
  llevarA(serverUrl: string): void;
  cortar(): void;
  reponer(): void;
  cerrar(): Promise<void>;
}

export async function tenderRed(serverUrl: string): Promise<Red> {
  let { hostname, port } = new URL(serverUrl);
  const sockets = new Set<Socket>();
  let cortada = false;
  const server = createServer((device) => {
    if (cortada) return void device.destroy();
    const upstream = connect(Number(port), hostname);
    for (const [from, to] of [
      [device, upstream],
      [upstream, device],
    ] as const) {
      sockets.add(from);
      from.pipe(to);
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
    },
    cerrar: () => {
      cortar();
      return new Promise((resolve) => server.close(() => resolve()));
    },
  };
}
