/*
 * Shows one offer in a side panel, for reading only: its settings, its conditions in words and, if
 * there are any, the reasons why it is not fit to be applied. The texts are worked out on each
 * render from the offer, the company's data, the product names and today's date. Two separate
 * checks feed the warning: motivosDeOferta gives the reasons, and validarEstrategia, together with
 * the active flag, decides which heading stands over them.
 */
import { aplicaEnFactura } from "#domain/ofertas/politicas";
import { validarEstrategia } from "#domain/ofertas/validacion";
import { diaEscrito } from "#domain/tiempo";
import { useTodayKey } from "../../data";
import { useNombreDeProducto } from "../../productos/catalogoElegible";
import { SidePanelDialog } from "../../ui/frames/SidePanelDialog";
import { type Dato, Datos } from "../../ui/lists/Datos";
import { Estado } from "../../ui/lists/Estado";
import { motivosDeOferta } from "./condiciones";
import { hastaCuando } from "./describirOferta";
import type { EmpresaDeOfertas } from "./empresa";
import type { Oferta } from "./ListaOfertas";
import styles from "./ofertas.module.css";
import { condicionesEscritas } from "./paraQuien";

interface Props {
  oferta: Oferta;
  tipo: string;
  empresa: EmpresaDeOfertas;
  onClose: () => void;
}

/** What an offer gives, to whom and until when; and why it would never be applied. */
export function DetalleOferta({ oferta, tipo, empresa, onClose }: Props) {
  const producto = useNombreDeProducto();
  const hoy = useTodayKey();
  // The conditions may name products, which the company's data doesn't carry by itself, so the
  // function that names them goes along.
  const condiciones = condicionesEscritas(oferta, { ...empresa, producto });
  // With a single condition, "one of them" and "all of them" mean the same, so the OR is mentioned
  // only from two on.
  const bastaUna = condiciones.length > 1 && oferta.operadorRegla === "OR";
  const { nombre = "", beneficios_cliente: beneficios, descripcion, fecha_inicio } = oferta;
  const motivos = motivosDeOferta(oferta);
  // Offers from before empty conditions were refused may be active with one: it lets everybody through.
  const seDa = oferta.activo === true && validarEstrategia(oferta).valida;
  // Missing settings have a meaning here: without activo the offer is inactive, without combinable
  // it does combine, and without a start date it runs since always.
  const datos: Dato[] = [
    ["Tipo", tipo],
    ["Estado", <Estado key="estado" estado={oferta.activo === true ? "Activa" : "Inactiva"} />],
    ["Desde", diaEscrito(fecha_inicio ?? "") || "Siempre"],
    ["Hasta", hastaCuando(oferta, hoy)],
    ["Se aplica", aplicaEnFactura(oferta) ? "En la factura" : "Fuera de la factura"],
    ["Con otras ofertas", oferta.combinable === false ? "No se combina" : "Se combina"],
  ];
  // The text written for the client goes before the internal description, and with neither the
  // paragraph is left out. An offer without conditions is said to be for all clients.
  return (
    <SidePanelDialog title={nombre} onClose={onClose}>
      <div className={styles.detalle}>
        {(beneficios || descripcion) && <p className={styles.beneficio}>{beneficios || descripcion}</p>}
        <Datos className={styles.datos} datos={datos} />
        <section className={styles.paraQuien}>
          <h3>{bastaUna ? "Para quien cumple al menos una condición" : "Para quién"}</h3>
          {condiciones.length === 0 ? (
            <p>Todos los clientes</p>
          ) : (
            <ul>
              {condiciones.map((condicion) => (
                <li key={condicion}>{condicion}</li>
              ))}
            </ul>
          )}
        </section>
        {motivos.length > 0 && (
          <div className={styles.aviso}>
            <strong>
              {seDa
                ? "Esta oferta se da también a quien no debería"
                : "Esta oferta no se puede aplicar todavía"}
            </strong>
            <ul>
              {motivos.map((motivo) => (
                <li key={motivo}>{motivo}</li>
              ))}
            </ul>
          </div>
        )}
      </div>
    </SidePanelDialog>
  );
}
