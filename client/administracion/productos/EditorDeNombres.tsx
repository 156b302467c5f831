import { useState } from "react";
import { nombreDeEntrada } from "#domain/configuracion/entradas";
import type { Value } from "#domain/documents";
import { compararTextos, plegarCodigo } from "#domain/texto";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { AdminModal } from "../../ui/frames/AdminModal";
import { BotonIcono } from "../../ui/toolbar";
import styles from "./productos.module.css";

interface Props {
  titulo: string;
  /** What one of them is called: "Nueva categoría". */
  nuevo: string;
  items: readonly Value[];
  /** Rejects when it failed, and has told the user. */
  guardar: (items: readonly Value[]) => Promise<void>;
  alCerrar: () => void;
}

/** A list of names that products are described with. A product keeps its own when a name goes. */
export function EditorDeNombres({ titulo, nuevo, items, guardar, alCerrar }: Props) {
  const [nombre, setNombre] = useState("");
  const [guardando, setGuardando] = useState(false);
  const escrito = nombre.trim();
  const repetido = items.some((item) => plegarCodigo(nombreDeEntrada(item)) === plegarCodigo(escrito));
  const ordenados = items.toSorted((a, b) => compararTextos(nombreDeEntrada(a), nombreDeEntrada(b)));

  async function poner(siguientes: readonly Value[]) {
    setGuardando(true);
    try {
      await guardar(siguientes);
      setNombre("");
    } catch {
      // Whoever saves has said what went wrong; the list shows what is stored.
    }
    setGuardando(false);
  }
  return (
    <AdminModal open onClose={alCerrar} title={titulo} maxWidth="480px" mobileFullHeight={false}>
      <form
        className={styles.nuevo}
        onSubmit={(evento) => {
          evento.preventDefault();
          if (escrito === "" || repetido || guardando) return;
          void poner([...items, { id: crypto.randomUUID(), nombre: escrito }]);
        }}
      >
        <CampoTexto
          etiqueta={nuevo}
          maxLength={100}
          value={nombre}
          onValueChange={setNombre}
          error={repetido && escrito !== "" ? "Ya está en la lista." : undefined}
        />
        <button
          type="submit"
          className="btn primary"
          data-control-size="standard"
          disabled={escrito === "" || repetido || guardando}
        >
          Agregar
        </button>
      </form>
      {items.length === 0 && <p>Aún no hay ninguna.</p>}
      <ul className={styles.nombres}>
        {ordenados.map((item, lugar) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: older lists hold names twice
          <li key={`${lugar}-${nombreDeEntrada(item)}`}>
            {nombreDeEntrada(item)}
            <BotonIcono
              peligro
              tono="neutro"
              etiquetaAccesible={`Quitar ${nombreDeEntrada(item)}`}
              disabled={guardando}
              onClick={() => void poner(items.filter((otro) => otro !== item))}
            />
          </li>
        ))}
      </ul>
    </AdminModal>
  );
}
