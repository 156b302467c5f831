/*
 * Shows one person's data for editing and saves it, for a new person as well as one already
 * stored. State holds just what was touched, and each render lays it over the stored person, so
 * the values shown, the role and the orders switch are derived anew each time. Submitting runs
 * guardar, which hands enviar either a whole new record with its password or the touched fields
 * alone. On success a message is shown, and the form closes through leaveSaved.
 */
import { useState } from "react";
import { puedeDarRol, type QuienConcede } from "#domain/permisos/concesion";
import { necesitaVerTodos, VE_TODOS_LOS_PEDIDOS } from "#domain/permisos/copiaPedidos";
import { normalizeLoginName } from "#domain/permisos/correoIngreso";
import { trabajoDeRol } from "#domain/permisos/edicionRol";
import type { Rol } from "#domain/permisos/roles";
import type { UsuarioBase } from "../../app/estado/registros";
import { saveUserProfile, tileOfRole } from "../../auth";
import { crearUsuario } from "../../services/identidad";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { Interruptor } from "../../ui/fields/Interruptor";
import { Bloque, EnFila, Formulario, Seccion } from "../../ui/forms/Formulario";
import { showSuccess, showWarning } from "../../ui/notifier";
import { useLeaveSaved, useUnsavedWork } from "../../ui/unsavedWork";
import { useGuardado } from "../useGuardado";
import { usePuedeAbrirPedidos } from "./abrirPedidos";
import { CampoClave } from "./CampoClave";
import { clientesDeQuienSeVa } from "./clientesDeQuienSeVa";

/**
 * What the form may change. The password is kept apart from these, as it is sent only when the
 * person is created.
 */
type Datos = Pick<UsuarioBase, "username" | "displayName" | "roleId" | "activo" | "puede_ver_todos_pedidos">;

