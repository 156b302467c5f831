import { type ComponentType, type LazyExoticComponent, lazy, type ReactNode, useState } from "react";

const failedViews = new Set<() => void>();

/** A view that loads when it is first shown, or before that when it is told to. */
export interface LazyView<Props extends object> {
  (props: Props): ReactNode;
  preload(): Promise<unknown>;
}

/**
 * React remembers a failed import for ever; here the next call of `retryFailedViews` imports it anew. And it shows the
 * place of a view for a third of a second although the view has long been loaded; here such a view is there at once.
 */
export function lazyView<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
): LazyView<Props> {
  let Loaded = start();
  let Ready: ComponentType<Props> | null = null;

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
  function LazyView(props: Props): ReactNode {
    // Chosen once: another component in its place would lose what is typed in this one.
    const [View] = useState<ComponentType<Props> | null>(() => Ready);
    return View ? <View {...props} /> : <Loaded {...props} />;
  }
  LazyView.preload = async () => {
    Ready = (await load()).default;
  };
  return LazyView;
}

/** Only on the user's word: a view that started over by itself would never let its failure be seen. */
export function retryFailedViews(): void {
  for (const startOver of failedViews) startOver();
  failedViews.clear();
}
