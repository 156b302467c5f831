// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { failure } from "../testing/fakeSession";
import { isFinalRefusal } from "./failures";
import { deviceKeeper, sendKept } from "./pendingRequest";

vi.mock("../data/backendSession", () => import("../testing/fakeSession"));

interface Abono {
  requestId: string;
  importe: number;
}

const KEY = "abono_pendiente";
const keeper = deviceKeeper<Abono>(
  KEY,
  { scope: "global" },
  (stored) => (stored ? (stored as Abono) : null),
  "No se pudo conservar.",
);
const abono = (requestId: string): Abono => ({ requestId, importe: 50_000 });

const send = vi.fn(async (_request: Abono) => ({ abonoId: "A1" }));
const pay = (requestId: string) =>
  sendKept({
    request: abono(requestId),
    keeper,
    send,
    // Leaves out wasKept, so a refusal is judged by its code alone, whether or not the request had
    // been sent before.
    isFinal: (error) => isFinalRefusal("registrarAbonoCliente", error),
    busyText: "Hay un cobro pendiente.",
  });

beforeEach(() => {
  localStorage.clear();
  // mockReset also drops a queued rejection that a test didn't use up.
  send.mockReset().mockResolvedValue({ abonoId: "A1" });
});

test("a lost answer holds every other request up until the same one is answered", async () => {
  send.mockRejectedValueOnce(failure("functions/unavailable"));
  await expect(pay("uno")).rejects.toThrow();
  // The ids are compared before keep runs, so "dos" neither reaches send nor overwrites the stored
  // "uno". Sending "uno" again passes, and its answer clears the place for "dos".
  await expect(pay("dos")).rejects.toThrow("Hay un cobro pendiente.");
  expect(await pay("uno")).toEqual({ abonoId: "A1" });
  expect(await pay("dos")).toEqual({ abonoId: "A1" });
  expect(send.mock.calls.map(([{ requestId }]) => requestId)).toEqual(["uno", "uno", "dos"]);
});

// Only a final refusal frees the place. After the other codes the request may have taken effect,
// so it stays to be sent again under its id.
test.each([
  ["functions/failed-precondition", false],
  ["functions/not-found", false],
  ["functions/unauthenticated", true],
  ["functions/internal", true],
  ["", true],
])("after %j the request is kept: %j", async (code, kept) => {
  send.mockRejectedValueOnce(failure(code));
  await expect(pay("uno")).rejects.toThrow();
  expect((await keeper.read()) !== null).toBe(kept);
});

test("nothing is sent that the device can't keep", async () => {
  const setItem = () => {
    throw new Error("full");
  };
  vi.stubGlobal("localStorage", { getItem: () => null, setItem, removeItem: () => undefined });
  // keep reads back what it wrote. Here that gives null instead of "uno", so it fails before send
  // is reached.
  await expect(pay("uno")).rejects.toThrow("No se pudo conservar.");
  expect(send).not.toHaveBeenCalled();
  // The stub has no clear, which beforeEach calls on localStorage.
  vi.unstubAllGlobals();
});

test("the request stays until its answer has been laid over the device's copies", async () => {
  // isFinal would let the request go, but it is asked only when send fails. An error from apply
  // skips forget, so the same request can be sent and applied again.
  const call = { request: abono("uno"), keeper, send, isFinal: () => true, busyText: "" };
  const apply = async () => {
    throw new Error("storage");
  };
  await expect(sendKept({ ...call, apply })).rejects.toThrow("storage");
  expect((await keeper.read())?.requestId).toBe("uno");
});
