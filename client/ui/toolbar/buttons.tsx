/*
 * Builds the toolbar's buttons: one that shows an icon and carries its name in ARIA, one with
 * visible text, and a factory that ties an icon to either of them. Props the components don't use
 * themselves reach the native button, but are spread first, so the fixed type, data attributes and
 * ARIA state win over what a caller passes. A destructive button shows the brush whatever icon it
 * was given.
 */
import type { ButtonHTMLAttributes, ReactNode, Ref } from "react";
import { iconBrushCleaning as Brush, iconArrowDown, type LineIcon } from "../icons/iconSet";
import { joinClasses } from "../joinClasses";
import styles from "./menuVistaStyles.module.css";
import type { Tono } from "./tones";

interface ButtonProps extends ButtonHTMLAttributes<HTMLButtonElement> {
  ref?: Ref<HTMLButtonElement>;
  tono?: Tono;
  activo?: boolean;
  /** Takes something away: shows a brush and turns red under the pointer. */
  peligro?: boolean;
}

export interface BotonIconoProps extends ButtonProps {
  etiquetaAccesible: string;
  contador?: number | string;
}

/**
 * The label doubles as tooltip unless `title` is given. The badge is tested against undefined, so
 * a `contador` of 0 is still shown and is also announced as the description "0".
 */
export function BotonIcono({
  etiquetaAccesible,
  activo = false,
  contador,
  tono = "azul",
  peligro = false,
  children,
  className,
  title = etiquetaAccesible,
  ...rest
}: BotonIconoProps) {
  return (
    <button
      {...rest}
      type="button"
      data-control-size="menu"
      data-control-kind="icon"
      className={joinClasses(
        styles.botonIcono,
        styles[tono],
        activo && styles.iconoActivo,
        peligro && styles.peligro,
        className,
      )}
      data-colores-fijos={activo || undefined}
      aria-label={etiquetaAccesible}
      // The name takes the place of what is inside, so the badge would not be heard.
      aria-description={contador?.toString()}
      title={title}
    >
      {peligro ? <Brush size={15} aria-hidden /> : children}
      {contador !== undefined && <span className={styles.contadorIcono}>{contador}</span>}
    </button>
  );
}

export interface BotonAccionProps extends ButtonProps {
  principal?: boolean;
  icono?: ReactNode;
}

/**
 * The active state is announced in one of two ways: `aria-pressed` for a plain button,
 * `aria-current` for one with the role "menuitem". When inactive, both attributes are left out
 * rather than set to "false". `principal` changes the look and the fixed colours, but announces
 * nothing.
 */
export function BotonAccion({
  tono = "neutro",
  principal = false,
  activo = false,
  peligro = false,
  icono,
  children,
  className,
  ...rest
}: BotonAccionProps) {
  // An entry of a menu is never pressed: it says where one stands.
  const enMenu = rest.role === "menuitem";
  // `peligro` wins over `icono`. With neither, `icon` is undefined and its wrapper span isn't
  // rendered at all.
  const icon = peligro ? <Brush size={14} aria-hidden /> : icono;
  return (
    <button
      {...rest}
      type="button"
      data-control-size="menu"
      className={joinClasses(
        styles.botonAccion,
        styles[tono],
        principal && styles.accionPrincipal,
        activo && styles.accionActiva,
        peligro && styles.peligro,
        className,
      )}
      data-colores-fijos={principal || activo || undefined}
      aria-pressed={(activo && !enMenu) || undefined}
      aria-current={(activo && enMenu) || undefined}
    >
      {icon && (
        <span className={styles.iconoAccion} aria-hidden>
          {icon}
        </span>
      )}
      {children}
    </button>
  );
}

/**
 * The omitted props are those the factory settles: the icon is fixed, `peligro` would replace it
 * with the brush, and `etiqueta` stands where children would.
 */
interface PresetButtonProps extends Omit<BotonAccionProps, "icono" | "peligro" | "children"> {
  etiqueta: string;
  soloIcono?: boolean;
}

/** Makes an action button that always has the same icon, and can shrink to it. */
function withIcon(Icon: LineIcon) {
  // `principal` is taken out of `rest` because `BotonIcono` doesn't know it and would pass it on
  // to the DOM button; in the icon form it has no effect. `tono` is passed explicitly, so both
  // forms default to "neutro" and not to the "azul" of `BotonIcono`.
  return ({ etiqueta, tono = "neutro", soloIcono = false, principal, ...rest }: PresetButtonProps) =>
    soloIcono ? (
      <BotonIcono {...rest} tono={tono} etiquetaAccesible={etiqueta}>
        <Icon size={14} aria-hidden />
      </BotonIcono>
    ) : (
      <BotonAccion {...rest} tono={tono} principal={principal} icono={<Icon size={14} />}>
        {etiqueta}
      </BotonAccion>
    );
}

export const BotonAccionFlecha = withIcon(iconArrowDown);
