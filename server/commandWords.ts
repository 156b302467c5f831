/**
 * What somebody has written behind a command, as `read` takes it. An option that doesn't exist, or has no value, leaves
 * nothing of it: he is shown the help.
 */
export function readWords<Read>(words: string[], read: (words: string[]) => Read): Read {
  try {
    return read(words);
  } catch {
    return read([]);
  }
}
