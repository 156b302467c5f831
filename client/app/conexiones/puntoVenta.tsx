import { useShallow } from "zustand/react/shallow";
import { PuntoVentaView } from "../../punto-venta";
import { usuarioActual, usuariosConRemuneracion } from "../estado/derivados";
import { cambiar, type Raiz, useRaiz } from "../estado/raiz";
import { manejadoresClientes } from "../manejadores/clientes";
import type { PropsPuntoVenta } from "../modulos";

const FIJAS = {
  modo: "OPERACION",
  onNumeracionesActualizadas: (numeraciones) => cambiar("maestros", { numeraciones }),
  // The sale that the client is for stays open behind the form.
  onSaveCliente: (cliente, opciones) =>
    manejadoresClientes.onSaveCliente(cliente, { ...opciones, quedarse: true }),
} satisfies Partial<PropsPuntoVenta>;

function propsPuntoVenta(actual: Raiz): PropsPuntoVenta {
  const { ajustes, bases, maestros } = actual;
  const { listasDePrecios, formasDePago, numeraciones, segmentos, rutas, canales } = maestros;
  return {
    ...FIJAS,
    listasDePrecios,
    formasDePago,
    numeraciones,
    segmentos,
    rutas,
    canales,
    catalogo: bases.catalogo,
    clientes: bases.clientes,
    appSettings: ajustes.ajustesApp,
    usuarios: usuariosConRemuneracion(actual),
    currentUserId: usuarioActual(actual).id,
  };
}

/** The till with its part of the shared data. */
export default function PuntoVenta() {
  return <PuntoVentaView {...useRaiz(useShallow(propsPuntoVenta))} />;
}
