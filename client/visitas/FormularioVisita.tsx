/*
 * Draws the form for a merchandiser's visit and hands its fields to onSaveVisit. Whether
 * mercaderistas is given decides between two uses: with it the form plans a visit and asks who
 * goes, without it the form only requests one. Fields live in local state until guardar passes
 * them on by position, together with an id made when the form opened. The form closes only if the
 * save answers true; otherwise everything typed stays for another attempt.
 */
import { useState } from "react";
import type { ClienteConId } from "#domain/clientes/kardex/indice";
import type { OpcionMaestro } from "#domain/configuracion/maestros";
import { opcionesDePersonas } from "#domain/identidad/usuario";
import { diaEnBogota } from "#domain/tiempo";
import type { ManejadoresVisitas } from "../app/manejadores/contrato";
import { SelectorClienteBuscable } from "../clientes/selector/SelectorClienteBuscable";
import { serverNow } from "../data";
import { newClientRequestId } from "../services";
import { Campo } from "../ui/fields/Campo";
import { CampoArea } from "../ui/fields/CampoArea";
import { CampoFecha } from "../ui/fields/CampoFecha";
import { CampoSeleccion } from "../ui/fields/CampoSeleccion";
import { CampoTexto } from "../ui/fields/CampoTexto";
import { Bloque, Formulario, Seccion } from "../ui/forms/Formulario";
import { PorLlegar } from "../ui/lists/PorLlegar";
import { useLeaveSaved, useUnsavedWork } from "../ui/unsavedWork";
import { CampoFoto } from "./CampoFoto";

export interface Mercaderista {
  id: string;
  displayName: string;
}

/**
 * An empty mercaderistas is not the same as an absent one: the form still plans, and QuienVa says
 * why there is nobody to choose.
 */
interface Props extends Pick<ManejadoresVisitas, "onSaveVisit"> {
  clientes: readonly ClienteConId[];
  motivosVisita: readonly OpcionMaestro[];
  /** Who may be sent. Absent: somebody else will say who goes. */
  mercaderistas?: readonly Mercaderista[];
  /** The people haven't come to this device. */
  porLlegar?: boolean;
  /** To whom it is made, unless another is chosen. */
  cliente?: ClienteConId | undefined;
  alCerrar: () => void;
}

/** A merchandiser's visit: planned by who may, asked for by all others. */
export function FormularioVisita(props: Props) {
  const { clientes, motivosVisita, mercaderistas, porLlegar = false, onSaveVisit, alCerrar } = props;
  const clienteInicial = props.cliente?.id ?? "";
  // Made once for as long as the form is open, so pressing the button again after a failed save
  // sends the same id and not a second visit.
  const [visitaId] = useState(newClientRequestId);
  const [clienteId, setClienteId] = useState(clienteInicial);
  const [mercaderistaId, setMercaderistaId] = useState("");
  // Today by the server's clock and in Bogotá, whatever the device is set to: at 02:00 UTC on 11
  // March the form still proposes 10 March.
  const [fecha, setFecha] = useState<string>(() => diaEnBogota(serverNow()));
  const [hora, setHora] = useState("08:00");
  const [motivo, setMotivo] = useState("");
  const [comentario, setComentario] = useState("");
  const [foto, setFoto] = useState<File>();
  const [guardando, setGuardando] = useState(false);
  // The date and the hour are left out because they come filled in, and a client given from
  // outside counts only once another is chosen. Merely opening the form is therefore not unsaved
  // work.
  const escribio = clienteId !== clienteInicial || motivo || comentario || foto;
  useUnsavedWork(escribio && [clienteId, motivo, comentario, foto]);
  const leaveSaved = useLeaveSaved();
  const cliente = clientes.find(({ id }) => id === clienteId);

  // Relies on onSaveVisit answering false for a failure, as the seller's pedir does, because the
  // lines after the await are what release the form again.
  async function guardar() {
    setGuardando(true);
    // The form works with the client's id, but the save takes the code. The empty fallback serves
    // the types, since the form can be sent only when a client was found.
    const codigo = cliente?.codigo ?? "";
    // The order must match the parameters of onSaveVisit, as several neighbours are plain strings
    // and a swap would still compile. When the form only requests a visit, mercaderistaId is still
    // the empty string.
    const pedida = [mercaderistaId, codigo, fecha, hora, motivo, comentario, foto] as const;
    const guardada = await onSaveVisit(...pedida, visitaId);
    setGuardando(false);
    if (guardada) leaveSaved(alCerrar);
  }
  return (
    <Formulario
      {...(mercaderistas && { modulo: "GESTOR_VISITAS" as const })}
      titulo={mercaderistas ? "Programar visita" : "Pedir visita de mercaderista"}
      detenido={guardando}
      guardando={guardando}
      enviable={cliente !== undefined && fecha !== ""}
      texto={mercaderistas ? "Programar" : "Pedir visita"}
      onEnviar={() => void guardar()}
      onCancelar={alCerrar}
    >
      <Seccion titulo="Visita">
        <Campo etiqueta="Cliente *">
          {() => (
            <SelectorClienteBuscable
              incluirTodos={false}
              clientes={clientes}
              value={clienteId}
              onChange={setClienteId}
            />
          )}
        </Campo>
        {mercaderistas && (
          <QuienVa
            mercaderistas={mercaderistas}
            porLlegar={porLlegar}
            value={mercaderistaId}
            onValueChange={setMercaderistaId}
          />
        )}
        <CampoFecha
          etiqueta="Cuándo *"
          value={fecha}
          onValueChange={setFecha}
          timeValue={hora}
          onTimeChange={setHora}
        />
        {motivosVisita.length > 0 ? (
          <CampoSeleccion
            etiqueta="Motivo *"
            required
            value={motivo}
            onValueChange={setMotivo}
            opciones={[
              { valor: "", etiqueta: "Elige el motivo" },
              ...motivosVisita.map(({ nombre }) => ({ valor: nombre, etiqueta: nombre })),
            ]}
          />
        ) : (
          <CampoTexto etiqueta="Motivo *" required maxLength={120} value={motivo} onValueChange={setMotivo} />
        )}
        <Bloque>
          <CampoArea
            etiqueta="Comentario"
            rows={3}
            maxLength={1000}
            value={comentario}
            onValueChange={setComentario}
          />
          <CampoFoto foto={foto} onValueChange={setFoto} />
        </Bloque>
      </Seccion>
    </Formulario>
  );
}

/**
 * The first option has the empty value that the form starts with, so nobody is chosen beforehand.
 */
export function QuienVa({
  mercaderistas,
  porLlegar,
  ...campo
}: {
  mercaderistas: readonly Mercaderista[];
  porLlegar: boolean;
  value: string;
  onValueChange: (id: string) => void;
}) {
  // The note appears only when the list is empty, and porLlegar then separates people who are
  // still to arrive from there being nobody who can go.
  return (
    <CampoSeleccion
      {...campo}
      etiqueta="Mercaderista *"
      required
      nota={
        mercaderistas.length === 0 &&
        (porLlegar ? <PorLlegar lista="las personas" /> : "Nadie puede hacer visitas.")
      }
      opciones={[{ valor: "", etiqueta: "Elige quién va" }, ...opcionesDePersonas(mercaderistas)]}
    />
  );
}
