/*
 * Renders nothing: it keeps unsent work moving while the seller is on other screens. On mounting
 * it calls the loads of what waits to be sent and of the open drafts, subscribes to both, and
 * takes drafts closed more than a week ago out of automatic sending. The hook useEnvioSolo then
 * does the sending with the callbacks handed in. When dejoDeVender is true, whatever remains is
 * written out in one dialog, and confirming it deletes those drafts and clients from the device.
 */
import { useEffect, useState } from "react";
import { enCifras } from "#domain/numero";
import { DIA_MS, diaEnBogota, diaEscrito } from "#domain/tiempo";
import { serverNow } from "../../data";
import { showConfirm } from "../../ui/notifier";
import { onceFree } from "../../ui/onceFree";
import { type ClienteNuevo, clientesNuevos, nombreDeNuevo } from "../clientes/clientesNuevos";
import {
  type BorradorPedido,
  cargarPedidosEnCurso,
  olvidarBorrador,
  ponerBorrador,
  seguirPedidosEnCurso,
  usePedidosEnCurso,
} from "./borradores";
import { cargarPorEnviar, contarPorEnviar, seguirPorEnviar, useEnvioSolo } from "./enviarSolo";

interface Props
  extends Pick<
    Parameters<typeof useEnvioSolo>[0],
    "vendedorId" | "alNumerar" | "onCrearCliente" | "onPedirVisita"
  > {
  /** He no longer sells: no screen of his lists what didn't arrive. */
  dejoDeVender: boolean;
}

/** What somebody has sold from this device also goes while he works at something else. */
export function EnvioDeAntes({ dejoDeVender, ...vendedor }: Props): null {
  // A state initialiser runs during the first render, so both loads are called before any effect
  // below reads or follows the stores.
  useState(() => {
    cargarPorEnviar();
    cargarPedidosEnCurso();
  });
  useEffect(seguirPedidosEnCurso, []);
  useEffect(seguirPorEnviar, []);
  // Effects run in the order of their declaration, so old drafts lose their porEnviar before a
  // useEffect inside useEnvioSolo can act on them.
  useEffect(apartarLosViejos, []);
  useEnvioSolo({ ...vendedor, alLlegarAbierto: () => undefined });
  // What onceFree returns becomes the effect's cleanup, called when dejoDeVender changes or the
  // component unmounts.
  useEffect(() => (dejoDeVender ? mostrarLoQueQuede() : undefined), [dejoDeVender]);
  return null;
}

/** By now their clients may have been served in another way: those don't go by themselves. */
function apartarLosViejos(): void {
  for (const [clave, borrador] of Object.entries(usePedidosEnCurso.getState().borradores)) {
    // Closed eight days ago is old; closed exactly seven days ago is not, since the comparison is
    // strict. Such a draft keeps its lines and loses only its turn to be sent.
    const esViejo = borrador.porEnviar && borrador.cerradoEn < serverNow() - VIGENCIA_MS;
    if (esViejo) ponerBorrador(clave, { ...borrador, porEnviar: null });
  }
}

const VIGENCIA_MS = 7 * DIA_MS;

/** Once nothing is on its way. */
function mostrarLoQueQuede(): () => void {
  return onceFree(
    () => {
      const { borradores } = usePedidosEnCurso.getState();
      // Drafts without lines are neither listed nor deleted on confirming.
      const suyos = Object.entries(borradores).filter(([, { lineas }]) => lineas.length > 0);
      const nuevos = clientesNuevos.lista();
      if (suyos.length + nuevos.length === 0) return;
      // One that has left the device once may have been stored: taken anew, its client would get it twice.
      const [quizas, nunca] = [true, false].map((enviado) =>
        suyos.flatMap(([, borrador]) => (borrador.enviado === enviado ? enPalabras(borrador) : [])),
      );
      // Runs only on confirming, and over the same two lists that the dialog was built from.
      const olvidar = () => {
        for (const [clave] of suyos) olvidarBorrador(clave);
        for (const nuevo of nuevos) clientesNuevos.olvidar(nuevo);
      };
      // A section without lines drops its title too, so the message has no empty headings.
      const lista = (titulo: string, renglones: readonly string[] = []) =>
        renglones.length > 0 ? [titulo, ...renglones] : [];
      showConfirm(
        [
          ...lista(SIN_CREAR, nuevos.map(datosDeNuevo)),
          ...lista(NO_LLEGARON, nunca),
          ...lista(QUIZAS_LLEGARON, quizas),
          SE_BORRAN,
        ].join("\n"),
        olvidar,
        [],
        suyos.length > 0 ? "Pedidos sin enviar" : "Clientes sin crear",
      );
    },
    () => contarPorEnviar() === "",
  );
}

const SIN_CREAR = "Estos clientes que anotaste no quedaron creados. Pide que alguien los cree:";
const NO_LLEGARON = "Estos pedidos que tomaste no llegaron a la empresa. Pide que alguien los tome:";
const QUIZAS_LLEGARON =
  "Estos se enviaron y quizá llegaron. Pide que los busquen en Pedidos, y que los tomen solo si no están:";
const SE_BORRAN = "Confirma cuando estén en la empresa: se borran de este dispositivo.";

function datosDeNuevo(nuevo: ClienteNuevo): string {
  const { nombre, nit, celular, direccion, barrio, ciudad } = nuevo.cliente;
  // Empty fields fall out before joining, and "NIT" is written only when there is a number behind
  // it.
  const datos = [nombre, nit && `NIT ${nit}`, celular, direccion, barrio, ciudad].filter(Boolean);
  return `• ${nombreDeNuevo(nuevo)}: ${datos.join(", ")}. ${nuevo.devuelto}`;
}

/**
 * Three units of Arroz in a correction for Ana read "• Ana (cambios de un pedido, day): 3 Arroz."
 * followed by devuelto. For a new order pedidoId is empty and so is that phrase; a draft that was
 * never closed has cerradoEn 0 and shows the day of guardadoEn.
 */
function enPalabras(borrador: BorradorPedido): string {
  const { clienteId, clienteNombre, pedidoId, lineas, devuelto, cerradoEn, guardadoEn } = borrador;
  const productos = lineas
    .map(({ unidades, nombre, sku }) => `${enCifras(unidades)} ${nombre || sku}`)
    .join(", ");
  const cambios = pedidoId && "cambios de un pedido, ";
  const dia = diaEscrito(diaEnBogota(cerradoEn || guardadoEn));
  return `• ${clienteNombre || clienteId} (${cambios}${dia}): ${productos}. ${devuelto}`;
}
