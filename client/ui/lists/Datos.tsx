import type { ReactNode } from "react";

export type Dato = readonly [nombre: string, valor: ReactNode];

/**
 * Values, each with its name. How they stand beside each other is for the screen to say.
 *
 *     <Datos className={styles.resumen} datos={[["Facturas", 12], ["Vendido", formatCop(total)]]} />
 */
export function Datos({
  datos,
  etiqueta,
  className,
}: {
  datos: readonly Dato[];
  /** What they are about, for who can't see it. */
  etiqueta?: string;
  className?: string | undefined;
}) {
  return (
    <dl className={className} aria-label={etiqueta}>
      {datos.map(([nombre, valor]) => (
        <div key={nombre}>
          <dt>{nombre}</dt>
          <dd>{valor}</dd>
        </div>
      ))}
    </dl>
  );
}
