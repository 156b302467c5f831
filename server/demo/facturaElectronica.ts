/*
 * Makes a sample electronic invoice for a demo order and answers it as fields to be put on that
 * order. camposElectronicos lays out two lists of rows under the same heading, one with the items
 * and the total, one with the code; dibujarPagina turns each list into an SVG data address.
 * Nothing is stored or sent here.
 */
import { createHash } from "node:crypto";
import { formatCop } from "#domain/dinero";
import type { Fields } from "#domain/documents";
import type { Pedido } from "#domain/pedidos/pedido";
import type { DatosEmpresa } from "./datos/datos";

/** Letter size, in points. */
const ANCHO = 612;
const ALTO = 792;
const MARGEN = 48;

/**
 * What the provider of electronic invoices would put on an order: the two pages of its invoice, as pictures. The demo
 * company has no provider, and its people want to see what then prints.
 */
export function camposElectronicos(pedido: Pedido & { id: string }, emisor: DatosEmpresa["ajustes"]): Fields {
  const { id, facturaNum = "", fecha = "", clienteNombre = "", total = 0, items = [] } = pedido;
  // Hashed from the order's id alone, so the same order gets the same code in every run. SHA-384
  // gives 96 hex digits, which the second page shows in two rows of 48.
  const cufe = createHash("sha384").update(id).digest("hex");
  const encabezado: Renglon[] = [
    [emisor.companyName, 17, "bold"],
    [`NIT ${emisor.companyNit} · ${emisor.companyAddress}`, 9],
    [`Factura electrónica de venta ${facturaNum}`, 13, "bold"],
    [`${fecha} · ${clienteNombre}`, 10],
  ];
  const lineas = items.map(({ nombre = "", qty = 0, subtotal = 0 }): Renglon => {
    // The weight is spelled out because the amount comes after it in the tuple.
    return [`${qty} × ${nombre}`, 10, "normal", formatCop(subtotal)];
  });
  const paginas = [
    [...encabezado, ...lineas, ["Total", 13, "bold", formatCop(Number(total))]],
    [
      ...encabezado,
      ["Código único de factura electrónica", 10, "bold"],
      [cufe.slice(0, 48), 9],
      [cufe.slice(48), 9],
      ["Documento de muestra, sin validez fiscal.", 10],
    ],
  ] satisfies Renglon[][];
  return {
    relacionCobroAlegra: { id: cufe.slice(0, 8), numero: facturaNum },
    paginasElectronicas: paginas.map((renglones, i) => ({
      ancho: ANCHO,
      alto: ALTO,
      imagen: dibujarPagina([...renglones, [`Página ${i + 1} de ${paginas.length}`, 8]]),
    })),
  };
}

type Renglon = [texto: string, cuerpo: number, peso?: "normal" | "bold", importe?: string];

function dibujarPagina(renglones: readonly Renglon[]): string {
  let y = MARGEN;
  const textos = renglones.map(([texto, cuerpo, peso = "normal", importe = ""]) => {
    // Moves down before drawing, as y is the baseline: a first row of size 17 sits at 48 + 32.3 =
    // 80.3.
    y += cuerpo * 1.9;
    const letra = `y="${y}" font-size="${cuerpo}" font-weight="${peso}"`;
    const derecha = `<text x="${ANCHO - MARGEN}" text-anchor="end" ${letra}>${escapar(importe)}</text>`;
    return `<text x="${MARGEN}" ${letra}>${escapar(texto)}</text>${importe && derecha}`;
  });
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${ANCHO} ${ALTO}" font-family="sans-serif"><rect width="100%" height="100%" fill="#fff"/>${textos.join("")}</svg>`;
  // Without the encoding, the # of the fill colour would end the address and start a fragment.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

function escapar(texto: string): string {
  // One pass over the text, so the & of a new entity isn't escaped again: & becomes &#38; and
  // stays so.
  return texto.replace(/[&<>]/g, (signo) => `&#${signo.charCodeAt(0)};`);
}
