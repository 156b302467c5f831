import { CalendarPlus } from "lucide-react";
import { useMemo, useState } from "react";
import { diaEscrito } from "#domain/tiempo";
import type { VisitaCliente } from "#domain/visitas/registros";
import { esDeMercaderista, situacionDeVisita } from "#domain/visitas/visita";
import { useVendedor } from "../../app/conexiones/propsVendedor";
import { Estado } from "../../ui/lists/Estado";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { Tabla } from "../../ui/lists/Tabla";
import { BotonAccion } from "../../ui/toolbar";
import { FormularioVisita } from "../../visitas/FormularioVisita";
import { FotoDeVisita } from "../../visitas/FotoDeVisita";
import styles from "../vendedor.module.css";

const useDatos = () =>
  useVendedor("allVisitas", "porLlegar", "clientes", "motivosVisita", "currentUserId", "onSaveVisit");

const SITUACIONES = {
  POR_ASIGNAR: "Por asignar",
  PROGRAMADA: "Programada",
  HECHA: "Hecha",
  CANCELADA: "Cancelada",
} as const;

const POR_VEZ = 30;

const cuando = ({ fecha = "", hora = "" }: VisitaCliente) => `${fecha} ${hora}`;

/** The merchandiser's visits that this seller has asked for, and what became of them. */
export default function Visitas() {
  const props = useDatos();
  const { allVisitas, porLlegar, clientes, motivosVisita, currentUserId, onSaveVisit } = props;
  const [pidiendo, setPidiendo] = useState(false);
  const pedidas = useMemo(
    () =>
      allVisitas
        .filter((visita) => esDeMercaderista(visita) && visita.usuarioId === currentUserId)
        .sort((a, b) => cuando(b).localeCompare(cuando(a))),
    [allVisitas, currentUserId],
  );
  if (pidiendo) {
    return (
      <FormularioVisita
        clientes={clientes}
        motivosVisita={motivosVisita}
        onSaveVisit={onSaveVisit}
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
          { titulo: "Estado", celda: (visita) => <Estado estado={SITUACIONES[situacionDeVisita(visita)]} /> },
          {
            titulo: "Mercaderista",
            celda: ({ completedByNombre, mercaderistaNombre }) => completedByNombre || mercaderistaNombre,
          },
          {
            titulo: "Qué hizo",
            celda: (visita) =>
              situacionDeVisita(visita) === "HECHA" && (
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
