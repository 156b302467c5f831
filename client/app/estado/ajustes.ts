import { getDefaultMessages } from "../../ui/notifier";
import { AJUSTES_APP_PREDETERMINADOS, type AppSettings } from "../ajustes/ajustesApp";
import { leerAjustesCacheados } from "../ajustes/copiaAjustes";

export interface ParteAjustes {
  ajustesApp: AppSettings;
  /** They are the company's, not the built-in ones: only then is a logo shown, so that none flashes by. */
  ajustesResueltos: boolean;
  /** The built-in texts with the company's own over them. */
  appMessages: Readonly<Record<string, string>>;
}

export function ajustesIniciales(): ParteAjustes {
  const guardados = leerAjustesCacheados();
  return {
    ajustesApp: guardados ?? AJUSTES_APP_PREDETERMINADOS,
    ajustesResueltos: guardados !== null,
    appMessages: getDefaultMessages(),
  };
}
