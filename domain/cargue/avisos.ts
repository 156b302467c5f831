import { formatCopExacto } from "../dinero";
import { enCifras } from "../numero";
import { precioBase } from "../pedidos/precios";
import type { Producto } from "../productos/producto";

/** What is right in a list as it is written, but perhaps not meant so. */
export type AvisoDeCargue =
  | { sobre: "PRECIOS"; cuantos: number; mayores: CambioDePrecio[] }
  | { sobre: "BARRAS"; cuantos: number; ejemplo: { codigo: string; uno: string; otro: string } }
  | { sobre: "CEROS"; cuantos: number; ejemplo: { escrito: string; codigo: string } }
  | { sobre: "CENTAVOS"; cuantos: number; ejemplo: { nombre: string; precio: number } }
  | { sobre: "EXISTENCIAS" | "SIN_PRECIO" | "LISTA_DE_CLIENTES"; cuantos: number };

interface CambioDePrecio {
  nombre: string;
  de: number;
  a: number;
}

const CAMBIOS_QUE_SE_NOMBRAN = 5;

/** The prices that a list changes most: whoever reads them sees whether it is the right one. */
export function avisoDePrecios(cambios: readonly { antes: Producto; despues: Producto }[]): AvisoDeCargue {
  const precios = cambios.flatMap(({ antes, despues }) =>
    Object.entries(antes.precios ?? {}).flatMap(([lista, guardado]): CambioDePrecio[] => {
      const [de, a] = [precioBase(guardado), precioBase(despues.precios?.[lista])];
      return de === a || de === 0 ? [] : [{ nombre: `${despues.nombre ?? despues.sku} (${lista})`, de, a }];
    }),
  );
  return { sobre: "PRECIOS", cuantos: precios.length, mayores: losMayores(precios) };
}

/** Nothing costs less than the smallest coin. */
const MONEDA_MENOR = 50;

/**
 * A spreadsheet that is set to another country takes a typed 3.200 for three and a bit, and saves 3.2. Of new products there is
 * no earlier price that would show it.
 */
export function avisoDeCentavos(nuevos: readonly Producto[]): AvisoDeCargue[] {
  const baratos = nuevos.flatMap(({ sku = "", nombre = sku, precios = {} }) => {
    const precio = Object.values(precios)
      .map(precioBase)
      .find((uno) => uno > 0 && uno < MONEDA_MENOR);
    return precio === undefined ? [] : [{ nombre, precio }];
  });
  const [ejemplo] = baratos;
  return ejemplo ? [{ sobre: "CENTAVOS", cuantos: baratos.length, ejemplo }] : [];
}

function losMayores(precios: readonly CambioDePrecio[]): CambioDePrecio[] {
  const cuanto = ({ de, a }: CambioDePrecio) => Math.abs(Math.log(Math.max(a, 0.01) / de));
  return precios.toSorted((uno, otro) => cuanto(otro) - cuanto(uno)).slice(0, CAMBIOS_QUE_SE_NOMBRAN);
}

/** What is to be said of a list that was looked at in parts. */
export function juntarAvisos(avisos: readonly AvisoDeCargue[]): AvisoDeCargue[] {
  const juntos = new Map<AvisoDeCargue["sobre"], AvisoDeCargue>();
  for (const aviso of avisos) {
    const antes = juntos.get(aviso.sobre);
    const cuantos = aviso.cuantos + (antes?.cuantos ?? 0);
    if (aviso.sobre !== "PRECIOS") juntos.set(aviso.sobre, { ...aviso, cuantos });
    else {
      const deAntes = antes?.sobre === "PRECIOS" ? antes.mayores : [];
      juntos.set(aviso.sobre, { ...aviso, cuantos, mayores: losMayores([...deAntes, ...aviso.mayores]) });
    }
  }
  return [...juntos.values()];
}

export function textoDeAviso(aviso: AvisoDeCargue): string {
  const { cuantos } = aviso;
  const sonVarios = cuantos !== 1;
  switch (aviso.sobre) {
    case "PRECIOS": {
      const mayores = aviso.mayores.map(
        ({ nombre, de, a }) => `${nombre}, de ${formatCopExacto(de)} a ${formatCopExacto(a)}`,
      );
      return `${sonVarios ? "Los mayores cambios de precio" : "Cambia un precio"}: ${mayores.join("; ")}.`;
    }
    case "BARRAS": {
      const { codigo, uno, otro } = aviso.ejemplo;
      const cuales = sonVarios
        ? `${enCifras(cuantos)} códigos de barras quedan`
        : "Un código de barras queda";
      return `${cuales} en más de un producto, y así la caja no vende ninguno de ellos: ${codigo} es de ${uno} y de ${otro}.`;
    }
    case "CEROS": {
      const { escrito, codigo } = aviso.ejemplo;
      const quienes = sonVarios ? `A ${enCifras(cuantos)} códigos les` : "A un código le";
      return `${quienes} faltan los ceros del comienzo, y se toma el que ya existe: ${escrito} es ${codigo}.`;
    }
    case "CENTAVOS": {
      const { nombre, precio } = aviso.ejemplo;
      const quienes = sonVarios
        ? `${enCifras(cuantos)} productos nuevos cuestan`
        : "Un producto nuevo cuesta";
      return `${quienes} menos de ${formatCopExacto(MONEDA_MENOR)}: ${nombre}, ${formatCopExacto(precio)}. Si la hoja guardó 3.200 como 3,2, escribe los precios sin puntos.`;
    }
    // Whoever loads last week's file for its prices would take back what was sold since.
    case "EXISTENCIAS":
      return `${sonVarios ? `${enCifras(cuantos)} productos cambian` : "Un producto cambia"} sus existencias por las de la lista.`;
    case "SIN_PRECIO":
      return `${sonVarios ? `${enCifras(cuantos)} productos nuevos no tienen` : "Un producto nuevo no tiene"} precio: sin precio no factura ningún vendedor.`;
    case "LISTA_DE_CLIENTES":
      return `${sonVarios ? `${enCifras(cuantos)} clientes no toman` : "Un cliente no toma"} la lista de precios del archivo: la cambia quien puede modificar precios.`;
  }
}
