import { ArrowLeft, LogOut } from "lucide-react";
import { memo, type ReactNode, Suspense, useEffect } from "react";
import { pantallaDeVendedor } from "../app/conexiones/propsVendedor";
import type { PropsVendedor } from "../app/modulos";
import { usePermissions } from "../auth";
import { ModuleIcon } from "../ui/icons/ModuleIcon";
import { MODULE_ACCENT_COLORS } from "../ui/icons/moduleColors";
import { resetViewScroll } from "../ui/resetViewScroll";
import { PANTALLAS } from "./pantallas";
import styles from "./vendedor.module.css";

type Props = Pick<PropsVendedor, "currentScreenExternal" | "setVendedorCurrentScreen" | "dashboardIdentity">;

function Vendedor({ currentScreenExternal, setVendedorCurrentScreen, dashboardIdentity }: Props) {
  const { hasAny } = usePermissions();
  const permitidas = PANTALLAS.filter(({ permisos }) => hasAny(permisos));
  const abierta = permitidas.find(({ pantalla }) => pantalla === currentScreenExternal);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each screen starts at its top.
  useEffect(resetViewScroll, [currentScreenExternal]);

  return (
    <div className={styles.vendedor}>
      <header className={styles.encabezado}>
        {abierta ? (
          <button
            type="button"
            className={styles.boton}
            data-control-size="custom"
            aria-label="Volver al inicio"
            onClick={() => setVendedorCurrentScreen("DASHBOARD")}
          >
            <ArrowLeft size={20} aria-hidden />
          </button>
        ) : (
          dashboardIdentity.logoSrc !== "" && (
            <img
              src={dashboardIdentity.logoSrc}
              alt="Logo de la empresa"
              style={{ height: Math.round(0.3 * dashboardIdentity.logoScale) }}
            />
          )
        )}
        <span className={styles.titulo}>{abierta?.label}</span>
        <button
          type="button"
          className={styles.boton}
          data-control-size="custom"
          aria-label="Cerrar sesion"
          title="Cerrar sesion"
          onClick={dashboardIdentity.onLogout}
        >
          <LogOut size={19} aria-hidden />
        </button>
      </header>
      <main className={`vendedor-screen-scroll ${styles.contenido}`}>
        <Suspense fallback={null}>
          {abierta ? (
            <PantallaAbierta Vista={abierta.Vista} />
          ) : (
            <Inicio
              nombre={dashboardIdentity.displayName}
              pantallas={permitidas}
              alAbrir={setVendedorCurrentScreen}
            />
          )}
        </Suspense>
      </main>
    </div>
  );
}

/** The seller's day: his screens, each one touch away from the first. */
export const ModuloVendedor = pantallaDeVendedor(
  Vendedor,
  "currentScreenExternal",
  "setVendedorCurrentScreen",
  "dashboardIdentity",
);

/** What redraws the header leaves the screen alone. */
const PantallaAbierta = memo(({ Vista }: { Vista: () => ReactNode }) => <Vista />);

const COLORES = new Map<string, string>(Object.entries(MODULE_ACCENT_COLORS));

function Inicio({
  nombre,
  pantallas,
  alAbrir,
}: {
  nombre: string;
  pantallas: typeof PANTALLAS;
  alAbrir: PropsVendedor["setVendedorCurrentScreen"];
}) {
  const { permissions } = usePermissions();
  return (
    <>
      <h1 className={styles.saludo}>Hola, {nombre}</h1>
      {pantallas.length === 0 && (
        <p className={styles.sinPantallas}>
          {permissions.length > 0
            ? "Las pantallas de tu rol aún no están disponibles en esta versión."
            : "Tu rol aún no tiene pantallas de venta. Pide a un administrador que revise tus permisos."}
        </p>
      )}
      <div className={styles.pantallas}>
        {pantallas.map(({ pantalla, label, icono }) => (
          <button
            key={pantalla}
            type="button"
            className={styles.pantalla}
            data-control-size="custom"
            onClick={() => alAbrir(pantalla)}
          >
            <span className={styles.icono} style={{ "--modulo": COLORES.get(icono) ?? "#2563eb" }}>
              <ModuleIcon name={icono} size={22} />
            </span>
            {label}
          </button>
        ))}
      </div>
    </>
  );
}
