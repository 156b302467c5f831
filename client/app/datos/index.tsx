import { type ReactNode, useEffect } from "react";
import { setDataMetricsView } from "../../data";
import { seguirAjustes } from "../arranque/ajustes";
import { alinearSesion, vigilarIdentidad } from "../arranque/identidad";
import { type Raiz, useRaiz } from "../estado/raiz";
import { categoriaRol } from "../estado/sesion";
import { Bases } from "./Bases";
import { Comerciales } from "./Comerciales";
import { Indicadores } from "./Indicadores";
import { Maestros } from "./Maestros";
import { Pedidos } from "./Pedidos";
import { Personas } from "./Personas";
import { Precarga } from "./Precarga";
import { useRitmo } from "./useRitmo";
import { useVersionPublicada } from "./useVersionPublicada";

/**
 * Fills the shared lists while somebody is signed in. Each source runs in a component of its own that draws nothing:
 * what it learns goes to the root's state, and only those who show it draw again.
 */
export default function DatosDeSesion(): ReactNode {
  return (
    <>
      <Vigilancia />
      <Personas />
      <Maestros />
      <Bases />
      <Comerciales />
      <Indicadores />
      <Pedidos />
      <Precarga />
    </>
  );
}

function Vigilancia(): null {
  const usuario = useRaiz(({ sesion }) => sesion.sesion?.user ?? "");
  const usuarios = useRaiz(({ personas }) => personas.usuarios);
  useRitmo();
  useVersionPublicada();
  const vista = useRaiz(etiquetaDeVista);
  useEffect(() => setDataMetricsView(vista), [vista]);
  useEffect(() => vigilarIdentidad(usuario), [usuario]);
  useEffect(seguirAjustes, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list of people says how the session should be.
  useEffect(alinearSesion, [usuarios]);
  return null;
}

/** Under which view the data layer counts its work. */
function etiquetaDeVista(actual: Raiz): string {
  const { vistaAdministrativa, pantallaVendedor } = actual.vistas;
  const categoria = categoriaRol(actual);
  if (categoria === "admin") return `admin:${vistaAdministrativa}`;
  return categoria === "vendedor" ? `vendor:${pantallaVendedor}` : "other";
}
