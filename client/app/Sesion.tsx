import { type ReactNode, Suspense, useEffect, useLayoutEffect, useMemo } from "react";
import { ProveedorRolPermisos, useRolAsignado } from "../auth";
import { endIdleSources } from "../data";
import { ContextoPedidos } from "../data/pedidos/PedidosDelDispositivo";
import { dejoAqui } from "../services/enEspera";
import { ErrorBoundary } from "../shell/ErrorBoundary";
import { useOnceSaved } from "../ui/unsavedWork";
import { DatosDeSesion, DeAntes, vistaDeModulo } from "./arranque/modulosDeRol";
import { emitirFaseInicio } from "./arranque/pasos";
import { restaurarSesion } from "./arranque/restaurar";
import { fijarVistaDeEntrada } from "./arranque/vistaDeEntrada";
import { empezarCarga } from "./carga/empezarCarga";
import { pedidosDelDispositivo } from "./conexiones/historia";
import { cambiar, useRaiz } from "./estado/raiz";
import { appUsable, categoriaRol, entradaOperativa, idRolSesion, usuarioDeSesion } from "./estado/sesion";
import styles from "./marco/Marco.module.css";
import { RolSinConfirmar } from "./marco/RolSinConfirmar";
import { SenalAppUsable } from "./marco/SenalAppUsable";
import { useNavegacion } from "./navegacion/useNavegacion";

/** The module of whoever is signed in, once his role is known; nothing without a session. */
export function Sesion({ enPortada, estrecha }: { enPortada: boolean; estrecha: boolean }): ReactNode {
  const usuario = useRaiz(usuarioDeSesion);
  const restaurando = useRaiz(({ sesion }) => sesion.restaurando);
  const roles = useRaiz(({ personas }) => personas.roles);
  const { idRol, rolAsignado, resuelto, sinConfirmar, establecerRolAsignado } = useRolAsignado({
    usuario,
    idRol: useRaiz(idRolSesion),
  });
  const listo = resuelto || rolAsignado !== null;
  useNavegacion({ usuario, estrecha });

  useLayoutEffect(fijarVistaDeEntrada, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each person.
  useLayoutEffect(empezarCarga, [usuario]);

  useEffect(() => {
    const control = new AbortController();
    void restaurarSesion({ signal: control.signal, establecerRolAsignado });
    return () => control.abort();
  }, [establecerRolAsignado]);

  useLayoutEffect(() => {
    cambiar("sesion", { rolAsignado, rolListo: listo });
  }, [rolAsignado, listo]);

  useEffect(() => {
    // By now every screen of the session has gone.
    if (usuario === "") endIdleSources();
  }, [usuario]);

  useEffect(() => {
    if (restaurando) return;
    if (usuario === "") emitirFaseInicio("login");
    else emitirFaseInicio(listo ? "interface" : "permissions");
  }, [restaurando, usuario, listo]);

  if (restaurando) return <PlaceholderCarga />;
  if (usuario === "") return null;
  return (
    <ProveedorRolPermisos idRol={idRol} roles={roles} rolAsignado={rolAsignado} listo={listo}>
      <Suspense fallback={null}>
        <DatosDeSesion />
      </Suspense>
      {listo ? (
        <ConPedidos>
          <Modulo enPortada={enPortada} usuario={usuario} sinConfirmar={sinConfirmar} />
        </ConPedidos>
      ) : (
        <PlaceholderCarga />
      )}
    </ProveedorRolPermisos>
  );
}

function ConPedidos({ children }: { children: ReactNode }): ReactNode {
  return <ContextoPedidos value={useRaiz(pedidosDelDispositivo)}>{children}</ContextoPedidos>;
}

interface PropsModulo {
  enPortada: boolean;
  usuario: string;
  sinConfirmar: boolean;
}

function Modulo({ enPortada, usuario, sinConfirmar }: PropsModulo): ReactNode {
  const categoria = useRaiz(categoriaRol) ?? "admin";
  const entrada = useRaiz(entradaOperativa);
  const usable = useRaiz(appUsable);
  // Whoever is on the road goes on reading his route, and is told there that it waits for the network.
  const suVista =
    sinConfirmar && categoria !== "entregador" ? RolSinConfirmar : vistaDeModulo(categoria, entrada);
  const Vista = useOnceSaved(suVista);
  const vendiendo = Vista === vistaDeModulo("vendedor", null);
  const deAntes =
    (!vendiendo && dejoAqui(usuario, "pedidos", "noVentas", "clientes", "visitas", "dinero")) ||
    (categoria !== "entregador" && dejoAqui(usuario, "cobros"));
  // Drawn anew for a reason of its own only, not because something was typed somewhere.
  const vista = useMemo(() => <Vista />, [Vista]);
  // One element in every window: whoever turns his phone goes on with what he has entered.
  return (
    <div
      className={
        enPortada ? `authenticated-mobile-landing ${styles.contenidoPortada}` : styles.contenidoCorriente
      }
    >
      {vista}
      {deAntes && (
        // Nobody has asked for it: should it not load, the next start brings it, and who works here goes on.
        <ErrorBoundary name="De antes" frame={() => null}>
          <Suspense fallback={null}>
            <DeAntes vendiendo={vendiendo} />
          </Suspense>
        </ErrorBoundary>
      )}
      <SenalAppUsable key={`${categoria}:${usuario}`} appUsable={usable} />
    </div>
  );
}

/** Stands where a module will be. */
export function PlaceholderCarga(): ReactNode {
  return <div className={styles.espera} aria-hidden="true" />;
}
