/*
 * Takes a pasted or chosen table of products or clients, has it checked, and lets it be stored
 * once the check shows no errors. The text goes through leerTabla and desdeTitulos to
 * revisarLista; the answer is kept in revisada, drawn by Revision, and handed as it is to
 * cargarLista. New text drops that answer, so a load works on rows that were checked. Each of
 * these tasks runs inside hacer, which holds the busy flag and turns a failure into a message.
 */
import { Upload } from "lucide-react";
import { useRef, useState } from "react";
import { textoDeAviso } from "#domain/cargue/avisos";
import { desdeTitulos } from "#domain/cargue/filas";
import type { ListaCargada, ResultadoDeCargue } from "#domain/cargue/funciones";
import { leerTabla } from "#domain/cargue/tabla";
import { enCifras } from "#domain/numero";
import { useOficina } from "../../app/conexiones/propsAdministracion";
import { cargarLista, type ListaRevisada, revisarLista } from "../../services/cargue";
import { CampoArea } from "../../ui/fields/CampoArea";
import { Aviso } from "../../ui/forms/Aviso";
import { Bloque, EnFila, Seccion } from "../../ui/forms/Formulario";
import { Tabla } from "../../ui/lists/Tabla";
import { mensajeDeError } from "../../ui/mensajeDeError";
import { showSuccess } from "../../ui/notifier";
import { BotonAccion } from "../../ui/toolbar";
import { useUnsavedWork } from "../../ui/unsavedWork";
import { Marco, Volver } from "../Marco";
import { DescargarProductos } from "../productos/DescargarProductos";
import styles from "./cargue.module.css";
import { leerArchivo } from "./leerArchivo";
import { type ListaPorCargar, listaPorCargar } from "./listas";

const useDatos = () => useOficina("adminView", "listasDePrecios", "setAdminView");

/** Loads products or clients from a spreadsheet: first it tells what would happen, then it does it. */
export default function CargarLista() {
  const { adminView, listasDePrecios, setAdminView } = useDatos();
  // Any view other than CLIENTES_IMPORT counts as products.
  const lista: ListaCargada = adminView === "CLIENTES_IMPORT" ? "CLIENTES" : "PRODUCTOS";
  const dicho = listaPorCargar(lista, { listasDePrecios });
  // The file input is hidden; the visible button clicks it through this ref.
  const archivo = useRef<HTMLInputElement>(null);
  const [texto, setTexto] = useState("");
  // Null until the present text has been checked. While it is null the check button shows; after
  // that the Revision section does.
  const [revisada, setRevisada] = useState<ListaRevisada | null>(null);
  /** How many rows of a long list are stored; 0 for one that is stored whole or not at all. */
  const [cargadas, setCargadas] = useState(0);
  const [ocupada, setOcupada] = useState(false);
  const [error, setError] = useState("");
  // Blank text gives false, so spaces alone don't count as unsaved work.
  useUnsavedWork(texto.trim() !== "" && texto);

  // Serves typing, opening a file and clearing after a load. The check, the progress and the error
  // all speak of the old text, so they go with it.
  function escribir(escrito: string) {
    setTexto(escrito);
    setRevisada(null);
    setCargadas(0);
    setError("");
  }

  // The error is cleared before the task and not after it, so a message that the task sets itself,
  // as cargar does, stays on screen. A failure is caught here, which frees the controls in either
  // case and lets callers drop the promise with void.
  async function hacer(tarea: () => Promise<void>) {
    setOcupada(true);
    setError("");
    try {
      await tarea();
    } catch (fallo) {
      setError(mensajeDeError(fallo));
    }
    setOcupada(false);
  }

  // Gets the text as an argument because abrir calls it right after escribir, when texto still
  // holds the value of the earlier render.
  async function revisar(escrito: string) {
    setRevisada(await revisarLista(lista, desdeTitulos(leerTabla(escrito), dicho.columnas)));
  }

  // The file is read first, so one that can't be read leaves the earlier text and its check in
  // place. If only the check fails, the new text stays and can be checked again.
  async function abrir(elegido: File) {
    const leido = await leerArchivo(elegido);
    escribir(leido);
    await revisar(leido);
  }

  async function cargar(revisada: ListaRevisada) {
    // For a list in several parts the count outlives a failure, which is how the screen can tell
    // how many rows are already in.
    const resultado = await cargarLista(revisada, (filas) => {
      if (revisada.partes.length > 1) setCargadas(filas);
    });
    // Only the first error is worded. The same table is then checked again, since some of its rows
    // may be stored by now, and the early return keeps the text and the progress count.
    const [primero] = resultado.errores;
    if (primero) {
      setError(`${primero.motivo} Mira otra vez la revisión antes de cargar la lista.`);
      return setRevisada(await revisarLista(lista, revisada.tabla));
    }
    // Clearing the text also closes the Revision section and leaves no unsaved work.
    escribir("");
    showSuccess(`Lista cargada: ${resumir(resultado, dicho)}.`);
  }

  return (
    <Marco
      modulo={dicho.icono}
      titulo={dicho.titulo}
      subtitulo={dicho.subtitulo}
      acciones={
        <Volver
          a={lista === "CLIENTES" ? "Clientes" : "Productos"}
          alVolver={() => setAdminView(dicho.icono)}
        />
      }
    >
      <Seccion
        titulo="Columnas"
        nota={`Usa estos títulos sobre las columnas, en cualquier orden; solo el código es obligatorio. ${dicho.nota} Una celda vacía deja el dato como está.`}
      >
        <Bloque>
          <ul className={styles.columnas}>
            {dicho.columnas.map(({ titulo }) => (
              <li key={titulo}>{titulo}</li>
            ))}
          </ul>
        </Bloque>
      </Seccion>
      <Seccion titulo="Lista">
        <Bloque>
          <CampoArea
            etiqueta="Pega las celdas de la hoja, o elige el archivo CSV"
            rows={7}
            wrap="off"
            spellCheck={false}
            readOnly={ocupada}
            value={texto}
            onValueChange={escribir}
          />
          <EnFila>
            <BotonAccion
              icono={<Upload size={15} />}
              disabled={ocupada}
              onClick={() => archivo.current?.click()}
            >
              Elegir archivo
            </BotonAccion>
            <input
              ref={archivo}
              type="file"
              hidden
              aria-label="Archivo de la lista"
              accept=".csv,.txt,.tsv,text/csv,text/plain"
              onChange={({ target }) => {
                // Without a chosen file elegido is undefined and nothing runs. It is taken out
                // before the input is reset, because the reset empties target.files.
                const [elegido] = target.files ?? [];
                // The same file may be chosen again once it is corrected.
                target.value = "";
                if (elegido) void hacer(() => abrir(elegido));
              }}
            />
            {!revisada && (
              <BotonAccion
                principal
                tono="azul"
                disabled={ocupada || texto.trim() === ""}
                onClick={() => void hacer(() => revisar(texto))}
              >
                {ocupada ? "Revisando…" : "Revisar lista"}
              </BotonAccion>
            )}
          </EnFila>
          {error !== "" && <Aviso>{error}</Aviso>}
          {cargadas > 0 && (
            <p role="status">
              {cargadas === 1
                ? "Una fila ya quedó cargada"
                : `${enCifras(cargadas)} filas ya quedaron cargadas`}
              {ocupada ? "…" : "; las demás esperan a que vuelvas a cargar la lista."}
            </p>
          )}
        </Bloque>
      </Seccion>
      {revisada && (
        <Revision
          dicho={dicho}
          resultado={revisada.resultado}
          cargadas={cargadas}
          ocupada={ocupada}
          alCargar={() => void hacer(() => cargar(revisada))}
        />
      )}
    </Marco>
  );
}

