import "react";

declare module "react" {
  /** Values of one instance travel to its style sheet as style variables. */
  interface CSSProperties {
    [variable: `--${string}`]: string | number | undefined;
  }
}
