/*
 * Edits a register as a draft that the parent owns: the sections share one `parte`, and their
 * changes go up through `onChange` and come back as `value`. On submit, `enviar` has the draft
 * checked first, and only one without a finding reaches `onSubmit`. The section ids tie the rest
 * together, since the menu, the help and the jump to a finding all rely on the ids under which the
 * sections register their refs.
 */
import { Info } from "lucide-react";
import { useMemo, useState } from "react";
import type { ConfiguracionCaja } from "#domain/punto-venta/caja";
import { compararTextos } from "#domain/texto";
import { Formulario, MenuSecciones, useSecciones } from "../../../ui/forms/Formulario";
import { Datos } from "../../../ui/lists/Datos";
import { showWarning } from "../../../ui/notifier";
import { BotonAccion, BotonIcono } from "../../../ui/toolbar";
import { useUnsavedWork } from "../../../ui/unsavedWork";
import { ventaBloqueada } from "../../caja/estado";
import { useMostrador, usePos } from "../../caja/mostrador";
import { categoriaDe } from "../../catalogo/surtido";
import styles from "../configuracion.module.css";
import type { CajaEditada } from "../pestanas";
import { ayudaConfiguracionCaja, type SeccionCaja, seccionesConfiguracionCaja } from "./ayuda";
import { revisarCaja } from "./revision";
import { SeccionControl } from "./SeccionControl";
import { SeccionImpresion, SeccionMetas, SeccionPagos } from "./SeccionesMenores";
import { SeccionGeneral } from "./SeccionGeneral";
import { SeccionVentas } from "./SeccionVentas";

/** What each part of the form gets: the register, and how one of its options is changed. */
export interface ParteDeCaja {
  caja: CajaEditada;
  /**
   * Merges at the top level only. Whoever passes `configuracion` replaces it whole, so it must
   * carry the sections that should survive.
   */
  cambiar: (cambios: Partial<CajaEditada>) => void;
  /** The other options of a section stay as they are. */
  cambiarSeccion: <Seccion extends Exclude<keyof ConfiguracionCaja, "version">>(
    seccion: Seccion,
    cambios: Partial<ConfiguracionCaja[Seccion]>,
  ) => void;
}

interface Props {
  /** As it was when the form was opened. */
  original: CajaEditada;
  /**
   * The current draft. It must be the very object given as `original` until something is changed,
   * because the two are compared by identity.
   */
  value: CajaEditada;
  onChange: (caja: CajaEditada) => void;
  onSubmit: () => void;
  onCancel: () => void;
  editando: boolean;
}

/** Sets up a register. Nothing of it counts before the server has confirmed it. */
export function CajaConfigForm({ original, value, onChange, onSubmit, onCancel, editando }: Props) {
  const { catalogo } = usePos().datos;
  // While this holds, the state button is disabled and the form is detained, whatever the draft
  // contains.
  const bloqueada = useMostrador(ventaBloqueada);
  const guardando = useMostrador((estado) => estado.confirmando);
  const enLinea = useMostrador((estado) => estado.enLinea);
  const secciones = useSecciones(seccionesConfiguracionCaja);
  const [conAyuda, setConAyuda] = useState(false);
  // Every change builds a new object, so typing a name and then restoring it still counts as
  // unsaved work. When nothing was touched, false is passed instead of the draft.
  useUnsavedWork(value !== original && value);
  // Products in categories B, A, B and one with an empty category give A and B: the set removes
  // repeats and the filter drops the blank before sorting.
  const categorias = useMemo(
    () => [...new Set(catalogo.map(categoriaDe))].filter(Boolean).sort(compararTextos),
    [catalogo],
  );
  const parte: ParteDeCaja = {
    caja: value,
    // Both functions start from the `value` of this render. Two calls in one event would start
    // from the same draft, and the second would undo the first, so related changes belong in a
    // single call.
    cambiar: (cambios) => onChange({ ...value, ...cambios }),
    cambiarSeccion(seccion, cambios) {
      // The assignment below writes to this copy. Writing to `value.configuracion` would also
      // alter `original` as long as both share that object, and Cancel would have nothing clean to
      // go back to.
      const configuracion = { ...value.configuracion };
      configuracion[seccion] = { ...configuracion[seccion], ...cambios };
      onChange({ ...value, configuracion });
    },
  };

  function enviar() {
    // The finding names its section as well as its message, so the form can move to the place
    // before the warning appears. A falsy result means there is nothing to object to.
    const falla = revisarCaja(value);
    if (!falla) return onSubmit();
    secciones.ir(falla.seccion);
    showWarning(falla.mensaje);
  }

  return (
    <Formulario
      id="pos-configuracion-caja"
      titulo={editando ? "Configurar caja" : "Nueva caja"}
      cabeza={
        <>
          <BotonAccion
            tono={value.activa ? "verde" : "neutro"}
            activo={value.activa}
            aria-label="Estado de la caja"
            disabled={bloqueada}
            onClick={() => parte.cambiar({ activa: !value.activa })}
          >
            {value.activa ? "Activa" : "Inactiva"}
          </BotonAccion>
          <BotonIcono
            etiquetaAccesible="Información de las opciones de configuración"
            title="Información de esta sección"
            tono="violeta"
            activo={conAyuda}
            aria-expanded={conAyuda}
            onClick={() => {
              // The help shows `secciones.actual`, so the current section is brought up to date
              // before it opens. Closing the help needs no such step.
              if (!conAyuda) secciones.marcarLaVisible();
              setConAyuda(!conAyuda);
            }}
          >
            <Info size={16} aria-hidden />
          </BotonIcono>
          <MenuSecciones etiquetaAccesible="Secciones de configuración de caja" secciones={secciones} />
          {conAyuda && <Ayuda seccion={secciones.actual} />}
        </>
      }
      detenido={bloqueada}
      enviable={enLinea}
      guardando={guardando}
      // The server looks at every number; a form that refuses one out of sight would only seem dead.
      sinValidar
      onEnviar={enviar}
      onCancelar={onCancel}
    >
      <SeccionGeneral ref={secciones.en("GENERAL")} {...parte} />
      <SeccionVentas ref={secciones.en("VENTAS")} {...parte} categorias={categorias} />
      <SeccionPagos ref={secciones.en("PAGOS")} {...parte} />
      <SeccionControl ref={secciones.en("CONTROL")} {...parte} />
      <SeccionMetas ref={secciones.en("METAS")} {...parte} />
      <SeccionImpresion ref={secciones.en("IMPRESION")} {...parte} />
    </Formulario>
  );
}

/** In the head of the form, which stays in sight however far down one reads. */
function Ayuda({ seccion }: { seccion: SeccionCaja }) {
  return (
    <aside className={styles.ayuda}>
      <h3>{seccionesConfiguracionCaja.find(({ id }) => id === seccion)?.etiqueta}</h3>
      <Datos datos={ayudaConfiguracionCaja[seccion]} />
    </aside>
  );
}
