import { useEffect } from "react";
import { resolveUserDisplayNameFromList } from "#domain/identidad/usuario";
import { enumerar } from "#domain/texto";
import { readScopedItem, removeScopedItem, writeScopedItem } from "../../data";
import { cajeroEnEspera, loQueEsperaDeOtros } from "../../services/enEspera";
import { showWarning } from "../../ui/notifier";
import { onceFree } from "../../ui/onceFree";
import { raiz, useRaiz } from "../estado/raiz";
import { entradaOperativa } from "../estado/sesion";

const YA_DICHO = "espera_de_otros_v1";

/** Whoever takes over a phone hears whose orders lie on it: else nobody asks him to come back for them. */
export function DeOtros(): null {
  // The till loads no list of people.
  const listo = useRaiz((actual) => actual.personas.directorioListo || entradaOperativa(actual) === "POS");
  useEffect(() => {
    if (!listo) return;
    const esperan = [...loQueEsperaDeOtros()];
    if (esperan.length === 0) return removeScopedItem(YA_DICHO);
    const dicho = JSON.stringify(esperan);
    // Once: some never come back for theirs.
    if (readScopedItem(YA_DICHO) === dicho) return;
    return onceFree(() => {
      const { usuarios } = raiz().personas;
      const nombres = esperan.map(([usuario]) =>
        resolveUserDisplayNameFromList(usuarios, usuario, cajeroEnEspera(usuario)),
      );
      writeScopedItem(YA_DICHO, dicho);
      showWarning(
        `En este dispositivo hay ventas, clientes, visitas o cobros de ${enumerar(nombres)} por enviar. ` +
          "Solo salen cuando esa persona entra aquí con señal: avísale.",
      );
    });
  }, [listo]);
  return null;
}
