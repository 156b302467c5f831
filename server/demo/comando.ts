/*
 * Reads the words of the demo command, picks the host and either fills the project or assigns a
 * route. It returns 0 when the work is done, and 1 after printing the help or the message of a
 * Refusal.
 */
import { parseArgs } from "node:util";
import { readWords } from "../commandWords";
import type { ProjectHost } from "../project";
import { Refusal } from "../refusal";
import { escribirAccesos } from "./accesos";
import { COMPLETA } from "./datos/completa";
import { PEQUENA } from "./datos/pequena";
import { llenarProyecto } from "./llenar";
import { asignarRuta } from "./nuevaRuta";

const AYUDA = `Empresa de demostración de Talvo One

  demo crear [--pequena]   llena un proyecto vacío
  demo ruta                asigna una ruta nueva con los pedidos facturados

  --reemplazar             borra antes todo lo que tiene el proyecto
  --produccion             en la empresa principal en vez de la de demostración`;

/** Makes the demo company anew, or gives its delivery persons something to do. */
export async function runDemoCommand(
  hosts: ReadonlyMap<string, ProjectHost>,
  words: string[],
): Promise<number> {
  const { values, positionals } = readWords(words, (args) =>
    parseArgs({
      args,
      allowPositionals: true,
      options: {
        pequena: { type: "boolean", default: false },
        reemplazar: { type: "boolean", default: false },
        produccion: { type: "boolean", default: false },
      },
    }),
  );
  // Without --produccion the demo host is taken; a host missing from the map ends in the help
  // text, before anything is touched.
  const host = hosts.get(values.produccion ? "production" : "demo");
  const [accion] = positionals;
  if (!host || (accion !== "crear" && accion !== "ruta")) {
    console.log(AYUDA);
    return 1;
  }
  try {
    if (accion === "ruta") console.log(await asignarRuta(host));
    else {
      const datos = values.pequena ? PEQUENA : COMPLETA;
      // The project is filled first, as an argument, so a failure there leaves no access details
      // written.
      escribirAccesos(datos, await llenarProyecto(host, datos, values));
    }
    return 0;
  } catch (error) {
    // Only a Refusal becomes a plain message; other errors go up with their stack.
    if (!(error instanceof Refusal)) throw error;
    console.error(error.message);
    return 1;
  }
}
