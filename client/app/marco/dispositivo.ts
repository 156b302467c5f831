import { isNativeWrapper } from "../../ui/platform";

export function esAndroid(): boolean {
  return /android/i.test(navigator.userAgent);
}

/** A phone or tablet, also one that presents itself as a desktop. */
export function esDispositivoMovil(): boolean {
  if (isNativeWrapper()) return true;
  const { userAgent, platform, maxTouchPoints } = navigator;
  if (/android|iphone|ipad|ipod|iemobile|opera mini/i.test(userAgent)) return true;
  return platform === "MacIntel" && maxTouchPoints > 1;
}
