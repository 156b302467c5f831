import { MENSAJES } from "#domain/configuracion/mensajes";
import { compararTextos } from "#domain/texto";
import { getDefaultMessages } from "../../ui/notifier";
import { UNSAID_MESSAGES } from "../../ui/unsaidMessages";

export interface Mensaje {
  id: string;
  texto: string;
}

export const HUECO = /\{\d\}/g;

/** How a message is worded as long as the company has no words of its own; empty for one that only it knows. */
export function textoDeFabrica(id: string): string {
  return MENSAJES[id] ?? getDefaultMessages()[id] ?? "";
}

/**
 * The messages that a company can word. Some only pass on what another one says. That shows in their first words: one that
 * was left without any, as "{0}", can be worded again.
 */
export function mensajesPropios(mensajes: Readonly<Record<string, string>>): Mensaje[] {
  return Object.entries(mensajes)
    .filter(
      ([id, texto]) => !UNSAID_MESSAGES.has(id) && /\p{L}/u.test(sinHuecos(textoDeFabrica(id) || texto)),
    )
    .map(([id, texto]) => ({ id, texto }))
    .sort((a, b) => compararTextos(a.texto, b.texto));
}

function sinHuecos(texto: string): string {
  return texto.replace(HUECO, "");
}
