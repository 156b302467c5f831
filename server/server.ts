import helmet from "@fastify/helmet";
import fastify, { type FastifyInstance } from "fastify";
import { API_PREFIX } from "#domain/protocol";
import { endConnectionsWith } from "./api/connections";
import { serveFiles } from "./api/files";
import { serveRequests } from "./api/http";
import { LARGEST_FROM_STRANGERS_BYTES } from "./api/largeBodies";
import { serveLiveQueries } from "./api/liveServer";
import type { Hosts } from "./project";
import type { Settings } from "./settings";
import { serveSite } from "./web/host";
import type { SiteFolders } from "./web/publish";

/** The web server: the interface under its prefix, and the application everywhere else. */
export async function createServer(
  settings: Settings,
  hosts: Hosts,
  folders: SiteFolders = { webDir: settings.webDir, earlier: [] },
): Promise<FastifyInstance> {
  const server = fastify({
    bodyLimit: LARGEST_FROM_STRANGERS_BYTES,
    trustProxy: (_address, hop) => hop < settings.proxies,
    // Requests are not logged one by one: their addresses hold the keys of pictures.
    logger: { level: "warn", redact: ["req.headers.authorization"] },
    // Requests under way still get their answer when the server stops.
    forceCloseConnections: "idle",
    // A picture over a bad network takes minutes; who sends nothing, or doesn't read his answer, is let go.
    requestTimeout: 5 * 60_000,
    connectionTimeout: 2 * 60_000,
  });
  endConnectionsWith(server);
  await server.register(helmet, {
    // Each page has its own, with the digests of the scripts written into it.
    contentSecurityPolicy: false,
    // What else the company runs under its domain is not ours to decide about.
    strictTransportSecurity: { includeSubDomains: false },
    // Pictures are shown by the phone applications too, and map services want to know which site asks.
    crossOriginResourcePolicy: { policy: "cross-origin" },
    referrerPolicy: { policy: "strict-origin-when-cross-origin" },
    // The page that connects a mailbox runs in a window of its own and answers the one that opened it.
    crossOriginOpenerPolicy: false,
  });
  await server.register(
    async (scope) => {
      serveRequests(scope, hosts);
      await scope.register(async (files) => serveFiles(files, hosts));
    },
    { prefix: API_PREFIX },
  );
  serveSite(server, {
    ...folders,
    downloadsDir: settings.downloadsDir,
    page: settings.page,
    mailboxes: settings.mailboxes,
  });
  serveLiveQueries(server, hosts);
  return server;
}
