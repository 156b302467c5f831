import { useEffect } from "react";
import { CLAVES_MAESTROS, type ClaveMaestro, MAESTROS } from "#domain/configuracion/maestros";
import { useConfigDocument } from "../../data";
import { mostrarMensajes } from "../ajustes/mensajes";
import { cambiar, useRaiz } from "../estado/raiz";
import { categoriaSesion } from "../estado/sesion";
import { useListaGuardada } from "./useListaGuardada";

/** The company's lists and texts, each as it is on the server at every moment. */
export function Maestros() {
  return (
    <>
      {CLAVES_MAESTROS.map((clave) => (
        <Maestro key={clave} clave={clave} />
      ))}
      <Mensajes />
    </>
  );
}

function Maestro({ clave }: { clave: ClaveMaestro }): null {
  const { documento, campo, predeterminado, nuncaVacio } = MAESTROS[clave];
  const interfazLista = useRaiz(({ carga }) => carga.interfazLista);
  // A seller's first view shows his route.
  const deInmediato = useRaiz((actual) => clave === "rutas" && categoriaSesion(actual) === "vendedor");
  const seguido = interfazLista || deInmediato;
  const { data, loading, answered } = useConfigDocument<readonly object[]>(
    `configuracion/${documento}`,
    campo,
    predeterminado,
    null,
    seguido,
  );
  const guardada = GUARDADOS[clave] ?? null;
  useEffect(() => {
    if (clave === "listasDePrecios") cambiar("bases", { cargandoPrecios: loading });
  }, [clave, loading]);
  // Where the device keeps none, the default stands in for a list that can't be read.
  const respuesta = answered || (guardada === null && seguido && !loading) ? data : null;
  const mostrar = (lista: readonly object[]) =>
    cambiar("maestros", { [clave]: nuncaVacio && lista.length === 0 ? predeterminado : lista });
  useListaGuardada(guardada, respuesta, mostrar);
  return null;
}

/**
 * What a seller needs where there is no signal, also to write down a client whom he finds there. Numberings aren't kept:
 * only the server gives numbers.
 */
const GUARDADOS: { readonly [Clave in ClaveMaestro]?: string } = {
  listasDePrecios: "app_cached_price_lists_v1",
  empaquesConfig: "app_cached_packagings_v1",
  formasDePago: "app_cached_payment_forms_v1",
  motivosNoVenta: "app_cached_no_sale_reasons_v1",
  rutas: "app_cached_sales_routes_v1",
  segmentos: "app_cached_segments_v1",
  canales: "app_cached_channels_v1",
};

const SIN_TEXTOS: Readonly<Record<string, string>> = {};

function Mensajes(): null {
  const seguido = useRaiz(({ carga }) => carga.interfazLista);
  const { data, loading } = useConfigDocument(
    "configuracion/maestroMensajes",
    "items",
    SIN_TEXTOS,
    null,
    seguido,
  );
  useEffect(() => {
    if (!seguido || loading) return;
    mostrarMensajes(data);
  }, [seguido, loading, data]);
  return null;
}
