/*
 * Shows the same few orders in different list forms: a hand-written table, the Tabla component and
 * compact cards, followed by the empty message. All the data comes from one constant, and nothing
 * here holds state or handles clicks. The hand-written table spells out the shared report classes
 * one by one, while Tabla receives column descriptions with a function that draws each cell.
 */
import { Eye, Pencil } from "lucide-react";
import { joinClasses } from "../joinClasses";
import { Estado } from "../lists/Estado";
import { Tabla } from "../lists/Tabla";
import lista from "../styles/reportTableStyles.module.css";
import { BotonAccion } from "../toolbar";
import styles from "./muestrario.module.css";
import { Muestra, Seccion } from "./Seccion";

/**
 * The order number must stay unique: it is the React key in the table and the cards, and becomes
 * the id of each Tabla row. Totals are finished text, so they can't be added up or sorted as
 * amounts. The states differ so that each row shows another indicator.
 */
const PEDIDOS = [
  { numero: "4821", cliente: "Tienda La Esquina", estado: "PENDIENTE", total: "$ 284.500" },
  { numero: "4822", cliente: "Autoservicio El Portal", estado: "FACTURADO", total: "$ 1.906.250" },
  { numero: "4823", cliente: "Droguería Santa Ana", estado: "ENTREGADO", total: "$ 215.900" },
  { numero: "4824", cliente: "Minimercado San Martín", estado: "ANULADO", total: "$ 96.000" },
] as const;

/**
 * In the first table, index 1 marks the second row, order 4822, as selected. The state is used raw
 * in data-order-state and in the "ANULADO" check, which disables editing for order 4824, and is
 * lowercased only for display; changing its case in the data would break that check. For Tabla,
 * each order is copied with an added id, leaving the constant untouched. The cards take just the
 * first two orders, 4821 and 4822.
 */
export function Listas() {
  return (
    <Seccion
      id="listas"
      titulo="Listas e informes"
      descripcion="Filas como tarjetas: el ojo y el dedo encuentran la línea."
    >
      <Muestra titulo="Tabla con acciones" amplia suelta>
        <section className={joinClasses(lista.list, lista.scroll, lista.reportPanel)} aria-label="Pedidos">
          <table className={lista.table}>
            <thead data-colores-fijos>
              <tr>
                <th>Pedido</th>
                <th>Cliente</th>
                <th>Estado</th>
                <th className={lista.right}>Total</th>
                <th className={lista.right}>Acciones</th>
              </tr>
            </thead>
            <tbody>
              {PEDIDOS.map(({ numero, cliente, estado, total }, index) => (
                <tr key={numero} data-selected={index === 1}>
                  <td>{numero}</td>
                  <td className={lista.title}>{cliente}</td>
                  <td>
                    <span className={lista.withIndicator}>
                      <span
                        className={joinClasses(lista.indicator, lista.orderIndicator)}
                        data-order-state={estado}
                      />
                      <span className={lista.status}>{estado.toLowerCase()}</span>
                    </span>
                  </td>
                  <td className={joinClasses(lista.right, lista.amount)}>{total}</td>
                  <td>
                    <div className={joinClasses(lista.actions, lista.actionsEnd)}>
                      <button type="button" className={lista.action} aria-label={`Ver pedido ${numero}`}>
                        <Eye aria-hidden />
                      </button>
                      <button
                        type="button"
                        className={lista.action}
                        aria-label={`Editar pedido ${numero}`}
                        disabled={estado === "ANULADO"}
                      >
                        <Pencil aria-hidden />
                      </button>
                    </div>
                  </td>
                </tr>
              ))}
            </tbody>
          </table>
        </section>
      </Muestra>
      <Muestra titulo="Lista de la oficina: en el teléfono, tarjetas" amplia suelta>
        <Tabla
          etiqueta="Pedidos de la semana"
          columnas={[
            { titulo: "Cliente", principal: true, celda: ({ cliente }) => cliente },
            { titulo: "Pedido", celda: ({ numero }) => numero },
            { titulo: "Estado", sola: true, celda: ({ estado }) => <Estado estado={estado} /> },
            { titulo: "Total", importe: true, celda: ({ total }) => total },
            {
              titulo: "Acciones",
              acciones: true,
              // The visible text is the same in each row, so the label adds the order number to
              // tell the buttons apart for a screen reader.
              celda: ({ numero }) => <BotonAccion aria-label={`Editar pedido ${numero}`}>Editar</BotonAccion>,
            },
          ]}
          filas={PEDIDOS.map((pedido) => ({ ...pedido, id: pedido.numero }))}
          tramo={2}
        />
      </Muestra>
      <Muestra titulo="Tarjetas" suelta>
        <div className={joinClasses(lista.list, styles.columna)}>
          <div className={lista.rows}>
            {PEDIDOS.slice(0, 2).map(({ numero, cliente, total }) => (
              <div key={numero} className={joinClasses(lista.row, styles.filaConTotal)}>
                <span className={lista.stack}>
                  <span className={lista.title}>{cliente}</span>
                  <span className={lista.text}>Pedido {numero}</span>
                </span>
                <span className={lista.amount}>{total}</span>
              </div>
            ))}
          </div>
        </div>
      </Muestra>
      <Muestra titulo="Sin datos">
        <div className={joinClasses(lista.list, styles.columna)}>
          <p className={lista.empty} data-colores-fijos>
            No hay pedidos en este periodo.
          </p>
        </div>
      </Muestra>
    </Seccion>
  );
}
