/**
 * Numbers that look random and repeat with their seed: for histories in tests and for the demo company. Each call
 * gives a whole number from 0 to below the limit.
 */
export function azarCon(seed: number): (limite: number) => number {
  let estado = seed % 2_147_483_648;
  return (limite) => {
    estado = (estado * 1_103_515_245 + 12_345) % 2_147_483_648;
    return Math.floor((estado / 2_147_483_648) * limite);
  };
}
