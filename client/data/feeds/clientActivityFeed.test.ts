// @vitest-environment happy-dom
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { CopiaHistorica } from "../historico/copia";
import { type FeedRecord, subscribeClientVisits } from "./cachedFeeds";
import { loadSharedHistoricalSnapshot } from "./snapshotFile";

// Stands in for the real session, so the feed finds a user without a sign-in.
vi.mock("../backendSession", () => import("../../testing/fakeSession"));
vi.mock("./snapshotFile", () => ({ loadSharedHistoricalSnapshot: vi.fn(async () => null) }));
// This event feed never delivers anything, so no change can bring the records.
vi.mock("./syncEventFeed", () => ({ subscribeSyncEvents: () => () => undefined }));

test("visits that the device holds for its histories aren't downloaded again for one client", async () => {
  localStorage.setItem("app_session_secure_v1", JSON.stringify({ user: "ana" }));
  const visitas = ["C1", "C2"].map((clienteCodigo) => ({
    id: `v-${clienteCodigo}`,
    data: { clienteCodigo },
  }));
  // Only the history copy is filled: with no indexed source and no stored list of visits, the feed
  // has to take its records over from here.
  await new CopiaHistorica("visitas", Date.now).reemplazar(visitas, Date.now() - 60_000);
  const deC1 = await new Promise<FeedRecord[]>((resolve, reject) => {
    subscribeClientVisits(resolve, reject, ["C1"]);
  });
  expect(deC1).toMatchObject([{ id: "v-C1" }]);
  // The mocked snapshot resolves to null, so it couldn't have supplied the visit either.
  expect(loadSharedHistoricalSnapshot).not.toHaveBeenCalled();
});
