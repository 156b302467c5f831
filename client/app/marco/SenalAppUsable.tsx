import { useEffect, useLayoutEffect, useRef } from "react";
import { recordStartupMetric } from "../../data";

/**
 * Tells the page around the application when something shows, and when it can be worked with. One instance for each
 * session: the second is told once.
 */
export function SenalAppUsable({ appUsable }: { appUsable: boolean }): null {
  useLayoutEffect(() => {
    const cuadro = requestAnimationFrame(() => {
      recordStartupMetric("home:first-frame", 0);
      window.hideSplash?.();
    });
    return () => cancelAnimationFrame(cuadro);
  }, []);

  const avisado = useRef(false);
  useEffect(() => {
    if (!appUsable || avisado.current) return;
    const cuadro = requestAnimationFrame(() => {
      avisado.current = true;
      recordStartupMetric("home:usable", 0);
      window.__TALVO_APP_USABLE__ = true;
      window.dispatchEvent(new Event("talvo:app-usable"));
    });
    return () => cancelAnimationFrame(cuadro);
  }, [appUsable]);
  return null;
}
