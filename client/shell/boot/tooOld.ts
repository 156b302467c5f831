/**
 * The application's files find each other by an import map. Where the browser knows none nothing ever opens, and after a
 * minute the page would advise to look after the network.
 */
if (!HTMLScriptElement.supports?.("importmap")) {
  const surface = document.getElementById("app-resume-surface");
  surface?.classList.add("is-stalled");
  const message = document.getElementById("app-resume-recovery-message");
  if (message) {
    message.textContent =
      "Este navegador es muy antiguo para Talvo One. Actualízalo (un iPhone, a iOS 16.4 o posterior) o entra desde otro equipo.";
  }
  document.getElementById("app-resume-retry")?.remove();
}
