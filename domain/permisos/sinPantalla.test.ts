import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { PERMISSION_CATALOG } from "./catalogo";
import { PERMISOS_SIN_PANTALLA } from "./sinPantalla";

const RAIZ = join(import.meta.dirname, "../..");

/**
 * They name permissions without opening anything to people: the catalogue, this list, what roles are given, and what the
 * server refuses to whoever hasn't one.
 */
const SIN_PREGUNTAS =
  /(\.test\.tsx?|permisos\/(catalogo|sinPantalla)\.ts|start\/firstRoles\.ts)$|^server\/(demo|testing|functions|access\/guards)\//;

/** Permissions that are named together. One of them opens nothing by standing there. */
const GRUPOS = [
  "ANALYTICS_PERMISSIONS",
  "EXPENSE_PERMISSIONS",
  "MAILBOX_PERMISSIONS",
  "ACCOUNTING_VIEW_PERMISSIONS",
  "ACCOUNTING_PERMISSIONS",
  "LEGACY_PERMISSION_ALIASES",
  "POS_ONLY_PERMISSIONS",
  "POS_EXTRA_PERMISSIONS",
  "ORDERS_V2_GLOBAL_PERMISSIONS",
  "ANOTAN_A_QUIEN_PAGAN",
  "audits",
];
const DE_GRUPO = new RegExp(`const (${GRUPOS.join("|")})\\b[^=]*=[^;]*;`, "g");
/** Nor does one by being said to work inside a module. */
const ADENTRO = /adentro: \[[^\]]*\]/g;
/** Asked for where it is said what somebody may read; no screen does anything with them yet. */
const SOLO_LECTURA = ["gastos:ver_por_cuenta", "compras:pagar", "usuarios:eliminar"];
/** The beginning of a permission's id isn't the permission. */
const POR_SU_COMIENZO = /(algunoQueEmpiece|holdingAnyOf)\([^)]*\)/g;

test("the permissions that open nothing are those for which no source asks", () => {
  const preguntas = ["domain", "client", "server"]
    .flatMap((carpeta) =>
      readdirSync(join(RAIZ, carpeta), { recursive: true, encoding: "utf8" }).map((ruta) =>
        join(carpeta, ruta),
      ),
    )
    .filter((ruta) => /\.tsx?$/.test(ruta) && !SIN_PREGUNTAS.test(ruta))
    .map((ruta) =>
      readFileSync(join(RAIZ, ruta), "utf8")
        .replace(DE_GRUPO, "")
        .replace(ADENTRO, "")
        .replace(POR_SU_COMIENZO, ""),
    )
    .join("\n");
  const sinPreguntas = PERMISSION_CATALOG.map(({ id }) => id).filter(
    (id) => SOLO_LECTURA.includes(id) || !preguntas.includes(`"${id}"`),
  );
  expect(PERMISOS_SIN_PANTALLA).toEqual(sinPreguntas);
});
