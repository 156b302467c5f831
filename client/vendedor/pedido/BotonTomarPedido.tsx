import { ShoppingCart } from "lucide-react";
import styles from "./tomarPedido.module.css";

/** The seller's most frequent step, the same wherever a client is at hand. */
export function BotonTomarPedido({ onClick }: { onClick: () => void }) {
  return (
    <button
      type="button"
      data-control-size="custom"
      data-colores-fijos
      className={styles.tomar}
      onClick={onClick}
    >
      <ShoppingCart size={18} aria-hidden /> Tomar pedido
    </button>
  );
}
