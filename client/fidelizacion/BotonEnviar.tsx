import { joinClasses } from "../ui/joinClasses";
import { menuVistaStyles } from "../ui/toolbar";

/** Ends a form; the browser points out what is missing in it. */
export function BotonEnviar({ disabled, children }: { disabled: boolean; children: string }) {
  return (
    <button
      type="submit"
      data-control-size="menu"
      className={joinClasses(
        menuVistaStyles.botonAccion,
        menuVistaStyles.rosaProfundo,
        menuVistaStyles.accionPrincipal,
      )}
      disabled={disabled}
    >
      {children}
    </button>
  );
}
