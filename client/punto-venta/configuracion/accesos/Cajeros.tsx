import { useState } from "react";
import type { CajeroPos } from "#domain/punto-venta/accesos";
import { type Columna, Tabla } from "../../../ui/lists/Tabla";
import { BotonAccion } from "../../../ui/toolbar";
import { useMostrador, usePos } from "../../caja/mostrador";
import { Marco } from "../Marco";
import { FormularioCajero } from "./FormularioCajero";
import { MensajeDeAccesos } from "./MensajeDeAccesos";
import { useAccesos } from "./useAccesos";
import { useGuardadoDeAccesos } from "./useGuardadoDeAccesos";

/** Who works at the tills: the cashiers, or the one that is edited. */
export function Cajeros() {
  const { currentUserId } = usePos().datos;
  const accesos = useAccesos();
  const { perfiles, cajeros, cargando } = accesos;
  const cajas = useMostrador((estado) => estado.registro?.cajas) ?? [];
  const [editado, setEditado] = useState<CajeroPos | null>(null);
  const guardado = useGuardadoDeAccesos(() => {
    accesos.releer();
    setEditado(null);
  });
  const { ocupado } = guardado;
  const primerPerfil = perfiles.find(({ activo }) => activo);
  const abrir = (cajero: CajeroPos) => {
    guardado.olvidar();
    setEditado(cajero);
  };

  const nombresDeCajas = ({ accesoPos }: CajeroPos) => {
    if (accesoPos?.todasCajas !== false) return "Todas";
    const nombres = accesoPos.cajas.map((id) => cajas.find((caja) => caja.id === id)?.nombre ?? id);
    return nombres.join(", ") || "Sin cajas";
  };
  const columnas: Columna<CajeroPos>[] = [
    { titulo: "Cajero", principal: true, celda: ({ displayName }) => displayName },
    { titulo: "Usuario", celda: ({ username }) => username },
    {
      titulo: "Perfil",
      celda: ({ roleId }) => perfiles.find(({ id }) => id === roleId)?.nombre ?? roleId,
    },
    { titulo: "Cajas", celda: nombresDeCajas },
    { titulo: "Acceso", celda: estadoDeAcceso },
    {
      titulo: "Acciones",
      acciones: true,
      celda: (cajero) => (
        <BotonAccion disabled={ocupado || cajero.id === currentUserId} onClick={() => abrir(cajero)}>
          {cajero.altaPosPendiente ? "Completar alta" : "Editar"}
        </BotonAccion>
      ),
    },
  ];

  return (
    <Marco
      ocupada={ocupado}
      acciones={
        <BotonAccion
          principal
          tono="violeta"
          activo={editado?.id === ""}
          disabled={ocupado || cargando || !primerPerfil}
          onClick={() => abrir(cajeroNuevo(primerPerfil?.id ?? ""))}
        >
          Nuevo cajero
        </BotonAccion>
      }
    >
      <MensajeDeAccesos guardado={guardado} accesos={accesos} />
      {editado ? (
        <FormularioCajero
          key={editado.id}
          cajero={editado}
          perfiles={perfiles}
          cajas={cajas}
          guardado={guardado}
          onCancelar={() => {
            guardado.olvidar();
            setEditado(null);
          }}
        />
      ) : (
        <Tabla
          etiqueta="Cajeros del punto de venta"
          columnas={columnas}
          filas={cajeros}
          vacia={cargando ? "Cargando accesos…" : "No hay cajeros configurados."}
        />
      )}
    </Marco>
  );
}

function estadoDeAcceso({ altaPosPendiente, activo, accesoPos }: CajeroPos): string {
  if (altaPosPendiente) return "Alta incompleta";
  return activo && accesoPos?.activo !== false ? "Activo" : "Desactivado";
}

function cajeroNuevo(roleId: string): CajeroPos {
  return {
    id: "",
    username: "",
    displayName: "",
    roleId,
    activo: true,
    altaPosPendiente: false,
    accesoPos: { activo: true, todasCajas: true, cajas: [] },
  };
}
