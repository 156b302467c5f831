/*
 * Shows the receivables view by itself, filled from the root with the clients, the people with
 * their pay and the lists still to arrive.
 */
import { useShallow } from "zustand/react/shallow";
import CarteraClientesTab from "../../cartera/CarteraClientesTab";
import { listasPorLlegar, usuariosConRemuneracion } from "../estado/derivados";
import { type Raiz, useRaiz } from "../estado/raiz";
import styles from "../marco/Marco.module.css";
import type { PropsCartera } from "../modulos";

/**
 * Builds a new object at each call, so it has to be read through `useShallow`, which compares the
 * fields one by one.
 */
function propsCartera(actual: Raiz): PropsCartera {
  return {
    clientes: actual.bases.clientes,
    adminUsers: usuariosConRemuneracion(actual),
    porLlegar: listasPorLlegar(actual),
  };
}

/** The receivables alone, for whoever came in for them. */
export default function Cartera() {
  return (
    <main className={styles.modulo}>
      <CarteraClientesTab {...useRaiz(useShallow(propsCartera))} />
    </main>
  );
}
