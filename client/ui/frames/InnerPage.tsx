import type { ReactNode } from "react";
import { useBackSteps } from "../floating/useBackCloses";
import { useLeaveDialog } from "../unsavedWork";

/** What has taken the place of its page for a while: the browser's back button leads out of it, and not to another view. */
export function InnerPage({ onBack, children }: { onBack: () => void; children: ReactNode }): ReactNode {
  const leavePage = useLeaveDialog();
  useBackSteps(1, () => leavePage(onBack));
  return children;
}
