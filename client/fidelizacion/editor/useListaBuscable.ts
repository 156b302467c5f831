import { useState } from "react";

/** A long list that opens under its search field and shows more of itself when asked. */
export interface ListaBuscable {
  abierta: boolean;
  texto: string;
  visibles: number;
  cerrar: () => void;
  /** Opens it with the beginning of what matches. */
  buscar: (texto: string) => void;
  /** Opens it as it was. */
  abrir: () => void;
  verMas: () => void;
}

export function useListaBuscable(paso: number): ListaBuscable {
  const [estado, setEstado] = useState({ abierta: false, texto: "", visibles: paso });
  return {
    ...estado,
    cerrar: () => setEstado((antes) => ({ ...antes, abierta: false })),
    buscar: (texto) => setEstado({ abierta: true, texto, visibles: paso }),
    abrir: () => setEstado((antes) => ({ ...antes, abierta: true })),
    verMas: () => setEstado((antes) => ({ ...antes, visibles: antes.visibles + paso })),
  };
}
