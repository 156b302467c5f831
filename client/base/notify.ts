/**
 * Calls a listener. One that fails must not keep the others from hearing, nor stop what was going to happen after
 * them: its failure goes to the page's own handler.
 */
export function notify(listener: () => void): void {
  try {
    listener();
  } catch (error) {
    setTimeout(() => {
      throw error;
    });
  }
}
