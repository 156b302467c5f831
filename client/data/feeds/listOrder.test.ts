/*
 * Checks that changing a sorted list step by step ends in the same order as sorting it whole, and
 * where equal names and changed items land.
 */
import { expect, test } from "vitest";
import { azarCon } from "#domain/azar";
import { compararTextos } from "#domain/texto";
import { asArrived, sortedBy } from "./listOrder";

interface Item {
  id: string;
  nombre: string;
}
const idOf = ({ id }: Item) => id;

test("a list changed one by one is the list sorted from nothing", async () => {
  const azar = azarCon(Number(process.env.SEED));
  const order = sortedBy<Item, string>(({ nombre }) => nombre, compararTextos);
  const records = new Map<string, Item>();
  let list: Item[] = [];
  for (let step = 0; step < 600; step += 1) {
    const changes = new Map<string, Item | null>();
    for (let n = 0; n <= azar(3); n += 1) {
      const id = `${azar(200)}`;
      // The id in the name keeps different records from being equal. With ties the results could
      // differ, since a Map keeps a replaced entry's place while apply inserts it anew.
      const item =
        azar(4) === 0 ? null : { id, nombre: `${["Álvarez", "alvarez", "Zapata", "Ñañez"][azar(4)]} ${id}` };
      changes.set(id, item);
      if (item) records.set(id, item);
      else records.delete(id);
    }
    list = order.apply(list, changes, idOf);
  }
  expect(list).toEqual(await order.arrange([...records.values()]));
});

test("equal names keep the order in which they arrived; as arrived, a change stays in its place", () => {
  const item = (id: string, nombre = "Ana"): Item => ({ id, nombre });
  const byName = sortedBy<Item, string>(({ nombre }) => nombre, compararTextos);
  const list = [item("1"), item("2"), item("3", "Zoe")];
  const changes = new Map([
    ["1", item("1", "ana")],
    ["4", item("4")],
  ]);
  // Item 1 is taken out and put back behind its equal 2, then 4 goes behind both, before Zoe.
  expect(byName.apply(list, changes, idOf).map(idOf)).toEqual(["2", "1", "4", "3"]);
  expect(asArrived<Item>().apply(list, changes, idOf).map(idOf)).toEqual(["1", "2", "3", "4"]);
});
