import { readScopedJson, writeScopedJson } from "../../data";
import { cambiar, raiz, useRaiz } from "../estado/raiz";
import { pantallaVendedorRestaurable } from "../vistas";

const CLAVE = "app_vendor_current_screen_v1";

/** A seller whose phone closes the page goes on where he was. From now until the answer is called. */
export function seguirPantallaVendedor(): () => void {
  const guardada = pantallaVendedorRestaurable(readScopedJson(CLAVE));
  if (guardada) cambiar("vistas", { pantallaVendedor: guardada });
  else writeScopedJson(CLAVE, raiz().vistas.pantallaVendedor);
  return useRaiz.subscribe(({ vistas }, anterior) => {
    if (vistas.pantallaVendedor !== anterior.vistas.pantallaVendedor) {
      writeScopedJson(CLAVE, vistas.pantallaVendedor);
    }
  });
}
