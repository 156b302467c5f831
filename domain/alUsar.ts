/**
 * Made when it is first used, not when the application starts. For the browser's formats and orders of a language: a
 * phone takes up to a tenth of a second for one.
 */
export function alUsar<Valor extends object>(crear: () => Valor): () => Valor {
  let hecho: Valor | undefined;
  return () => {
    hecho ??= crear();
    return hecho;
  };
}
