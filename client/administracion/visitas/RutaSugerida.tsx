/*
 * Shows today's suggested route as a table with one row per visit, in the order in which
 * displayedRoute arrives. Route, clients and staff all come from the office connection, and
 * nothing is sorted here. The one piece of local state is whether the planning form is open: the
 * button that opens it needs the permission visitas:crear, and the form closes through alCerrar.
 * Opening the whole route on the map and locating a single client are passed on to handlers of the
 * same connection.
 */
import { CalendarPlus, MapPin, Navigation } from "lucide-react";
import { useMemo, useState } from "react";
import type { VisitaSugerida } from "#domain/visitas/rutaSugerida";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { usePermissions } from "../../auth";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { BotonAccion, BotonIcono } from "../../ui/toolbar";
import { Marco } from "../Marco";
import { PlanearRuta } from "./PlanearRuta";

const useDatos = () =>
  useOficina(
    "displayedRoute",
    "porLlegar",
    "handleOpenMapsRoute",
    "onViewLocation",
    "clientes",
    "adminUsers",
  );

/**
 * The id is filled in from cliente_id where the rows are made, so two visits to one client would
 * share an id.
 */
type Fila = VisitaSugerida & { id: string };

const POR_VEZ = 60;

/** Whom to visit today: who has waited longest comes first. */
export default function RutaSugerida() {
  const props = useDatos();
  const { displayedRoute, porLlegar, handleOpenMapsRoute, onViewLocation, clientes, adminUsers } = props;
  const { has } = usePermissions();
  const [planeando, setPlaneando] = useState(false);
  // As he is called now, which may not be how his clients' records call him.
  const vendedores = useMemo(() => {
    const nombres = new Map(adminUsers.map(({ id, displayName }) => [id, displayName]));
    // Keyed by client id. A client whose seller isn't among adminUsers gets undefined, and the
    // Vendedor cell then falls back on the name written in the visit itself.
    return new Map(clientes.map(({ id, vendedor_id = "" }) => [id, nombres.get(vendedor_id)]));
  }, [clientes, adminUsers]);
  const columnas: Columna<Fila>[] = [
    { titulo: "Cliente", principal: true, celda: ({ cliente }) => cliente },
    { titulo: "Motivo", sola: true, celda: ({ motivo }) => motivo },
    { titulo: "Vendedor", celda: ({ vendedor, cliente_id }) => vendedores.get(cliente_id) || vendedor },
    { titulo: "Canal", sola: true, celda: ({ canal }) => canal },
    { titulo: "Ciudad", sola: true, celda: ({ ciudad }) => ciudad },
    {
      titulo: "Acciones",
      acciones: true,
      celda: ({ cliente, cliente_id: codigo }) => (
        <BotonIcono etiquetaAccesible={`Ver ${cliente} en el mapa`} onClick={() => onViewLocation(codigo)}>
          <MapPin size={15} aria-hidden />
        </BotonIcono>
      ),
    },
  ];
  // An empty table can mean two things. While porLlegar.clientes is set the clients are still
  // awaited and the table says so; only afterwards does it state that there is nobody to visit.
  // The map button is disabled for an empty route, so its handler isn't called from here without a
  // stop.
  return (
    <Marco
      formulario={
        planeando && (
          <PlanearRuta {...props} sinPersonas={porLlegar.personas} alCerrar={() => setPlaneando(false)} />
        )
      }
      modulo="GESTOR_RUTAS"
      titulo="Por visitar"
      subtitulo="La ruta que conviene hoy"
      subtituloCorto="La ruta de hoy"
      acciones={
        has("visitas:crear") && (
          <BotonAccion
            principal
            tono="azul"
            icono={<CalendarPlus size={15} />}
            onClick={() => setPlaneando(true)}
          >
            Planear ruta
          </BotonAccion>
        )
      }
      otrasAcciones={
        <BotonAccion
          icono={<Navigation size={15} />}
          disabled={displayedRoute.length === 0}
          onClick={handleOpenMapsRoute}
        >
          Abrir en el mapa
        </BotonAccion>
      }
    >
      <Tabla
        etiqueta="Ruta sugerida"
        columnas={columnas}
        filas={displayedRoute.map((visita) => ({ ...visita, id: visita.cliente_id }))}
        tramo={POR_VEZ}
        vacia={porLlegar.clientes ? <PorLlegar lista="los clientes" /> : "Hoy no hay a quién visitar."}
      />
    </Marco>
  );
}
