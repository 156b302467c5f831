import { azarCon } from "#domain/azar";

/** Choices that look like chance and are the same in every run. */
export class Azar {
  readonly #hasta: (limite: number) => number;

  constructor(semilla: number) {
    this.#hasta = azarCon(semilla);
  }

  /** A whole number between these two, both included. */
  entre(minimo: number, maximo: number): number {
    return minimo + this.#hasta(maximo - minimo + 1);
  }

  /** Whether something happens that happens so often in a hundred. */
  ocurre(porcentaje: number): boolean {
    return this.#hasta(100) < porcentaje;
  }

  uno<Elemento>(elementos: readonly Elemento[]): Elemento {
    return elegido(elementos, this.#hasta(elementos.length));
  }

  /** One of them, the heavier the more often. */
  pesado<Elemento>(elementos: readonly Elemento[], peso: (elemento: Elemento) => number): Elemento {
    const total = elementos.reduce((suma, elemento) => suma + peso(elemento), 0);
    let resto = (this.#hasta(1_000_000) / 1_000_000) * total;
    const indice = elementos.findIndex((elemento) => {
      resto -= peso(elemento);
      return resto < 0;
    });
    return elegido(elementos, Math.max(0, indice));
  }

  /** Some of them, each once. */
  varios<Elemento>(elementos: readonly Elemento[], cuantos: number): Elemento[] {
    const resto = [...elementos];
    const elegidos: Elemento[] = [];
    while (resto.length > 0 && elegidos.length < cuantos) {
      elegidos.push(...resto.splice(this.#hasta(resto.length), 1));
    }
    return elegidos;
  }
}

function elegido<Elemento>(elementos: readonly Elemento[], indice: number): Elemento {
  const elemento = elementos[indice];
  if (elemento === undefined) throw new Error("There is nothing to choose from.");
  return elemento;
}
