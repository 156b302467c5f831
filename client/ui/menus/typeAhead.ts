/** Letters typed quickly make a word; one letter again and again walks through what begins with it. */

const PAUSE_MS = 700;

export interface TypeAhead {
  letters: string;
  at: number;
}

export const NOTHING_TYPED: TypeAhead = { letters: "", at: Number.NEGATIVE_INFINITY };

export function typeLetter(before: TypeAhead, key: string, now: number): TypeAhead {
  const letter = key.toLocaleLowerCase("es");
  const goesOn = now - before.at < PAUSE_MS && before.letters !== letter;
  return { letters: goesOn ? before.letters + letter : letter, at: now };
}

/** The next text that begins with `letters`, looking on from the one after `current` and round to it again. */
export function findTyped(texts: readonly string[], letters: string, current: number): number {
  for (let step = 1; step <= texts.length; step++) {
    const index = (current + step) % texts.length;
    if (texts[index]?.trim().toLocaleLowerCase("es").startsWith(letters)) return index;
  }
  return -1;
}
