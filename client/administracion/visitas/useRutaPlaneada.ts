/*
 * Reads stored routes to tell which clients a seller's day already holds and which of his days are
 * taken. useRutaPlaneada asks both collections for one day's routes of all sellers, then picks the
 * right one in code and turns its visits into client ids. useDiasPlaneados lets the query select
 * the seller and returns days alone.
 */
import { useMemo } from "react";
import { type DocumentRecord, versionOf } from "#domain/documents";
import { comoRegistro } from "#domain/registro";
import { rutaPlaneada, senasDeVendedor, type TipoDePlan } from "#domain/rutas/planVendedor";
import { esRutaRepaso, type RutaVendedor } from "#domain/rutas/rutaDelDia";
import { type ClienteDeVisita, indiceDeVisitas, visitasDeRuta } from "#domain/rutas/rutaVendedor";
import { enMinusculas } from "#domain/texto";
import { type Dia, diaDeTexto, sumarDias } from "#domain/tiempo";
import type { UsuarioBase } from "../../app/estado/registros";
import { type Consulta, useConsultaViva } from "../../data";

/** One seller's day of one kind. */
interface CualRuta {
  vendedor: UsuarioBase | undefined;
  dia: Dia;
  tipo: TipoDePlan;
}

/** What a seller has on a day already: the clients in their order, and the version that was seen. Null while it is read. */
export function useRutaPlaneada({ vendedor, dia, tipo }: CualRuta, clientes: readonly ClienteDeVisita[]) {
  // Without a seller the queries are empty but the hooks below still run, because React needs the
  // same hooks in the same order on every render.
  const consultas = vendedor ? consultasDe(dia) : { optimizadas: [], manuales: [] };
  const optimizadas = useConsultaViva(consultas.optimizadas);
  const manuales = useConsultaViva(consultas.manuales);
  const indice = useMemo(() => indiceDeVisitas(clientes), [clientes]);
  const guardada = useMemo(() => {
    // Without the clients a planned day would look free.
    if (!vendedor || indice.size === 0 || !optimizadas.data || !manuales.data) return null;
    // Each collection is asked once per date field, so a route that has both fields comes twice.
    // The Map keeps one per id.
    const leer = (documentos: readonly DocumentRecord<RutaVendedor>[]) =>
      [...new Map(documentos.map((uno) => [uno.id, uno])).values()].map(({ id, data }) =>
        comoRegistro<RutaVendedor>(id, data),
      );
    const rutas = { optimizadas: leer(optimizadas.data), manuales: leer(manuales.data) };
    const ruta = rutaPlaneada(rutas, senasDeVendedor(vendedor.id, vendedor), { dia, tipo });
    const visitas = visitasDeRuta(ruta, indice, dia);
    // Visits whose client isn't in the index are dropped. A client who comes up twice is kept
    // once, at his first place, because a Set keeps the order of insertion.
    const ids = visitas.flatMap(({ cliente_id }) => indice.get(enMinusculas(cliente_id))?.id ?? []);
    // Version 0 with no clients means that the day was read and has no route, unlike null, which
    // means that it isn't known yet.
    return { version: ruta ? versionOf(ruta) : 0, clientes: [...new Set(ids)] };
  }, [vendedor, dia, tipo, optimizadas.data, manuales.data, indice]);
  return {
    guardada,
    falla: (optimizadas.error ?? manuales.error) !== undefined,
    // Repeats both reads, whichever of them failed, since guardada needs the two.
    reintentar() {
      optimizadas.retry();
      manuales.retry();
    },
  };
}

type ColeccionDeRutas = "rutas" | "rutas_optimizadas";

/** From today on, the days that a seller has a route for. */
export function useDiasPlaneados(vendedorId: string, tipo: TipoDePlan, hoy: Dia): Dia[] {
  const consultas = (["rutas", "rutas_optimizadas"] as const).map(
    (collection): Consulta<ColeccionDeRutas> => ({
      collection,
      filters: [
        { field: "vendedor_id", operator: "==", value: vendedorId },
        { field: "fecha_vigencia", operator: ">=", value: hoy },
      ],
    }),
  );
  // Without a seller, and until the answer comes, the result is an empty list, just as when
  // nothing is planned. A day with a route in both collections appears twice.
  const { data = [] } = useConsultaViva(vendedorId ? consultas : []);
  return data
    .map(({ id, data }) => comoRegistro<RutaVendedor>(id, data))
    .filter((ruta) => esRutaRepaso(ruta) === (tipo === "REPASO"))
    .map(({ fecha_vigencia }) => diaDeTexto(fecha_vigencia));
}

/** Older routes have their day in one of two fields, some with an hour. */
function consultasDe(dia: Dia): {
  optimizadas: Consulta<ColeccionDeRutas>[];
  manuales: Consulta<ColeccionDeRutas>[];
} {
  // The range takes in its start but not its end. For day D, both "D" and "DT08:30" sort at or
  // after D and before the next day, so a field with an hour is found too; equality would miss it.
  const de = (collection: ColeccionDeRutas): Consulta<ColeccionDeRutas>[] =>
    (["fecha_vigencia", "fecha"] as const).map((field) => ({
      collection,
      filters: [
        { field, operator: ">=", value: dia },
        { field, operator: "<", value: sumarDias(dia, 1) },
      ],
    }));
  return { optimizadas: de("rutas_optimizadas"), manuales: de("rutas") };
}
