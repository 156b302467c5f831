import { leave } from "../../ui/unsavedWork";
import { cambiar } from "../estado/raiz";
import type { ParteVistas } from "../estado/vistas";

/** Where the person wants to go. What he has typed and not saved is asked for first. */
export function irA(destino: Partial<ParteVistas>): void {
  leave(() => cambiar("vistas", destino));
}
