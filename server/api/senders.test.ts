/*
 * Checks which address counts as the sender's behind a given number of proxies, and when a request
 * seems to come through a proxy of the company.
 */
import { IncomingMessage } from "node:http";
import { Socket } from "node:net";
import { expect, test } from "vitest";
import { addressOf, isFromOwnProxy } from "./senders";

test.each([
  [0, undefined, "10.0.0.1"],
  // Whoever reaches the server without a proxy may write there what he likes.
  [0, "1.1.1.1", "10.0.0.1"],
  [1, "1.1.1.1, 2.2.2.2", "2.2.2.2"],
  [2, "1.1.1.1,2.2.2.2", "1.1.1.1"],
  [2, "1.1.1.1", "1.1.1.1"],
  [1, undefined, "10.0.0.1"],
])("behind %i proxies that report %s the sender is %s", (proxies, forwarded, address) => {
  expect(addressOf(requestFrom("10.0.0.1", forwarded), proxies)).toBe(address);
});

test.each([
  ["127.0.0.1", "1.1.1.1", true],
  ["::ffff:172.17.0.1", "1.1.1.1", true],
  ["fd00::7", "1.1.1.1", true],
  ["::1", undefined, false],
  ["172.32.0.1", "10.0.0.1", false],
  ["::ffff:203.0.113.7", "10.0.0.1", false],
  ["2001:db8::1", "10.0.0.1", false],
])("from %s and for %s, a proxy of the company: %s", (address, forwarded, isOwn) => {
  expect(isFromOwnProxy(requestFrom(address, forwarded))).toBe(isOwn);
});

function requestFrom(address: string, forwarded?: string): IncomingMessage {
  // `remoteAddress` is a getter without a setter, so it can't simply be assigned.
  const request = new IncomingMessage(
    Object.defineProperty(new Socket(), "remoteAddress", { value: address }),
  );
  if (forwarded) request.headers["x-forwarded-for"] = forwarded;
  return request;
}
