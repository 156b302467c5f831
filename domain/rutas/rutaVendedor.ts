import { type Cliente, nombreALaVista } from "../clientes/cliente";
import { recordsIn } from "../documents";
import { aNumero } from "../numero";
import { aTexto, enMinusculas, plegar, primerTexto } from "../texto";
import { type Dia, sumarDias } from "../tiempo";
import {
  type ClienteDeRuta,
  compararRutasVendedor,
  elegirRutaNormal,
  esRutaRepaso,
  type RutaVendedor,
  rutasRepasoDelDia,
} from "./rutaDelDia";

/** Where a seller goes today: his routes among all, and whom he visits on them. */

export type RutaConId = RutaVendedor & { id: string };

/** By what routes may name a seller. All are compared as they are written. */
export interface SenasDeVendedor {
  ids: ReadonlySet<string>;
  nombres: ReadonlySet<string>;
}

export interface RutasDeVendedor {
  /** All that concern him today or did yesterday. */
  candidatas: RutaConId[];
  delDia: RutaConId | null;
  repaso: RutaConId | null;
  anterior: RutaConId | null;
}

/** The first day of which anybody still sees a planned route: the seller looks back at yesterday's. */
export function primerDiaDeRutas(hoy: Dia): Dia {
  return sumarDias(hoy, -1);
}

export function rutasDeVendedor(
  rutas: { optimizadas: readonly RutaConId[]; manuales: readonly RutaConId[] },
  vendedor: SenasDeVendedor,
  dia: Dia,
): RutasDeVendedor {
  const ayer = primerDiaDeRutas(dia);
  const candidatas = [
    ...rutas.optimizadas.map((ruta) => conOrigen(ruta, "optimized", vendedor)),
    ...rutas.manuales.map((ruta) => conOrigen(ruta, "legacy", vendedor)),
  ].filter((ruta) => esSuya(ruta, vendedor) && (diaDeRuta(ruta) === ayer || valeHoy(ruta, dia)));
  const deAyer = candidatas
    .filter((ruta) => !esRutaRepaso(ruta) && diaDeRuta(ruta) === ayer && clientesDeRuta(ruta).length > 0)
    .sort(compararRutasVendedor);
  return {
    candidatas,
    delDia: elegirRutaNormal(candidatas, dia),
    repaso: combinarRutasRepaso(candidatas, dia),
    anterior: deAyer[0] ?? null,
  };
}

function conOrigen(
  ruta: RutaConId,
  _routeSource: "optimized" | "legacy",
  { ids }: SenasDeVendedor,
): RutaConId {
  return { ...ruta, _routeSource, _matchedByVendorId: ids.has(aTexto(ruta.vendedor_id).trim()) };
}

function esSuya({ _matchedByVendorId, vendedor_asignado }: RutaConId, { nombres }: SenasDeVendedor): boolean {
  return _matchedByVendorId === true || nombres.has(aTexto(vendedor_asignado).trim());
}

const diaDe = (fecha: unknown): Dia => aTexto(fecha).trim().slice(0, 10);

function diaDeRuta({ fecha_vigencia, fecha }: RutaVendedor): Dia {
  return diaDe(fecha_vigencia) || diaDe(fecha);
}

/** A route of the newer kind that names the seller holds for its day, whatever its state says. */
function valeHoy(ruta: RutaConId, dia: Dia): boolean {
  const { fecha_vigencia, fecha, activa, estado, _routeSource, _matchedByVendorId } = ruta;
  if (diaDe(fecha_vigencia) !== dia && diaDe(fecha) !== dia) return false;
  const enUso = activa === true || ["activa", "activo", ""].includes(plegar(estado));
  return (
    enUso || (_routeSource === "optimized" && _matchedByVendorId === true && diaDe(fecha_vigencia) === dia)
  );
}

/** All clients that are to be gone over again on a day: one route, however many there are. */
export function combinarRutasRepaso<Ruta extends RutaConId>(rutas: readonly Ruta[], dia: Dia): Ruta | null {
  const deRepaso = rutasRepasoDelDia(rutas, dia);
  const [primera] = deRepaso;
  if (!primera || deRepaso.length === 1) return primera ?? null;

  const clientes = new Map<string, ClienteDeRuta>();
  for (const ruta of deRepaso) {
    for (const [lugar, cliente] of clientesDeRuta(ruta).entries()) {
      const quien = primerTexto(cliente, [...CAMPOS_ID, "clienteId"]) || primerTexto(cliente, CAMPOS_NOMBRE);
      const clave = quien === "" ? `${ruta.id}:${lugar}` : quien.toUpperCase();
      if (!clientes.has(clave)) clientes.set(clave, cliente);
    }
  }
  const sumar = (valor: (ruta: Ruta) => unknown) =>
    deRepaso.reduce((suma, ruta) => suma + aNumero(valor(ruta)), 0);
  const ids = deRepaso.map(({ id }) => id);
  return {
    ...primera,
    id: `REPASO_COMBINADO:${dia}:${ids.join(",")}`,
    nombre_ruta: `Ruta Repaso · ${deRepaso.length} rutas`,
    tipo_ruta: "REPASO",
    fecha: dia,
    fecha_vigencia: dia,
    clientes_ordenados: [...clientes.values()],
    metricas: {
      total_clientes: clientes.size,
      km_totales: sumar(({ metricas }) => metricas?.km_totales),
      tiempo_estimado: sumar(({ metricas }) => metricas?.tiempo_estimado),
    },
    venta_proyectada: sumar(({ venta_proyectada }) => venta_proyectada),
    _combinedRouteIds: ids,
    _combinedRoutes: deRepaso,
  };
}

