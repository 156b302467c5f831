import { type ReactNode, useEffect } from "react";
import { announceRightsChange, useTodayKey } from "../../data";
import { seguirAjustes } from "../arranque/ajustes";
import { alinearSesion, vigilarIdentidad } from "../arranque/identidad";
import { cambiar, useRaiz } from "../estado/raiz";
import { usuarioDeSesion } from "../estado/sesion";
import { AvisosDeRaiz } from "../marco/AvisosDeRaiz";
import { MapaDeRaiz } from "../marco/MapaDeRaiz";
import { Bases } from "./Bases";
import { Comerciales } from "./Comerciales";
import { DeOtros } from "./DeOtros";
import { Indicadores } from "./Indicadores";
import { Maestros } from "./Maestros";
import { Pedidos } from "./Pedidos";
import { Personas } from "./Personas";
import { Precarga } from "./Precarga";
import { CON_TRAZAS, Trazas } from "./Trazas";
import { useMedidasDeVista } from "./useMedidasDeVista";
import { useRitmo } from "./useRitmo";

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
      <DeOtros />
      {CON_TRAZAS && <Trazas />}
      {/* They come with them, so that they can say that what they open hasn't come. */}
      <AvisosDeRaiz />
      <MapaDeRaiz />
    </>
  );
}

function Vigilancia(): null {
  const usuario = useRaiz(usuarioDeSesion);
  const usuarios = useRaiz(({ personas }) => personas.usuarios);
  const hoy = useTodayKey();
  useEffect(() => cambiar("calendario", { hoy }), [hoy]);
  useRitmo();
  useMedidasDeVista();
  useEffect(() => vigilarIdentidad(usuario), [usuario]);
  useEffect(seguirAjustes, []);
  const permisos = useRaiz(({ sesion }) => sesion.rolAsignado?.permissions);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what was refused to somebody else, or before, may be had now.
  useEffect(announceRightsChange, [usuario, permisos]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list of people says how the session should be.
  useEffect(alinearSesion, [usuarios]);
  return null;
}
