/** The delivery person's module. */
export { EntregadorPanel } from "./EntregadorPanel";
