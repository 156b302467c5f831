/*
 * Turns a phase of the update into the text shown for it, and remembers that phase so that an
 * offer can't cover a running download or an error. A call to render replaces whatever is shown,
 * while offer reaches render only from idle or available. After hide the phase is idle again,
 * which lets later offers through.
 */
import { type BannerContent, createBanner, GEAR_ICON } from "../banner";

export type BannerPhase =
  "idle" | "available" | "connecting" | "downloading" | "installing" | "reloading" | "completed" | "error";

interface Step {
  percent?: number;
  /** Instead of what the phase says by itself. */
  status?: string;
}

/**
 * Only available and error carry an action; the type demands an entry for each phase but idle.
 */
const CONTENTS: Readonly<Record<Exclude<BannerPhase, "idle">, BannerContent>> = {
  available: {
    title: "Nueva versión disponible",
    status: "Talvo One está listo para actualizarse.",
    action: { label: "Actualizar ahora" },
  },
  connecting: { title: "Preparando actualización", status: "Conectando con el actualizador…" },
  downloading: { title: "Descargando actualización", status: "Preparando archivos esenciales…" },
  installing: { title: "Instalando actualización", status: "Activando la nueva versión…" },
  reloading: { title: "Actualización instalada", status: "Abriendo la nueva versión…" },
  completed: {
    title: "Actualización completada",
    status: "Talvo One ya está actualizado.",
    tone: "success",
  },
  error: {
    title: "No se pudo actualizar",
    status: "La versión anterior sigue funcionando.",
    tone: "error",
    action: { label: "Reintentar" },
  },
};

/** Offers a new version and tells how far it is. Nobody can dismiss it: the next step decides when it goes. */
export class UpdateBanner {
  phase: BannerPhase = "idle";
  private readonly banner;

  constructor(update: () => void) {
    this.banner = createBanner("app-update", GEAR_ICON, update);
  }

  render(phase: Exclude<BannerPhase, "idle">, { percent, status }: Step = {}): void {
    this.phase = phase;
    const content = CONTENTS[phase];
    // An empty status falls back to the phase's text too.
    const text = status || content.status;
    // Rounded, then held within 0 and 100: 96.4 adds " · 96%", 120 adds " · 100%".
    const share = percent === undefined ? "" : ` · ${Math.min(100, Math.max(0, Math.round(percent)))}%`;
    this.banner.show({ ...content, status: text + share, percent });
  }

  /** Only where nothing more important is being told. */
  offer(): void {
    if (this.phase === "idle" || this.phase === "available") this.render("available");
  }

  hide(): void {
    // Without this, the check that follows a completed update could offer nothing.
    this.phase = "idle";
    this.banner.remove();
  }
}
