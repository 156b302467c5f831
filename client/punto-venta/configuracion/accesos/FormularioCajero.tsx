/*
 * Edits a copy of one cashier and sends it as a single request when the form is submitted. The
 * same form creates and changes: for a new cashier it asks for a password and lets the user name
 * be typed, for an existing one the user name is read-only and no password is sent. Until it is
 * saved, the copy counts as unsaved work as soon as it differs from the one that the form began
 * with.
 */
import { useState } from "react";
import { CLAVE_MAXIMA, CLAVE_MINIMA } from "#domain/identidad/clave";
import { type AccesoPos, type CajeroPos, leerAcceso, type PerfilPos } from "#domain/punto-venta/accesos";
import type { Caja } from "#domain/punto-venta/caja";
import { newClientRequestId } from "../../../services";
import { CampoSeleccion } from "../../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../../ui/fields/CampoTexto";
import { Bloque, Formulario, MenuSecciones, Seccion, useSecciones } from "../../../ui/forms/Formulario";
import { CampoActivado, ElegirVarios } from "../../../ui/forms/opciones";
import { useUnsavedWork } from "../../../ui/unsavedWork";
import type { GuardadoDeAccesos } from "./useGuardadoDeAccesos";

const SECCIONES = [
  { id: "DATOS", etiqueta: "Datos" },
  { id: "ACCESO", etiqueta: "Acceso y cajas" },
] as const;

export function FormularioCajero({
  cajero,
  perfiles,
  cajas,
  guardado,
  onCancelar,
}: {
  /**
   * Read into the copy on mount only. Another cashier needs another key, which Cajeros sets from
   * the id.
   */
  cajero: CajeroPos;
  /**
   * An inactive profile is offered only if the cashier already has it, marked as inactive;
   * otherwise the field could not show his present profile.
   */
  perfiles: readonly PerfilPos[];
  /**
   * To choose among when the cashier is not allowed at all tills. Turning that switch on hides the
   * choice but keeps the chosen ids in accesoPos.cajas, and they are sent along.
   */
  cajas: readonly Caja[];
  guardado: GuardadoDeAccesos;
  onCancelar: () => void;
}) {
  // Kept in state because editable builds a new object with each call, and the comparison below
  // goes by identity. Computed anew at each render, it would make an untouched form look changed.
  const [inicial] = useState(() => editable(cajero));
  const [copia, setCopia] = useState(inicial);
  const secciones = useSecciones(SECCIONES);
  // False while nothing was touched, else the copy itself. Typing a value and then taking it back
  // still counts as a change, since each edit makes a new object.
  useUnsavedWork(copia !== inicial && copia);
  const { username, displayName, password, roleId, accesoPos } = copia;
  // Builds on the copy of this render. Two calls within one event would lose the first, so changes
  // that belong together go into one call.
  const cambiar = (cambios: Partial<typeof copia>) => setCopia({ ...copia, ...cambios });
  // Merges into the nested object; passing a bare accesoPos to cambiar would drop its other
  // settings.
  const cambiarAcceso = (cambios: Partial<AccesoPos>) => cambiar({ accesoPos: { ...accesoPos, ...cambios } });
  // Whoever never got a way to sign in is made like a new cashier, under the name that he has.
  const nuevo = cajero.id === "" || cajero.altaPosPendiente;

  return (
    <Formulario
      titulo={nuevo ? "Nuevo cajero" : "Editar cajero"}
      texto="Guardar acceso"
      cabeza={<MenuSecciones etiquetaAccesible="Secciones del cajero" secciones={secciones} />}
      detenido={guardado.ocupado}
      guardando={guardado.guardando}
      onEnviar={() => {
        // A cashier whose sign-up is pending is sent with a password and without his id, just like
        // a new one. The names are trimmed, the password goes exactly as typed. Each submission
        // gets a request id of its own.
        guardado.enviar({
          accion: "GUARDAR_CAJERO",
          requestId: newClientRequestId(),
          ...(nuevo ? { password } : { usuarioId: cajero.id }),
          username: username.trim(),
          displayName: displayName.trim(),
          roleId,
          accesoPos,
        });
      }}
      onCancelar={onCancelar}
    >
      <Seccion ref={secciones.en("DATOS")} titulo="Datos del cajero">
        <CampoTexto
          etiqueta="Usuario de ingreso"
          required
          maxLength={80}
          readOnly={!nuevo}
          autoComplete="off"
          value={username}
          onValueChange={(escrito) => cambiar({ username: escrito })}
        />
        <CampoTexto
          etiqueta="Nombre del cajero"
          required
          maxLength={120}
          value={displayName}
          onValueChange={(escrito) => cambiar({ displayName: escrito })}
        />
        {nuevo && (
          <CampoTexto
            etiqueta="Contraseña"
            type="password"
            required
            minLength={CLAVE_MINIMA}
            maxLength={CLAVE_MAXIMA}
            autoComplete="new-password"
            value={password}
            onValueChange={(escrita) => cambiar({ password: escrita })}
          />
        )}
      </Seccion>
      <Seccion ref={secciones.en("ACCESO")} titulo="Acceso y cajas">
        <CampoSeleccion
          etiqueta="Perfil de acceso POS"
          opciones={perfiles
            .filter(({ id, activo }) => activo || id === cajero.roleId)
            .map(({ id, nombre, activo }) => ({
              valor: id,
              etiqueta: activo ? nombre : `${nombre} · Inactivo`,
            }))}
          value={roleId}
          onValueChange={(elegido) => cambiar({ roleId: elegido })}
        />
        <CampoActivado
          etiqueta="Acceso al POS"
          value={accesoPos.activo}
          onValueChange={(activo) => cambiarAcceso({ activo })}
        />
        <CampoActivado
          etiqueta="Todas las cajas"
          value={accesoPos.todasCajas}
          onValueChange={(todasCajas) => cambiarAcceso({ todasCajas })}
        />
        {!accesoPos.todasCajas && (
          <Bloque titulo="Cajas autorizadas">
            <ElegirVarios
              etiqueta="Cajas autorizadas"
              opciones={cajas}
              elegidas={accesoPos.cajas}
              onChange={(elegidas) => cambiarAcceso({ cajas: elegidas })}
            />
          </Bloque>
        )}
      </Seccion>
    </Formulario>
  );
}

/** Whom the office has switched off has no access either: saved as if he had, he would be let in again. */
function editable({ username, displayName, roleId, accesoPos, activo }: CajeroPos) {
  // The two switches become one: an acceso that is active, of a cashier with activo false, opens
  // with "Acceso al POS" off. The request carries only accesoPos, so that is how his state is kept
  // when just the name is edited.
  const acceso = leerAcceso(accesoPos);
  return {
    username,
    displayName,
    password: "",
    roleId,
    accesoPos: { ...acceso, activo: acceso.activo && activo },
  };
}
