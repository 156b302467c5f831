import { AtSign, Paperclip } from "lucide-react";
import { useEffect, useId, useRef, useState } from "react";
import { resolveUserDisplayName } from "#domain/identidad/usuario";
import { aTextoIso } from "#domain/tiempo";
import { BotonAccion, BotonIcono } from "../../ui/toolbar";
import { useUnsavedWork } from "../../ui/unsavedWork";
import styles from "./bitacora.module.css";
import type { ClienteComentariosProps } from "./ClienteComentarios";

export interface ComentarioNuevo {
  texto: string;
  escribir: (texto: string) => void;
  imagen: File | null;
  adjuntar: (imagen: File | null) => void;
  enviando: boolean;
  comentar: () => Promise<void>;
  /** Goes elsewhere; asks first when something is written. */
  dejar: (irse: () => void) => void;
}

/** What is being written. Text and picture stay until they are stored, whatever the log shows meanwhile. */
export function useComentarioNuevo({
  clientCodigo,
  clientNombre,
  onAddComentario,
  currentUser,
  adminUsers = [],
}: ClienteComentariosProps): ComentarioNuevo {
  const [texto, setTexto] = useState("");
  const [imagen, setImagen] = useState<File | null>(null);
  const [enviando, setEnviando] = useState(false);
  // The same until the box is empty: what was sent before, and may have arrived, is this comment in other words.
  const idComentario = useRef("");
  const vacio = estaVacio({ texto, imagen });
  useEffect(() => {
    if (vacio) idComentario.current = "";
  }, [vacio]);
  const dejar = useUnsavedWork(texto.trim() || imagen);

  async function comentar() {
    if (vacio || enviando) return;
    setEnviando(true);
    const ahora = Date.now();
    idComentario.current ||= `cmt-${ahora}-${Math.random().toString(36).slice(2, 11)}`;
    const autor = adminUsers.find((usuario) => usuario.id === currentUser.id) ?? currentUser;
    try {
      await onAddComentario(
        {
          id: idComentario.current,
          clienteCodigo: clientCodigo,
          clienteNombre: clientNombre || "Cliente",
          fecha: aTextoIso(ahora),
          usuario: resolveUserDisplayName(autor, currentUser.id),
          comentario: texto.trim(),
        },
        imagen ?? undefined,
      );
      setTexto("");
      setImagen(null);
    } catch (fallo) {
      // The host has told the user why.
      console.error("Error al añadir comentario:", fallo);
    } finally {
      setEnviando(false);
    }
  }

  return { texto, escribir: setTexto, imagen, adjuntar: setImagen, enviando, comentar, dejar };
}

const estaVacio = ({ texto, imagen }: Pick<ComentarioNuevo, "texto" | "imagen">) =>
  texto.trim() === "" && !imagen;

interface Props extends Pick<ClienteComentariosProps, "clientNombre" | "currentUser"> {
  comentario: ComentarioNuevo;
}

/** Where a new entry is written. */
export function NuevoComentario({ comentario, clientNombre, currentUser }: Props) {
  const { texto, escribir, imagen, adjuntar, enviando, comentar } = comentario;
  const selector = useRef<HTMLInputElement>(null);
  const vista = useVistaPrevia(imagen);
  const id = useId();
  return (
    <section className={styles.nuevo}>
      <div className={styles.bienvenida}>
        <div>
          <h2 className={styles.titulo}>Bienvenido a la Bitácora</h2>
          <p>
            Aquí se registrarán todos los comentarios
            <br />
            experiencias, observaciones y avances.
          </p>
        </div>
        <BotonAccion principal tono="azul" disabled={estaVacio(comentario) || enviando} onClick={comentar}>
          {enviando ? "Sincronizando..." : "Comentar"}
        </BotonAccion>
      </div>
      <div className={styles.caja}>
        <textarea
          aria-label="Comentario"
          placeholder="Añade un comentario sobre el cliente..."
          value={texto}
          readOnly={enviando}
          onChange={({ target }) => escribir(target.value)}
        />
        {vista && (
          <div className={styles.previa}>
            <img src={vista} alt="Preview" />
            <BotonAccion disabled={enviando} onClick={() => adjuntar(null)}>
              Quitar foto
            </BotonAccion>
          </div>
        )}
        <div className={styles.pie}>
          <span className={styles.cliente}>{clientNombre}</span>
          <input
            ref={selector}
            id={id}
            type="file"
            accept="image/*"
            hidden
            disabled={enviando}
            onChange={({ target }) => {
              adjuntar(target.files?.[0] ?? null);
              // The same picture may be chosen again after it was sent.
              target.value = "";
            }}
          />
          <BotonIcono
            etiquetaAccesible="Adjuntar imagen"
            activo={imagen !== null}
            onClick={() => selector.current?.click()}
          >
            <Paperclip aria-hidden />
          </BotonIcono>
          <span className={styles.usuario}>
            <AtSign size={14} aria-hidden />
            {currentUser.username}
          </span>
        </div>
      </div>
    </section>
  );
}

/** An address under which the page shows a file that hasn't left the device. */
function useVistaPrevia(imagen: File | null): string | null {
  const [direccion, setDireccion] = useState<string | null>(null);
  useEffect(() => {
    if (!imagen) return;
    const creada = URL.createObjectURL(imagen);
    setDireccion(creada);
    return () => {
      URL.revokeObjectURL(creada);
      setDireccion(null);
    };
  }, [imagen]);
  return direccion;
}
