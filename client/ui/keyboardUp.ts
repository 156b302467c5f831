import { useEffect, useState } from "react";

const RISES_PX = 80;
const FALLS_PX = 40;

/**
 * Whether a phone's keyboard stands over the page, asked whenever the page is measured. No browser says so: while somebody
 * types, what is visible is lower than it was.
 */
export function watchKeyboard(typing: () => boolean): () => boolean {
  let tallest = 0;
  let up = false;
  return () => {
    const height = window.visualViewport?.height ?? window.innerHeight;
    tallest = Math.max(tallest, height);
    if (!typing() || height >= tallest - FALLS_PX) up = false;
    else if (height < tallest - RISES_PX) up = true;
    return up;
  };
}

/** For what makes way for the keyboard. */
export function useKeyboardUp(): boolean {
  const [up, setUp] = useState(false);
  useEffect(() => {
    const isUp = watchKeyboard(() => document.activeElement?.matches("input, textarea") === true);
    const measure = () => setUp(isUp());
    measure();
    const end = new AbortController();
    const options = { signal: end.signal, passive: true };
    window.addEventListener("resize", measure, options);
    window.visualViewport?.addEventListener("resize", measure, options);
    return () => end.abort();
  }, []);
  return up;
}
