import styles from "../MapModal.module.css";

/** Two figures side by side, to be read while driving. */
export function Cifras({ cifras }: { cifras: readonly (readonly [titulo: string, valor: string])[] }) {
  return (
    <dl className={styles.cifras}>
      {cifras.map(([titulo, valor]) => (
        <div key={titulo}>
          <dt>{titulo}</dt>
          <dd>{valor}</dd>
        </div>
      ))}
    </dl>
  );
}
