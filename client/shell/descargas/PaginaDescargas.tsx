/*
 * Offers the Android packages for download, either as a whole page or as a modal dialog, with the
 * same content in both. Each entry asks the site whether its package exists and loses its address
 * on a 404. The published version is read separately for the footer. Neither request holds up the
 * drawing: links work and the version is left out until answers come, and both requests are
 * aborted on unmount.
 */
import { type ReactNode, useEffect, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { keepTabInside } from "../../ui/floating/keepTabInside";
import { useBackCloses } from "../../ui/floating/useBackCloses";
import { type AndroidApp, APPS_ANDROID } from "../androidApps";
import wordmark from "../brand/wordmark.svg";
import type { PublishedVersion } from "../messages";
import "../contract";
import styles from "./PaginaDescargas.module.css";

const TITULO = "Descargar aplicaciones Android";

/** The packages for the phones in the field: a page of its own, or with `onClose` a dialog over the application. */
export function PaginaDescargas({ onClose }: { onClose?: () => void }): ReactNode {
  return onClose ? createPortal(<Dialogo onClose={onClose} />, document.body) : <Pagina />;
}

function Pagina() {
  useEffect(() => {
    const anterior = document.title;
    document.title = `${TITULO} | Talvo One`;
    // Drawn as a page of its own, this is what the splash has been covering, so it has to tell the
    // splash to go.
    window.hideSplash?.();
    return () => {
      document.title = anterior;
    };
  }, []);
  return (
    <main className={styles.pagina}>
      <Contenido />
    </main>
  );
}

function Dialogo({ onClose }: { onClose: () => void }) {
  useBackCloses(true, onClose);
  const cerrar = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    const anterior = document.body.style.overflow;
    // Remembered before the close button takes the focus; read afterwards, it would be that
    // button, which is gone once the dialog closes.
    const desde = document.activeElement;
    document.body.style.overflow = "hidden";
    cerrar.current?.focus();
    return () => {
      document.body.style.overflow = anterior;
      // The element that opened the dialog may have been removed meanwhile, and then the focus is
      // left where it is.
      if (desde instanceof HTMLElement && desde.isConnected) desde.focus();
    };
  }, []);
  return (
    <div
      className={`${styles.pagina} ${styles.dialogo}`}
      role="dialog"
      aria-modal="true"
      aria-label={TITULO}
      onKeyDown={keepTabInside}
    >
      <button
        ref={cerrar}
        type="button"
        className={styles.cerrar}
        aria-label="Cerrar descargas"
        title="Cerrar"
        onClick={onClose}
      >
        <Dibujo trazo="M18 6 6 18M6 6l12 12" />
      </button>
      <Contenido />
    </div>
  );
}

function Contenido() {
  const version = useVersionPublicada();
  return (
    <>
      <div className={styles.contenido}>
        <img className={styles.marca} src={wordmark} alt="Talvo One" />
        <p className={styles.instruccion}>Selecciona la aplicación que deseas instalar.</p>
        {/* biome-ignore lint/a11y/useSemanticElements: links, not fields of a form */}
        <div className={styles.aplicaciones} role="group" aria-label="Aplicaciones disponibles">
          {APPS_ANDROID.map((app) => (
            <Aplicacion key={app.id} {...app} />
          ))}
        </div>
        <p className={styles.ayuda}>
          <strong>Cómo instalar</strong>
          Descarga el APK, permite la instalación y abre Talvo One.
        </p>
      </div>
      <footer className={styles.pie}>
        {version && `Versión ${version} · `}Distribución interna de Talvo One
      </footer>
    </>
  );
}

function Aplicacion({ href, icon, label, color }: AndroidApp) {
  const falta = useFalta(href);
  return (
    // Without its address it leads nowhere, and looks so.
    <a
      className={styles.aplicacion}
      {...(falta ? { role: "link", "aria-disabled": true } : { href, download: true })}
      style={{ color }}
    >
      <Dibujo trazo={icon} />
      <span>{label}</span>
      {falta && <small>Aún no está publicada</small>}
    </a>
  );
}

/** Whether the site has no such package. Who gets no answer to that may still try. */
function useFalta(href: string): boolean {
  // Starts as not missing, so the link can be used before the site has answered.
  const [falta, setFalta] = useState(false);
  useEffect(() => {
    const control = new AbortController();
    // HEAD asks for the status without downloading the package. Only a 404 counts as missing: a
    // 500 keeps the link, and a lost network or an abort leaves the state as it was.
    fetch(href, { method: "HEAD", cache: "no-store", signal: control.signal }).then(
      ({ status }) => setFalta(status === 404),
      () => undefined,
    );
    return () => control.abort();
  }, [href]);
  return falta;
}

function Dibujo({ trazo }: { trazo: string }) {
  return (
    <svg viewBox="0 0 24 24" aria-hidden="true">
      <path d={trazo} />
    </svg>
  );
}

/** The release that the site offers; empty until it is known. */
function useVersionPublicada(): string {
  const [version, setVersion] = useState("");
  useEffect(() => {
    const control = new AbortController();
    // A failed request, an abort and unreadable JSON all end in the same silence: the version
    // stays empty and the footer does without it.
    leerVersion(control.signal).then(setVersion, () => undefined);
    return () => control.abort();
  }, []);
  return version;
}

async function leerVersion(signal: AbortSignal): Promise<string> {
  const respuesta = await fetch("/version.json", { cache: "no-store", signal });
  if (!respuesta.ok) return "";
  const publicada: Partial<PublishedVersion> | null = await respuesta.json();
  // Keeps what stands before the first hyphen: "57-build" gives "57". A missing version, or a body
  // of null, gives an empty string.
  return String(publicada?.version ?? "").split("-")[0] ?? "";
}
