import { usePermissions } from "../../auth";
import { showWarning } from "../../ui/notifier";
import { puedeVender } from "../caja/estado";
import { useMostrador, usePos } from "../caja/mostrador";
import { useSurtido, useVentaValorada } from "../catalogo/VentaContext";
import { Tecla } from "../teclado/Tecla";
import styles from "./cobro.module.css";
import { impedimentoParaCobrar } from "./revisionCobro";
import { useMediosDeCobro } from "./useMediosDeCobro";

/** From the sale to its payment. */
export function BotonCobrar() {
  const { despachar } = usePos().mostrador;
  const { has } = usePermissions();
  const { surtido, comprador } = useSurtido();
  const valorada = useVentaValorada();
  const medios = useMediosDeCobro();
  const lista = useMostrador((estado) => puedeVender(estado, has) && !estado.cargando);
  const conCliente = comprador.registrado !== null || comprador.mostrador !== null || comprador.seRetiro;

  function cobrar() {
    const impedimento = impedimentoParaCobrar(valorada, surtido, comprador, medios);
    if (impedimento) showWarning(impedimento);
    else despachar({ tipo: "operacionAbierta", operacion: { tipo: "PAGAR" } });
  }

  return (
    <button
      type="button"
      className={styles.cobrar}
      data-control-size="large"
      aria-keyshortcuts="F9"
      disabled={!lista || !conCliente || valorada.total <= 0 || medios.length === 0}
      onClick={cobrar}
    >
      Cobrar venta
      <Tecla nombre="F9" />
    </button>
  );
}
