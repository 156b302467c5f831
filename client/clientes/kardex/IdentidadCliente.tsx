/*
 * Shows the card that identifies the client: names, short codes, contact details and the lifetime
 * total, with buttons for invoices and editing where the host offers them. Missing values are
 * handled in two ways: the short codes under the name drop out, while address, phone and NIT stay
 * in place and say that nothing is registered. The total alone rests on purchases, so it shows a
 * dash while historialDesconocido says they aren't known.
 */
import type { ReactNode } from "react";
import type { Cliente } from "#domain/clientes/cliente";
import { formatKardexCurrency } from "#domain/clientes/kardex/formato";
import { Datos } from "../../ui/lists/Datos";
import { BotonAccion } from "../../ui/toolbar";
import { historialDesconocido } from "./historialDesconocido";
import { KardexIcons } from "./iconos";
import styles from "./kardex.module.css";
import type { Kardex } from "./useKardex";

/** Who the client is. */
export function IdentidadCliente({
  kardex,
  onFacturas,
  onEditar,
}: {
  kardex: Kardex;
  /**
   * Both callbacks receive kardex.clave, not the codigo shown as "ID". Without a callback its
   * button isn't drawn.
   */
  onFacturas: ((clave: string) => void) | undefined;
  onEditar: ((clave: string) => void) | undefined;
}) {
  const { clave, resumen } = kardex;
  // The wider type lets categoria_cliente be read, which Cliente doesn't declare; it serves as the
  // segment when segmento is empty.
  const cliente: Cliente & { categoria_cliente?: string } = kardex.cliente;
  // Pairs with an empty or missing value are filtered out, so a client with only a codigo and a
  // ruta shows two entries and no blank labels. The const assertion keeps each entry a label and
  // value pair instead of a loose array.
  const datos = (
    [
      ["ID", cliente.codigo],
      ["Ruta", cliente.ruta],
      ["Canal", cliente.canal],
      ["Segmento", cliente.segmento || cliente.categoria_cliente],
    ] as const
  ).filter(([, valor]) => valor);
  return (
    <section className={styles.ficha}>
      <div className={styles.identidad}>
        <Fachada />
        <div className={styles.nombres}>
          <span className={styles.rotulo}>Cliente seleccionado</span>
          <h2>{cliente.nombre}</h2>
          {cliente.nombre_negocio && <p>{cliente.nombre_negocio}</p>}
          <Datos className={styles.datos} datos={datos} />
        </div>
        <div className={styles.accionesFicha}>
          {onFacturas && (
            <BotonAccion icono={<KardexIcons.FileText />} onClick={() => onFacturas(clave)}>
              Facturas
            </BotonAccion>
          )}
          {onEditar && (
            <BotonAccion icono={<KardexIcons.Edit />} onClick={() => onEditar(clave)}>
              Editar
            </BotonAccion>
          )}
        </div>
      </div>
      <dl className={styles.contacto}>
        <Dato icono={<KardexIcons.MapPin />} nombre="Dirección">
          {cliente.direccion || SIN_REGISTRAR}
        </Dato>
        <Dato icono={<KardexIcons.Phone />} nombre="Celular">
          {cliente.celular || cliente.telefono || SIN_REGISTRAR}
        </Dato>
        <Dato icono={<KardexIcons.User />} nombre="NIT">
          {cliente.nit || SIN_REGISTRAR}
        </Dato>
        <Dato icono={<KardexIcons.DollarSign />} nombre="Total histórico">
          {historialDesconocido(kardex) ? "—" : formatKardexCurrency(resumen.totalCompras)}
        </Dato>
      </dl>
    </section>
  );
}

/**
 * Declared after the component that uses it, which works because it is read only at render, when
 * the module has finished loading.
 */
const SIN_REGISTRAR = "Sin registrar";

/**
 * The div keeps a term and its value together as one group, which HTML allows directly inside a
 * dl. The caller settles the fallback text before passing children.
 */
function Dato({ icono, nombre, children }: { icono: ReactNode; nombre: string; children: ReactNode }) {
  return (
    <div>
      <dt>
        <span className={styles.glifo}>{icono}</span>
        {nombre}
      </dt>
      <dd>{children}</dd>
    </div>
  );
}

/** The front of a corner shop. */
function Fachada() {
  // Purely decorative, hence hidden from screen readers. The awning's lower edge is four scallops
  // 16 units wide in alternating greens, running from x = 16 to x = 80; moving one means moving
  // its neighbours, or a gap opens.
  return (
    <svg className={styles.fachada} viewBox="0 0 96 96" aria-hidden="true">
      <rect width="96" height="96" rx="22" fill="#dcfce7" />
      <path d="M20 44h56v32a4 4 0 0 1-4 4H24a4 4 0 0 1-4-4Z" fill="#ffffff" />
      <path d="M26 20h44l10 18H16Z" fill="#16a34a" />
      <path d="M16 38h16v3a8 8 0 0 1-16 0ZM48 38h16v3a8 8 0 0 1-16 0Z" fill="#22c55e" />
      <path d="M32 38h16v3a8 8 0 0 1-16 0ZM64 38h16v3a8 8 0 0 1-16 0Z" fill="#bbf7d0" />
      <rect x="28" y="56" width="18" height="24" rx="2.5" fill="#166534" />
      <rect x="53" y="56" width="17" height="13" rx="2.5" fill="#bbf7d0" />
      <circle cx="42" cy="69" r="1.6" fill="#bbf7d0" />
    </svg>
  );
}
