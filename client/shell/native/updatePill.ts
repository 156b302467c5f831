/*
 * Shows the banner that offers a package, starts the installation when pressed and turns the
 * phone's reports into text, button and progress. `show` stores the offer, `press` hands it to the
 * plugin, and `renderState` or `renderProgress` follow what comes back. Every update of the text
 * goes through `change`, which merges it into `content` and draws only while the banner is shown.
 * `isBusy` is shared with the release check, which reads it before removing the pill and may clear
 * it.
 */
import { type BannerContent, createBanner, DOWNLOAD_ICON } from "../banner";
import type { AndroidRelease, NativeUpdaterPlugin, NativeUpdateState } from "./plugin";

interface Offer {
  release: AndroidRelease;
  plugin: NativeUpdaterPlugin;
}

const OFFERED: BannerContent = {
  title: "Nueva versión de Talvo",
  status: "Incluye mejoras de estabilidad y rendimiento.",
  action: { label: "Actualizar" },
};
/**
 * No title, so the one on screen stays. The action replaces the former one as a whole, and its
 * `disabled` goes with it.
 */
const TO_AUTHORIZE: Partial<BannerContent> = {
  status: "Autoriza a Talvo para instalar esta actualización.",
  action: { label: "Autorizar" },
};

interface Step {
  status: string;
  label: string;
  /** Absent: the bar stays as it is. */
  percent?: number;
}

/** What the phone does by itself, as it is told while it lasts. */
const UNDER_WAY: Partial<Record<NonNullable<NativeUpdateState["state"]>, (percent: number) => Step>> = {
  queued: () => ({ status: "La descarga comenzará en un momento.", label: "Preparando…", percent: 0 }),
  downloading: (percent) => ({
    status: percent > 0 ? `Descargando de forma segura · ${percent}%` : "Iniciando descarga segura…",
    label: "Descargando",
    percent,
  }),
  paused: () => ({ status: "Esperando conexión para continuar.", label: "En pausa" }),
  verifying: () => ({
    status: "Comprobando firma y contenido de la APK…",
    label: "Verificando",
    percent: 100,
  }),
  installing: () => ({ status: "Abriendo el instalador seguro de Android…", label: "Instalando" }),
  awaiting_confirmation: () => ({
    status: "Confirma la actualización en la ventana de Android.",
    label: "Confirmar",
  }),
};

/** Offers a newer package of the phone application and follows its installation, which the phone does. */
export class NativeUpdatePill {
  /** An update is under way: it is neither begun again nor offered anew. */
  isBusy = false;
  private offer: Offer | null = null;
  private content = OFFERED;
  private isShown = false;
  private readonly banner = createBanner("native-update", DOWNLOAD_ICON, () => void this.press());

  /** `siteOrigin` is where packages with a relative address lie. */
  constructor(private readonly siteOrigin: string) {}

  show(release: AndroidRelease, plugin: NativeUpdaterPlugin): void {
    this.offer = { release, plugin };
    // The new offer is already stored, so a retry after a failure takes the newest release, while
    // the progress on screen is left alone.
    if (this.isShown && this.isBusy) return;
    this.isShown = true;
    this.content = OFFERED;
    this.change({});
  }

  remove(): void {
    this.isShown = false;
    this.banner.remove();
  }

  /** Only older phone applications tell it like this. */
  renderProgress(percent = 0): void {
    if (!this.isBusy) return;
    const status = percent > 0 ? `Descargando actualizacion · ${percent}%` : "Descargando actualizacion...";
    this.change({ status });
  }

  renderState(state: NativeUpdateState): void {
    // A report without a state counts as "idle": no step is found, `isBusy` is cleared and the
    // banner keeps its text.
    const step = UNDER_WAY[state.state ?? "idle"];
    this.isBusy = step !== undefined;
    if (step) {
      // `progress` holds `percent` only if the step has one. Paused at 40, the bar stays at 40,
      // whereas an explicit undefined would overwrite it in the merge.
      const { status, label, ...progress } = step(Number(state.percent) || 0);
      this.change({ status, action: { label, disabled: true }, tone: undefined, ...progress });
    } else if (state.state === "permission_required") {
      this.change({ ...TO_AUTHORIZE, tone: undefined });
    } else if (state.state === "installed") {
      this.remove();
    } else if (state.state === "error") {
      console.error("[App] Fallo la actualizacion nativa:", state.error);
      this.fail(state.error || "No fue posible completar la actualización.");
    }
  }

  private async press(): Promise<void> {
    if (this.isBusy || !this.offer) return;
    const { release, plugin } = this.offer;
    // Set before the first await, so a second click can't start another download.
    this.isBusy = true;
    this.change({
      status: "Preparando una descarga segura…",
      action: { label: "Preparando…", disabled: true },
      tone: undefined,
    });
    try {
      const options = {
        url: new URL(release.url, this.siteOrigin).href,
        sha256: release.sha256,
        size: Number(release.size),
        versionCode: Number(release.versionCode),
      };
      // The answer is rendered like any report, so one of "permission_required" makes the button
      // usable again.
      if (plugin.startUpdate) this.renderState(await plugin.startUpdate(options));
      else {
        await plugin.downloadAndInstall?.(options);
        // `isBusy` stays true and the button disabled; the release check clears the flag when the
        // page becomes visible again.
        this.change({ status: "Confirma la actualizacion en Android" });
      }
    } catch (error) {
      // `Object` turns a rejection with null or undefined into an empty object, which can be
      // destructured without throwing.
      const { code, message }: { code?: unknown; message?: unknown } = Object(error);
      if (code === "INSTALL_PERMISSION_REQUIRED") {
        this.isBusy = false;
        this.change(TO_AUTHORIZE);
        return;
      }
      console.error("[App] Fallo la actualizacion nativa:", error);
      this.fail(String(message || "No fue posible iniciar la actualización."));
    }
  }

  private fail(status: string): void {
    this.isBusy = false;
    // Here the undefined `percent` is meant to overwrite the old one, so a failure at 40% doesn't
    // leave that number in the content.
    this.change({ status, action: { label: "Reintentar" }, tone: "error", percent: undefined });
  }

  private change(change: Partial<BannerContent>): void {
    this.content = { ...this.content, ...change };
    if (this.isShown) this.banner.show(this.content);
  }
}
