import { createContext } from "react";

/** True where search inputs render as type "search", false where they stay plain text. */
export const MenuVistaContext = createContext(false);
