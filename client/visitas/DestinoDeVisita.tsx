import type { Cliente } from "#domain/clientes/cliente";
import type { VisitaCliente } from "#domain/visitas/registros";
import { ComoLlegar } from "../clientes/contacto/ComoLlegar";
import { FotoDeVisita } from "./FotoDeVisita";
import styles from "./visitas.module.css";

/** Where whoever makes a visit has to go, and what he was shown when it was asked for. */
export function DestinoDeVisita({
  visita,
  cliente,
  onViewLocation,
}: {
  visita: VisitaCliente;
  cliente: Cliente | undefined;
  onViewLocation: (codigo: string) => void;
}) {
  return (
    <div className={styles.destino}>
      {cliente && <ComoLlegar cliente={cliente} onViewLocation={onViewLocation} />}
      <FotoDeVisita direccion={visita.imageUrlAsignacion} texto="Foto de la solicitud" />
    </div>
  );
}
