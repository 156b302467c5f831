/*
 * Runs the zones feed on figures made by hand and checks which version of each zone is shown as
 * local writes and newer figures arrive.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import type { DocumentRecord } from "#domain/documents";
import { recordLocalMutation } from "../dispositivo/mutationLedger";
import { locationZonesFeed } from "./zonas";

const zona = (id: string, nombre: string, actualizado_en: number): DocumentRecord => ({
  id,
  data: { nombre, actualizado_en },
});

test("zones follow the figures of the server, and what was written here stays until they have it", async () => {
  let context = { generatedAtMillis: 100, data: { zones: [zona("n", "Norte", 50), zona("s", "Sur", 50)] } };
  let onRevision: () => void = () => undefined;
  const subscribe = locationZonesFeed({
    loadKpiContext: async () => context,
    subscribeKpiRevision: (listener) => {
      onRevision = listener;
      return () => undefined;
    },
  });
  let shown: string[] = [];
  const stop = subscribe((zones) => {
    shown = zones.map(({ id, data }) => `${id} ${data.nombre}`);
  });
  const see = (...zones: string[]) => expect.poll(() => shown).toEqual(zones);
  await see("n Norte", "s Sur");

  // Version 200 is above the 50 in the figures, so the local name is shown.
  await recordLocalMutation({
    collection: "zonas_distribucion",
    id: "n",
    type: "upsert",
    data: { nombre: "Norte alto", actualizado_en: 200 },
    versionMillis: 200,
  });
  await see("n Norte alto", "s Sur");

  // Figures from 90 are older than the 100 already applied, so their empty list must not remove
  // any zone.
  context = { generatedAtMillis: 90, data: { zones: [] } };
  onRevision();
  // Sur is gone from newer figures and disappears, while Norte at 50 is still behind the local 200
  // and keeps the local name.
  context = { generatedAtMillis: 150, data: { zones: [zona("n", "Norte", 50)] } };
  onRevision();
  await see("n Norte alto");
  // Version 250 passes the local 200, so the server's name takes over.
  context = { generatedAtMillis: 300, data: { zones: [zona("n", "Norte bajo", 250)] } };
  onRevision();
  await see("n Norte bajo");
  stop();
});
