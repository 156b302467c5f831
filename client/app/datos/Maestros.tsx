import { useEffect } from "react";
import { CLAVES_MAESTROS, type ClaveMaestro, MAESTROS } from "#domain/configuracion/maestros";
import { guardarArregloCacheado, leerArregloCacheado, useConfigDocument } from "../../data";
import { mostrarMensajes } from "../ajustes/mensajes";
import { cambiar, raiz, useRaiz } from "../estado/raiz";
import { categoriaSesion } from "../estado/sesion";

/** The company's lists and texts, each as it is on the server at every moment. */
export function Maestros() {
  return (
    <>
      {CLAVES_MAESTROS.map((clave) => (
        <Maestro key={clave} clave={clave} />
      ))}
      <ListasDePreciosGuardadas />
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
  const { data, loading } = useConfigDocument<readonly object[]>(
    `configuracion/${documento}`,
    campo,
    predeterminado,
    null,
    seguido,
  );
  useEffect(() => {
    if (clave === "listasDePrecios") cambiar("bases", { cargandoPrecios: loading });
  }, [clave, loading]);
  useEffect(() => {
    if (!seguido || loading) return;
    cambiar("maestros", { [clave]: nuncaVacio && data.length === 0 ? predeterminado : data });
    if (clave === "listasDePrecios" && data.length > 0) void guardarArregloCacheado(CLAVE_PRECIOS, data);
  }, [clave, seguido, loading, data, nuncaVacio, predeterminado]);
  return null;
}

const CLAVE_PRECIOS = "app_cached_price_lists_v1";

/** Without price lists nothing can be sold: the device's copy serves until the server answers. */
function ListasDePreciosGuardadas(): null {
  useEffect(() => {
    void leerArregloCacheado(CLAVE_PRECIOS).then((guardadas) => {
      if (guardadas.length === 0 || raiz().maestros.listasDePrecios.length > 0) return;
      cambiar("maestros", { listasDePrecios: guardadas.filter(esLista) });
    });
  }, []);
  return null;
}

function esLista(valor: unknown): valor is { id: string; nombre: string } {
  return typeof valor === "object" && valor !== null && "nombre" in valor;
}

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