const CAMPOS_ID = ["id", "codigo", "cliente_id"];
const CAMPOS_NOMBRE = ["nombre_negocio", "nombre", "cliente"];
const CAMPOS_ORDEN = ["orden", "order", "posicion", "secuencia", "index"];

export function clientesDeRuta({ clientes_ordenados, clientes, items }: RutaVendedor): ClienteDeRuta[] {
  return recordsIn([clientes_ordenados, clientes, items].find(Array.isArray));
}

/** By what a route names a client, in either case: his id or his code. */
export function idEnRuta(entrada: ClienteDeRuta): string {
  return primerTexto(entrada, CAMPOS_ID);
}

/** A client whom the seller visits today. */
export interface VisitaRutaDia {
  fecha: Dia;
  vendedor: string;
  cliente_id: string;
  cliente: string;
  nombre_negocio: string;
  nombre: string;
  canal: string;
  ciudad: string;
  municipio: string;
  barrio: string;
  direccion: string;
  celular: string;
  ticket_promedio: number;
  last_order_date: unknown;
  ultimo_visita: string;
  motivo: string;
  segmento: string;
}

export type ClienteDeVisita = Cliente & { id: string; municipio?: string };

/** Each client under his id and his code, in lower case; of two with one key the first counts. */
export function indiceDeVisitas(clientes: readonly ClienteDeVisita[]): ReadonlyMap<string, ClienteDeVisita> {
  const indice = new Map<string, ClienteDeVisita>();
  for (const cliente of clientes) {
    for (const clave of [cliente.id, cliente.codigo].map(enMinusculas)) {
      if (clave !== "" && !indice.has(clave)) indice.set(clave, cliente);
    }
  }
  return indice;
}

/** Whom a route leads to, in its order and as their records stand today. */
export function visitasDeRuta(
  ruta: RutaVendedor | null,
  clientes: ReadonlyMap<string, ClienteDeVisita>,
  dia: Dia,
): VisitaRutaDia[] {
  if (!ruta) return [];
  const motivo = aTexto(ruta.nombre_ruta).trim() || (esRutaRepaso(ruta) ? "Ruta Repaso" : "Ruta del Día");
  return enOrden(clientesDeRuta(ruta)).flatMap((entrada) => {
    const cliente_id = idEnRuta(entrada);
    const cliente = clientes.get(enMinusculas(cliente_id));
    if (cliente?.activo === false) return [];
    const actual = datosActuales(entrada, cliente);
    return [
      {
        ...actual,
        fecha: dia,
        motivo,
        cliente_id,
        vendedor: aTexto(ruta.vendedor_asignado) || (cliente?.vendedor ?? ""),
        cliente: nombreALaVista(actual, "Cliente"),
      },
    ];
  });
}

/** A client without a place stands first, one with a place that is no number where the list has him. */
function enOrden(entradas: readonly ClienteDeRuta[]): ClienteDeRuta[] {
  return entradas
    .map((entrada, lugar) => {
      const orden = primerTexto(entrada, CAMPOS_ORDEN);
      return { entrada, orden: orden === "" ? 0 : aNumero(orden, lugar) };
    })
    .sort((a, b) => a.orden - b.orden)
    .map(({ entrada }) => entrada);
}

/** What the client's record says, and where it is silent, the route. */
function datosActuales(entrada: ClienteDeRuta, cliente: ClienteDeVisita | undefined) {
  const texto = (campo: string) => primerTexto(cliente, [campo]) || primerTexto(entrada, [campo]);
  return {
    nombre_negocio: texto("nombre_negocio"),
    nombre: texto("nombre"),
    canal: texto("canal"),
    segmento: texto("segmento"),
    ciudad: texto("ciudad"),
    municipio: texto("municipio"),
    barrio: texto("barrio"),
    direccion: texto("direccion"),
    celular: texto("celular"),
    last_order_date: cliente?.last_order_date ?? entrada.last_order_date ?? "",
    ultimo_visita: texto("ultimo_visita"),
    ticket_promedio: aNumero(cliente?.ticket_promedio ?? entrada.ticket_promedio),
  };
}

/** The route with its clients as their records stand: what the device shows tomorrow before anything has loaded. */
export function conClientesActuales<Ruta extends RutaVendedor>(
  ruta: Ruta,
  clientes: ReadonlyMap<string, ClienteDeVisita>,
): Ruta {
  if (!Array.isArray(ruta.clientes_ordenados)) return ruta;
  return {
    ...ruta,
    clientes_ordenados: clientesDeRuta(ruta).map((entrada) => {
      const cliente = clientes.get(enMinusculas(idEnRuta(entrada)));
      return cliente ? { ...entrada, ...datosActuales(entrada, cliente) } : entrada;
    }),
  };
}
