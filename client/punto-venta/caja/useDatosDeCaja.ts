import { useEffect, useRef } from "react";
import { leerAcceso } from "#domain/punto-venta/accesos";
import { onNetworkReturn } from "../../base/network";
import { contarEnEspera } from "../../services/enEspera";
import { useOnline } from "../../ui/useOnline";
import { leerComercialLocal, suscribirComercialPos } from "../datos/comercial";
import { textoErrorPos } from "../datos/llamar";
import { suscribirMetasPos } from "../datos/metas";
import { pendientePos } from "../datos/operaciones";
import { abandonarCarga, cargarEstadoCaja, reintentarCarga } from "./carga";
import { type EstadoMostrador, errorDeCarga } from "./estado";
import { type Mostrador, useMostrador, usePos } from "./mostrador";
import { seguirCajas } from "./seguirCajas";

/** What the device keeps of an operation whose outcome is open. Nothing can be done before that is known. */
export function useOperacionPendiente(mostrador: Mostrador): void {
  useEffect(() => {
    let abierto = true;
    const { despachar } = mostrador;
    pendientePos.read().then(
      (pendiente) => abierto && despachar({ tipo: "pendienteLeida", pendiente }),
      (error: unknown) => abierto && despachar({ tipo: "cargaFallida", error: textoErrorPos(error) }),
    );
    return () => {
      abierto = false;
    };
  }, [mostrador]);
  // Whoever comes after him on this device doesn't see it.
  useEffect(
    () =>
      contarEnEspera(() => {
        const { pendiente } = mostrador.estado();
        if (!pendiente) return "";
        return pendiente.accion === "VENDER" ? "1 venta sin confirmar" : "1 operación de caja sin confirmar";
      }),
    [mostrador],
  );
}

export function useConexion(mostrador: Mostrador): void {
  const enLinea = useOnline();
  useEffect(() => {
    mostrador.despachar({ tipo: "conexionCambiada", enLinea });
  }, [mostrador, enLinea]);
  // What failed for want of a network, or while the server was away, needs nobody to ask again.
  useEffect(
    () =>
      onNetworkReturn(() => {
        if (errorDeCarga(mostrador.estado()) !== "") reintentarCarga(mostrador);
      }),
    [mostrador],
  );
}

/** The chosen register, and the counter's products and offers. */
export function useDatosDeCaja(mostrador: Mostrador): void {
  const { despachar } = mostrador;
  const cajaId = useMostrador((estado) => estado.cajaId);
  const reintentos = useMostrador((estado) => estado.reintentos);
  useAccesoACajas(mostrador);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another register is loaded anew
  useEffect(() => {
    void cargarEstadoCaja(mostrador);
    return () => abandonarCarga(mostrador);
  }, [mostrador, cajaId]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: raised to subscribe again after a failure
  useEffect(
    () => seguirCajas(mostrador, (error) => despachar({ tipo: "cargaFallida", error: textoErrorPos(error) })),
    [mostrador, despachar, reintentos],
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: raised to subscribe again after a failure
  useEffect(() => {
    let abierto = true;
    const fallar = (error: unknown) =>
      abierto && despachar({ tipo: "comercialFallido", error: textoErrorPos(error) });
    leerComercialLocal().then(
      (comercial) => comercial && abierto && despachar({ tipo: "comercialRecibido", comercial }),
      fallar,
    );
    const dejarDeSeguir = suscribirComercialPos(
      (comercial) => despachar({ tipo: "comercialRecibido", comercial }),
      fallar,
    );
    return () => {
      abierto = false;
      dejarDeSeguir();
    };
  }, [despachar, reintentos]);
}

/** Whoever is given a register, or loses one, sees it by itself: his profile says at which he works. */
function useAccesoACajas(mostrador: Mostrador): void {
  const { usuarios, currentUserId } = usePos().datos;
  const propio = usuarios.find(({ id }) => id === currentUserId);
  const acceso = propio && JSON.stringify(leerAcceso(propio.accesoPos));
  const conocido = useRef(acceso);
  useEffect(() => {
    const cambio = conocido.current !== undefined && acceso !== conocido.current;
    conocido.current = acceso;
    if (cambio) void cargarEstadoCaja(mostrador, { forzar: true });
  }, [mostrador, acceso]);
}

/** The goals of the register, and the challenges of its cashier and of the client who buys. */
export function useMetasDeCaja({ despachar }: Mostrador): void {
  const cajaId = useMostrador((estado) => estado.cajaId);
  const clienteId = useMostrador(clienteConRetos);
  const reintentos = useMostrador((estado) => estado.reintentosMetas);
  // biome-ignore lint/correctness/useExhaustiveDependencies: raised to subscribe again after a failure
  useEffect(() => {
    despachar({ tipo: "metasOlvidadas" });
    if (cajaId === "") return;
    return suscribirMetasPos(
      cajaId,
      clienteId,
      (metas) => despachar({ tipo: "metasRecibidas", metas }),
      (error) => despachar({ tipo: "metasFallidas", error: textoErrorPos(error) }),
    );
  }, [despachar, cajaId, clienteId, reintentos]);
}

/** The client, if an offer may challenge him: else another client asks for nothing new. */
function clienteConRetos({ comercial, cajaId, venta }: EstadoMostrador): string {
  const hayRetos = comercial?.ofertas.some(
    ({ activo, retos, cajasIds = [] }) =>
      activo && retos?.cliente?.activo && (cajasIds.length === 0 || cajasIds.includes(cajaId)),
  );
  return hayRetos ? venta.clienteId : "";
}
