import type { IncomingMessage } from "node:http";
import { networkOf } from "../identity/attempts";
import type { Caller } from "../identity/readCaller";

/** In whose line somebody's readings stand: his own, or that of all strangers in his network. */
export function lineOf({ account }: Caller, address: string): string {
  return account?.uid ?? networkOf(address);
}

/**
 * The sender's address where the web server doesn't work it out: an upgrade goes past it. Behind proxies all strangers
 * would else be one.
 */
export function addressOf({ socket, headers }: IncomingMessage, proxies: number): string {
  const forwarded = String(headers["x-forwarded-for"] ?? "").split(",");
  const named = forwarded.map((address) => address.trim()).filter((address) => address !== "");
  const road = [socket.remoteAddress ?? "", ...named.reverse()];
  return road[Math.min(proxies, road.length - 1)] ?? "";
}
