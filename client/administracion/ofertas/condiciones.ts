import { comoLista } from "#domain/ofertas/lectura";
import { criteriosMetaCompras, periodosMetaCompras } from "#domain/ofertas/metasCompras";
import type { ReglaActivacion } from "#domain/ofertas/registros";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { type CampoDeOferta, type ListaDeEmpresa, leerEn, type Opciones, type Registro } from "./campos";

/** What an offer may ask of a client and of his order, each with the fields that say how much. */

const COMPARACIONES: Opciones = [
  [">=", "Al menos"],
  ["<=", "Como máximo"],
  ["=", "Exactamente"],
];

interface Condicion {
  id: string;
  nombre: string;
  campos: readonly CampoDeOferta[];
}

const cuanto = (etiqueta: string, tipo: "unidades" | "pesos" = "unidades"): CampoDeOferta => ({
  clave: "valor",
  tipo,
  etiqueta,
});

const comparada = (
  id: string,
  nombre: string,
  campo: CampoDeOferta,
  opciones = COMPARACIONES,
): Condicion => ({
  id,
  nombre,
  campos: [{ clave: "operador", tipo: "opcion", etiqueta: "Comparación", opciones }, campo],
});

const entre = (id: string, nombre: string, de: ListaDeEmpresa): Condicion => ({
  id,
  nombre,
  campos: [{ clave: "valor", tipo: "varios", etiqueta: nombre, de }],
});

const deCategoria = (id: string, nombre: string, campo: CampoDeOferta): Condicion => ({
  id,
  nombre,
  campos: [{ clave: "valor.categoria", tipo: "categoria", etiqueta: "Categoría" }, campo],
});

const deCompras = criteriosMetaCompras.map(({ id, nombre, metrica }): Condicion => {
  const enFechas = (registro: Registro) => leerEn(registro, "valor.periodo") === "FECHAS";
  return {
    id,
    nombre,
    campos: [
      { clave: "operador", tipo: "opcion", etiqueta: "Comparación", opciones: COMPARACIONES },
      { clave: "valor.cantidad", tipo: metrica === "IMPORTE" ? "pesos" : "unidades", etiqueta: "Meta" },
      {
        clave: "valor.periodo",
        tipo: "opcion",
        etiqueta: "Período",
        opciones: periodosMetaCompras.map((periodo) => [periodo.id, periodo.nombre] as const),
      },
      { clave: "valor.inicio", tipo: "dia", etiqueta: "Desde", si: enFechas },
      { clave: "valor.fin", tipo: "dia", etiqueta: "Hasta", si: enFechas },
      {
        clave: "valor.estado",
        tipo: "opcion",
        etiqueta: "Cuentan las compras",
        opciones: [
          ["FACTURADAS", "Facturadas"],
          ["ENTREGADAS", "Entregadas"],
        ],
      },
    ],
  };
});

export const CONDICIONES: readonly Condicion[] = [
  entre("CLIENTE_SEGMENTO", "Segmento del cliente", "segmentos"),
  entre("CLIENTE_CANAL", "Canal del cliente", "canales"),
  entre("CLIENTE_RUTA", "Ruta del cliente", "rutas"),
  entre("CLIENTE_CIUDAD", "Ciudad del cliente", "ciudades"),
  entre("CLIENTE_ZONA", "Zona del cliente", "zonas"),
  entre("CLIENTE_LISTA_PRECIO", "Lista de precios del cliente", "listasDePrecios"),
  entre("CONDICION_PAGO", "Forma de pago del cliente", "formasDePago"),
  entre("DIA_SEMANA", "Día de la semana", "dias"),
  {
    id: "CLIENTE_CODIGO",
    nombre: "Clientes elegidos",
    campos: [{ clave: "valor", tipo: "clientes", etiqueta: "Agregar cliente" }],
  },
  { id: "PEDIDO_MIN_VAL", nombre: "Valor mínimo del pedido", campos: [cuanto("Desde", "pesos")] },
  { id: "PEDIDO_MIN_UNIDADES", nombre: "Unidades mínimas del pedido", campos: [cuanto("Desde")] },
  { id: "PEDIDO_MIN_ITEMS", nombre: "Productos distintos en el pedido", campos: [cuanto("Desde")] },
  { id: "PEDIDO_MIN_CATEGORIAS", nombre: "Categorías distintas en el pedido", campos: [cuanto("Desde")] },
  {
    id: "SKU_MIN_QTY",
    nombre: "Unidades de un producto",
    campos: [
      { clave: "valor.sku", tipo: "producto", etiqueta: "Producto" },
      { clave: "valor.cantidad", tipo: "unidades", etiqueta: "Desde" },
    ],
  },
  deCategoria("CATEGORIA_MIN_QTY", "Unidades de una categoría", {
    clave: "valor.cantidad",
    tipo: "unidades",
    etiqueta: "Desde",
  }),
  deCategoria("CATEGORIA_MIN_MONTO", "Valor de una categoría", {
    clave: "valor.monto",
    tipo: "pesos",
    etiqueta: "Desde",
  }),
  comparada(
    "CLIENTE_NUEVO",
    "Días desde que es cliente",
    cuanto("Días"),
    COMPARACIONES.toReversed().slice(1),
  ),
  comparada("CLIENTE_INACTIVO", "Días sin comprar", cuanto("Días")),
  comparada("CLIENTE_NUM_FACTURAS", "Facturas del cliente", cuanto("Facturas")),
  comparada("CLIENTE_TICKET_PROMEDIO", "Compra promedio del cliente", cuanto("Importe", "pesos")),
  comparada("CLIENTE_ULTIMA_COMPRA_MONTO", "Última compra del cliente", cuanto("Importe", "pesos")),
  ...deCompras,
];

/** The conditions of an offer as one list of fields; `permitidas`: those that its strategy can ask. */
export function campoDeCondiciones(permitidas: ReadonlySet<string>): CampoDeOferta {
  const posibles = CONDICIONES.filter(({ id }) => permitidas.has(id));
  return {
    clave: "regla_activacion",
    tipo: "filas",
    etiqueta: "Condiciones",
    uno: "condición",
    minimo: 0,
    campos: [
      {
        clave: "criterio",
        tipo: "opcion",
        etiqueta: "Condición",
        borra: ["valor", "operador"],
        opciones: posibles.map(({ id, nombre }) => [id, nombre]),
      },
      ...posibles.flatMap(({ id, campos }) =>
        campos.map((campo) => ({
          ...campo,
          si: (regla: Registro) => regla.criterio === id && (campo.si?.(regla) ?? true),
        })),
      ),
    ],
  };
}

/** The conditions as they are stored. Clients are named, not measured: only then is their rule read as such. */
export function reglasPorGuardar(reglas: unknown): ReglaActivacion[] {
  return comoLista(reglas)
    .filter(esRegistro)
    .map(({ criterio, ...regla }) => ({
      ...regla,
      criterio: aTexto(criterio),
      ...(criterio === "CLIENTE_CODIGO" && { operador: "=" as const }),
    }));
}
