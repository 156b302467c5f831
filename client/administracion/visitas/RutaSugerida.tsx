import { MapPin, Navigation } from "lucide-react";
import type { VisitaSugerida } from "#domain/visitas/rutaSugerida";
import type { PropsAdministracion } from "../../app/modulos";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { BotonAccion, BotonIcono } from "../../ui/toolbar";
import { Marco } from "../Marco";

type Props = Pick<PropsAdministracion, "displayedRoute" | "handleOpenMapsRoute" | "onViewLocation">;

type Fila = VisitaSugerida & { id: string };

const POR_VEZ = 60;

/** Whom to visit today: who has waited longest comes first. */
export default function RutaSugerida({ displayedRoute, handleOpenMapsRoute, onViewLocation }: Props) {
  const columnas: Columna<Fila>[] = [
    { titulo: "Cliente", principal: true, celda: ({ cliente }) => cliente },
    { titulo: "Motivo", celda: ({ motivo }) => motivo },
    { titulo: "Vendedor", celda: ({ vendedor }) => vendedor },
    { titulo: "Canal", celda: ({ canal }) => canal },
    { titulo: "Ciudad", celda: ({ ciudad }) => ciudad },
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
  return (
    <Marco
      modulo="GESTOR_RUTAS"
      titulo="Por visitar"
      subtitulo="La ruta que conviene hoy"
      acciones={
        <BotonAccion
          principal
          tono="azul"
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
        vacia="Hoy no hay a quién visitar."
      />
    </Marco>
  );
}
