/*
 * Shows a seller the merchandiser visits that carry the current user's id and lets the seller ask
 * for another. Requests still kept on this device and visits found in allVisitas are turned into
 * the same row type, so one table holds both. The button swaps the table for the form, whose save
 * goes through pedir: the request is kept here first, then sent, and forgotten once the outcome is
 * known. The request id ties the steps together, because a kept request whose id is already among
 * the arrived visits is left out of the list.
 */
import { CalendarPlus } from "lucide-react";
import { useMemo, useState } from "react";
import { nombreALaVista } from "#domain/clientes/cliente";
import { diaEscrito } from "#domain/tiempo";
import type { VisitaCliente } from "#domain/visitas/registros";
import { esDeMercaderista, situacionDeVisita } from "#domain/visitas/visita";
import { useVendedor } from "../../app/conexiones/propsVendedor";
import type { VisitaPedida } from "../../app/manejadores/contrato";
import type { Visita } from "../../data";
import { leavesOutcomeOpen, newClientRequestId } from "../../services";
import { Estado } from "../../ui/lists/Estado";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { Tabla } from "../../ui/lists/Tabla";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showError, showSuccess, showWarning } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { FormularioVisita } from "../../visitas/FormularioVisita";
import { FotoDeVisita } from "../../visitas/FotoDeVisita";
import { enSusManos } from "../pedido/enviarListas";
import styles from "../vendedor.module.css";
import { guardarVisitaPedida, olvidarVisitaPedida, visitasPedidas } from "./visitasPedidas";

const useDatos = () =>
  useVendedor(
    "allVisitas",
    "porLlegar",
    "clientes",
    "motivosVisita",
    "currentUserId",
    "onSaveVisit",
    "onPedirVisita",
  );

/**
 * comoFila sets POR_ENVIAR, while the state of an arrived visit comes from situacionDeVisita,
 * which has to return one of these keys for the rows to type-check.
 */
const SITUACIONES = {
  POR_ENVIAR: "Por enviar",
  POR_ASIGNAR: "Por asignar",
  PROGRAMADA: "Programada",
  HECHA: "Hecha",
  CANCELADA: "Cancelada",
} as const;

type Situacion = keyof typeof SITUACIONES;

const POR_VEZ = 30;

/**
 * A sort key: with year-month-day dates and two-digit hours, text order is time order, so
 * "2026-03-10 08:00" comes before "2026-03-10 21:30". A visit with no date gives a key that starts
 * with a space, which puts it last when the newest come first.
 */
const cuando = ({ fecha = "", hora = "" }: VisitaCliente) => `${fecha} ${hora}`;

type Fila = Visita & { situacion: Situacion };

/**
 * The request id takes the place of the visit's id, so a waiting request has the same shape as a
 * visit that has arrived.
 */
const comoFila = ({ requestId, ...pedida }: VisitaPedida): Fila => ({
  ...pedida,
  id: requestId,
  situacion: "POR_ENVIAR",
});

