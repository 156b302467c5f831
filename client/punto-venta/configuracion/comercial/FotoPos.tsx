import { Package } from "lucide-react";
import { pictureHere } from "../../../data";
import styles from "../configuracion.module.css";

/** A product's photo at the counter, or what stands for one. */
export function FotoPos({ url, alt = "" }: { url: string; alt?: string }) {
  return (
    <span className={styles.foto}>
      {url === "" ? (
        <Package size={20} strokeWidth={1.4} aria-hidden />
      ) : (
        <img src={pictureHere(url)} alt={alt} loading="lazy" decoding="async" />
      )}
    </span>
  );
}
