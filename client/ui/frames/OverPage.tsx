import { type ReactNode, Suspense } from "react";
import { ErrorBoundary } from "../../shell/ErrorBoundary";
import { retryFailedViews } from "../../shell/lazyView";
import { AdminModal } from "./AdminModal";

interface OverPageProps {
  title: string;
  onClose: () => void;
  children: ReactNode;
}

/**
 * What opens over a page and loads when it is first shown. Should it not come, that is told in a dialog of its own, and
 * what lies under it stays, with all that was typed.
 */
export function OverPage({ title, onClose, children }: OverPageProps): ReactNode {
  function close() {
    // The next touch asks for it anew.
    retryFailedViews();
    onClose();
  }
  return (
    <ErrorBoundary
      name={title}
      frame={(failure) => (
        <AdminModal open title={title} maxWidth="450px" useSheetMobile onClose={close}>
          {failure}
        </AdminModal>
      )}
    >
      <Suspense fallback={null}>{children}</Suspense>
    </ErrorBoundary>
  );
}
