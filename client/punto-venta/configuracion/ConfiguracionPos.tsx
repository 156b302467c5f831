/*
 * Holds the state that the configuration tabs share and renders the view of the chosen one. The
 * tab, the till that was opened and its edited copy live here, above the views, so they outlast a
 * change of tab; the views reach them through ConfiguracionContext. The review of a closing is
 * drawn beside the views, whichever tab is open.
 */
import { type ComponentType, useMemo, useState } from "react";
import { cajaVacia } from "#domain/punto-venta/caja";
import { CatalogoElegible } from "../../productos/catalogoElegible";
import { TonoDeFormularios } from "../../ui/forms/Formulario";
import { cajaElegida } from "../caja/estado";
import { useMostrador, usePos } from "../caja/mostrador";
import { RevisarCierre } from "../caja/operaciones/RevisarCierre";
import { useDatosDeCaja } from "../caja/useDatosDeCaja";
import { Cajeros } from "./accesos/Cajeros";
import { Perfiles } from "./accesos/Perfiles";
import { Cajas } from "./cajas/Cajas";
import { Ofertas } from "./comercial/Ofertas";
import { Productos } from "./comercial/Productos";
import { HistorialAdmin } from "./historial/HistorialAdmin";
import { SeguimientoAdmin } from "./historial/SeguimientoAdmin";
import { type CajaEditada, ConfiguracionContext, type Pestana } from "./pestanas";

/**
 * Keyed by every Pestana, so a new tab without its view does not compile.
 */
const VISTAS: Readonly<Record<Pestana, ComponentType>> = {
  CAJAS: Cajas,
  CAJEROS: Cajeros,
  PERFILES: Perfiles,
  PRODUCTOS: Productos,
  OFERTAS: Ofertas,
  HISTORIAL: HistorialAdmin,
  METAS: SeguimientoAdmin,
};

/** The tills as the office sets them up and looks over them. */
export default function ConfiguracionPos() {
  const { mostrador, datos } = usePos();
  useDatosDeCaja(mostrador);
  const [pestana, elegirPestana] = useState<Pestana>("CAJAS");
  const [cajaAbierta, setCajaAbierta] = useState<CajaEditada>(cajaVacia);
  // Starts as the same object as cajaAbierta. abrirCaja sets both again, while setCajaEditada
  // moves only this one, so the two differ once something is edited.
  const [cajaEditada, setCajaEditada] = useState(cajaAbierta);
  // Memoized, or each render would hand the context a new value and render all its readers again.
  const configuracion = useMemo(() => {
    const abrirCaja = (caja: CajaEditada) => {
      setCajaAbierta(caja);
      setCajaEditada(caja);
    };
    return { pestana, elegirPestana, cajaAbierta, cajaEditada, setCajaEditada, abrirCaja };
  }, [pestana, cajaAbierta, cajaEditada]);
  const caja = useMostrador(cajaElegida);
  const revisa = useMostrador(({ operacion }) => operacion?.tipo === "REVISAR_CIERRE");
  const Vista = VISTAS[pestana];
  return (
    <ConfiguracionContext value={configuracion}>
      <TonoDeFormularios value="violeta">
        <CatalogoElegible value={datos.catalogo}>
          <Vista />
        </CatalogoElegible>
      </TonoDeFormularios>
      {revisa && caja && <RevisarCierre caja={caja} />}
    </ConfiguracionContext>
  );
}
