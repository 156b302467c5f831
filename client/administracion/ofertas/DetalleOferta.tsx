import { aplicaEnFactura } from "#domain/comercial/politicas";
import { validarEstrategia } from "#domain/comercial/validacion";
import { diaEscrito } from "#domain/tiempo";
import { SidePanelDialog } from "../../ui/frames/SidePanelDialog";
import { type Dato, Datos } from "../../ui/lists/Datos";
import type { Oferta } from "./ListaOfertas";
import styles from "./ofertas.module.css";

interface Props {
  oferta: Oferta;
  tipo: string;
  onClose: () => void;
}

/** What an offer gives, to whom and until when; and why it would never be applied. */
export function DetalleOferta({ oferta, tipo, onClose }: Props) {
  const { nombre = "", beneficios_cliente: beneficios, descripcion, fecha_inicio, fecha_fin } = oferta;
  const { errores } = validarEstrategia(oferta);
  const datos: Dato[] = [
    ["Tipo", tipo],
    ["Estado", oferta.activo === true ? "Activa" : "Inactiva"],
    ["Desde", diaEscrito(fecha_inicio ?? "") || "Siempre"],
    ["Hasta", diaEscrito(fecha_fin ?? "") || "Permanente"],
    ["Se aplica", aplicaEnFactura(oferta) ? "En la factura" : "Fuera de la factura"],
    ["Con otras ofertas", oferta.combinable === false ? "No se combina" : "Se combina"],
  ];
  return (
    <SidePanelDialog title={nombre} onClose={onClose}>
      <div className={styles.detalle}>
        {(beneficios || descripcion) && <p className={styles.beneficio}>{beneficios || descripcion}</p>}
        <Datos className={styles.datos} datos={datos} />
        {errores.length > 0 && (
          <div className={styles.aviso}>
            <strong>Esta oferta no se puede aplicar todavía</strong>
            <ul>
              {errores.map((error) => (
                <li key={error}>{error}</li>
              ))}
            </ul>
          </div>
        )}
      </div>
    </SidePanelDialog>
  );
}
