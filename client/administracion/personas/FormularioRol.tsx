/*
 * Creates, edits or deletes a role: its name, its place of work, its permissions and the expense
 * accounts it sees. Edits are kept apart from the stored role, so that an update sends just what
 * differs. Saving goes through guardar, which checks the name first and then hands enviar either
 * cambiarRol or crear. Creation remembers an attempt whose answer was lost, so that trying again
 * aims at the same id.
 */
import { useState } from "react";
import { loQueNoRecibe } from "#domain/identidad/encargos";
import { PERMISSION_CATALOG } from "#domain/permisos/catalogo";
import { moduloDeRol } from "#domain/permisos/categoriaRol";
import { alcanzaRol } from "#domain/permisos/concesion";
import {
  conPermisos,
  idDeRolNuevo,
  LUGARES_DE_TRABAJO,
  motivoDeNombreDeRol,
  permisosElegidos,
  trabajoDeRol,
} from "#domain/permisos/edicionRol";
import type { Rol } from "#domain/permisos/roles";
import type { UsuarioBase } from "../../app/estado/registros";
import { usePermissions } from "../../auth";
import { failureCode, leavesOutcomeOpen } from "../../services";
import { cambiarRol, crearRol, eliminarRol } from "../../services/identidad";
import { CampoArea } from "../../ui/fields/CampoArea";
import { CampoSeleccion } from "../../ui/fields/CampoSeleccion";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { Formulario, Seccion } from "../../ui/forms/Formulario";
import { showConfirm, showSuccess } from "../../ui/notifier";
import { BotonAccion, Buscador } from "../../ui/toolbar";
import { useLeaveSaved, useUnsavedWork } from "../../ui/unsavedWork";
import { useGuardado } from "../useGuardado";
import { ofrecerPedidos, usePuedeAbrirPedidos } from "./abrirPedidos";
import { PermisosDeRol } from "./PermisosDeRol";

const LUGARES = Object.values(LUGARES_DE_TRABAJO).map(({ id, nombre }) => ({ valor: id, etiqueta: nombre }));

/**
 * The permission that makes the field for expense accounts appear.
 */
const DE_CUENTAS = "gastos:ver_por_cuenta";

interface Props {
  /** Null: a new one. */
  rol: Rol | null;
  roles: readonly Rol[];
  personas: readonly UsuarioBase[];
  alCerrar: () => void;
}

