import { useEffect, useState } from "react";
import type { Fields } from "#domain/documents";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { useConfigDocument, useLiveCollection } from "../../data";
import { cambiar, useRaiz } from "../estado/raiz";
import type { Oferta } from "../estado/registros";
import { useDiferidos } from "./useDiferidos";

/** Offers and incentives, while a view shows them and the role may see them. */
export function Comerciales() {
  return (
    <>
      <Ofertas />
      <Incentivos />
    </>
  );
}

const SIN_OFERTAS: readonly Oferta[] = [];

function Ofertas(): null {
  const rolListo = useRaiz(({ sesion }) => sesion.rolListo);
  const { cargarOfertas, permitirOfertas, enReposo } = useDiferidos();
  const enabled = enReposo && cargarOfertas;
  const { data, loading } = useLiveCollection("ofertas", comoOferta, { orderByField: "nombre", enabled });
  useEffect(() => {
    if (rolListo && !permitirOfertas) cambiar("bases", { ofertas: SIN_OFERTAS });
    else if (enabled && !loading) cambiar("bases", { ofertas: data });
  }, [rolListo, permitirOfertas, enabled, loading, data]);
  return null;
}

const comoOferta = (registro: Fields & { id: string }): Oferta => registro;

const SIN_INCENTIVOS: readonly IncentiveRule[] = [];

function Incentivos(): null {
  const { cargarIncentivos, permitirIncentivos, enReposo } = useDiferidos();
  // Once wanted they stay: going back and forth must not load them anew.
  const [pedidos, setPedidos] = useState(false);
  if (!pedidos && enReposo && cargarIncentivos) setPedidos(true);
  const seguidos = pedidos && permitirIncentivos;
  const { data, loading } = useConfigDocument(
    "configuracion/incentivosLista",
    "items",
    SIN_INCENTIVOS,
    null,
    seguidos,
  );
  useEffect(() => {
    cambiar("personas", { achievements: seguidos && !loading ? data : SIN_INCENTIVOS });
  }, [seguidos, loading, data]);
  return null;
}
