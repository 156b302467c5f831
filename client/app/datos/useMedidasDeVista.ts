import { useEffect, useRef } from "react";
import { pageClock, recordDataMetric, setDataMetricsView } from "../../data";
import { type Raiz, useRaiz } from "../estado/raiz";
import { categoriaRol } from "../estado/sesion";

/** Counts the data layer's work by view, and how soon each view shows itself and what it is about. */
export function useMedidasDeVista(): void {
  const vista = useRaiz(etiquetaDeVista);
  const presente = useRaiz((actual) => loQueMuestra(vista, actual));
  const abierta = useRef({ desde: 0, completa: false });

  useEffect(() => {
    const desde = pageClock();
    abierta.current = { desde, completa: false };
    setDataMetricsView(vista);
    const cuadro = requestAnimationFrame(() => medir("view-first-frame", "navigation", desde));
    return () => cancelAnimationFrame(cuadro);
  }, [vista]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: once for every view, also when it is there already.
  useEffect(() => {
    const { desde, completa } = abierta.current;
    if (!presente || completa) return;
    abierta.current.completa = true;
    medir("view-dependency-ready", presente, desde);
  }, [vista, presente]);

  useEffect(() => () => setDataMetricsView("signed-out"), []);
}

function medir(operation: string, domain: string, desde: number): void {
  recordDataMetric({ source: "coordination", operation, domain, durationMs: pageClock() - desde });
}

function etiquetaDeVista(actual: Raiz): string {
  const { vistaAdministrativa, pantallaVendedor } = actual.vistas;
  const categoria = categoriaRol(actual);
  if (categoria === "admin") return `admin:${vistaAdministrativa}`;
  return categoria === "vendedor" ? `vendor:${pantallaVendedor}` : "other";
}

const VISTAS_DE_PEDIDOS: ReadonlySet<string> = new Set([
  "admin:PEDIDOS_LIST",
  "vendor:HISTORIAL",
  "vendor:FACTURAS_ANTERIORES",
  "vendor:PEDIDOS_CLIENTE",
]);

/** What a view stands or falls with, once it is there. */
function loQueMuestra(vista: string, { carga, historia }: Raiz): "dashboard" | "pedidos" | null {
  if (vista === "admin:DASHBOARD") return carga.inicioAdminListo ? "dashboard" : null;
  return VISTAS_DE_PEDIDOS.has(vista) && historia.pedidos ? "pedidos" : null;
}
