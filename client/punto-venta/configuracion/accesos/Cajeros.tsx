/*
 * Supplies what is particular to cashiers, namely columns, wording, rules and form, and leaves the
 * list, the opening and the saving to ListaDeAccesos. Profiles and cashiers come from the same
 * useAccesos, tills from the shared register state; both are needed to show names in the place of
 * ids.
 */
import type { CajeroPos } from "#domain/punto-venta/accesos";
import { Estado } from "../../../ui/lists/Estado";
import { useMostrador, usePos } from "../../caja/mostrador";
import { FormularioCajero } from "./FormularioCajero";
import { ListaDeAccesos } from "./ListaDeAccesos";
import { useAccesos } from "./useAccesos";

/** Who works at the tills. */
export function Cajeros() {
  const { currentUserId } = usePos().datos;
  const accesos = useAccesos();
  const { perfiles, cajeros } = accesos;
  const cajas = useMostrador((estado) => estado.registro?.cajas) ?? [];
  // New cashiers start with the first active profile. Without one the button for a new cashier is
  // disabled.
  const primerPerfil = perfiles.find(({ activo }) => activo);

  const nombresDeCajas = ({ accesoPos }: CajeroPos) => {
    // Only an explicit false restricts: a cashier without accesoPos is shown with all tills. A
    // till that is not in the register appears by its id, so ["c1", "c9"] may read "Norte, c9"; an
    // empty list reads "Sin cajas".
    if (accesoPos?.todasCajas !== false) return "Todas";
    const nombres = accesoPos.cajas.map((id) => cajas.find((caja) => caja.id === id)?.nombre ?? id);
    return nombres.join(", ") || "Sin cajas";
  };

  return (
    <ListaDeAccesos
      accesos={accesos}
      etiqueta="Cajeros del punto de venta"
      vacia="No hay cajeros configurados."
      filas={cajeros}
      columnas={[
        { titulo: "Cajero", principal: true, celda: ({ displayName }) => displayName },
        { titulo: "Usuario", celda: ({ username }) => username },
        {
          titulo: "Perfil",
          celda: ({ roleId }) => perfiles.find(({ id }) => id === roleId)?.nombre ?? roleId,
        },
        { titulo: "Cajas", celda: nombresDeCajas },
        { titulo: "Acceso", celda: (cajero) => <Estado estado={estadoDeAcceso(cajero)} /> },
      ]}
      editar={{
        texto: ({ altaPosPendiente }) => (altaPosPendiente ? "Completar alta" : "Editar"),
        // Nobody edits his own access from here.
        puede: ({ id }) => id !== currentUserId,
      }}
      crear={{
        texto: "Nuevo cajero",
        puede: primerPerfil !== undefined,
        nuevo: () => cajeroNuevo(primerPerfil?.id ?? ""),
      }}
      formulario={(cajero, acciones) => (
        <FormularioCajero key={cajero.id} cajero={cajero} perfiles={perfiles} cajas={cajas} {...acciones} />
      )}
    />
  );
}

/**
 * An unfinished sign-up comes before the switches. After it both have to be on, but a missing
 * accesoPos doesn't switch anything off: activo true without it gives "Activo".
 */
function estadoDeAcceso({ altaPosPendiente, activo, accesoPos }: CajeroPos): string {
  if (altaPosPendiente) return "Alta incompleta";
  return activo && accesoPos?.activo !== false ? "Activo" : "Desactivado";
}

/**
 * The empty id is what marks the cashier as new, for the list and for the form.
 */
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
