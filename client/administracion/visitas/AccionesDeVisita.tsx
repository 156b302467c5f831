/*
 * Works out which buttons a visit's row shows from its state, the user's permissions and whether a
 * report waits on the device. The steps stand in one table of conditions, and a click hands the
 * chosen step to the parent through abrir. Deleting stands apart: it depends on its own permission
 * alone and goes straight to onDeleteVisita.
 */
import { esDeMercaderista, esNoVenta, situacionDeVisita } from "#domain/visitas/visita";
import type { PropsAdministracion } from "../../app/modulos";
import { usePermissions } from "../../auth";
import type { Visita } from "../../data";
import { BotonDeFila } from "../../ui/lists/BotonDeFila";
import { BotonAccion } from "../../ui/toolbar";

export type PasoDeVisita = "ASIGNAR" | "COMPLETAR" | "CORREGIR" | "CANCELAR";

interface Props extends Pick<PropsAdministracion, "onDeleteVisita"> {
  visita: Visita;
  usuarioId: string;
  /** Of everybody, and not only his own. */
  veTodas: boolean;
  /** Nobody can make it as it is planned. */
  porAsignar: boolean;
  /** Something that he has written of it waits on this device. */
  conInforme: boolean;
  abrir: (paso: PasoDeVisita) => void;
}

/** What this person can do with a visit as it stands. */
export function AccionesDeVisita(props: Props) {
  const { visita, usuarioId, veTodas, porAsignar, conInforme, abrir, onDeleteVisita } = props;
  const { has, hasAny } = usePermissions();
  const situacion = situacionDeVisita(visita);
  const planeada = situacion === "PROGRAMADA";
  const dirige = has("visitas:editar");
  const laHace = visita.mercaderistaId === usuarioId;
  // Compares completedById and not mercaderistaId, since somebody other than the assigned person
  // may have completed the visit.
  const corrige = situacion === "HECHA" && esDeMercaderista(visita) && visita.completedById === usuarioId;
  // What was entered for the wrong shop.
  const sobra = situacion === "HECHA" && esNoVenta(visita);
  // ASIGNAR has two rows, Asignar and Mover; porAsignar is negated in the second, so they don't
  // show together. A waiting report offers COMPLETAR whatever the state of the visit, and holds
  // back CORREGIR meanwhile.
  const pasos: readonly (readonly [puede: boolean, paso: PasoDeVisita, texto: string, nombre: string])[] = [
    [dirige && porAsignar, "ASIGNAR", "Asignar", "Asignar la visita a"],
    [dirige && planeada && !porAsignar, "ASIGNAR", "Mover", "Mover la visita a"],
    [
      conInforme || (planeada && (laHace || (veTodas && hasAny(["visitas:finalizar", "visitas:editar"])))),
      "COMPLETAR",
      "Completar",
      "Completar la visita a",
    ],
    [corrige && !conInforme, "CORREGIR", "Corregir", "Corregir el informe de"],
    [dirige && (porAsignar || planeada || sobra), "CANCELAR", "Cancelar", "Cancelar la visita a"],
  ];
  // The key is the text and not the step, because ASIGNAR occurs twice in the table.
  return (
    <>
      {pasos.map(
        ([puede, paso, texto, nombre]) =>
          puede && (
            <BotonAccion
              key={texto}
              aria-label={`${nombre} ${visita.clienteNombre}`}
              onClick={() => abrir(paso)}
            >
              {texto}
            </BotonAccion>
          ),
      )}
      {has("visitas:eliminar") && (
        <BotonDeFila
          peligro
          texto="Eliminar"
          nombre={`Eliminar la visita a ${visita.clienteNombre}`}
          onClick={() => onDeleteVisita(visita.id)}
        />
      )}
    </>
  );
}
