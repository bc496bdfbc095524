// The practice agent: does by rule what the workshops ask of a real agent, so that everything can be tried
// without an account. It speaks as either of the two programs that the client knows, told by its arguments.
import { serveOnce } from "./agy.ts";
import { serveApp } from "./app-server.ts";

const args = process.argv.slice(2);
if (args.includes("app-server")) serveApp();
else await serveOnce(args);
