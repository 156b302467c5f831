type Medio = "efectivo" | "transferencia";

interface Anotado {
  factura: string;
  importe: number;
  medio: Medio;
  anulado: boolean;
}

/** What must come out, worked out in cents and by nothing of the application's own. */
export interface Cifras {
  pendiente: string;
  alDia: string;
  vencida: string;
  comprometido: string;
  efectivo: number;
  bancos: number;
}

/** A clerk's notebook: what is owed, what was paid, and what stands at the end of each line. */
export class Libro {
  readonly #abonos: Anotado[] = [];

  /** The first invoice is past due, the second isn't. */
  constructor(private readonly facturas: Readonly<Record<"vencida" | "alDia", number>>) {}

  abonar(factura: "vencida" | "alDia", importe: number, medio: Medio): number {
    return this.#abonos.push({ factura, importe, medio, anulado: false }) - 1;
  }

  corregir(lugar: number, cambios: Partial<Anotado>): void {
    Object.assign(this.#abonos[lugar] ?? {}, cambios);
  }

  cifras(): Cifras {
    const debe = (factura: "vencida" | "alDia") =>
      centavos(this.facturas[factura]) - this.#sumar((abono) => abono.factura === factura);
    const pendiente = debe("vencida") + debe("alDia");
    return {
      pendiente: enPesos(pendiente),
      alDia: enPesos(debe("alDia")),
      vencida: enPesos(debe("vencida")),
      // Whatever is owed holds credit.
      comprometido: enPesos(pendiente),
      efectivo: this.#sumar(({ medio }) => medio === "efectivo") / 100,
      bancos: this.#sumar(({ medio }) => medio === "transferencia") / 100,
    };
  }

  #sumar(cuenta: (abono: Anotado) => boolean): number {
    return this.#abonos
      .filter((abono) => !abono.anulado && cuenta(abono))
      .reduce((suma, { importe }) => suma + centavos(importe), 0);
  }
}

const centavos = (importe: number) => Math.round(importe * 100);

/** 10000050 → "100.000,50" */
function enPesos(importe: number): string {
  const texto = String(importe).padStart(3, "0");
  return `${texto.slice(0, -2).replace(/\B(?=(\d{3})+$)/g, ".")},${texto.slice(-2)}`;
}
