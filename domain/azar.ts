/**
 * Numbers that look random and repeat with their seed: for histories in tests and for the demo company. Each call
 * gives a whole number from 0 to below the limit.
 */
export function azarCon(seed: number): (limite: number) => number {
  let estado = seed % 2_147_483_648;
  return (limite) => {
    // An ordinary product would lose its last digits, and the numbers would soon go round in a circle.
    estado = (Math.imul(estado, 1_103_515_245) + 12_345) & 0x7fffffff;
    return Math.floor((estado / 2_147_483_648) * limite);
  };
}
