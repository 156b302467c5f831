/*
 * Renders the two sections that settle where a card is seen and by whom. `Visibilidad` ticks views
 * on the card. `Permisos` combines the role choice with a searchable list of people, whose ids are
 * kept on the card as text. Only the search text is local state; choices go through `cambiar`.
 */
import { type KeyboardEvent, useMemo, useState } from "react";
import type { TarjetaEnEdicion } from "#domain/kpi/constructores/tarjetaEnEdicion";
import type { UsuarioKpi } from "#domain/kpi/cuotas";
import { VISTAS_DE_CIFRAS, VISTAS_KPI } from "#domain/kpi/definiciones/presentacion";
import { nombreDePersona } from "#domain/kpi/lectura/personas";
import { aTexto, compararTextos, plegar } from "#domain/texto";
import { Campo } from "../../../ui/fields/Campo";
import { CampoCasilla } from "../../../ui/fields/CampoCasilla";
import { CampoBusqueda } from "../../../ui/toolbar";
import { QuienPuedeVerla } from "../camposDeTarjeta";
import styles from "../constructores.module.css";
import { Plegable, Seccion } from "../piezas";
import type { Edicion } from "../useConstructor";

export function Visibilidad({ copia, cambiar }: Edicion<TarjetaEnEdicion>) {
  // A view missing from `visible` counts as unticked. `cambiar` merges only the top level of the
  // card, so the other views must be spread in here or ticking one would erase them.
  return (
    <Seccion titulo="Visibilidad" ayuda="Selecciona las vistas donde podrá verse esta tarjeta.">
      <div className={styles.casillas}>
        {VISTAS_DE_CIFRAS.map((vista) => (
          <CampoCasilla
            key={vista}
            etiqueta={VISTAS_KPI[vista].nombre}
            value={copia.visible[vista] ?? false}
            onValueChange={(marcada) => cambiar({ visible: { ...copia.visible, [vista]: marcada } })}
          />
        ))}
        <CampoCasilla
          etiqueta="Ocultar en móvil"
          value={copia.hideOnMobile}
          onValueChange={(hideOnMobile) => cambiar({ hideOnMobile })}
        />
      </div>
    </Seccion>
  );
}

/**
 * Limits how many buttons are drawn, not who can be found: with 300 users an empty search shows
 * 120, but typing a name looks through all 300.
 */
const PERSONAS_A_LA_VEZ = 120;

export function Permisos({
  copia,
  cambiar,
  usuarios,
}: Edicion<TarjetaEnEdicion> & { usuarios: readonly UsuarioKpi[] }) {
  const { targetRole, specificUserIds } = copia;
  const [busqueda, setBusqueda] = useState("");
  // Sorts a copy, since `sort` reorders in place and the list belongs to the caller. The memo
  // spares sorting again at each key typed.
  const ordenados = useMemo(
    () => [...usuarios].sort((a, b) => compararTextos(nombreDePersona(a), nombreDePersona(b))),
    [usuarios],
  );
  const buscado = plegar(busqueda);
  // The list appears once a role is set, something is searched or somebody is already chosen;
  // otherwise the hint takes its place.
  const seEligen = targetRole !== "ALL" || buscado !== "" || specificUserIds.length > 0;
  // Both sides go through `plegar`, so they are compared in the same form. An empty search matches
  // everybody, as `includes("")` is true. The cut comes after the filter, or people beyond the
  // limit could not be found.
  const hallados = ordenados
    .filter((usuario) => plegar(`${aTexto(usuario.username)} ${nombreDePersona(usuario)}`).includes(buscado))
    .slice(0, PERSONAS_A_LA_VEZ);
  // Builds a new array both ways. Saving recognises an edited field by identity, so an array
  // changed in place would pass for untouched and the choice could be lost.
  const alternar = (id: string) =>
    cambiar({
      specificUserIds: specificUserIds.includes(id)
        ? specificUserIds.filter((uno) => uno !== id)
        : [...specificUserIds, id],
    });
  const alTeclear = (evento: KeyboardEvent) => {
    if (evento.key !== "Enter") return;
    // Comes before the checks below, so that Enter has no default effect, such as submitting a
    // form, even when nobody is found.
    evento.preventDefault();
    const [primero] = hallados;
    // Without a search the first match would simply be the first person in the list, so Enter does
    // nothing then.
    if (buscado === "" || !primero) return;
    // This is a toggle: Enter on somebody already chosen takes them off the card.
    alternar(aTexto(primero.id));
    setBusqueda("");
  };
  return (
    <Plegable titulo="Permisos por rol o usuario">
      <QuienPuedeVerla copia={copia} cambiar={cambiar} />
      <Campo etiqueta="Buscar usuarios específicos">
        {(control) => (
          <CampoBusqueda
            {...control}
            data-control-size="standard"
            placeholder="Buscar"
            value={busqueda}
            onChange={({ target }) => setBusqueda(target.value)}
            onClear={() => setBusqueda("")}
            onKeyDown={alTeclear}
          />
        )}
      </Campo>
      {seEligen ? (
        <div className={styles.chips}>
          {hallados.map((usuario) => {
            // Must be the same conversion as in `alTeclear`, because the chosen ids are compared
            // as strings.
            const id = aTexto(usuario.id);
            const elegido = specificUserIds.includes(id);
            return (
              <button
                key={id}
                type="button"
                data-control-size="compact"
                aria-pressed={elegido}
                onClick={() => alternar(id)}
              >
                {nombreDePersona(usuario) || id}
                {elegido && " ×"}
              </button>
            );
          })}
        </div>
      ) : (
        <p className={styles.ayuda}>Busca un usuario o cambia el rol para seleccionarlo.</p>
      )}
    </Plegable>
  );
}
