import { type ComponentType, type LazyExoticComponent, lazy, type ReactNode } from "react";

const failedViews = new Set<() => void>();

/**
 * A view that loads when it is first shown. React remembers a failed import for ever; here the next call of
 * `retryFailedViews` imports it anew.
 */
export function lazyView<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
): (props: Props) => ReactNode {
  let Loaded = start();

  function start(): LazyExoticComponent<ComponentType<Props>> {
    return lazy(() =>
      load().catch((error: unknown) => {
        failedViews.add(() => {
          Loaded = start();
        });
        throw error;
      }),
    );
  }

  // biome-ignore lint/correctness/noComponentHookFactories: made once per module, as with `lazy` itself
  return function LazyView(props) {
    return <Loaded {...props} />;
  };
}

/** Only on the user's word: a view that started over by itself would never let its failure be seen. */
export function retryFailedViews(): void {
  for (const startOver of failedViews) startOver();
  failedViews.clear();
}
