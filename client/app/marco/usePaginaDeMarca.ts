import { useEffect, useLayoutEffect } from "react";
import { marcaInterfazResuelta } from "../ajustes/ajustesApp";
import { useRaiz } from "../estado/raiz";

/** The tab of the browser bears the company's sign. */
export function usePaginaDeMarca(): void {
  const icono = useRaiz(({ ajustes: { ajustesApp, ajustesResueltos } }) =>
    ajustesResueltos ? marcaInterfazResuelta(ajustesApp).menuCollapsedLogoUrl : "",
  );
  useEffect(() => {
    document.title = "TALVO ONE";
    if (icono === "") return;
    const enlace = document.querySelector<HTMLLinkElement>('link[rel*="icon"]') ?? nuevoEnlace();
    enlace.removeAttribute("type");
    enlace.href = icono;
  }, [icono]);
}

function nuevoEnlace(): HTMLLinkElement {
  const enlace = document.createElement("link");
  enlace.rel = "icon";
  document.head.append(enlace);
  return enlace;
}

/** For what the page's own style sheet does while a view shows. */
export function useClaseDePagina(clase: string, presente: boolean): void {
  useLayoutEffect(() => {
    if (!presente) return;
    document.documentElement.classList.add(clase);
    return () => document.documentElement.classList.remove(clase);
  }, [clase, presente]);
}

/** A forced reload leaves its marks in the address: a saved or shared one must not repeat them. */
export function limpiarDireccion(): void {
  const direccion = new URL(location.href);
  const marcas = ["t", "_force_update", "_swu"].filter((marca) => direccion.searchParams.has(marca));
  if (marcas.length === 0) return;
  for (const marca of marcas) direccion.searchParams.delete(marca);
  history.replaceState({}, document.title, direccion.pathname + direccion.search);
}