interface RevisionProps {
  dicho: ListaPorCargar;
  resultado: ResultadoDeCargue;
  /**
   * Above 0, the notice says that no more rows are loaded, instead of none.
   */
  cargadas: number;
  ocupada: boolean;
  alCargar: () => void;
}

/**
 * One error blocks the whole load and puts the table of errors in the place of the summary. The
 * button is also off when nothing would change: 0 new and 0 changed rows beside 40 equal ones
 * leave nothing to store.
 */
function Revision({ dicho, resultado, cargadas, ocupada, alCargar }: RevisionProps) {
  const { errores, ignoradas, avisos, nuevos, cambiados } = resultado;
  const notas = [
    ...(ignoradas.length > 0 ? [`No se cargan las columnas: ${ignoradas.join(", ")}.`] : []),
    ...avisos.map(textoDeAviso),
  ];
  // The place in the list serves as id, so two errors on the same line still get different ones.
  const filas = errores.map((error, lugar) => ({ ...error, id: String(lugar) }));
  return (
    <Seccion titulo="Revisión" nota={notas.join(" ")}>
      <Bloque>
        {errores.length > 0 ? (
          <>
            <Aviso>
              {errores.length === 1
                ? "Hay una fila por corregir."
                : `Hay ${enCifras(errores.length)} filas por corregir.`}{" "}
              Mientras tanto no se carga {cargadas > 0 ? "ninguna más" : "ninguna"}.
            </Aviso>
            <Tabla
              etiqueta="Filas por corregir"
              columnas={[
                { titulo: "Línea", celda: ({ linea }) => linea },
                { titulo: "Motivo", principal: true, celda: ({ motivo }) => motivo },
              ]}
              filas={filas}
              tramo={50}
            />
          </>
        ) : (
          <p role="status">{resumir(resultado, dicho)}.</p>
        )}
        <EnFila>
          <BotonAccion
            principal
            tono="azul"
            disabled={ocupada || errores.length > 0 || nuevos + cambiados === 0}
            onClick={alCargar}
          >
            {ocupada ? "Cargando…" : `Cargar ${dicho.registro[1]}`}
          </BotonAccion>
          {dicho.icono === "PRODUCTOS" && <DescargarProductos />}
        </EnFila>
      </Bloque>
    </Seccion>
  );
}

/**
 * Words the counts that are above 0, without a full stop, which the callers add. With 1 new, 0
 * changed and 12 equal rows, and registro holding "producto" and "productos", it gives "1 producto
 * nuevo, 12 productos sin cambios".
 */
function resumir(
  { nuevos, cambiados, iguales }: Pick<ResultadoDeCargue, "nuevos" | "cambiados" | "iguales">,
  { registro }: ListaPorCargar,
): string {
  const [uno, varios] = registro;
  const partes: [cuantos: number, una: string, muchas: string][] = [
    [nuevos, "nuevo", "nuevos"],
    [cambiados, "con cambios", "con cambios"],
    [iguales, "sin cambios", "sin cambios"],
  ];
  const presentes = partes.filter(([cuantos]) => cuantos > 0);
  // With all three counts at 0 the join would give an empty string.
  if (presentes.length === 0) return "La lista no tiene filas";
  return presentes
    .map(([cuantos, una, muchas]) =>
      cuantos === 1 ? `1 ${uno} ${una}` : `${enCifras(cuantos)} ${varios} ${muchas}`,
    )
    .join(", ");
}
