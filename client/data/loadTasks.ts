import { growingDelay } from "../base/waiting";
import { pageClock, recordStartupMetric } from "./metrics/startupMetrics";

/**
 * Background loads, one at a time by priority, so that the loads which a start plans ahead never compete and a
 * screen that opens can have its own moved to the front.
 */
interface LoadTask {
  key: string;
  label: string;
  /** The lower, the sooner. */
  priority: number;
  run: () => Promise<unknown>;
  state: "queued" | "running" | "ready" | "failed";
  queuedAt: number;
  attempts: number;
  retryTimer: ReturnType<typeof setTimeout> | undefined;
  completion: Promise<unknown>;
  finish: (result: unknown) => void;
  fail: (error: unknown) => void;
}

const FRONT = -1;
const RETRY_PRIORITY = 90;
const MAX_ATTEMPTS = 3;
const RETRY_DELAY = { first: 1200, max: 2400 };

const tasks = new Map<string, LoadTask>();
/** Asked to the front before they were enqueued. */
const awaited = new Set<string>();
let running = false;
let lastTurn = 0;

/**
 * Runs `run` when its turn comes. A key succeeds once a page: whoever enqueues it again shares the first outcome.
 * A result of exactly false means that the resource is still incomplete, and counts as a failure.
 */
export function enqueueLoadTask(
  key: string,
  label: string,
  priority: number,
  run: () => Promise<unknown>,
): Promise<unknown> {
  const known = tasks.get(key);
  if (known) {
    if (known.state === "queued") known.priority = Math.min(known.priority, priority);
    pumpLoadTasks();
    return known.completion;
  }
  let finish: LoadTask["finish"] = () => undefined;
  let fail: LoadTask["fail"] = () => undefined;
  const completion = new Promise<unknown>((resolve, reject) => {
    finish = resolve;
    fail = reject;
  });
  completion.catch(() => undefined); // Nobody has to wait for a background load.
  const task: LoadTask = {
    key,
    label,
    priority: awaited.delete(key) ? FRONT : priority,
    run,
    state: "queued",
    queuedAt: nextTurn(),
    attempts: 0,
    retryTimer: undefined,
    completion,
    finish,
    fail,
  };
  tasks.set(key, task);
  pumpLoadTasks();
  return completion;
}

export function prioritizeLoadTask(key: string): void {
  const task = tasks.get(key);
  if (!task) {
    awaited.add(key);
    return;
  }
  if (task.state === "running" || task.state === "ready") return;
  clearTimeout(task.retryTimer);
  queue(task, FRONT);
}

function queue(task: LoadTask, priority: number): void {
  task.state = "queued";
  task.priority = priority;
  task.queuedAt = nextTurn();
  pumpLoadTasks();
}

/** Two tasks queued in the same instant still have an order. */
function nextTurn(): number {
  lastTurn += 1;
  return lastTurn;
}

function pumpLoadTasks(): void {
  if (running) return;
  const [next] = [...tasks.values()]
    .filter(({ state }) => state === "queued")
    .sort((a, b) => a.priority - b.priority || a.queuedAt - b.queuedAt);
  if (!next) return;
  running = true;
  void runTask(next).finally(() => {
    running = false;
    pumpLoadTasks();
  });
}

async function runTask(task: LoadTask): Promise<void> {
  const startedAt = pageClock();
  task.state = "running";
  task.attempts += 1;
  try {
    const result = await task.run();
    if (result === false) throw new Error(`${task.label} terminó sin completar el recurso.`);
    task.state = "ready";
    recordStartupMetric(task.label, startedAt);
    task.finish(result);
  } catch (error) {
    task.state = "failed";
    recordStartupMetric(task.label, startedAt, "failed");
    if (task.attempts >= MAX_ATTEMPTS) {
      task.fail(error);
      return;
    }
    task.retryTimer = setTimeout(
      () => {
        if (task.state === "failed") queue(task, Math.max(task.priority, RETRY_PRIORITY));
      },
      growingDelay(task.attempts - 1, RETRY_DELAY),
    );
  }
}
