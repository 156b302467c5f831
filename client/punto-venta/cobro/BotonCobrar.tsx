import { useRef } from "react";
import { usePermissions } from "../../auth";
import { useOperacion } from "../../services/useOperacion";
import { showWarning } from "../../ui/notifier";
import { puedeVender } from "../caja/estado";
import { useMostrador, usePos } from "../caja/mostrador";
import { useSurtido, useVentaValorada } from "../catalogo/VentaContext";
import { llamarPos, textoErrorPos } from "../datos/llamar";
import { Tecla } from "../teclado/Tecla";
import styles from "./cobro.module.css";
import { impedimentoParaCobrar } from "./revisionCobro";
import { useMediosDeCobro } from "./useMediosDeCobro";
import { ventaParaEnviar } from "./ventaParaEnviar";

/** From the sale to its payment. */
export function BotonCobrar() {
  const { despachar, estado } = usePos().mostrador;
  const { has } = usePermissions();
  const { surtido, comprador, disponibles } = useSurtido();
  const valorada = useVentaValorada();
  const medios = useMediosDeCobro();
  const lista = useMostrador((estado) => puedeVender(estado, has) && !estado.cargando);
  const conCliente = comprador.registrado !== null || comprador.mostrador !== null || comprador.seRetiro;

  const { ocupado, ejecutar } = useOperacion(textoErrorPos);
  const actual = useRef({ valorada, comprador });
  actual.current = { valorada, comprador };

  function cobrar() {
    const impedimento = impedimentoParaCobrar(valorada, surtido, comprador, medios);
    if (impedimento) return showWarning(impedimento);
    const abrir = () => {
      const { comercial } = estado();
      despachar({
        tipo: "operacionAbierta",
        operacion: { tipo: "PAGAR", ofertas: comercial?.ofertas ?? [] },
      });
    };
    // How often a client has bought by an offer, and what is left of its budget, only the server knows.
    const conLimite = disponibles.some(
      ({ id, limite_uso = [] }) => limite_uso.length > 0 && valorada.ofertasAplicadas.includes(id),
    );
    if (!conLimite) return abrir();
    void ejecutar({
      hacer: revisar,
      // Whoever has begun something else meanwhile goes on with it.
      alLograr() {
        const { operacion, creandoCliente, vista } = estado();
        const sigueAqui = !operacion && !creandoCliente && vista === "VENTA";
        // A combo stands in no line of the cart.
        if (sigueAqui && actual.current.valorada.total > 0) abrir();
      },
    });
  }

  /** Until the server has seen the sale as it stands: while it answers, a forgotten product may be scanned. */
  async function revisar() {
    let revisada: unknown;
    while (revisada !== actual.current.valorada) {
      const { valorada, comprador } = actual.current;
      const { cajaId, venta } = estado();
      revisada = valorada;
      await llamarPos("REVISAR_VENTA", { cajaId, ...ventaParaEnviar(valorada, comprador, venta.listaId) });
    }
  }

  return (
    <button
      type="button"
      className={styles.cobrar}
      data-control-size="large"
      aria-keyshortcuts="F9"
      disabled={ocupado || !lista || !conCliente || valorada.total <= 0 || medios.length === 0}
      onClick={cobrar}
    >
      Cobrar venta
      <Tecla nombre="F9" />
    </button>
  );
}
