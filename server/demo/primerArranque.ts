import type { ProjectHost } from "../project";
import { escribirAccesos } from "./accesos";
import { COMPLETA } from "./datos/completa";
import { llenarProyecto, ProyectoOcupado } from "./llenar";

/** An empty project gets its demo company while the server answers already. Whoever reads the log waits for its end. */
export async function prepareDemoCompany(host: ProjectHost, isStopping: () => boolean): Promise<void> {
  try {
    if ((await host.store.count("usuarios")) > 0) return;
    console.log("\nPreparando la empresa de demostración… Estará lista en unos segundos.");
    escribirAccesos(COMPLETA, await llenarProyecto(host, COMPLETA, { reemplazar: false }));
  } catch (error) {
    // Whoever stops the server while it is being made finds it made at the next start.
    if (isStopping()) return;
    if (error instanceof ProyectoOcupado) {
      console.log("Otra copia del servidor preparó la empresa de demostración. Allí están sus contraseñas.");
      return;
    }
    console.error(error);
    // It may have failed after the people were stored: then nobody knows their passwords, and another start makes none.
    console.error(
      "No se pudo preparar la empresa de demostración, por lo que se lee arriba. Todo lo demás funciona. Para hacerla de nuevo: node dist/server/main.js demo crear --reemplazar",
    );
  }
}