/** Somebody who works here: his name, his work, and whether he may sign in. */
export function FormularioPersona({
  persona,
  quien,
  roles,
  alCerrar,
}: {
  /** Null: a new one. */
  persona: UsuarioBase | null;
  /** Who writes it: he gives no role that may do more than his own. */
  quien: QuienConcede;
  roles: readonly Rol[];
  alCerrar: () => void;
}) {
  // A missing key means untouched, while an empty string is an edit. Keys are counted, not
  // compared: a name typed back to what it was still counts as a change.
  const [cambios, setCambios] = useState<Partial<Datos>>({});
  const [password, setPassword] = useState("");
  const { guardando, error, enviar } = useGuardado();
  const puedeAbrirPedidos = usePuedeAbrirPedidos();
  // False while nothing is touched; otherwise the pair of edits and password, so that both count
  // as work that could be lost.
  useUnsavedWork((Object.keys(cambios).length > 0 || password !== "") && [cambios, password]);
  const leaveSaved = useLeaveSaved();
  // A new person's sign-in name follows the display name until one is typed by hand. For a stored
  // person it is empty, and his own username covers it in the next line.
  const propuesto = persona ? "" : normalizeLoginName(cambios.displayName ?? "");
  // The later spread wins: edits over the stored person, and he over the blank defaults. Spreading
  // a null persona adds nothing, so a new one starts from the defaults.
  const visto = { username: propuesto, displayName: "", roleId: "", ...persona, ...cambios };
  const cambiar = (nuevos: Partial<Datos>) => setCambios((antes) => ({ ...antes, ...nuevos }));
  // Roles that are switched off aren't offered, except the one this person already has. A role
  // without the flag counts as switched on.
  const elegibles = roles.filter(({ id, activo }) => activo !== false || id === persona?.roleId);
  // The role he already has stays open to choose, even where the one who writes couldn't give it;
  // otherwise a role changed by mistake couldn't be put back.
  const daRol = (uno: Rol) => uno.id === persona?.roleId || puedeDarRol(quien, uno.id, uno);
  const rol = elegibles.find(({ id }) => id === visto.roleId);
  const conocido = visto.roleId === "" || rol !== undefined;
  // Undefined as long as the role is the stored one, and also for a new person without a role yet,
  // since then both sides are undefined. Just a real change of role goes on to the next check.
  const rolNuevo = rol?.id === persona?.roleId ? undefined : rol;
  // True when the newly chosen role needs to see all orders and the one who writes may grant that.
  const losNecesita = rolNuevo !== undefined && puedeAbrirPedidos && necesitaVerTodos(rolNuevo);
  // A touch of the switch wins, even when it is false. Example: stored as false, then a role that
  // needs it is chosen, gives true; switching it off by hand puts false in cambios, and false
  // stays.
  const puede_ver_todos_pedidos =
    cambios.puede_ver_todos_pedidos ?? (persona?.puede_ver_todos_pedidos === true || losNecesita);

  function guardar() {
    const { roleId } = visto;
    const [username, displayName] = [visto.username.trim(), visto.displayName.trim()];
    const nueva = { username, displayName, roleId, puede_ver_todos_pedidos, password };
    // A text in pendiente means that something is left to tell after the save: it turns the
    // message into a warning. The form closes either way.
    const alGuardar = (texto: string, pendiente = "") => {
      if (pendiente) showWarning(`${texto} ${pendiente}`);
      else showSuccess("GENERIC_SUCCESS_GUARDAR", [texto]);
      leaveSaved(alCerrar);
    };
    if (!persona) {
      return enviar(
        nueva,
        (...solicitud) => crearUsuario(nueva, ...solicitud),
        () => alGuardar("Persona creada."),
      );
    }
    // True only when this very save takes away the sign-in. Somebody already switched off, or
    // switched off and on again before saving, doesn't count.
    const seVa = persona.activo !== false && cambios.activo === false;
    // Starts from the touched fields and replaces touched names with their trimmed form; spreading
    // false adds nothing. The orders value goes along when the new role brought it, as the switch
    // was then shown on without being touched and would otherwise not be stored.
    const escritos = {
      ...cambios,
      ...(cambios.username !== undefined && { username }),
      ...(cambios.displayName !== undefined && { displayName }),
      ...(losNecesita && { puede_ver_todos_pedidos }),
    };
    // The order matters: if the profile can't be saved, clientesDeQuienSeVa is never reached. What
    // it returns arrives in alGuardar as pendiente.
    const guardarla = async () => {
      await saveUserProfile(persona.id, escritos);
      return seVa ? clientesDeQuienSeVa(persona.id, displayName) : "";
    };
    enviar(escritos, guardarla, (pendiente) => alGuardar("Persona actualizada.", pendiente));
  }

  return (
    <Formulario
      modulo="USUARIOS"
      titulo={persona?.displayName ?? "Nueva persona"}
      detenido={guardando}
      guardando={guardando}
      enviable={!persona || Object.keys(cambios).length > 0}
      texto={persona ? "Guardar" : "Crear persona"}
      error={error}
      onEnviar={guardar}
      onCancelar={alCerrar}
    >
      <Seccion titulo="Datos">
        <CampoTexto
          etiqueta="Nombre y apellido *"
          required
          maxLength={120}
          value={visto.displayName}
          onValueChange={(displayName) => cambiar({ displayName })}
        />
        <CampoTexto
          etiqueta="Usuario de ingreso *"
          nota={notaDeIngreso(visto.username)}
          required
          maxLength={80}
          autoComplete="off"
          autoCapitalize="none"
          value={visto.username}
          onValueChange={(username) => cambiar({ username })}
        />
        <CampoSeleccion
          etiqueta="Rol *"
          required
          nota={
            rol
              ? `Trabaja en ${trabajoDeRol(rol)}. Al ingresar elige «${tileOfRole(rol)}».`
              : !elegibles.every(daRol) && "Solo puedes dar los roles que no pueden hacer más que tú."
          }
          value={visto.roleId}
          onValueChange={(roleId) => cambiar({ roleId })}
          opciones={[
            { valor: "", etiqueta: "Elige el rol", deshabilitada: true },
            ...elegibles.map((uno) => ({ valor: uno.id, etiqueta: uno.nombre, deshabilitada: !daRol(uno) })),
            // His role is gone, or the list of roles isn't there: what he has must not look like another.
            ...(conocido ? [] : [{ valor: visto.roleId, etiqueta: visto.roleId }]),
          ]}
        />
        {!persona && <CampoClave value={password} onValueChange={setPassword} />}
        <Bloque>
          <EnFila>
            {persona && (
              <Interruptor
                etiqueta="Puede ingresar"
                value={visto.activo !== false}
                onValueChange={(activo) => cambiar({ activo })}
              />
            )}
            <Interruptor
              etiqueta={VE_TODOS_LOS_PEDIDOS}
              value={puede_ver_todos_pedidos}
              disabled={!puedeAbrirPedidos && !puede_ver_todos_pedidos}
              onValueChange={(todos) => cambiar({ puede_ver_todos_pedidos: todos })}
            />
          </EnFila>
        </Bloque>
      </Seccion>
    </Formulario>
  );
}

/**
 * Tells under which name he will sign in. A name with an @ isn't normalized here, and one of which
 * normalizing leaves nothing has no name to show: both get the general sentence.
 */
function notaDeIngreso(username: string): string {
  const nombre = username.includes("@") ? "" : normalizeLoginName(username);
  return nombre ? `Entra como «${nombre}», con o sin mayúsculas y acentos.` : "Con él entra al sistema.";
}
