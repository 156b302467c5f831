export function isIosDevice(): boolean {
  const { userAgent, platform, maxTouchPoints } = navigator;
  // Newer iPads say that they are a Mac.
  return /ipad|iphone|ipod/i.test(userAgent) || (platform === "MacIntel" && maxTouchPoints > 1);
}
