import { IncomingMessage } from "node:http";
import { Socket } from "node:net";
import { expect, test } from "vitest";
import { addressOf } from "./senders";

test.each([
  [0, undefined, "10.0.0.1"],
  // Whoever reaches the server without a proxy may write there what he likes.
  [0, "1.1.1.1", "10.0.0.1"],
  [1, "1.1.1.1, 2.2.2.2", "2.2.2.2"],
  [2, "1.1.1.1,2.2.2.2", "1.1.1.1"],
  [2, "1.1.1.1", "1.1.1.1"],
  [1, undefined, "10.0.0.1"],
])("behind %i proxies that report %s the sender is %s", (proxies, forwarded, address) => {
  const socket = Object.defineProperty(new Socket(), "remoteAddress", { value: "10.0.0.1" });
  const request = new IncomingMessage(socket);
  if (forwarded) request.headers["x-forwarded-for"] = forwarded;
  expect(addressOf(request, proxies)).toBe(address);
});
