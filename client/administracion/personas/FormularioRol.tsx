import { useDeferredValue, useState } from "react";
import { PERMISSION_CATALOG, type PermissionDefinition } from "#domain/permisos/catalogo";
import { roleFromName } from "#domain/permisos/categoriaRol";
import { motivoDeNombreDeRol, permisosElegidos, TRABAJO_DE_ROL } from "#domain/permisos/edicionRol";
import { FULL_ACCESS } from "#domain/permisos/permisos";
import type { Rol } from "#domain/permisos/roles";
import { contienePalabras, palabrasDeBusqueda, plegar } from "#domain/texto";
import { usePermissions } from "../../auth";
import { cambiarRol, crearRol, eliminarRol } from "../../services/identidad";
import { CampoArea } from "../../ui/fields/CampoArea";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { Interruptor } from "../../ui/fields/Interruptor";
import { Aviso } from "../../ui/forms/Aviso";
import { Formulario, Seccion } from "../../ui/forms/Formulario";
import { PERMISSION_GROUP_ICONS } from "../../ui/icons/PermissionGroupIcons";
import { showConfirm, showSuccess } from "../../ui/notifier";
import { BotonAccion, Buscador } from "../../ui/toolbar";
import { leaveSaved, useUnsavedWork } from "../../ui/unsavedWork";
import { useGuardado } from "../useGuardado";
import styles from "./personas.module.css";

/** By group, in the catalogue's order. */
const GRUPOS = [...new Set(PERMISSION_CATALOG.map(({ group }) => group))].map((grupo) => ({
  grupo,
  permisos: PERMISSION_CATALOG.filter(({ group }) => group === grupo),
}));

const DE_CUENTAS = "gastos:ver_por_cuenta";

interface Props {
  /** Null: a new one. */
  rol: Rol | null;
  roles: readonly Rol[];
  alCerrar: () => void;
}

/** A kind of work, and all that it may do. */
export function FormularioRol({ rol, roles, alCerrar }: Props) {
  const { has } = usePermissions();
  const [nombre, setNombre] = useState(rol?.nombre ?? "");
  const [permisos, setPermisos] = useState<Readonly<Record<string, boolean>>>({});
  const [cuentas, setCuentas] = useState<string | null>(null);
  const [consulta, setConsulta] = useState("");
  const palabras = palabrasDeBusqueda(useDeferredValue(consulta));
  const { guardando, error, setError, enviar } = useGuardado();

  const originales = permisosElegidos(rol);
  const tiene = (id: string) => permisos[id] ?? originales.has(id);
  const cambiados = Object.fromEntries(
    Object.entries(permisos).filter(([id, dado]) => dado !== originales.has(id)),
  );
  const hayCambios = nombre !== (rol?.nombre ?? "") || cuentas !== null || Object.keys(cambiados).length > 0;
  useUnsavedWork(hayCambios && [nombre, permisos, cuentas]);
  const editable = has(rol ? "roles:editar" : "roles:crear");
  const expenseAccounts = (cuentas ?? "")
    .split("\n")
    .map((cuenta) => cuenta.trim())
    .filter((cuenta) => cuenta !== "");

  function guardar() {
    const motivo = motivoDeNombreDeRol(nombre, rol, roles);
    if (motivo !== "") return setError(motivo);
    const cambios = {
      ...(nombre.trim() !== rol?.nombre && { nombre: nombre.trim() }),
      ...(Object.keys(cambiados).length > 0 && { permisos: cambiados }),
      ...(cuentas !== null && { expenseAccounts }),
    };
    const nuevo = { nombre: nombre.trim(), permisos: cambiados, expenseAccounts };
    enviar(
      cambios,
      () => (rol ? cambiarRol(rol.id, cambios) : crearRol(nuevo, roles)),
      () => {
        showSuccess("GENERIC_SUCCESS_GUARDAR", [rol ? "Rol actualizado." : "Rol creado."]);
        leaveSaved(alCerrar);
      },
    );
  }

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
            // It looks for something; the form is sent by its button.
            onKeyDown={(evento) => evento.key === "Enter" && evento.preventDefault()}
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
      onEnviar={guardar}
      onCancelar={alCerrar}
    >
      <Seccion titulo="Rol">
        <CampoTexto
          etiqueta="Nombre *"
          nota={nombre.trim() !== "" && `Su gente trabaja en ${TRABAJO_DE_ROL[roleFromName(nombre)]}.`}
          required
          maxLength={80}
          value={nombre}
          onValueChange={setNombre}
        />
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
      {error !== "" && <Aviso>{error}</Aviso>}
      {tiene(FULL_ACCESS) && (
        <p className={styles.nota}>Con «Acceso Total» puede todo, esté o no encendido abajo.</p>
      )}
      <div className={styles.grupos}>
        {GRUPOS.map(({ grupo, permisos: todos }) => {
          const hallados = todos.filter(({ label }) =>
            contienePalabras(plegar(`${grupo} ${label}`), palabras),
          );
          if (hallados.length === 0) return null;
          return (
            <section key={grupo} className={styles.grupo} aria-label={grupo}>
              <h3>
                <Icono permiso={todos[0]} />
                {grupo}
                <small>
                  {todos.filter(({ id }) => tiene(id)).length} de {todos.length}
                </small>
              </h3>
              {hallados.map((permiso) => {
                const { id, label, icon } = permiso;
                return (
                  <Interruptor
                    key={id}
                    etiqueta={label}
                    // Where they differ, each has its own.
                    icono={todos.some((otro) => otro.icon !== icon) && <Icono permiso={permiso} />}
                    value={tiene(id)}
                    // Nobody gives away what he doesn't have; taking it he may.
                    disabled={!has(id) && !originales.has(id)}
                    onValueChange={(dado) => setPermisos((antes) => ({ ...antes, [id]: dado }))}
                  />
                );
              })}
            </section>
          );
        })}
      </div>
    </Formulario>
  );
}

function Icono({ permiso }: { permiso: PermissionDefinition | undefined }) {
  const Dibujo = PERMISSION_GROUP_ICONS[permiso?.icon ?? "Shield"];
  return <Dibujo size={16} aria-hidden />;
}
