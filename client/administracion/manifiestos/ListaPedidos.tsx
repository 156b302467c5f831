import { useState } from "react";
import { formatKardexShortDate } from "#domain/clientes/kardex/formato";
import { formatCop } from "#domain/dinero";
import { NO_VE_LOS_PEDIDOS } from "#domain/permisos/copiaPedidos";
import { BotonAccion, Buscador } from "../../ui/toolbar";
import styles from "./manifiesto.module.css";
import { buscarPedidos } from "./rutaNueva";
import type { PedidoPorDespachar } from "./usePedidosPorDespachar";

interface Props {
  /** Null while they are being loaded. */
  pedidos: readonly PedidoPorDespachar[] | null;
  falla: boolean;
  /** They aren't for the person who works here. */
  sinAcceso: boolean;
  elegidos: readonly string[];
  bloqueada: boolean;
  alElegir: (ids: readonly string[]) => void;
  alReintentar: () => void;
}

/** The orders that wait for a route. */
export function ListaPedidos(props: Props) {
  const { pedidos, falla, sinAcceso, elegidos, bloqueada, alElegir, alReintentar } = props;
  const [consulta, setConsulta] = useState("");
  const visibles = buscarPedidos(pedidos ?? [], consulta);
  const marcados = new Set(elegidos);
  const libres = visibles.filter(({ rutaSinCerrar }) => !rutaSinCerrar);
  const todos = libres.length > 0 && libres.every(({ id }) => marcados.has(id));

  const alternar = (id: string) =>
    alElegir(marcados.has(id) ? elegidos.filter((otro) => otro !== id) : [...elegidos, id]);
  const alternarTodos = () => {
    const ids = new Set(libres.map(({ id }) => id));
    const otros = elegidos.filter((id) => !ids.has(id));
    alElegir(todos ? otros : [...otros, ...ids]);
  };

  return (
    <section aria-label="Pedidos por despachar">
      <div className={styles.herramientas}>
        <Buscador
          etiquetaAccesible="Buscar pedido, cliente o ciudad"
          value={consulta}
          onChange={(evento) => setConsulta(evento.target.value)}
          onClear={() => setConsulta("")}
        />
        {libres.length > 0 && (
          <BotonAccion activo={todos} disabled={bloqueada} onClick={alternarTodos}>
            {todos ? "Quitar todos" : "Elegir todos"}
          </BotonAccion>
        )}
      </div>
      {visibles.length > 0 ? (
        <ul className={styles.lista}>
          {visibles.map(({ id, factura, cliente, ciudad, fecha, total, rutaSinCerrar }) => (
            <li key={id}>
              <label className={styles.pedido}>
                <input
                  type="checkbox"
                  data-control-kind="selection"
                  disabled={bloqueada || rutaSinCerrar !== undefined}
                  checked={marcados.has(id)}
                  onChange={() => alternar(id)}
                />
                <span className={styles.cliente}>
                  <strong>{cliente}</strong>
                  <span>{[factura, ciudad, formatKardexShortDate(fecha)].filter(Boolean).join(" · ")}</span>
                  {rutaSinCerrar && <span>Falta cerrar {rutaSinCerrar}</span>}
                </span>
                <span className={styles.total}>{formatCop(total)}</span>
              </label>
            </li>
          ))}
        </ul>
      ) : (
        <SinPedidos
          texto={
            sinAcceso
              ? NO_VE_LOS_PEDIDOS
              : textoVacio({ cargando: pedidos === null, falla, buscando: consulta !== "" })
          }
          {...(falla && { alReintentar })}
        />
      )}
    </section>
  );
}

function textoVacio({ cargando, falla, buscando }: { cargando: boolean; falla: boolean; buscando: boolean }) {
  if (falla) return "No se pudieron consultar los pedidos.";
  if (cargando) return "Consultando los pedidos…";
  return buscando
    ? "Ningún pedido coincide con la búsqueda."
    : "No hay pedidos por despachar. Aparecen aquí cuando se facturan.";
}

function SinPedidos({ texto, alReintentar }: { texto: string; alReintentar?: () => void }) {
  return (
    <div className={styles.vacio} role="status">
      <p>{texto}</p>
      {alReintentar && <BotonAccion onClick={alReintentar}>Reintentar</BotonAccion>}
    </div>
  );
}
