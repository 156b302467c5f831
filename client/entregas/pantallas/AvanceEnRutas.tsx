import type { ManifiestoEntrega } from "#domain/entregas/registros";
import type { Usuario } from "#domain/identidad/usuario";
import type { IncentiveRule } from "#domain/incentivos/incentivo";
import { useTodayKey } from "../../data";
import { Avance } from "../../incentivos/Avance";
import { contarAvance } from "../../incentivos/contarAvance";
import { usePanel } from "../panel/PanelContext";

interface Props {
  incentivo: IncentiveRule;
  /** The routes that he has closed. */
  manifiestos: readonly ManifiestoEntrega[];
  usuarios: readonly Usuario[];
}

/** How far a delivery person has come. It loads when it is shown: the rules of pay are much for a phone on the road. */
export default function AvanceEnRutas({ incentivo, manifiestos, usuarios }: Props) {
  const hoy = useTodayKey();
  const { id } = usePanel().quien;
  const userContext = usuarios.find((usuario) => usuario.id === id) ?? { id };
  return <Avance incentivo={incentivo} avance={contarAvance(incentivo, { hoy, manifiestos, userContext })} />;
}
