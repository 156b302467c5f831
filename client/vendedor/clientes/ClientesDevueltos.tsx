/*
 * Lists the new clients that came back with a reason, so that the seller can open or remove them;
 * with none it draws nothing. The row is exported by itself and also serves a client who is still
 * waiting to be sent.
 */
import { FilaEnMano } from "../FilaEnMano";
import styles from "../inicio.module.css";
import { type ClienteNuevo, clientesNuevos, nombreDeNuevo, ofrecerQuitarNuevo } from "./clientesNuevos";

interface Props {
  alAbrir: (nuevo: ClienteNuevo) => void;
}

/** The new clients whom the server didn't take: their seller has to look at them again. */
export function ClientesDevueltos({ alAbrir }: Props) {
  const devueltos = clientesNuevos.useLista().filter(({ devuelto }) => devuelto !== "");
  if (devueltos.length === 0) return null;
  return (
    <section>
      <h2 className={styles.titulo}>Clientes sin crear</h2>
      <ul className={`${styles.lista} ${styles.pendientes}`}>
        {devueltos.map((nuevo) => (
          <FilaDeNuevo key={nuevo.requestId} nuevo={nuevo} alAbrir={alAbrir} />
        ))}
      </ul>
    </section>
  );
}

/**
 * Removing asks first: ofrecerQuitarNuevo takes him off the list only after the seller confirms.
 * An empty devuelto falls through to the text for a client still waiting.
 */
export function FilaDeNuevo({ nuevo, alAbrir }: Props & { nuevo: ClienteNuevo }) {
  const nombre = nombreDeNuevo(nuevo);
  return (
    <FilaEnMano
      lugar="+"
      nombre={nombre}
      alAbrir={() => alAbrir(nuevo)}
      quitar={{ nombre: `Quitar el cliente nuevo ${nombre}`, onClick: () => ofrecerQuitarNuevo(nuevo) }}
    >
      {nuevo.devuelto || "Cliente nuevo por crear: le podrás vender cuando haya señal"}
    </FilaEnMano>
  );
}
