import { drawing } from "./drawing";

/** What the banner for a new version shows. */
export interface BannerContent {
  title: string;
  status: string;
  /** Absent: nothing is under way. */
  percent?: number | undefined;
  tone?: "success" | "error" | undefined;
  /** Absent: there is nothing to press. */
  action?: { label: string; disabled?: boolean } | undefined;
}

export interface Banner {
  show(content: BannerContent): void;
  remove(): void;
}

/** Outline drawings, the path data of a 24-unit square. */
export const GEAR_ICON =
  "M9.67 4.14a2.34 2.34 0 0 1 4.66 0 2.34 2.34 0 0 0 3.32 1.91 2.34 2.34 0 0 1 2.33 4.04 2.34 2.34 0 0 0 0 3.82 2.34 2.34 0 0 1-2.33 4.04 2.34 2.34 0 0 0-3.32 1.91 2.34 2.34 0 0 1-4.66 0 2.34 2.34 0 0 0-3.32-1.91 2.34 2.34 0 0 1-2.33-4.04 2.34 2.34 0 0 0 0-3.82 2.34 2.34 0 0 1 2.33-4.04 2.34 2.34 0 0 0 3.32-1.91M12 9a3 3 0 1 0 0 6 3 3 0 0 0 0-6";
export const DOWNLOAD_ICON = "M12 15V3M21 15v4a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2v-4M7 10l5 5 5-5";
const RELOAD_ICON = "M3 12a9 9 0 0 1 15-6.7L21 8M21 3v5h-5M21 12a9 9 0 0 1-15 6.7L3 16M8 16H3v5";

/**
 * The strip by which a new version is offered and followed, on the web and in the phone application. It lies above
 * everything, also above a splash that doesn't go. The ids of its parts begin with `name`.
 */
export function createBanner(name: string, icon: string, press: () => void): Banner {
  const root = element("div", "app-banner");
  root.id = `${name}-banner`;
  root.setAttribute("role", "status");
  root.setAttribute("aria-live", "polite");
  const badge = element("span", "app-banner-badge");
  badge.append(drawing(icon));
  const title = element("strong");
  const status = element("span", "app-banner-status");
  status.id = `${name}-status`;
  const bar = element("span");
  const progress = element("span", "app-banner-progress");
  progress.id = `${name}-progress`;
  progress.setAttribute("role", "progressbar");
  progress.setAttribute("aria-label", "Avance de la actualización");
  progress.setAttribute("aria-valuemin", "0");
  progress.setAttribute("aria-valuemax", "100");
  progress.append(bar);
  const copy = element("span", "app-banner-copy");
  copy.append(title, status, progress);
  const label = element("span");
  const button = element("button");
  button.id = `${name}-action`;
  button.type = "button";
  button.append(drawing(RELOAD_ICON), label);
  button.addEventListener("click", press);
  root.append(badge, copy, button);

  return {
    show(content) {
      const { percent, tone, action } = content;
      title.textContent = content.title;
      status.textContent = content.status;
      root.dataset.tone = tone ?? "";
      const shown = Math.min(100, Math.max(0, Math.round(percent ?? 0)));
      progress.hidden = percent === undefined;
      progress.setAttribute("aria-valuenow", String(shown));
      bar.style.width = `${shown}%`;
      button.hidden = !action;
      button.disabled = action?.disabled ?? false;
      label.textContent = action?.label ?? "";
      if (!root.isConnected) document.body.append(root);
    },
    remove: () => root.remove(),
  };
}

function element<Tag extends "div" | "span" | "strong" | "button">(
  tag: Tag,
  className = "",
): HTMLElementTagNameMap[Tag] {
  const made = document.createElement(tag);
  made.className = className;
  return made;
}
