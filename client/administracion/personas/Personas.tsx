/*
 * Lists the people and the roles in two tabs with one search, and opens the forms that change
 * them. What is open is held in a single state, so that there is never more than one form; each
 * form gets cerrar to clear it. The data comes from the shared office state, and the tables are
 * computed from it on every render. What the signed-in user may do decides which buttons he sees,
 * and how far he reaches decides whose row he may act on.
 */
import { KeyRound, Plus, UserRoundPlus } from "lucide-react";
import { useDeferredValue, useState } from "react";
import { alcanzaRol, puedeCambiarA } from "#domain/permisos/concesion";
import { FULL_ACCESS } from "#domain/permisos/permisos";
import type { Rol } from "#domain/permisos/roles";
import { contienePalabras, palabrasDeBusqueda, plegar } from "#domain/texto";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import type { UsuarioBase } from "../../app/estado/registros";
import { usePermissions } from "../../auth";
import { Estado } from "../../ui/lists/Estado";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { BotonAccion, Buscador, MenuTexto } from "../../ui/toolbar";
import { Marco } from "../Marco";
import { FormularioPersona } from "./FormularioPersona";
import { FormularioRol } from "./FormularioRol";
import { NuevaClave } from "./NuevaClave";

const useDatos = () => useOficina("adminUsers", "porLlegar", "roles", "currentUser");

/**
 * What is open, with what it works on. A null person or role means a new one, while a password
 * always needs somebody who exists.
 */
type Abierto =
  | { forma: "PERSONA"; persona: UsuarioBase | null }
  | { forma: "CLAVE"; persona: UsuarioBase }
  | { forma: "ROL"; rol: Rol | null };

/**
 * How many people the table takes at a time; the roles are given to their table without such a
 * limit.
 */
const POR_VEZ = 60;

