import type { ProjectHost } from "../project";
import { Refusal } from "../refusal";
import { escribirAccesos } from "./accesos";
import { COMPLETA } from "./datos/completa";
import { llenarProyecto } from "./llenar";

/** An empty project gets its demo company while the server answers already. */
export async function prepareDemoCompany(host: ProjectHost): Promise<void> {
  try {
    if ((await host.store.count("usuarios")) > 0) return;
    console.log("\nPreparando la empresa de demostración… Estará lista en unos segundos.");
    escribirAccesos(COMPLETA, await llenarProyecto(host, COMPLETA, { reemplazar: false }));
  } catch (error) {
    // Another copy of the server was faster.
    if (error instanceof Refusal) return;
    console.error("No se pudo preparar la empresa de demostración.", error);
  }
}
