/*
 * Keeps the comment being written about a client, sends it, and draws the box for it. Text and
 * picture are held under the client's code in a store on the device, along with an id that is made
 * once and used for every attempt. A successful send clears the draft, and so does finding the
 * same comment among the stored ones; a failed send leaves it with its id and marks it as unsent.
 * Once the box is empty the id is dropped, and the next comment gets its own. The box itself holds
 * only the preview and the file picker.
 */
import { AtSign, Paperclip } from "lucide-react";
import { useEffect, useEffectEvent, useId, useRef, useState } from "react";
import { resolveUserDisplayName } from "#domain/identidad/usuario";
import { aTextoIso } from "#domain/tiempo";
import { GUARDADO_AQUI, serverNow } from "../../data";
import { escritosAqui } from "../../services/escritos";
import { useEscrito } from "../../services/useEscrito";
import { BotonAccion, BotonIcono } from "../../ui/toolbar";
import { useKeptWork, useUnsavedWork } from "../../ui/unsavedWork";
import { useEsperaVencida } from "../../ui/useEsperaVencida";
import styles from "./bitacora.module.css";
import type { ClienteComentariosProps } from "./ClienteComentarios";

export interface ComentarioNuevo {
  texto: string;
  escribir: (texto: string) => void;
  foto: File | undefined;
  elegirFoto: (foto: File | undefined) => void;
  enviando: boolean;
  /** It was written before, and the company doesn't have it. */
  porEnviar: boolean;
  comentar: () => Promise<void>;
  /** Goes elsewhere; asks first when something would be lost. */
  dejar: (irse: () => void) => void;
}

/** What is being written of each client, under his code. */
const comentarios = escritosAqui<{ id: string }>(GUARDADO_AQUI.comentarios);

/** What is being written. Text and picture stay until they are stored, whatever becomes of the page. */
export function useComentarioNuevo({
  clientCodigo,
  clientNombre,
  onAddComentario,
  allComentarios,
  currentUser,
  adminUsers = [],
}: ClienteComentariosProps): ComentarioNuevo {
  // Trimmed like the key under which the log is mounted, so both agree on whose draft this is.
  const cliente = clientCodigo.trim();
  // The same until the box is empty: what was sent before, and may have arrived, is this comment in other words.
  const idComentario = useRef(comentarios.todos()[cliente]?.datos?.id ?? "");
  const suId = () => {
    // Made at the first need and then kept: the time in milliseconds and up to nine random
    // characters of base 36, where slice(2, 11) skips the leading "0.".
    idComentario.current ||= `cmt-${Date.now()}-${Math.random().toString(36).slice(2, 11)}`;
    return idComentario.current;
  };
  // The id is kept beside the text, which lets a box that is opened later go on with the same
  // comment.
  const escrito = useEscrito(comentarios, cliente, () => ({ id: suId() }));
  const { leido, texto, foto } = escrito;
  const [enviando, setEnviando] = useState(false);
  // Read once, on mounting: a draft that already lies there for this client was left over from
  // before.
  const [porEnviar, setPorEnviar] = useState(() => cliente in comentarios.todos());
  const vacio = estaVacio({ texto, foto });
  useEffect(() => {
    // Before the device has been read, the box may look empty though a picture is waiting.
    // Dropping the id then would send that picture as a second comment.
    if (!vacio || !leido) return;
    idComentario.current = "";
    setPorEnviar(false);
  }, [vacio, leido]);
  const dejar = useUnsavedWork(escrito.sinGuardar);
  useKeptWork(!vacio);
  // Without signal it waits, and goes as soon as there is one.
  const tarda = useEsperaVencida(enviando, 0, SIN_SENAL_MS);

  // Only the answer was lost, and nothing has joined it since.
  const llego =
    leido &&
    allComentarios.some(
      ({ id, comentario, imageUrl }) =>
        id === idComentario.current && comentario === texto.trim() && Boolean(imageUrl) === Boolean(foto),
    );
  // An effect event, so that the effect below calls the latest version without running again on
  // each render. Example: "Cerró" was kept under an id, and the list now brings that id with
  // "Cerró" and no picture, so the draft goes. Had a picture been added since, the two would
  // differ and the draft would stay.
  const terminar = useEffectEvent(escrito.terminar);
  useEffect(() => {
    // During a send the entry may show up in the list before the answer does; clearing is then
    // left to the send. The effect runs again when sending ends, so nothing is missed.
    if (llego && !enviando) terminar();
  }, [llego, enviando]);

  // A failed send doesn't reject here: it is logged and marked, and the draft stays as it was.
  async function comentar() {
    if (vacio || enviando) return;
    setEnviando(true);
    // Taken once, so the date of the entry and the fallback for the time of writing are the same
    // moment. A comment written earlier keeps its own time of writing.
    const ahora = serverNow();
    // The list of users may know more about the writer than the session does; without a match, the
    // current user does.
    const autor = adminUsers.find((usuario) => usuario.id === currentUser.id) ?? currentUser;
    try {
      await onAddComentario(
        {
          id: suId(),
          clienteCodigo: clientCodigo,
          clienteNombre: clientNombre || "Cliente",
          fecha: aTextoIso(ahora),
          escritoEn: escrito.escritoEn() ?? ahora,
          usuario: resolveUserDisplayName(autor, currentUser.id),
          comentario: texto.trim(),
        },
        foto,
      );
      // Reached only when the host has stored the entry. Any earlier, a lost connection would take
      // the words with it.
      escrito.terminar();
    } catch (fallo) {
      // The host has told the user why.
      console.error("Error al añadir comentario:", fallo);
      // The id is left alone, so that the next attempt replaces this one and isn't a second entry.
      setPorEnviar(true);
    } finally {
      // Runs after success and failure alike; otherwise the box would stay locked after an error.
      setEnviando(false);
    }
  }

  // An empty box is never reported as unsent. During a send the notice depends on how long it has
  // been going on, no longer on the failure before it.
  return {
    texto,
    escribir: escrito.escribir,
    foto,
    elegirFoto: escrito.elegirFoto,
    enviando,
    porEnviar: !vacio && (enviando ? tarda : porEnviar),
    comentar,
    dejar,
  };
}

