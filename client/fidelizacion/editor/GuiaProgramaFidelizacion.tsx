/*
 * Draws the help panel that explains in Spanish how a loyalty programme is set up, from its first
 * draft to the follow-up of its coupons. It keeps no state and reads no programme: `onClose` is
 * all that comes in, and whoever renders the panel decides when it goes away. The default export
 * supplies the dialog and its closing button, and `Guia` supplies the text between them. That text
 * is fixed, so its figures and rules don't follow the code that applies them: a change in how
 * points, levels or coupons work has to be written here by hand as well.
 */
import { Info } from "lucide-react";
import { SidePanelDialog } from "../../ui/frames/SidePanelDialog";
import { BotonAccion } from "../../ui/toolbar";
import styles from "./editor.module.css";

/** How a programme is set up, in the order of its form. */
export default function GuiaProgramaFidelizacion({ onClose }: { onClose: () => void }) {
  // The dialog's own way of closing and the "Entendido" button get the same `onClose`, so there is
  // no difference between reading to the end and leaving early. In the loyalty view that callback
  // sets `guiaAbierta` to false. Nothing has to be saved or undone first.
  return (
    <SidePanelDialog
      title="Cómo configurar un programa"
      icon={<Info size={18} aria-hidden />}
      onClose={onClose}
    >
      <Guia />
      <div className={styles.pieGuia}>
        <BotonAccion principal tono="rosaProfundo" onClick={onClose}>
          Entendido
        </BotonAccion>
      </div>
    </SidePanelDialog>
  );
}

/**
 * Takes no props, so the same text comes out for a new programme and for one that is already
 * running. Its figures hang together and must be changed together. Points come from whole blocks:
 * $25.000 / $10.000 is 2,5 and gives 2 points, while $50.000 gives exactly 5. In the closing
 * example 100 points therefore stand for $1.000.000 of purchases made in whole blocks, and a
 * budget of $100.000 with $10.000 reserved for each coupon lasts for 10 redemptions.
 */
function Guia() {
  // The text gives 0 a different sense in different places: points with 0 days don't expire, a
  // limit of 0 is no limit, and a CRM notice with 0 days is switched off. Keep them apart when
  // editing. Words such as Desde and Hasta point the reader to the fields of the form, and the
  // error in `guardarPrograma` uses them too, so a renamed label has to be renamed here as well.
  return (
    <article className={styles.guia}>
      <p>
        Empieza en <strong>Borrador</strong>: configura los puntos y una recompensa, prueba una compra en el
        simulador y, cuando todo cuadre, cambia el estado a <strong>Publicado</strong>.
      </p>
      <ol>
        <li>
          <h3>Nombre, fechas y estado</h3>
          <p>
            El programa funciona entre las fechas Desde y Hasta, ambas incluidas. Publicado permite ganar y
            canjear puntos en esos días; Pausado detiene los puntos y los canjes nuevos.
          </p>
        </li>
        <li>
          <h3>Qué clientes participan</h3>
          <p>
            Filtra por cliente, canal, segmento, ruta o lista de precios. Un filtro vacío admite a todos; si
            combinas varios, el cliente debe cumplirlos todos.
          </p>
          <p>
            Inscribe a mano, por lote desde Control, o deja que cada cliente entre solo con su primera compra
            elegible. Lo comprado antes de inscribirse no da puntos.
          </p>
        </li>
        <li>
          <h3>Cómo se ganan puntos</h3>
          <p>
            Elige el momento: al confirmar la factura; al confirmar la entrega, con sus novedades gestionadas;
            o sobre lo entregado y pagado, según la parte recaudada.
          </p>
          <p>
            Solo cuentan los bloques completos: con 1 punto por cada $10.000, una compra de $25.000 da 2
            puntos. Puedes pedir una compra mínima y elegir productos; sin elegir ninguno vale todo el
            catálogo. Un neto de $0, las bonificaciones y los cambios no dan puntos.
          </p>
          <p>
            Las reglas adicionales, por importe, unidades, SKU o categoría, reemplazan la equivalencia
            general. Se usa solo la primera que se cumpla, de mayor a menor prioridad y, si empatan, por su
            identificador.
          </p>
          <p>
            Con 0 días de caducidad los puntos no vencen; de 1 a 365 días, cuentan desde que se reconocen. No
            es lo mismo que la vigencia del programa ni la del cupón.
          </p>
          <p>
            El simulador no guarda nada ni revisa el presupuesto o los límites de canje. Las devoluciones y
            anulaciones pueden ajustar los puntos.
          </p>
        </li>
        <li>
          <h3>Niveles del cliente</h3>
          <p>
            Son opcionales: un nombre, los puntos de calificación desde los que vale y un multiplicador. Por
            ejemplo, Plata desde 100 puntos multiplica por 2. En cada compra se aplica el nivel que el cliente
            tenía antes de ella.
          </p>
          <p>
            La calificación es histórica o del año calendario; los puntos disponibles son los que se canjean.
            Empezar un año nuevo no hace vencer puntos.
          </p>
        </li>
        <li>
          <h3>Qué puede canjear</h3>
          <p>
            Para publicar necesitas al menos una recompensa: descuento fijo, porcentaje o producto de regalo,
            con sus puntos, su tope en pesos y la vigencia del cupón. Si quieres, limítala a unos niveles o
            permite combinarla con otras ofertas.
          </p>
          <p>
            El descuento se aplica a toda la factura, a productos o categorías elegidos, o a una unidad del
            producto más económico. Un regalo debe estar en la factura con su SKU y cantidad; su valor de
            referencia no cambia el precio real, y la mercancía conserva su costo.
          </p>
          <p>
            Desde Recompensas se confirma el canje, y el código se aplica en una factura del mismo cliente. Al
            emitir el cupón se descuentan los puntos y su tope se reserva del presupuesto.
          </p>
        </li>
        <li>
          <h3>Límites, seguimiento y revisión</h3>
          <p>
            Pon máximos por cliente, por programa y por día o mes de Bogotá. 0 significa sin límite; los
            límites y el presupuesto se aplican a la vez.
          </p>
          <p>
            Antes de anular un cupón, quítalo de su factura. Anular libera la reserva del periodo en que se
            emitió y devuelve solo los puntos que siguen vigentes. Un cupón que vence no libera presupuesto ni
            devuelve puntos.
          </p>
          <p>
            Los avisos de CRM, con un responsable y una hora de inicio, crean llamadas pendientes por puntos
            por vencer, inactividad o un nivel alcanzado, por lotes y sin repetirlas. 0 días apaga ese aviso.
            Al cliente no se le envía nada.
          </p>
          <p>
            Control muestra participantes, puntos vigentes, cupones, descuentos, presupuesto y versiones.
            Cambiar un programa conserva las reglas de las compras ya procesadas. Una devolución por revisar
            se compara con la compra de la que viene antes de ajustar los puntos.
          </p>
        </li>
      </ol>
      <section className={styles.ejemplo}>
        <h3>Ejemplo rápido</h3>
        <p>
          Club de compras: puntos al entregar, $10.000 = 1 punto, todos los productos, sin niveles. Una compra
          de $50.000 da 5 puntos. Recompensa: 100 puntos por $10.000 de descuento, con tope de $10.000 y cupón
          de 30 días. Un presupuesto de $100.000 alcanza para 10 canjes. Simula, publica e inscribe clientes.
        </p>
      </section>
    </article>
  );
}
