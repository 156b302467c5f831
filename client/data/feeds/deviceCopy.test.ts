// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { type CopyPlace, deviceCopy, type KnownList } from "./deviceCopy";

interface Producto {
  id: number;
  precio: number;
}

test("a price that a view didn't come to store is stored with the next one", async () => {
  // Holds the scheduled writes until guardar runs them, so the test decides when the phone is
  // idle.
  const escrituras: (() => void)[] = [];
  const newest = new Map<string, Promise<KnownList | null>>();
  const vista = (sobre: Partial<CopyPlace<Producto>> = {}) =>
    deviceCopy<Producto>({
      key: "productos",
      checkpointKey: "punto",
      isCurrent: () => true,
      schedule: (write) => {
        escrituras.push(write);
        return () => escrituras.splice(escrituras.indexOf(write), 1);
      },
      // Copies each product, so the items read are new objects, as after a real transform.
      fromStored: (stored) => (stored as Producto[]).map((producto) => ({ ...producto })),
      newest,
      ...sobre,
    });
  const conPrecio = (lista: Producto[], id: number, precio: number) =>
    lista.map((producto) => (producto.id === id ? { id, precio } : producto));
  const guardar = () => {
    for (const escribir of escrituras.splice(0)) escribir();
  };
  // An empty map makes this read what is really stored, not the newest list that the page
  // remembers.
  const leer = async () => (await vista({ newest: new Map() }).read())?.items ?? [];

  const inicio = Array.from({ length: 1000 }, (_, id) => ({ id, precio: 100 }));
  const una = vista();
  una.write(inicio, 1000);
  guardar();
  await expect.poll(leer).toEqual(inicio);
  // The seller leaves before the phone is idle.
  una.write(conPrecio(inicio, 7, 200), 2000);
  // Closing cancels the write, so the price 200 of product 7 now exists only in the shared map, in
  // a list still marked unstored.
  una.close();
  const otra = vista();
  const { items = [] } = (await otra.read()) ?? {};
  otra.write(conPrecio(items, 950, 300), 3000);
  guardar();
  // Writing is asynchronous, so the new price is awaited before the older one is checked.
  await expect.poll(async () => (await leer())[950]?.precio).toBe(300);
  expect((await leer())[7]?.precio).toBe(200);
});
