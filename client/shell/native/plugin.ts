/** The phone application's own updater, which downloads, verifies and installs a package. */
export interface NativeUpdaterPlugin {
  getInfo(): Promise<InstalledInfo>;
  startUpdate?(options: UpdateOptions): Promise<NativeUpdateState>;
  /** In older phone applications; ends when the installer has the package. */
  downloadAndInstall?(options: UpdateOptions): Promise<unknown>;
  addListener?: {
    (event: "nativeUpdateState", heard: (state: NativeUpdateState) => void): unknown;
    (event: "downloadProgress", heard: (progress: { percent?: number }) => void): unknown;
  };
}

export interface UpdateOptions {
  url: string;
  sha256: string;
  size: number;
  versionCode: number;
}

export interface InstalledInfo extends NativeUpdateState {
  packageName: string;
  versionCode: number;
  versionName: string;
  /** While an update is under way. */
  targetVersionCode?: number;
}

export interface NativeUpdateState {
  state?:
    | "idle"
    | "queued"
    | "downloading"
    | "paused"
    | "verifying"
    | "permission_required"
    | "installing"
    | "awaiting_confirmation"
    | "installed"
    | "error";
  percent?: number;
  error?: string;
}

/** `/downloads/android-updates.json` */
export interface AndroidReleaseManifest {
  releases: Record<string, AndroidRelease>;
}

export interface AndroidRelease {
  applicationId: string;
  versionCode: number;
  versionName: string;
  url: string;
  sha256: string;
  size: number;
}
