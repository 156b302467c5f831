import { type EntradaMenu, GRUPOS_MODULOS, moduleCategoryOf, ordenarMenu } from "../app/menu";
import { ModuleIcon } from "../ui/icons/ModuleIcon";
import styles from "./oficina.module.css";

/** Where the office starts: the modules of this person, large enough to be found without thinking. */
export function Inicio({
  nombre,
  entradas,
  alAbrir,
}: {
  nombre: string;
  entradas: readonly EntradaMenu[];
  alAbrir: (vista: string) => void;
}) {
  const modulos = ordenarMenu(entradas).filter(
    ({ view }) => view !== "DASHBOARD" && view !== "LOGOUT" && view !== "APK_ANDROID_DOWNLOAD",
  );
  return (
    <div className={styles.inicio}>
      <h1 className={styles.saludo}>Hola, {nombre}</h1>
      {modulos.length === 0 && (
        <p className={styles.sinModulos}>
          Tu rol aún no tiene módulos de oficina. Pide a un administrador que revise tus permisos.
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
                <button
                  key={entrada.view}
                  type="button"
                  className={styles.modulo}
                  data-control-size="custom"
                  onClick={() => alAbrir(entrada.view)}
                >
                  <span className={styles.icono} style={{ "--modulo": entrada.color }}>
                    <ModuleIcon name={entrada.view} size={22} />
                  </span>
                  {entrada.label}
                </button>
              ))}
            </div>
          </section>
        );
      })}
    </div>
  );
}