const SIN_SENAL_MS = 3000;

/**
 * Blanks alone are nothing, but a picture without words is a comment. The button, the send and the
 * dropping of the id all go by this one rule.
 */
const estaVacio = ({ texto, foto }: Pick<ComentarioNuevo, "texto" | "foto">) => texto.trim() === "" && !foto;

interface Props extends Pick<ClienteComentariosProps, "clientNombre" | "currentUser"> {
  comentario: ComentarioNuevo;
}

/** Where a new entry is written. */
export function NuevoComentario({ comentario, clientNombre, currentUser }: Props) {
  const { texto, escribir, foto, elegirFoto, enviando, porEnviar, comentar } = comentario;
  // The file input is hidden, and the paperclip clicks it through this ref. While sending, the
  // input is disabled and that click opens nothing.
  const selector = useRef<HTMLInputElement>(null);
  const vista = useVistaPrevia(foto);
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
            <BotonAccion disabled={enviando} onClick={() => elegirFoto(undefined)}>
              Quitar foto
            </BotonAccion>
          </div>
        )}
        {porEnviar && (
          <p className={styles.porEnviar} role="status">
            Sin enviar: queda en este dispositivo.
          </p>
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
              // Must come before the value is cleared, since clearing it empties the list of files
              // too.
              elegirFoto(target.files?.[0]);
              // The same picture may be chosen again after it was sent.
              target.value = "";
            }}
          />
          <BotonIcono
            etiquetaAccesible="Adjuntar imagen"
            activo={foto !== undefined}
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
function useVistaPrevia(imagen: File | undefined): string | null {
  const [direccion, setDireccion] = useState<string | null>(null);
  useEffect(() => {
    // Without a picture no address is made, and the null left by the last cleanup stands.
    if (!imagen) return;
    const creada = URL.createObjectURL(imagen);
    setDireccion(creada);
    // Runs when the picture changes and when the box goes away. The browser holds on to the file
    // until its address is revoked, and null keeps the page from showing an address that no longer
    // works.
    return () => {
      URL.revokeObjectURL(creada);
      setDireccion(null);
    };
  }, [imagen]);
  return direccion;
}
