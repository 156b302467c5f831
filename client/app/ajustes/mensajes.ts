import { MENSAJES } from "#domain/configuracion/mensajes";
import { getDefaultMessages, setMessageOverrides } from "../../ui/notifier";
import { cambiar } from "../estado/raiz";

/** From now on messages are told in the company's own words, where it has any. */
export function mostrarMensajes(propios: Readonly<Record<string, string>>): void {
  const textos = { ...MENSAJES, ...propios };
  setMessageOverrides(textos);
  cambiar("ajustes", { appMessages: { ...getDefaultMessages(), ...textos } });
}
