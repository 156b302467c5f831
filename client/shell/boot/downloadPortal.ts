import { type AndroidApp, APPS_ANDROID } from "../androidApps";
import { drawing } from "../drawing";

/**
 * The first script of the index page: on the downloads path the splash itself offers the packages, so that a
 * phone too old for the application can still fetch its own.
 */
if (location.pathname.replace(/\/+$/, "") === "/descargar-apps") {
  document.getElementById("app-resume-surface")?.classList.add("is-download-portal");
  const message = document.getElementById("app-resume-recovery-message");
  if (message) message.textContent = "Selecciona la aplicación que deseas instalar.";
  document.getElementById("app-resume-download-actions")?.append(...APPS_ANDROID.map(linkTo));
}

function linkTo(app: AndroidApp): HTMLAnchorElement {
  const link = document.createElement("a");
  link.href = app.href;
  link.download = "";
  const icon = drawing(app.icon);
  icon.style.color = app.color;
  link.append(icon, app.label);
  return link;
}