/** Who works here, and what each kind of work may do. */
export default function Personas() {
  const { adminUsers, porLlegar, roles, currentUser } = useDatos();
  const { has, hasAny } = usePermissions();
  // Holds the id of one of the two options in the menu below; anything other than personas shows
  // the roles.
  const [pestana, setPestana] = useState("personas");
  const [abierto, setAbierto] = useState<Abierto | null>(null);
  const [texto, setTexto] = useState("");
  // These words are also the key of the people's table: another search mounts it anew, so it
  // starts again from its first stretch instead of keeping the state of the last search.
  const palabras = palabrasDeBusqueda(useDeferredValue(texto));
  const cerrar = () => setAbierto(null);

  // Null when the role isn't in the list, because it is gone or hasn't arrived. The name then
  // falls back to the bare id, so that the cell isn't empty.
  const rolDe = (id: string) => roles.find((rol) => rol.id === id) ?? null;
  const nombreDeRol = (id: string) => rolDe(id)?.nombre ?? id;
  // The signed-in user as the one who grants. An empty object takes the place of a role that isn't
  // found, so the checks receive an object in any case.
  const quien = { usuario: currentUser, roleId: currentUser.roleId, rol: rolDe(currentUser.roleId) ?? {} };
  // Whoever works here is known before all others: alone he isn't the list.
  const personas = (porLlegar.personas ? [] : adminUsers).filter(({ displayName, username, roleId }) =>
    contienePalabras(plegar([displayName, username, nombreDeRol(roleId)].join(" ")), palabras),
  );
  // Roles are searched by name alone; people also by their sign-in name and by the name of their
  // role, so that searching for a role finds those who have it.
  const hallados = roles.filter(({ nombre }) => contienePalabras(plegar(nombre), palabras));
  return (
    <Marco
      formulario={formulario()}
      modulo="USUARIOS"
      titulo="Personas y roles"
      subtitulo="Quién entra al sistema y qué puede hacer"
      subtituloCorto="Quién entra"
      acciones={
        has("usuarios:crear") && (
          <BotonAccion
            principal
            tono="azul"
            icono={<UserRoundPlus size={15} />}
            onClick={() => setAbierto({ forma: "PERSONA", persona: null })}
          >
            Nueva persona
          </BotonAccion>
        )
      }
      otrasAcciones={
        has("roles:crear") && (
          <BotonAccion icono={<Plus size={15} />} onClick={() => setAbierto({ forma: "ROL", rol: null })}>
            Nuevo rol
          </BotonAccion>
        )
      }
      busqueda={
        <Buscador
          value={texto}
          onChange={({ target }) => setTexto(target.value)}
          onClear={() => setTexto("")}
        />
      }
      pestanas={
        <MenuTexto
          etiquetaAccesible="Personas o roles"
          opciones={[
            {
              id: "personas",
              etiqueta: "Personas",
              contador: porLlegar.personas ? undefined : personas.length,
            },
            { id: "roles", etiqueta: "Roles", contador: hallados.length },
          ]}
          valorActivo={pestana}
          alSeleccionar={setPestana}
        />
      }
    >
      {pestana === "personas" ? (
        <Tabla
          key={palabras.join(" ")}
          etiqueta="Personas"
          columnas={columnasDePersonas()}
          filas={personas}
          tramo={POR_VEZ}
          vacia={porLlegar.personas ? <PorLlegar lista="las personas" /> : "Nadie coincide con la búsqueda."}
        />
      ) : (
        <Tabla
          etiqueta="Roles"
          columnas={columnasDeRoles()}
          filas={hallados}
          vacia="Ningún rol coincide con la búsqueda."
        />
      )}
      {abierto?.forma === "CLAVE" && (
        <NuevaClave
          persona={abierto.persona}
          propia={abierto.persona.id === currentUser.id}
          alCerrar={cerrar}
        />
      )}
    </Marco>
  );

  // Chooses the form that Marco shows. As a function declaration it can be called in the markup
  // above it.
  function formulario() {
    switch (abierto?.forma) {
      case "PERSONA":
        return <FormularioPersona persona={abierto.persona} quien={quien} roles={roles} alCerrar={cerrar} />;
      case "ROL":
        // Gets all the people, not those left by the search: what the form offers after a save
        // must not depend on what was typed in the list.
        return <FormularioRol rol={abierto.rol} roles={roles} personas={adminUsers} alCerrar={cerrar} />;
      // Nothing open, and also the password, which is a dialog drawn inside Marco and leaves the
      // list in its place.
      default:
        return null;
    }
  }

  function columnasDePersonas(): Columna<UsuarioBase>[] {
    return [
      { titulo: "Persona", principal: true, celda: ({ displayName }) => displayName },
      { titulo: "Usuario", celda: ({ username }) => username },
      { titulo: "Rol", celda: ({ roleId }) => nombreDeRol(roleId) },
      {
        titulo: "Ingreso",
        sola: true,
        // Just an explicit false means switched off; a person without the flag may sign in.
        celda: ({ activo }) => <Estado estado={activo === false ? "Desactivado" : "Activo"} />,
      },
      {
        titulo: "Acciones",
        acciones: true,
        // The reach is checked only for a user who has at least one of the two rights. One with
        // neither gets an empty cell, rather than a reason for buttons that he wouldn't have
        // anyway. Past the check, each button still needs its own right.
        celda: (persona) =>
          hasAny(["usuarios:resetear_password", "usuarios:editar"]) &&
          !puedeCambiarA(quien, persona, rolDe(persona.roleId)) ? (
            "Puede hacer más que tú"
          ) : (
            <>
              {has("usuarios:resetear_password") && (
                <BotonAccion
                  icono={<KeyRound size={14} />}
                  aria-label={`Cambiar la contraseña de ${persona.displayName}`}
                  onClick={() => setAbierto({ forma: "CLAVE", persona })}
                >
                  Contraseña
                </BotonAccion>
              )}
              {has("usuarios:editar") && (
                <BotonAccion
                  aria-label={`Editar a ${persona.displayName}`}
                  onClick={() => setAbierto({ forma: "PERSONA", persona })}
                >
                  Editar
                </BotonAccion>
              )}
            </>
          ),
      },
    ];
  }

  function columnasDeRoles(): Columna<Rol>[] {
    // Counted in one pass instead of going through the people for each role. It counts everybody
    // in adminUsers, whatever the search: three people with the roles jefa, vendedor and vendedor
    // give 1 and 2, and a role that nobody has shows 0.
    const gente = new Map<string, number>();
    for (const { roleId } of adminUsers) gente.set(roleId, (gente.get(roleId) ?? 0) + 1);
    return [
      { titulo: "Rol", principal: true, celda: ({ nombre }) => nombre },
      { titulo: "Personas", derecha: true, celda: ({ id }) => gente.get(id) ?? 0 },
      { titulo: "Permisos", derecha: true, celda: cuantosPermisos },
      {
        titulo: "Acciones",
        acciones: true,
        celda: (rol) => {
          // Decides only the word on the button. FormularioRol makes the same two checks again and
          // holds its fields without them, so a role out of reach can still be looked at; if one
          // changes, the other must follow.
          const cambia = has("roles:editar") && alcanzaRol(has, rol);
          // The counter's profiles hold more than permissions, and are kept there.
          if (rol.tipo === "POS") return "Se edita en Punto de venta";
          return (
            <BotonAccion
              aria-label={`${cambia ? "Editar" : "Ver"} el rol ${rol.nombre}`}
              onClick={() => setAbierto({ forma: "ROL", rol })}
            >
              {cambia ? "Editar" : "Ver"}
            </BotonAccion>
          );
        },
      },
    ];
  }
}

/** One of them comes with all others. */
function cuantosPermisos({ permissions }: Rol): number | "Todos" {
  // Counts what the role lists, without what comes along with it: a list of three shows 3, even if
  // one of them brings others.
  return permissions.includes(FULL_ACCESS) ? "Todos" : permissions.length;
}
