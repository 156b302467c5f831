/*
 * Connects the till's view to the root state and decides how it is mounted. `propsPuntoVenta`
 * picks the data, `useShallow` keeps unrelated root changes from redrawing it, and the component
 * adds the back steps and the frame. In operation the view stands alone; in the other mode it sits
 * inside the module frame and is remounted when its counter changes.
 */
import { useShallow } from "zustand/react/shallow";
import { PuntoVentaView } from "../../punto-venta";
import { useBackSteps } from "../../ui/floating/useBackCloses";
import { leave } from "../../ui/unsavedWork";
import { listasPorLlegar, usuariosConRemuneracion } from "../estado/derivados";
import { cambiar, type Raiz, useRaiz } from "../estado/raiz";
import { vinoDeLaOficina } from "../estado/sesion";
import { usuarioActual } from "../estado/usuarioActual";
import { manejadoresClientes } from "../manejadores/clientes";
import marco from "../marco/Marco.module.css";
import type { PropsPuntoVenta } from "../modulos";
import { volverALaOficina } from "../navegacion/acceso";
import { irA } from "../navegacion/irA";

/**
 * For saving a client the caller's options are spread first, so `quedarse: true` wins even if they
 * say otherwise.
 */
const FIJAS = {
  onNumeracionesActualizadas: (numeraciones) => cambiar("maestros", { numeraciones }),
  // The sale that the client is for stays open behind the form.
  onSaveCliente: (cliente, opciones) =>
    manejadoresClientes.onSaveCliente(cliente, { ...opciones, quedarse: true }),
} satisfies Partial<PropsPuntoVenta>;

/**
 * The result is compared field by field, so each value must keep its identity while unchanged; a
 * list built anew here would redraw the till on every root change.
 */
function propsPuntoVenta(actual: Raiz): PropsPuntoVenta {
  const { ajustes, bases, maestros, personas, vistas } = actual;
  const { listasDePrecios, formasDePago, numeraciones, segmentos, rutas, canales } = maestros;
  return {
    ...FIJAS,
    modo: vistas.modoPuntoVenta,
    listasDePrecios,
    formasDePago,
    numeraciones,
    segmentos,
    rutas,
    canales,
    catalogo: bases.catalogo,
    porLlegar: listasPorLlegar(actual),
    clientes: bases.clientes,
    appSettings: ajustes.ajustesApp,
    usuarios: usuariosConRemuneracion(actual),
    roles: personas.roles,
    currentUserId: usuarioActual(actual).id,
  };
}

/** The till with its part of the shared data, or the tills as a supervisor sets them up. */
export default function PuntoVenta() {
  const datos = useRaiz(useShallow(propsPuntoVenta));
  // One back step exists only during configuration, and it returns to operation; in operation the
  // count is 0.
  useBackSteps(datos.modo === "CONFIGURACION" ? 1 : 0, () => irA({ modoPuntoVenta: "OPERACION" }));
  useBackSteps(useRaiz(vinoDeLaOficina) ? 1 : 0, () => leave(volverALaOficina));
  const vez = useRaiz(({ vistas }) => vistas.vecesEnCajas);
  // The key is constant here, so new data doesn't reset a sale in progress. All hooks stand above
  // this return, as their order must not vary.
  if (datos.modo === "OPERACION") return <PuntoVentaView key={datos.modo} {...datos} />;
  return (
    <div className={marco.modulo}>
      <PuntoVentaView key={vez} {...datos} />
    </div>
  );
}
