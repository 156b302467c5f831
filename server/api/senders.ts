import type { IncomingMessage } from "node:http";
import { BlockList, isIPv6 } from "node:net";
import type { FastifyRequest } from "fastify";
import type { Caller } from "../identity/readCaller";
import { networkOf } from "../identity/strangers";
import type { Hosts, ProjectHost } from "../project";
import { Refusal } from "../refusal";

/** The company that a request goes to. */
export function hostOf(hosts: Hosts, project: string): ProjectHost {
  for (const [name, host] of hosts) if (name === project) return host;
  throw unknownOperation();
}

export function unknownOperation(): Refusal {
  return new Refusal("not-found", "Esta operación no está disponible.");
}

export function tokenOf(request: FastifyRequest): string | null {
  return /^Bearer (\S{1,200})$/.exec(request.headers.authorization ?? "")?.[1] ?? null;
}

/** Who has hung up already has no address any more. */
export function ipOf(request: FastifyRequest): string {
  return request.ip ?? "";
}

export function callerOf({ callers }: ProjectHost, request: FastifyRequest): Promise<Caller> {
  return callers.of(tokenOf(request), ipOf(request));
}

/** Somebody who asks for something, known or not. */
export interface Asker {
  /** The line in which he waits for his turn: his own, or that of all strangers in his network. */
  line: string;
  /** Who answers for what is left unread: a person for all his connections, a stranger for this one only. */
  reader: string | object;
}

export function askerOf(
  { project }: ProjectHost,
  { account }: Caller,
  address: string,
  connection: object,
): Asker {
  const line = `${project} ${account?.uid ?? networkOf(address)}`;
  return { line, reader: account ? line : connection };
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

const ownNetworks = new BlockList();
for (const [network, bits] of [
  ["127.0.0.0", 8],
  ["10.0.0.0", 8],
  ["172.16.0.0", 12],
  ["192.168.0.0", 16],
] as const)
  ownNetworks.addSubnet(network, bits);
ownNetworks.addAddress("::1", "ipv6");
ownNetworks.addSubnet("fc00::", 7, "ipv6");

/**
 * Whether a proxy of the company seems to have passed it on: one on this machine or in a private network. From elsewhere
 * anybody may write the header.
 */
export function isFromOwnProxy({ socket, headers }: Pick<IncomingMessage, "socket" | "headers">): boolean {
  const { remoteAddress = "" } = socket;
  if (headers["x-forwarded-for"] === undefined || remoteAddress === "") return false;
  return ownNetworks.check(remoteAddress, isIPv6(remoteAddress) ? "ipv6" : "ipv4");
}
