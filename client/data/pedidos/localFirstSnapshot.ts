import { bringUpToDate } from "../../base/olderBrowsers";
import { replyToDecodeRequest, type SnapshotDecodeRequest } from "./fragmento";

bringUpToDate();

/** The background worker of an orders import: one piece in, one reply out. */
self.onmessage = async ({ data }: MessageEvent<SnapshotDecodeRequest>) => {
  self.postMessage(await replyToDecodeRequest(data));
};
