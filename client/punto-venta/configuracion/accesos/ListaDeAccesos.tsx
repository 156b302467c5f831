/*
 * Switches between a table of entries and the form for one of them, for whichever kind of access
 * the caller describes. Opening sets the entry and forgets the outcome of the previous save; the
 * form receives the saving object and a way to cancel. The callback given to useGuardadoDeAccesos
 * reads the list again and returns to the table.
 */
import { Fragment, type ReactNode, useState } from "react";
import { type Columna, Tabla } from "../../../ui/lists/Tabla";
import { BotonAccion } from "../../../ui/toolbar";
import { leave } from "../../../ui/unsavedWork";
import { Marco } from "../Marco";
import { MensajeDeAccesos } from "./MensajeDeAccesos";
import type { AccesosPos } from "./useAccesos";
import { type GuardadoDeAccesos, useGuardadoDeAccesos } from "./useGuardadoDeAccesos";

/** Cashiers or profiles: all of them, or the form of the one that is edited. A new one has no id yet. */
export function ListaDeAccesos<Acceso extends { id: string }>({
  accesos,
  etiqueta,
  vacia,
  filas,
  columnas,
  editar,
  crear,
  formulario,
}: {
  accesos: AccesosPos;
  etiqueta: string;
  /** What stands in the place of an empty list. */
  vacia: string;
  filas: readonly Acceso[];
  columnas: readonly Columna<Acceso>[];
  editar: { texto: (acceso: Acceso) => string; puede: (acceso: Acceso) => boolean };
  /**
   * Leaving out puede allows creating; only false forbids it.
   */
  crear: { texto: string; puede?: boolean; nuevo: () => Acceso };
  formulario: (
    editado: Acceso,
    acciones: { guardado: GuardadoDeAccesos; onCancelar: () => void },
  ) => ReactNode;
}) {
  // Null shows the table.
  const [editado, setEditado] = useState<Acceso | null>(null);
  // Closes with setEditado and not with abrir, which would call olvidar on the save as well.
  const guardado = useGuardadoDeAccesos(() => {
    accesos.releer();
    setEditado(null);
  });
  const { ocupado } = guardado;
  // Counts openings and serves as the key of the form. The id would not do: two new entries in a
  // row both have "", and the second would keep what was typed into the first.
  const [aperturas, setAperturas] = useState(0);
  // Also closes the form, when given null. The button for a new entry goes through leave first,
  // because it can be pressed while a form with unsaved work is open.
  const abrir = (acceso: Acceso | null) => {
    guardado.olvidar();
    setEditado(acceso);
    setAperturas(aperturas + 1);
  };
  return (
    <Marco
      ocupada={ocupado}
      acciones={
        <BotonAccion
          principal
          tono="violeta"
          activo={editado?.id === ""}
          disabled={ocupado || accesos.cargando || crear.puede === false}
          onClick={() => leave(() => abrir(crear.nuevo()))}
        >
          {crear.texto}
        </BotonAccion>
      }
    >
      <MensajeDeAccesos guardado={guardado} accesos={accesos} />
      {editado ? (
        // Each begins anew, also a new one in the place of another.
        <Fragment key={aperturas}>
          {formulario(editado, { guardado, onCancelar: () => abrir(null) })}
        </Fragment>
      ) : (
        <Tabla
          etiqueta={etiqueta}
          columnas={[
            ...columnas,
            {
              titulo: "Acciones",
              acciones: true,
              // No leave is needed here, since the table is shown only when no form is open.
              celda: (acceso) => (
                <BotonAccion disabled={ocupado || !editar.puede(acceso)} onClick={() => abrir(acceso)}>
                  {editar.texto(acceso)}
                </BotonAccion>
              ),
            },
          ]}
          filas={filas}
          vacia={accesos.cargando ? "Cargando accesos…" : vacia}
        />
      )}
    </Marco>
  );
}
