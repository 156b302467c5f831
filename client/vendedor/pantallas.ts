import type { ReactNode } from "react";
import type { PropsVendedor } from "../app/modulos";
import type { PantallaVendedor } from "../app/vistas";
import { lazyView } from "../shell/lazyView";

interface Pantalla {
  pantalla: PantallaVendedor;
  /** On the first screen; without it the screen is reached from others. */
  label?: string;
  /** The key of its icon and colour. */
  icono: string;
  permisos: readonly string[];
  Vista: (props: PropsVendedor) => ReactNode;
}

/** Every screen of the seller, in the order of the first one. */
export const PANTALLAS: readonly Pantalla[] = [
  {
    pantalla: "CLIENTE",
    label: "Clientes",
    icono: "CLIENTES_LIST",
    permisos: ["clientes:ver", "clientes:ver_detalle"],
    Vista: lazyView(() => import("./clientes/Clientes")),
  },
  {
    pantalla: "CREAR_CLIENTE",
    label: "Nuevo cliente",
    icono: "USUARIOS",
    permisos: ["clientes:crear"],
    Vista: lazyView(() => import("./clientes/NuevoCliente")),
  },
];
