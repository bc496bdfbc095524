// Makes a plain Node the start file of a small client: without a script it runs the archive.
const path = require("node:path");
const { isMainThread } = require("node:worker_threads");

if (isMainThread && process.argv.length === 1)
  require(path.join(path.dirname(process.execPath), "resources/client.pack"));
