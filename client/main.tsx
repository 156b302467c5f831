import { createRoot } from "react-dom/client";
import { MENSAJES } from "#domain/configuracion/mensajes";
import { App } from "./app/App";
import { instalarDialogosNativos } from "./app/arranque/dialogosNativos";
import { adelantarModuloGuardado } from "./app/arranque/restaurar";
import { limpiarDireccion } from "./app/marco/usePaginaDeMarca";
import { followTypedForms } from "./shell/busySession";
import { setMessageOverrides } from "./ui/notifier";
import { installNumericInputMode } from "./ui/numericInputMode";
import "./shell/contract";

if (/android/i.test(navigator.userAgent)) document.documentElement.dataset.runtimeAndroid = "true";

const root = document.getElementById("root");
// On the downloads path the page shows the packages by itself: a phone too old for this code can fetch them too.
if (root && location.pathname.replace(/\/+$/, "") !== "/descargar-apps") {
  limpiarDireccion();
  instalarDialogosNativos();
  installNumericInputMode();
  followTypedForms();
  setMessageOverrides(MENSAJES);
  adelantarModuloGuardado();
  createRoot(root).render(<App />);
}