/** Where there is no signal the request stays on the phone, and goes as soon as there is one. */
function usePedir({ clientes, onSaveVisit, onPedirVisita }: ReturnType<typeof useDatos>) {
  // It has the signature of onSaveVisit, so the form can call it without knowing that the request
  // is kept first. True lets the form close, false keeps it open.
  const pedir: typeof onSaveVisit = async (...campos) => {
    // The first field, who goes, is skipped, since a seller doesn't choose that. The form hands
    // over its own id, the same one at each attempt; a new one is made only when none is given.
    const [, clienteCodigo, fecha, hora, motivo, comentario, foto, requestId = newClientRequestId()] = campos;
    const cliente = clientes.find(({ codigo }) => codigo === clienteCodigo);
    const clienteNombre = nombreALaVista(cliente, clienteCodigo);
    const pedida = { requestId, clienteCodigo, clienteNombre, fecha, hora, motivo, comentario };
    // Added before the first await, so the id is already here when the request enters the kept
    // list. The finally block takes it out on every way through, the early return included.
    enSusManos.add(requestId);
    // The early return awaits inside the try, so a failure of onSaveVisit also reaches the catch,
    // and the id stays in enSusManos until that call has ended.
    try {
      // What the device can't keep is asked for as long as the form is open.
      if (!(await guardarVisitaPedida(pedida, foto))) return await onSaveVisit(...campos);
      const sinFoto = await onPedirVisita(pedida, foto);
      // Only after the answer: forgotten any earlier, a request that met a lost signal would be
      // gone.
      olvidarVisitaPedida(pedida);
      // A filled answer means that the visit was asked for but its picture didn't get through, so
      // this is a warning and still counts as saved.
      if (sinFoto) showWarning("VISITA_IMAGEN_SUBIDA_ERROR", [sinFoto]);
      else showSuccess("GENERIC_SUCCESS_GUARDAR", ["Solicitud enviada a Mercadeo, pendiente de asignación."]);
      return true;
    } catch (error) {
      // Nobody knows here whether the request arrived, so the kept copy stays and the form may
      // close.
      if (leavesOutcomeOpen(error)) {
        showWarning(`Sin señal: la visita a ${clienteNombre} queda en tu teléfono y se pide sola.`);
        return true;
      }
      // A definite refusal: the kept copy goes, or it would stay listed as still to be sent. The
      // form stays open with what was typed, for another try.
      olvidarVisitaPedida(pedida);
      showError("GENERIC_ERROR_GUARDAR", [mensajeDeError(error)]);
      return false;
    } finally {
      enSusManos.delete(requestId);
    }
  };
  return pedir;
}

/** The merchandiser's visits that this seller has asked for, and what became of them. */
export default function Visitas() {
  const props = useDatos();
  const { allVisitas, porLlegar, clientes, motivosVisita, currentUserId } = props;
  const pedir = usePedir(props);
  const porEnviar = visitasPedidas.useLista();
  const [pidiendo, setPidiendo] = useState(false);
  const pedidas = useMemo(() => {
    // filter makes a new array, so the sort doesn't reorder allVisitas itself.
    const llegadas = allVisitas
      .filter((visita) => esDeMercaderista(visita) && visita.usuarioId === currentUserId)
      .sort((a, b) => cuando(b).localeCompare(cuando(a)))
      .map((visita): Fila => ({ ...visita, situacion: situacionDeVisita(visita) }));
    // One may have arrived although its answer was lost.
    const enCamino = porEnviar.filter(({ requestId }) => !llegadas.some(({ id }) => id === requestId));
    return [...enCamino.map(comoFila), ...llegadas];
  }, [allVisitas, currentUserId, porEnviar]);
  // This return has to stay below the hooks, which React needs to run in the same order at each
  // render.
  if (pidiendo) {
    return (
      <FormularioVisita
        clientes={clientes}
        motivosVisita={motivosVisita}
        onSaveVisit={pedir}
        alCerrar={() => setPidiendo(false)}
      />
    );
  }
  return (
    <div className={styles.lista}>
      <BotonAccion principal tono="azul" icono={<CalendarPlus size={15} />} onClick={() => setPidiendo(true)}>
        Pedir visita
      </BotonAccion>
      <Tabla
        etiqueta="Visitas pedidas"
        filas={pedidas}
        tramo={POR_VEZ}
        vacia={porLlegar.visitas ? <PorLlegar lista="las visitas" /> : "Aún no has pedido visitas."}
        columnas={[
          {
            titulo: "Cliente",
            principal: true,
            celda: ({ clienteNombre }) => clienteNombre,
          },
          { titulo: "Motivo", celda: ({ motivo }) => motivo },
          { titulo: "Cuándo", celda: ({ fecha }) => diaEscrito(fecha ?? "") },
          { titulo: "Estado", celda: ({ situacion }) => <Estado estado={SITUACIONES[situacion]} /> },
          {
            titulo: "Mercaderista",
            // An empty name falls through as well, so the assigned merchandiser shows until there
            // is a name for who completed it.
            celda: ({ completedByNombre, mercaderistaNombre }) => completedByNombre || mercaderistaNombre,
          },
          {
            titulo: "Qué hizo",
            // A request carries a comment too, so the text is shown only once the visit is done;
            // before that it would read as work performed.
            celda: (visita) =>
              visita.situacion === "HECHA" && (
                <>
                  {visita.comentario}
                  <FotoDeVisita direccion={visita.imageUrl} texto="Foto de la visita" />
                </>
              ),
          },
        ]}
      />
    </div>
  );
}
