import { isIosDevice } from "../../base/iosDevice";
import { isNativeWrapper } from "../../ui/platform";

export function esAndroid(): boolean {
  return /android/i.test(navigator.userAgent);
}

/** A phone or tablet, also one that presents itself as a desktop. */
export function esDispositivoMovil(): boolean {
  return isNativeWrapper() || isIosDevice() || /android|iemobile|opera mini/i.test(navigator.userAgent);
}
