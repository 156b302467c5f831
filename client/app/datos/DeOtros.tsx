import { useEffect } from "react";
import { resolveUserDisplayNameFromList } from "#domain/identidad/usuario";
import { enumerar } from "#domain/texto";
import { readScopedItem, writeScopedItem } from "../../data";
import { aQuienesEspera } from "../../services/enEspera";
import { showWarning } from "../../ui/notifier";
import { onceFree } from "../../ui/onceFree";
import { raiz, useRaiz } from "../estado/raiz";

const YA_DICHO = "espera_de_otros_v1";

/** Whoever takes over a phone hears whose orders lie on it: else nobody asks him to come back for them. */
export function DeOtros(): null {
  const listo = useRaiz(({ personas }) => personas.directorioListo);
  useEffect(() => {
    const esperan = listo ? aQuienesEspera() : [];
    const dicho = esperan.join();
    // Once, however often the page is loaded.
    if (dicho === "" || readScopedItem(YA_DICHO, { storage: "session" }) === dicho) return;
    return onceFree(() => {
      const { usuarios } = raiz().personas;
      const nombres = esperan.map((usuario) => resolveUserDisplayNameFromList(usuarios, usuario));
      writeScopedItem(YA_DICHO, dicho, { storage: "session" });
      showWarning(
        `En este dispositivo hay ventas o visitas de ${enumerar(nombres)} por enviar. ` +
          "Solo salen cuando esa persona entra aquí con señal: avísale.",
      );
    });
  }, [listo]);
  return null;
}
