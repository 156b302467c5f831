/*
 * Lists the profiles of the counter and lets them be edited or created, leaving table and form
 * handling to `ListaDeAccesos`. Profiles and cashiers come from the same `useAccesos` result, so
 * the number of cashiers per profile is counted here by matching `roleId`.
 */
import { usePermissions } from "../../../auth";
import { Estado } from "../../../ui/lists/Estado";
import { FormularioPerfil, perfilNuevo } from "./FormularioPerfil";
import { ListaDeAccesos } from "./ListaDeAccesos";
import { useAccesos } from "./useAccesos";

/** What cashiers may do. */
export function Perfiles() {
  // The edit test passes when the viewer holds each permission of the profile, so a profile
  // without permissions passes for everybody. `has` is handed to `every` bare and must work
  // without `this`.
  const permisos = usePermissions();
  const accesos = useAccesos();
  const { perfiles, cajeros } = accesos;
  return (
    <ListaDeAccesos
      accesos={accesos}
      etiqueta="Perfiles del punto de venta"
      vacia="No hay perfiles POS configurados."
      filas={perfiles}
      columnas={[
        { titulo: "Perfil", principal: true, celda: ({ nombre }) => nombre },
        { titulo: "Descripción", celda: ({ descripcion }) => descripcion || "—" },
        { titulo: "Estado", celda: ({ activo }) => <Estado estado={activo ? "Activo" : "Inactivo"} /> },
        { titulo: "Permisos", celda: ({ permissions }) => permissions.length },
        { titulo: "Cajeros", celda: ({ id }) => cajeros.filter(({ roleId }) => roleId === id).length },
      ]}
      editar={{ texto: () => "Editar perfil", puede: ({ permissions }) => permissions.every(permisos.has) }}
      crear={{ texto: "Nuevo perfil", nuevo: () => perfilNuevo(permisos) }}
      formulario={(perfil, acciones) => <FormularioPerfil key={perfil.id} perfil={perfil} {...acciones} />}
    />
  );
}
