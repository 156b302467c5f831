/** Text that is markup already and stands in a document as it is. */
export class Markup {
  constructor(readonly texto: string) {}

  toString(): string {
    return this.texto;
  }
}

/** What may be put into markup. What is absent leaves nothing. */
export type Hueco = Markup | string | number | false | null | undefined | readonly Hueco[];

/**
 * Markup with holes. A text that goes into one stays text, whatever a client or a product is called; so nobody who
 * writes a document has to think of it.
 */
export function html(partes: TemplateStringsArray, ...huecos: Hueco[]): Markup {
  return new Markup(String.raw({ raw: partes }, ...huecos.map(escribir)));
}

function escribir(hueco: Hueco): string {
  if (hueco instanceof Markup) return hueco.texto;
  if (Array.isArray(hueco)) return hueco.map(escribir).join("");
  return hueco === false ? "" : escapeHtml(hueco);
}

const ENTIDADES: Readonly<Record<string, string>> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&#39;",
};

function escapeHtml(valor: unknown): string {
  if (valor === null || valor === undefined) return "";
  return String(valor).replace(/[&<>"']/g, (signo) => ENTIDADES[signo] ?? signo);
}
