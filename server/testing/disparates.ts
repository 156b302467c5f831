import type { azarCon } from "#domain/azar";

/** What a broken page, or somebody who isn't one, may put in any place of a request. */
const DISPARATES = [
  null,
  -7,
  0.001,
  1e15,
  1.7e308,
  1e-320,
  true,
  "",
  "2026-02-31",
  "\u0000",
  "x".repeat(9_000),
  [],
  [null, {}],
  { a: null },
];

type Registro = { [campo: string]: unknown };

/** The same request with nonsense in one of its places. */
export function estropear(solicitud: Registro, azar: ReturnType<typeof azarCon>): Registro {
  const campos = Object.keys(solicitud);
  const campo = campos[azar(campos.length)];
  if (campo === undefined) return solicitud;
  const valor = solicitud[campo];
  const masAdentro = typeof valor === "object" && valor !== null && azar(4) > 0;
  const dentro = masAdentro && estropear({ ...valor }, azar);
  const nuevo = dentro
    ? Array.isArray(valor)
      ? Object.values(dentro)
      : dentro
    : DISPARATES[azar(DISPARATES.length)];
  return { ...solicitud, [campo]: nuevo };
}
