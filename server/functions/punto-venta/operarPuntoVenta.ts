import { z } from "zod";
import type { AccionPuntoVenta, LecturaPuntoVenta, RespuestaPuntoVenta } from "#domain/punto-venta/funciones";
import { esRegistro } from "#domain/registro";
import { aTexto } from "#domain/texto";
import { Refusal } from "../../refusal";
import { defineFunction } from "../function";
import { abrir } from "./abrir";
import { consultarAccesos } from "./accesos";
import type { Accion } from "./accion";
import { consultarHistorial, consultarSeguimiento } from "./administracion";
import { cifrarClave, guardarCajero } from "./cajero";
import { cerrar } from "./cerrar";
import { consultarComercial, guardarProducto } from "./comercial";
import { configurar } from "./configurar";
import { consultarMetas } from "./consultarMetas";
import { comprobante, resultado } from "./consultas";
import { corregir } from "./corregir";
import { devolver } from "./devolver";
import { estado } from "./estado";
import { lecturasDeVenta } from "./lecturasDeVenta";
import { movimiento } from "./movimiento";
import { guardarOferta } from "./oferta";
import { guardarPerfil } from "./perfil";
import { loQueSeRecuerda, responderDeNuevo } from "./recordado";
import { cancelarRelevo } from "./relevo";
import { resolverCierre } from "./resolverCierre";
import { revisar, vender } from "./vender";

type Acciones<Nombres extends AccionPuntoVenta> = { readonly [Nombre in Nombres]: Accion<Nombre> };

/** These change nothing: they wait for nobody and nobody waits for them. */
const LECTURAS: Acciones<LecturaPuntoVenta> = {
  ESTADO: estado,
  CONSULTAR_ACCESOS: consultarAccesos,
  COMPROBANTE: comprobante,
  CONSULTAR_COMERCIAL: consultarComercial,
  CONSULTAR_METAS: consultarMetas,
  CONSULTAR_HISTORIAL_ADMIN: consultarHistorial,
  CONSULTAR_SEGUIMIENTO_ADMIN: consultarSeguimiento,
  REVISAR_VENTA: revisar,
  RESULTADO: resultado,
};

const ACCIONES: Acciones<AccionPuntoVenta> = {
  ...LECTURAS,
  CONFIGURAR: configurar,
  ABRIR: abrir,
  MOVIMIENTO: movimiento,
  CORREGIR: corregir,
  VENDER: vender,
  DEVOLVER: devolver,
  CERRAR: cerrar,
  RESOLVER_CIERRE: resolverCierre,
  CANCELAR_RELEVO: cancelarRelevo,
  GUARDAR_CAJERO: guardarCajero,
  GUARDAR_PERFIL: guardarPerfil,
  GUARDAR_PRODUCTO_POS: guardarProducto,
  GUARDAR_OFERTA_POS: guardarOferta,
};

/** All that the point of sale asks for: `accion` names one of its actions, whose fields stand beside it. */
export const operarPuntoVenta = defineFunction({
  name: "operarPuntoVenta",
  payload: z.unknown(),
  readOnly: (recibida) => Object.hasOwn(LECTURAS, accionDe(recibida)),
  prepare: cifrarClave,
  // All others are done once a shift, or once in a while.
  needs: (recibida) => (accionDe(recibida) === "VENDER" ? lecturasDeVenta(recibida) : []),
  // The hash of a password is another one each time.
  content: (recibida) => (esRegistro(recibida) ? { ...recibida, passwordHash: undefined } : recibida),
  remembered: loQueSeRecuerda,
  repeated: (call, _recibida, { respuesta }) => responderDeNuevo(call, respuesta),
  async run(call, recibida): Promise<RespuestaPuntoVenta> {
    const accion = accionDe(recibida);
    if (esAccion(accion)) return ACCIONES[accion](call, conSuId(accion, recibida));
    throw new Refusal("invalid-argument", "La operación del punto de venta no es válida.");
  },
});

function accionDe(recibida: unknown): string {
  return esRegistro(recibida) && typeof recibida.accion === "string" ? recibida.accion : "";
}

/** A write without its id would be done again when its answer is lost: like anything half sent, it is no request. */
function conSuId(accion: AccionPuntoVenta, recibida: unknown): unknown {
  const identificada = esRegistro(recibida) && aTexto(recibida.requestId) !== "";
  return identificada || Object.hasOwn(LECTURAS, accion) ? recibida : null;
}

function esAccion(accion: string): accion is AccionPuntoVenta {
  return Object.hasOwn(ACCIONES, accion);
}
