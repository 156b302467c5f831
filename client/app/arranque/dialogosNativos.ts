import { getDefaultMessages, showError, showWarning } from "../../ui/notifier";

let instalados = false;

/** An `alert` from anywhere shows as the application's own messages do, without stopping the page. */
export function instalarDialogosNativos(): void {
  if (instalados) return;
  instalados = true;
  const confirmar = window.confirm.bind(window);
  window.alert = (mensaje?: unknown) => {
    const texto = mensaje ? String(mensaje) : "ALERTA";
    const clave = texto.toUpperCase().replace(/[^A-Z0-9]/g, "_");
    if (texto.length < 50 && Object.hasOwn(getDefaultMessages(), clave)) showWarning(clave);
    else showError(texto);
  };
  window.confirm = (pregunta) => confirmar(pregunta ? String(pregunta) : "¿Desea continuar?");
}
