import { type AndroidApp, APPS_ANDROID } from "../androidApps";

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
  link.append(drawing(app), app.label);
  return link;
}

function drawing({ icon, color }: AndroidApp): SVGSVGElement {
  const svg = document.createElementNS("http://www.w3.org/2000/svg", "svg");
  svg.setAttribute("viewBox", "0 0 24 24");
  svg.setAttribute("aria-hidden", "true");
  svg.style.color = color;
  const line = document.createElementNS("http://www.w3.org/2000/svg", "path");
  line.setAttribute("d", icon);
  svg.append(line);
  return svg;
}