/** A kind of work, and all that it may do. */
export function FormularioRol({ rol, roles, personas, alCerrar }: Props) {
  const { has } = usePermissions();
  // Both are needed, because opening the orders to the role's people means changing those people.
  const puedeAbrirPedidos = usePuedeAbrirPedidos() && has("usuarios:editar");
  const [nombre, setNombre] = useState(rol?.nombre ?? "");
  // Filled only for a new role; for a stored one its id says where its people work, so this stays
  // empty.
  const [lugar, setLugar] = useState("");
  // The switches that were touched, by permission id, with their latest position. The stored role
  // isn't copied in here.
  const [permisos, setPermisos] = useState<Readonly<Record<string, boolean>>>({});
  // Null means untouched, and an empty string means that the accounts were cleared. Just the
  // second is sent in an update, as an empty list.
  const [cuentas, setCuentas] = useState<string | null>(null);
  const [consulta, setConsulta] = useState("");
  /** A new one that was sent without an answer: it may be there by now. */
  const [enviado, setEnviado] = useState<{ id: string; nombres: readonly string[] } | null>(null);
  const { guardando, error, setError, enviar } = useGuardado();

  const originales = permisosElegidos(rol);
  // The touched position if there is one, else what the role has stored.
  const tiene = (id: string) => permisos[id] ?? originales.has(id);
  // Drops switches that are back where they began. Example: a stored permission switched off is
  // kept as false; switched on again it equals the stored state, falls out, and the form no longer
  // counts it as a change.
  const cambiados = Object.fromEntries(
    Object.entries(permisos).filter(([id, dado]) => dado !== originales.has(id)),
  );
  // In the order of the catalogue, and limited to it: a stored permission that the catalogue lacks
  // isn't shown, and isn't touched by a save either.
  const elegidos = PERMISSION_CATALOG.map(({ id }) => id).filter(tiene);
  const noRecibe = loQueNoRecibe(rol?.id ?? lugar, elegidos);
  const hayCambios =
    nombre !== (rol?.nombre ?? "") || lugar !== "" || cuentas !== null || Object.keys(cambiados).length > 0;
  useUnsavedWork(hayCambios && [nombre, lugar, permisos, cuentas]);
  const leaveSaved = useLeaveSaved();
  // Needs the right for this action and a role within one's own reach. Without both the form still
  // opens, but is held, so that it can be read.
  const editable = has(rol ? "roles:editar" : "roles:crear") && alcanzaRol(has, rol);
  // One account per line, with blank lines and outer spaces left out: two names with an empty line
  // between them give two accounts.
  const expenseAccounts = (cuentas ?? "")
    .split("\n")
    .map((cuenta) => cuenta.trim())
    .filter((cuenta) => cuenta !== "");

  function guardar() {
    // After a lost answer the attempt stands in for the role, so that its own copy, which may be
    // in the list by now, can be told from a foreign role of the same name.
    const motivo = motivoDeNombreDeRol(nombre, rol ?? enviado, roles);
    if (motivo !== "") return setError(motivo);
    // Spreading false adds nothing, so a key is present only where something differs. For an
    // update, an absent key means that nothing was changed there.
    const cambios = {
      ...(nombre.trim() !== rol?.nombre && { nombre: nombre.trim() }),
      ...(Object.keys(cambiados).length > 0 && { permisos: cambiados }),
      ...(cuentas !== null && { expenseAccounts }),
    };
    enviar(
      [lugar, cambios],
      () => (rol ? cambiarRol(rol.id, cambios) : crear()),
      () => {
        // The prop still holds the permissions from before the save, so the changes are laid over
        // it here. Null for a new role.
        const guardado = rol && { ...rol, permissions: conPermisos(rol.permissions, cambiados) };
        const porDecir =
          guardado && cambios.permisos && ofrecerPedidos(guardado, personas, puedeAbrirPedidos);
        // When ofrecerPedidos has something to say, the plain success message is left out, so that
        // the two don't compete.
        if (!porDecir) {
          showSuccess("GENERIC_SUCCESS_GUARDAR", [rol ? "Rol actualizado." : "Rol creado."]);
        }
        leaveSaved(alCerrar);
      },
    );
  }

  // Sends the new role, and on failure decides which id the next attempt will use.
  async function crear() {
    const nuevo = { nombre: nombre.trim(), permisos: cambiados, expenseAccounts };
    const usados = roles.map(({ id }) => id);
    // A repeated attempt keeps the first id, and brings the names sent before. Example: sent as
    // «Preventa» without an answer, then as «Ventas», the second call has the same id and the list
    // with «Preventa». Picking a new id here could leave two roles behind.
    const { id, nombres } = enviado ?? { id: idDeRolNuevo(lugar, usados), nombres: [] };
    try {
      await crearRol(id, nuevo, nombres);
    } catch (fallo) {
      // The role may or may not exist now, so its id and this name are kept. If the id turns out
      // to be taken, the attempt is forgotten instead, and the next one picks another id from the
      // list of roles. Other failures leave the state as it was.
      if (leavesOutcomeOpen(fallo)) setEnviado({ id, nombres: [...nombres, nuevo.nombre] });
      else if (failureCode(fallo) === "already-exists") setEnviado(null);
      // Thrown on so that enviar learns of it; swallowed, the failure would pass for a created
      // role and close the form.
      throw fallo;
    }
  }

  // Nothing is sent until the question is confirmed. It shares enviar with saving, so its progress
  // and errors show in the same places of the form.
  function eliminar({ id }: Rol) {
    showConfirm(
      "CONFIG_DELETE_CONFIRM",
      () =>
        enviar(
          [id],
          () => eliminarRol(id),
          () => leaveSaved(alCerrar),
        ),
      [rol?.nombre],
    );
  }

  return (
    <Formulario
      modulo="USUARIOS"
      titulo={rol?.nombre ?? "Nuevo rol"}
      cabeza={
        <>
          <Buscador
            etiquetaAccesible="Buscar permiso"
            value={consulta}
            onChange={({ target }) => setConsulta(target.value)}
            onClear={() => setConsulta("")}
          />
          {rol && has("roles:eliminar") && (
            <BotonAccion peligro disabled={guardando} onClick={() => eliminar(rol)}>
              Eliminar rol
            </BotonAccion>
          )}
        </>
      }
      detenido={guardando || !editable}
      guardando={guardando}
      enviable={hayCambios}
      texto={rol ? "Guardar rol" : "Crear rol"}
      error={error}
      onEnviar={guardar}
      onCancelar={alCerrar}
    >
      <Seccion titulo="Rol">
        <CampoTexto
          etiqueta="Nombre *"
          nota={rol && `Su gente trabaja en ${trabajoDeRol(rol)}. ${noRecibe}`}
          required
          maxLength={80}
          value={nombre}
          onValueChange={setNombre}
        />
        {!rol && (
          <CampoSeleccion
            etiqueta="Dónde trabaja su gente *"
            nota={
              enviado
                ? "No llegó la respuesta, y puede estar creado con este lugar."
                : `Decide qué ven al entrar. Después no cambia. ${noRecibe}`
            }
            required
            disabled={enviado !== null}
            value={lugar}
            onValueChange={setLugar}
            opciones={[{ valor: "", etiqueta: "Elige el lugar", deshabilitada: true }, ...LUGARES]}
          />
        )}
        {tiene(DE_CUENTAS) && (
          <CampoArea
            etiqueta="Cuentas de gasto que ve"
            nota="Una por línea."
            rows={3}
            value={cuentas ?? rol?.expenseAccounts.join("\n") ?? ""}
            onValueChange={setCuentas}
          />
        )}
      </Seccion>
      <PermisosDeRol
        consulta={consulta}
        elegidos={elegidos}
        deOficina={(rol?.id ?? lugar) !== "" && moduloDeRol(rol?.id ?? lugar) === "admin"}
        quitables={originales}
        alCambiar={(id, dado) => setPermisos((antes) => ({ ...antes, [id]: dado }))}
      />
    </Formulario>
  );
}
