/*
 * Draws one of two screens when the script runs: the downloads page at its one path, the
 * application at any other. The application runs its set-up calls one after another before the
 * first render; the downloads page goes without them and comes as a chunk of its own. Without a
 * root element nothing is drawn.
 */
import { createRoot } from "react-dom/client";
import { MENSAJES } from "#domain/configuracion/mensajes";
import { App } from "./app/App";
import { instalarDialogosNativos } from "./app/arranque/dialogosNativos";
import { adelantarSesionGuardada } from "./app/arranque/restaurar";
import { limpiarDireccion } from "./app/marco/usePaginaDeMarca";
import { provideRandomUuids } from "./base/randomUuids";
import { followTypedForms } from "./shell/busySession";
import { takeEnterOnce } from "./ui/heldEnter";
import { setMessageOverrides } from "./ui/notifier";
import { installNumericInputMode } from "./ui/numericInputMode";
import { followPointer } from "./ui/pointerFocus";
import { returnFocus } from "./ui/returnedFocus";
import "./shell/contract";

if (/android/i.test(navigator.userAgent)) document.documentElement.dataset.runtimeAndroid = "true";

const root = document.getElementById("root");
if (root) {
  // Trailing slashes are cut first, so "/descargar-apps/" matches too, and "/" becomes "", which
  // opens the application. If the import fails, the root hasn't been touched yet and the console
  // gets a warning.
  if (location.pathname.replace(/\/+$/, "") === "/descargar-apps") mostrarDescargas(root).catch(console.warn);
  else abrirAplicacion(root);
}

function abrirAplicacion(root: HTMLElement): void {
  provideRandomUuids();
  limpiarDireccion();
  instalarDialogosNativos();
  installNumericInputMode();
  followPointer();
  takeEnterOnce();
  returnFocus();
  followTypedForms();
  setMessageOverrides(MENSAJES);
  adelantarSesionGuardada();
  createRoot(root).render(<App />);
}

/** Until it is there, and on a phone too old for it, the page itself offers the packages. */
async function mostrarDescargas(root: HTMLElement): Promise<void> {
  const { PaginaDescargas } = await import("./shell/descargas/PaginaDescargas");
  createRoot(root).render(<PaginaDescargas />);
}
