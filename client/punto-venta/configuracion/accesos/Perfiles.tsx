import { useState } from "react";
import type { PerfilPos } from "#domain/punto-venta/accesos";
import { usePermissions } from "../../../auth";
import { type Columna, Tabla } from "../../../ui/lists/Tabla";
import { BotonAccion } from "../../../ui/toolbar";
import { Marco } from "../Marco";
import { FormularioPerfil, perfilNuevo } from "./FormularioPerfil";
import { MensajeDeAccesos } from "./MensajeDeAccesos";
import { useAccesos } from "./useAccesos";
import { useGuardadoDeAccesos } from "./useGuardadoDeAccesos";

/** What cashiers may do: the profiles, or the one that is edited. */
export function Perfiles() {
  const { has } = usePermissions();
  const accesos = useAccesos();
  const { perfiles, cajeros, cargando } = accesos;
  const [editado, setEditado] = useState<PerfilPos | null>(null);
  const guardado = useGuardadoDeAccesos(() => {
    accesos.releer();
    setEditado(null);
  });
  const { ocupado } = guardado;
  const abrir = (perfil: PerfilPos) => {
    guardado.olvidar();
    setEditado(perfil);
  };

  const columnas: Columna<PerfilPos>[] = [
    { titulo: "Perfil", principal: true, celda: ({ nombre }) => nombre },
    { titulo: "Descripción", celda: ({ descripcion }) => descripcion || "—" },
    { titulo: "Estado", celda: ({ activo }) => (activo ? "Activo" : "Inactivo") },
    { titulo: "Permisos", celda: ({ permissions }) => permissions.length },
    { titulo: "Cajeros", celda: ({ id }) => cajeros.filter(({ roleId }) => roleId === id).length },
    {
      titulo: "Acciones",
      acciones: true,
      celda: (perfil) => (
        <BotonAccion disabled={ocupado || !perfil.permissions.every(has)} onClick={() => abrir(perfil)}>
          Editar perfil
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
          disabled={ocupado || cargando}
          onClick={() => abrir(perfilNuevo(has))}
        >
          Nuevo perfil
        </BotonAccion>
      }
    >
      <MensajeDeAccesos guardado={guardado} accesos={accesos} />
      {editado ? (
        <FormularioPerfil
          key={editado.id}
          perfil={editado}
          guardado={guardado}
          onCancelar={() => {
            guardado.olvidar();
            setEditado(null);
          }}
        />
      ) : (
        <Tabla
          etiqueta="Perfiles del punto de venta"
          columnas={columnas}
          filas={perfiles}
          vacia={cargando ? "Cargando accesos…" : "No hay perfiles POS configurados."}
        />
      )}
    </Marco>
  );
}
