/*
 * Draws a switch for each permission of the catalogue, by group, and narrows them by a search. The
 * catalogue is split once into permissions that open a screen and those that don't yet, and the
 * second kind goes into a part that folds. The component keeps no choice of its own: elegidos
 * comes in, alCambiar reports each switch, and the parent's next render shows the result.
 */
import { useDeferredValue } from "react";
import { PERMISSION_CATALOG, type PermissionDefinition } from "#domain/permisos/catalogo";
import { nombreDePermiso, porQueNoSirve } from "#domain/permisos/modulos";
import { FULL_ACCESS, vieneCon } from "#domain/permisos/permisos";
import { PERMISOS_SIN_PANTALLA } from "#domain/permisos/sinPantalla";
import { contienePalabras, palabrasDeBusqueda, plegar } from "#domain/texto";
import { usePermissions } from "../../auth";
import { Interruptor } from "../../ui/fields/Interruptor";
import { PERMISSION_GROUP_ICONS } from "../../ui/icons/PermissionGroupIcons";
import styles from "./personas.module.css";

interface Grupo {
  grupo: string;
  permisos: readonly PermissionDefinition[];
}

/** In the catalogue's order. */
function agrupar(permisos: readonly PermissionDefinition[]): Grupo[] {
  // A Set keeps the order of first appearance, so groups come as the catalogue first names them,
  // even if their members are scattered: permissions of groups A, B, A give A with two and B with
  // one.
  return [...new Set(permisos.map(({ group }) => group))].map((grupo) => ({
    grupo,
    permisos: permisos.filter(({ group }) => group === grupo),
  }));
}

const abreAlgo = ({ id }: PermissionDefinition) => !PERMISOS_SIN_PANTALLA.includes(id);
/**
 * Made once, when the module loads, as the catalogue doesn't depend on the role. A group with
 * permissions of both kinds appears in both lists, each time with its own count.
 */
const CON_PANTALLA = agrupar(PERMISSION_CATALOG.filter(abreAlgo));
const SIN_PANTALLA = agrupar(PERMISSION_CATALOG.filter((permiso) => !abreAlgo(permiso)));

interface Props {
  consulta: string;
  /** What the role lists. */
  elegidos: readonly string[];
  /** Its people work in the modules of the office: sellers and delivery persons have other screens. */
  deOficina: boolean;
  /** What it has had: whoever can't give it may still take it. */
  quitables: ReadonlySet<string>;
  alCambiar: (id: string, dado: boolean) => void;
}

/** All that a role may do, and what comes along with it. */
export function PermisosDeRol({ consulta, ...permisos }: Props) {
  // The deferred text lets typing stay quick while the many switches are drawn a moment later.
  const palabras = palabrasDeBusqueda(useDeferredValue(consulta));
  // The group's name is searched together with the label, so a word from the group finds all of
  // its permissions. Both lists are kept, as the heading counts the whole group: with two found of
  // five, of which the role has three, it says 3 de 5 above two switches.
  const hallar = (grupos: readonly Grupo[]) =>
    grupos
      .map(({ grupo, permisos: todos }) => ({
        grupo,
        todos,
        hallados: todos.filter(({ label }) => contienePalabras(plegar(`${grupo} ${label}`), palabras)),
      }))
      .filter(({ hallados }) => hallados.length > 0);
  const sinPantalla = hallar(SIN_PANTALLA);
  const dibujar = (hallado: ReturnType<typeof hallar>[number]) => (
    <GrupoDePermisos key={hallado.grupo} {...hallado} {...permisos} />
  );
  return (
    <>
      {permisos.elegidos.includes(FULL_ACCESS) && (
        <p className={styles.nota}>Con «{nombreDePermiso(FULL_ACCESS)}» puede todo.</p>
      )}
      <div className={styles.grupos}>{hallar(CON_PANTALLA).map(dibujar)}</div>
      {sinPantalla.length > 0 && (
        // Another search opens or closes it anew.
        <details key={palabras.length > 0 ? "buscando" : "todos"} open={palabras.length > 0}>
          <summary className={styles.sinPantalla}>Aún sin pantalla</summary>
          <p className={styles.nota}>
            Estos permisos todavía no abren nada. Los que enciendas quedan guardados para cuando lo hagan.
          </p>
          <div className={styles.grupos}>{sinPantalla.map(dibujar)}</div>
        </details>
      )}
    </>
  );
}

function GrupoDePermisos({
  grupo,
  todos,
  hallados,
  elegidos,
  deOficina,
  quitables,
  alCambiar,
}: Omit<Props, "consulta"> & {
  grupo: string;
  todos: readonly PermissionDefinition[];
  hallados: readonly PermissionDefinition[];
}) {
  // What the signed-in user may do. What the role may do is in elegidos; the two must not be mixed
  // up below.
  const { has } = usePermissions();
  // A permission counts as held when the role lists it or when another one on the list brings it
  // along.
  const tiene = (id: string) => elegidos.includes(id) || vieneCon(id, elegidos) !== "";
  return (
    <section className={styles.grupo} aria-label={grupo}>
      <h3>
        <Icono permiso={todos[0]} />
        {grupo}
        <small>
          {todos.filter(({ id }) => tiene(id)).length} de {todos.length}
        </small>
      </h3>
      {hallados.map((permiso) => {
        const { id, label, icon } = permiso;
        // The permission that brings this one, or empty if none does. With an origin the switch is
        // on and locked, since switching it off would change nothing while the other remains.
        const origen = vieneCon(id, elegidos);
        // Asked only for office roles, and only for what they hold. A reason why it is of no use
        // goes before the note on where it comes from.
        const motivo = deOficina && tiene(id) ? porQueNoSirve(id, elegidos) : "";
        return (
          <Interruptor
            key={id}
            etiqueta={label}
            nota={motivo || notaDe(origen)}
            // Where they differ, each has its own.
            icono={todos.some((otro) => otro.icon !== icon) && <Icono permiso={permiso} />}
            value={tiene(id)}
            // Nobody gives away what he doesn't have; taking it he may.
            disabled={origen !== "" || (!has(id) && !quitables.has(id))}
            onValueChange={(dado) => alCambiar(id, dado)}
          />
        );
      })}
    </section>
  );
}

/**
 * No origin gives no note, and neither does full access.
 */
function notaDe(origen: string): string | undefined {
  // What comes with everything is said once, above.
  return origen !== "" && origen !== FULL_ACCESS ? `Viene con «${nombreDePermiso(origen)}».` : undefined;
}

function Icono({ permiso }: { permiso: PermissionDefinition | undefined }) {
  // The shield stands in when the group has no first permission or the permission names no icon.
  const Dibujo = PERMISSION_GROUP_ICONS[permiso?.icon ?? "Shield"];
  return <Dibujo size={16} aria-hidden />;
}
