import { useState } from "react";
import { claveDeNombre, nombreDeEntrada } from "#domain/configuracion/entradas";
import type { Value } from "#domain/documents";
import { compararTextos } from "#domain/texto";
import { CampoTexto } from "../../ui/fields/CampoTexto";
import { AdminModal } from "../../ui/frames/AdminModal";
import { PorLlegar } from "../../ui/lists/PorLlegar";
import { type Columna, Tabla } from "../../ui/lists/Tabla";
import { BotonIcono } from "../../ui/toolbar";
import styles from "./productos.module.css";

interface Props {
  titulo: string;
  /** What one of them is called: "Nueva categoría". */
  nuevo: string;
  items: readonly Value[];
  /** They haven't come. */
  porLlegar: boolean;
  /** Rejects when it failed, and has told the user. */
  guardar: (items: readonly Value[]) => Promise<void>;
  alCerrar: () => void;
}

/** A list of names that products are described with. A product keeps its own when a name goes. */
export function EditorDeNombres({ titulo, nuevo, items, porLlegar, guardar, alCerrar }: Props) {
  const [nombre, setNombre] = useState("");
  const [guardando, setGuardando] = useState(false);
  const escrito = nombre.trim();
  const repetido = items.some((item) => claveDeNombre(nombreDeEntrada(item)) === claveDeNombre(escrito));
  const filas = items
    // Older lists hold names twice.
    .map((item, lugar) => ({ id: `${lugar}`, item, nombre: nombreDeEntrada(item) }))
    .sort((a, b) => compararTextos(a.nombre, b.nombre));
  const columnas: Columna<(typeof filas)[number]>[] = [
    { titulo: "Nombre", principal: true, celda: (fila) => fila.nombre },
    {
      titulo: "Acciones",
      acciones: true,
      celda: (fila) => (
        <BotonIcono
          peligro
          tono="neutro"
          etiquetaAccesible={`Quitar ${fila.nombre}`}
          disabled={guardando}
          onClick={() => void poner(items.filter((otro) => otro !== fila.item))}
        />
      ),
    },
  ];

  async function poner(siguientes: readonly Value[]) {
    setGuardando(true);
    try {
      await guardar(siguientes);
      // The next name may be half typed by now.
      if (siguientes.length > items.length) setNombre((ahora) => (ahora === nombre ? "" : ahora));
    } catch {
      // Whoever saves has said what went wrong; the list shows what is stored.
    }
    setGuardando(false);
  }
  return (
    <AdminModal open onClose={alCerrar} title={titulo} maxWidth="480px" useSheetMobile>
      <div className={styles.nombres}>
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
        <Tabla
          etiqueta={titulo}
          columnas={columnas}
          filas={filas}
          vacia={porLlegar ? <PorLlegar lista={`las ${titulo.toLowerCase()}`} /> : "Aún no hay ninguna."}
        />
      </div>
    </AdminModal>
  );
}
