import { useMemo } from "react";
import { pantallaDeOficina } from "../app/conexiones/propsAdministracion";
import { type EntradaMenu, GRUPOS_MODULOS, moduleCategoryOf, ordenarMenu } from "../app/menu";
import type { PropsAdministracion } from "../app/modulos";
import { leerVistaAdmin } from "../app/vistas";
import { usePermissions } from "../auth";
import { ModuleIcon } from "../ui/icons/ModuleIcon";
import { BotonAccion } from "../ui/toolbar";
import styles from "./oficina.module.css";
import { type AccionesDeInicio, entradasVisibles, presentacionDe } from "./pantallas";

function ModulosPropios({
  currentUser,
  ...acciones
}: Pick<PropsAdministracion, "currentUser"> & AccionesDeInicio) {
  const { hasAny, permissions } = usePermissions();
  const modulos = useMemo(
    () =>
      ordenarMenu(entradasVisibles(hasAny)).filter(
        ({ view }) => view !== "DASHBOARD" && view !== "LOGOUT" && view !== "APK_ANDROID_DOWNLOAD",
      ),
    [hasAny],
  );
  return (
    <div className={styles.inicio}>
      <h1 className={styles.saludo}>Hola, {currentUser.displayName}</h1>
      {/* Everybody has notifications. */}
      {modulos.every(({ view }) => view === "CRM") && (
        <p className={styles.sinModulos}>
          {permissions.length > 0
            ? "Los módulos de tu rol aún no están disponibles en esta versión."
            : "Tu rol aún no tiene módulos de oficina. Pide a un administrador que revise tus permisos."}
        </p>
      )}
      {GRUPOS_MODULOS.map(({ grupo, label }) => {
        const delGrupo = modulos.filter(({ view }) => moduleCategoryOf(view) === grupo);
        if (delGrupo.length === 0) return null;
        return (
          <section key={grupo}>
            <h2 className={styles.grupo}>{label}</h2>
            <div className={styles.modulos}>
              {delGrupo.map((entrada) => (
                <Modulo key={entrada.view} entrada={entrada} acciones={acciones} />
              ))}
            </div>
          </section>
        );
      })}
    </div>
  );
}

/** Where the office starts: the modules of this person, and what he does there most. */
export const Inicio = pantallaDeOficina(
  ModulosPropios,
  "currentUser",
  "setAdminView",
  "handleAdminAddClient",
  "handleAdminAddPedido",
  "onViewClientKpi",
);

function Modulo({
  entrada: { view, label, color },
  acciones,
}: {
  entrada: EntradaMenu;
  acciones: AccionesDeInicio;
}) {
  const { hasAny } = usePermissions();
  const { descripcion, accesos = [] } = presentacionDe(view, hasAny);
  return (
    <div className={styles.tarjeta}>
      <button
        type="button"
        className={styles.modulo}
        data-control-size="custom"
        aria-label={label}
        onClick={() => acciones.setAdminView(leerVistaAdmin(view))}
      >
        <span className={styles.icono} style={{ "--modulo": color }}>
          <ModuleIcon name={view} size={24} />
        </span>
        <strong>{label}</strong>
        {descripcion && <span className={styles.descripcion}>{descripcion}</span>}
      </button>
      {accesos.length > 0 && (
        <div className={styles.accesos}>
          {accesos.map((acceso) => (
            <BotonAccion key={acceso.label} onClick={() => acceso.abrir(acciones)}>
              {acceso.label}
            </BotonAccion>
          ))}
        </div>
      )}
    </div>
  );
}
