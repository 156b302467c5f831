/*
 * Brings offers and incentives into the root, each through a component that draws nothing.
 * `useDiferidos` tells both whether the data is wanted, whether it is permitted, and whether the
 * app is at rest. Offers go through a list stored per person, while incentives are held by a
 * subscription that lasts until the person or the permission changes.
 */
import { useEffect, useState } from "react";
import type { Fields } from "#domain/documents";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { scopedStorageKey, useLiveCollection, waitForAuthReady } from "../../data";
import { subscribeIncentiveRules } from "../../incentivos/subscribeIncentiveRules";
import { cambiar, useRaiz } from "../estado/raiz";
import type { Oferta } from "../estado/registros";
import { usuarioDeSesion } from "../estado/sesion";
import { useDiferidos } from "./useDiferidos";
import { useListaGuardada } from "./useListaGuardada";

/** Offers and incentives, while a view shows them and the role may see them. */
export function Comerciales() {
  return (
    <>
      <Ofertas />
      <Incentivos />
    </>
  );
}

/**
 * One shared empty list, so that clearing twice writes the same reference.
 */
const SIN_OFERTAS: readonly Oferta[] = [];

function Ofertas(): null {
  const rolListo = useRaiz(({ sesion }) => sesion.rolListo);
  const { cargarOfertas, permitirOfertas, enReposo } = useDiferidos();
  const enabled = enReposo && cargarOfertas;
  const { data, answered } = useLiveCollection("ofertas", comoOferta, { orderByField: "nombre", enabled });
  const usuario = useRaiz(usuarioDeSesion);
  // Kept by person: not everybody who uses this phone may see them.
  const clave = permitirOfertas && usuario !== "" ? scopedStorageKey("app_cached_offers_v1") : null;
  // The list is handed over only once there is a key and the collection has answered; until then
  // it is null, so that "not known yet" isn't taken for "no offers".
  useListaGuardada(clave, clave !== null && answered ? data : null, (ofertas) =>
    cambiar("bases", { ofertas, ofertasListas: true }),
  );
  // Waits for the role: before it is settled, a missing permission says nothing yet and must not
  // wipe the offers.
  useEffect(() => {
    if (rolListo && !permitirOfertas) cambiar("bases", { ofertas: SIN_OFERTAS });
  }, [rolListo, permitirOfertas]);
  return null;
}

const comoOferta = (registro: Fields & { id: string }): Oferta => registro;

const SIN_INCENTIVOS: readonly IncentiveRule[] = [];

function Incentivos(): null {
  const { cargarIncentivos, permitirIncentivos, enReposo } = useDiferidos();
  // Once wanted they stay: going back and forth must not load them anew.
  const [pedidos, setPedidos] = useState(false);
  // Setting state during render makes React draw again at once; the `!pedidos` check keeps that
  // from repeating endlessly.
  if (!pedidos && enReposo && cargarIncentivos) setPedidos(true);
  const usuario = useRaiz(usuarioDeSesion);
  /** For whom; empty for nobody. */
  const seguidos = pedidos && permitirIncentivos ? usuario : "";
  useEffect(() => {
    // Cleared before anything else, so that the incentives of the previous person don't stay while
    // the next ones load.
    cambiar("personas", { achievements: SIN_INCENTIVOS, achievementsReady: false });
    if (seguidos === "") return;
    let abierto = true;
    let dejar: () => void = () => undefined;
    // The session may become ready after this effect was cleaned up. `abierto` then prevents a
    // subscription that nobody would end.
    void waitForAuthReady().then(() => {
      if (!abierto) return;
      dejar = subscribeIncentiveRules(
        (achievements) => cambiar("personas", { achievements, achievementsReady: true }),
        (error) => console.warn("[Incentivos] No se pudo cargar el catálogo actualizado:", error),
      );
    });
    // Before the subscription exists `dejar` does nothing; afterwards it is the real unsubscribe,
    // so cleaning up works at either moment.
    return () => {
      abierto = false;
      dejar();
    };
  }, [seguidos]);
  return null;
}
