/*
 * Draws the header from the root state: logo, person, notifications and the buttons that the
 * session calls for. Its parts follow from the kind of session and the width of the window, and
 * the buttons act by changing the root state, navigating or closing the session. An administrative
 * session on a narrow window gets the menu button in place of the person and the exit.
 */
import { LayoutGrid, LogOut, type LucideIcon, Menu, Settings, Store } from "lucide-react";
import { useState } from "react";
import { useShallow } from "zustand/react/shallow";
import { LOGIN_ROLE_ICONS } from "../../auth";
import { BotonAvisos } from "../../notificaciones/BotonAvisos";
import { joinClasses } from "../../ui/joinClasses";
import { leave } from "../../ui/unsavedWork";
import { salirDeSesion } from "../arranque/cierre";
import { cambiar, useRaiz } from "../estado/raiz";
import { configuraCajas, esSesionAdministrativa, vinoDeLaOficina } from "../estado/sesion";
import { volverALaOficina } from "../navegacion/acceso";
import { irA } from "../navegacion/irA";
import styles from "./Encabezado.module.css";
import { identidadVisible } from "./identidadVisible";

/** The bar over every module that has none of its own: the company, the person and the way out. */
export function Encabezado({ estrecha }: { estrecha: boolean }) {
  // identidadVisible builds a new object on each call; the shallow comparison keeps the header
  // from rendering again while the fields are equal.
  const { displayName, roleLabel, roleIcon, roleColor, logoSrc, logoScale } = useRaiz(
    useShallow(identidadVisible),
  );
  const oficina = useRaiz(esSesionAdministrativa);
  // Decides three things together: the person is hidden, the notifications button appears for the
  // office, and the menu takes the place of the exit. On a wide window the office has no
  // notifications button here.
  const conMenu = estrecha && oficina;
  const cajas = useRaiz(configuraCajas);
  const deOficina = useRaiz(vinoDeLaOficina);
  const Icono = LOGIN_ROLE_ICONS[roleIcon];
  return (
    <header className={styles.encabezado}>
      <Logo key={logoSrc} direccion={logoSrc} alto={Math.round(((estrecha ? 30 : 32) * logoScale) / 100)} />
      {!conMenu && (
        <div className={styles.persona}>
          <span className={styles.insignia} style={{ "--rol": roleColor }}>
            <Icono size={estrecha ? 16 : 19} aria-hidden />
          </span>
          <span className={styles.nombres}>
            <strong>{displayName}</strong>
            <span>{roleLabel}</span>
          </span>
        </div>
      )}
      {(conMenu || !oficina) && <BotonAvisos onClick={oficina ? verNotificaciones : abrirAvisos} />}
      {deOficina && (
        <BotonDeModulo
          texto="Volver a la oficina"
          Icono={LayoutGrid}
          estrecha={estrecha}
          onClick={() => leave(volverALaOficina)}
        />
      )}
      {cajas && <BotonCajas estrecha={estrecha} />}
      {conMenu ? <BotonMenu /> : <BotonSalir />}
    </header>
  );
}

/**
 * An administrative session reads its notifications in the CRM view, so no panel is opened for it.
 */
function verNotificaciones(): void {
  irA({ vistaAdministrativa: "CRM" });
}

/**
 * AvisosDeRaiz watches this flag and lays the panel over the current screen.
 */
function abrirAvisos(): void {
  cambiar("menu", { avisos: true });
}

/**
 * The height arrives in pixels, already scaled: on a narrow window a logoScale of 150 gives 30 *
 * 150 / 100 = 45.
 */
function Logo({ direccion, alto }: { direccion: string; alto: number }) {
  // A failed load is remembered for one address only: the header uses the address as key, so a new
  // one mounts a new Logo that tries again.
  const [falla, setFalla] = useState(false);
  if (direccion === "" || falla) return <span className={styles.sinLogo} />;
  return (
    <img
      className={styles.logo}
      src={direccion}
      alt="Logo de la empresa"
      style={{ height: alto }}
      onError={() => setFalla(true)}
    />
  );
}

function BotonMenu() {
  // The label, aria-expanded and the next value all come from this shared flag, so they can't
  // disagree.
  const abierto = useRaiz(({ menu }) => menu.abierto);
  return (
    <button
      type="button"
      className={joinClasses(styles.boton, styles.menu)}
      title="Menu"
      aria-label={abierto ? "Cerrar menu lateral" : "Abrir menu lateral"}
      aria-expanded={abierto}
      data-control-size="custom"
      onClick={() => cambiar("menu", { abierto: !abierto })}
    >
      <Menu size={24} aria-hidden />
    </button>
  );
}

/** From the till to the settings of all tills, and back. */
function BotonCajas({ estrecha }: { estrecha: boolean }) {
  // While the settings show, the button offers the way back and leads to "OPERACION"; in any other
  // mode it leads to "CONFIGURACION".
  const configura = useRaiz(({ vistas }) => vistas.modoPuntoVenta === "CONFIGURACION");
  const [texto, Icono] = configura ? ["Volver a la caja", Store] : ["Configurar cajas", Settings];
  return (
    <BotonDeModulo
      texto={texto}
      Icono={Icono}
      estrecha={estrecha}
      onClick={() => irA({ modoPuntoVenta: configura ? "OPERACION" : "CONFIGURACION" })}
    />
  );
}

/** Out of the one module that somebody is in; on a phone without its words. */
function BotonDeModulo({
  texto,
  Icono,
  estrecha,
  onClick,
}: {
  /**
   * Also the title and the accessible name, so the button can still be told by its name on a
   * narrow window, where only the icon shows.
   */
  texto: string;
  Icono: LucideIcon;
  estrecha: boolean;
  onClick: () => void;
}) {
  return (
    <button
      type="button"
      className={joinClasses(styles.boton, !estrecha && styles.conTexto)}
      title={texto}
      aria-label={texto}
      data-control-size="compact"
      onClick={onClick}
    >
      <Icono size={18} aria-hidden />
      {!estrecha && texto}
    </button>
  );
}

function BotonSalir() {
  return (
    <button
      type="button"
      className={styles.boton}
      title="Cerrar sesion"
      aria-label="Cerrar sesion"
      data-control-size="compact"
      onClick={salirDeSesion}
    >
      <LogOut size={18} aria-hidden />
    </button>
  );
}
