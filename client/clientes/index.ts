/** The clients' screens, for every module that shows or chooses them. */
export {
  SelectorClienteBuscable,
  type SelectorClienteBuscableProps,
} from "./selector/SelectorClienteBuscable";
