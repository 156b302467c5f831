/*
 * Draws the office's menu from one list of entries, as a narrow rail of icons or, on a phone, as a
 * panel that slides in. A press goes from Entrada through alAbrir to abrir, which tells logging
 * out and the Android downloads from the views that the owner navigates to. In the panel a press
 * passes alTocar first, which drops one that comes too soon after a scroll or another tap. Whether
 * the downloads are open is kept above both forms, so that page stays when isMobile changes.
 */
import { memo, type ReactNode, useMemo, useState } from "react";
import { logoMenuColapsadoPredeterminado } from "../../app/ajustes/marca";
import { type EntradaMenu, ordenarMenu } from "../../app/menu";
import type { AdminViewKey } from "../../app/vistas";
import { InsigniaNoLeidos } from "../../notificaciones/InsigniaNoLeidos";
import { lazyView } from "../../shell/lazyView";
import { OverPage } from "../../ui/frames/OverPage";
import { joinClasses } from "../../ui/joinClasses";
import { tamanoEscalado } from "./escala";
import { LogoRail } from "./LogoRail";
import styles from "./menu.module.css";
import { useNombreAlLado } from "./useNombreAlLado";
import { usePanelMovil } from "./usePanelMovil";

export interface MenuDashboardRailProps {
  visibleSideButtons: readonly EntradaMenu[];
  adminView: AdminViewKey;
  /** A phone gets a panel that slides in, in place of the rail. */
  isMobile: boolean;
  /** False where a header above the rail bears the company's logo already. */
  conLogo?: boolean;
  /** Absent: the menu opens and closes by itself and by its window events. */
  mobileHeaderMenuOpen?: boolean;
  onCloseMobileHeaderMenu?: () => void;
  isSideButtonActive: (vista: string, adminView: AdminViewKey) => boolean;
  onSideMenuNavigate: (vista: string) => void;
  onLogout: () => void;
  renderIcon: (vista: string, size: number, color: string) => ReactNode;
  crmUnreadCount?: number;
  menuCollapsedLogoUrl?: string;
  /**
   * A percentage of the 32 pixels that the logo measures in the rail.
   */
  menuCollapsedLogoScale?: number;
}

/**
 * Imported through a function, so the page need not load with the menu. Its named export is handed
 * on as the default one.
 */
const Descargas = lazyView<{ onClose: () => void }>(() =>
  import("../../shell/descargas/PaginaDescargas").then(({ PaginaDescargas }) => ({
    default: PaginaDescargas,
  })),
);

/** The office's way from view to view. */
export const MenuDashboardRail = memo(function MenuDashboardRail(props: MenuDashboardRailProps) {
  const { visibleSideButtons, isMobile } = props;
  // Built again only for another array: an owner that makes a new one on each render undoes this
  // and the memo around the component.
  const entradas = useMemo(() => ordenarMenu(visibleSideButtons), [visibleSideButtons]);
  const [enDescargas, setEnDescargas] = useState(false);
  const abrir = (vista: string) => {
    // These two keys are actions and not views, so they must be caught before onSideMenuNavigate,
    // which would get them as places to go.
    if (vista === "LOGOUT") props.onLogout();
    else if (vista === "APK_ANDROID_DOWNLOAD") setEnDescargas(true);
    else props.onSideMenuNavigate(vista);
  };
  return (
    <>
      {isMobile ? (
        <Panel {...props} entradas={entradas} abrir={abrir} />
      ) : (
        <Rail {...props} entradas={entradas} abrir={abrir} />
      )}
      {enDescargas && (
        <OverPage title="Descargas" onClose={() => setEnDescargas(false)}>
          <Descargas onClose={() => setEnDescargas(false)} />
        </OverPage>
      )}
    </>
  );
});

type ConEntradas = MenuDashboardRailProps & {
  entradas: readonly EntradaMenu[];
  abrir: (vista: string) => void;
};

function Rail(props: ConEntradas) {
  const { entradas, conLogo = true, menuCollapsedLogoUrl = logoMenuColapsadoPredeterminado } = props;
  // The gestures sit on the nav, not on the buttons: what the pointer does over an entry bubbles
  // up to it, and one name serves the whole rail.
  const { nombre, gestos } = useNombreAlLado();
  return (
    <nav className={styles.rail} aria-label="Módulos" {...gestos}>
      {conLogo && (
        <LogoRail
          key={menuCollapsedLogoUrl}
          direccion={menuCollapsedLogoUrl}
          lado={tamanoEscalado(32, props.menuCollapsedLogoScale)}
        />
      )}
      {entradas.map((entrada) => (
        <Entrada
          key={entrada.view}
          entrada={entrada}
          menu={props}
          alAbrir={() => props.abrir(entrada.view)}
        />
      ))}
      {nombre}
    </nav>
  );
}

function Panel(props: ConEntradas) {
  const { entradas } = props;
  // A closed panel stays mounted, so inert has to keep its buttons from taking focus or clicks.
  // The backdrop closes through alTocar, too, under the same rule as the entries.
  const { abierto, cerrar, alTocar, gestos } = usePanelMovil(props);
  return (
    <>
      <div
        className={joinClasses(styles.fondo, abierto && styles.abierto)}
        aria-hidden="true"
        onClick={() => alTocar(cerrar)}
      />
      <nav
        className={joinClasses(styles.panel, abierto && styles.abierto)}
        aria-label="Módulos"
        inert={!abierto}
        {...gestos}
      >
        {entradas.map((entrada) => (
          <Entrada
            key={entrada.view}
            entrada={entrada}
            menu={props}
            conTexto
            alAbrir={() =>
              alTocar(() => {
                // Both steps run inside alTocar, so a dropped tap neither closes the panel nor
                // opens a view. Closing goes first, before abrir shows the downloads or hands over
                // to the owner.
                cerrar();
                props.abrir(entrada.view);
              })
            }
          />
        ))}
      </nav>
    </>
  );
}

function Entrada({
  entrada: { view, label, color },
  menu: { adminView, isSideButtonActive, renderIcon, crmUnreadCount = 0 },
  conTexto = false,
  alAbrir,
}: {
  entrada: EntradaMenu;
  menu: MenuDashboardRailProps;
  /**
   * True in the panel, where the label is written out with the badge after it. In the rail the
   * badge sits on the icon and there is no title, since useNombreAlLado shows the name and a
   * tooltip would repeat it.
   */
  conTexto?: boolean;
  alAbrir: () => void;
}) {
  // Where this is false, the attributes below get undefined: React would write a data attribute as
  // "false", and a selector for its mere presence would still match.
  const activa = isSideButtonActive(view, adminView);
  // False for the other views, which React renders as nothing. A count of 0 is left to the badge.
  const avisos = view === "CRM" && (
    <InsigniaNoLeidos count={crmUnreadCount} compact={!conTexto} inline={conTexto} />
  );
  return (
    <button
      type="button"
      className={joinClasses(styles.entrada, activa && styles.activa)}
      style={{ "--modulo": color }}
      title={conTexto ? label : undefined}
      aria-label={label}
      aria-current={activa ? "page" : undefined}
      data-colores-fijos={activa || undefined}
      data-control-size="custom"
      onClick={alAbrir}
    >
      <span className={styles.simbolo}>
        {renderIcon(view, conTexto ? 18 : 14, "currentColor")}
        {!conTexto && avisos}
      </span>
      {conTexto && <span className={styles.texto}>{label}</span>}
      {conTexto && avisos}
    </button>
  );
}
