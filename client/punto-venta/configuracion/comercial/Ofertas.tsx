/*
 * Lists the counter's offers and swaps the list for an editor while one is open. `abierta` decides
 * which of the two is drawn, and both wait for `comercial` from the counter's store. A row opens
 * its offer through `paraEditar`, the button above opens an empty one, and the editor saves
 * through `guardado`, whose confirmation sets `abierta` back to null. The search looks at names
 * alone, with both sides passed through `plegar`.
 */
import { useState } from "react";
import { CLASES_OFERTA_POS, type OfertaPos } from "#domain/ofertas/ofertaPos";
import { type OfertaPosEditada, ofertaPosNueva } from "#domain/punto-venta/ofertaEditada";
import { plegar } from "#domain/texto";
import { diaEscrito } from "#domain/tiempo";
import { serverNow } from "../../../data";
import { Estado } from "../../../ui/lists/Estado";
import { type Columna, Tabla } from "../../../ui/lists/Tabla";
import { BotonAccion, CampoBusqueda } from "../../../ui/toolbar";
import { leave } from "../../../ui/unsavedWork";
import { useMostrador } from "../../caja/mostrador";
import { Marco } from "../Marco";
import { EditorOferta } from "./EditorOferta";
import { PendienteComercial } from "./PendienteComercial";
import { useGuardadoComercial } from "./useGuardadoComercial";

/** An offer while it is edited; a new one has no id yet. */
export type OfertaAbierta = OfertaPosEditada & { id?: string; revision: number };

/**
 * Lives outside the component so that `ofertas` stays the same array from render to render while
 * nothing has been loaded.
 */
const SIN_OFERTAS: readonly OfertaPos[] = [];

/** The offers that only the counter makes. */
export function Ofertas() {
  const comercial = useMostrador((estado) => estado.comercial);
  const ofertas = comercial?.ofertas ?? SIN_OFERTAS;
  const [consulta, setConsulta] = useState("");
  const [abierta, setAbierta] = useState<OfertaAbierta | null>(null);
  const [nuevas, setNuevas] = useState(0);
  // Also runs when a pending save is recovered, so that closes an open editor too.
  const guardado = useGuardadoComercial(() => setAbierta(null));
  const buscada = plegar(consulta);
  const encontradas = ofertas.filter(({ nombre }) => plegar(nombre).includes(buscada));

  /** Each begins empty, also where another new one was open. */
  function empezarNueva() {
    // The count is the editor's key, as a new offer has no id. Starting a second one moves the key
    // from 1 to 2, and React mounts a fresh editor instead of keeping what was typed in the first.
    setNuevas(nuevas + 1);
    setAbierta({ ...ofertaPosNueva(serverNow()), revision: 0 });
  }

  const columnas: Columna<OfertaPos>[] = [
    { titulo: "Oferta", principal: true, celda: ({ nombre }) => nombre },
    {
      titulo: "Tipo",
      sola: true,
      // A class that isn't in the table shows its own code.
      celda: ({ clase }) => CLASES_OFERTA_POS.find(({ id }) => id === clase)?.corto ?? clase,
    },
    { titulo: "Desde", celda: ({ fecha_inicio: desde }) => diaEscrito(desde ?? "") },
    {
      titulo: "Hasta",
      celda: ({ fecha_fin: hasta }) => (hasta ? diaEscrito(hasta) : "Sin vencimiento"),
    },
    {
      titulo: "Estado",
      sola: true,
      celda: ({ activo }) => <Estado estado={activo ? "Activa" : "Inactiva"} />,
    },
    {
      titulo: "Acciones",
      acciones: true,
      // The table is drawn only while no offer is open, so this sets `abierta` directly, without
      // `leave`.
      celda: (oferta) => (
        <BotonAccion
          aria-label={`Editar oferta ${oferta.nombre}`}
          onClick={() => setAbierta(paraEditar(oferta))}
        >
          Editar oferta
        </BotonAccion>
      ),
    },
  ];

  // The button for a new offer stays enabled while an editor is open, which is why `empezarNueva`
  // is handed to `leave` and not called straight away. A save that is running or pending disables
  // it.
  return (
    <Marco
      ocupada={abierta !== null || guardado.ocupado}
      acciones={
        <BotonAccion
          principal
          tono="violeta"
          activo={abierta !== null && abierta.id === undefined}
          disabled={guardado.ocupado || !comercial}
          onClick={() => leave(empezarNueva)}
        >
          Nueva oferta
        </BotonAccion>
      }
      busqueda={
        !abierta && (
          <CampoBusqueda
            data-control-size="search"
            style={{ flex: "1 1 220px", maxWidth: 360 }}
            aria-label="Buscar ofertas POS"
            placeholder="Buscar ofertas POS"
            value={consulta}
            onChange={({ target }) => setConsulta(target.value)}
            onClear={() => setConsulta("")}
          />
        )
      }
    >
      <PendienteComercial guardado={guardado} />
      {comercial && abierta && (
        <EditorOferta
          key={abierta.id ?? nuevas}
          oferta={abierta}
          guardado={guardado}
          onCancelar={() => setAbierta(null)}
        />
      )}
      {comercial && !abierta && (
        <Tabla
          etiqueta="Ofertas del punto de venta"
          columnas={columnas}
          filas={encontradas}
          vacia={
            ofertas.length === 0
              ? "No hay ofertas configuradas para POS."
              : "No hay ofertas que coincidan con la búsqueda."
          }
        />
      )}
    </Marco>
  );
}

/** As its editor was left; what the offer engine reads of it isn't for people. */
function paraEditar({ id, revision, parametros }: OfertaPos): OfertaAbierta {
  // The order matters: the values of a new offer come first, so a field that `parametros` lacks
  // still has one, then the stored values replace them. `id` and `revision` come last, so nothing
  // in `parametros` can take their place.
  return { ...ofertaPosNueva(serverNow()), ...parametros, id, revision };
}
