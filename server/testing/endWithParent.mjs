// Loaded first by a server that a test starts: it stops with its test, also when a signal has ended that.
const parent = process.ppid;
setInterval(() => process.ppid !== parent && process.kill(process.pid, "SIGTERM"), 500).unref();
