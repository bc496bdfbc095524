// The account server of this machine: accounts, sessions, mail codes, and what the maker publishes for the client.
// Prints one JSON line with its origin, then the mail that it would send, and runs until it is ended.
import { randomBytes } from "node:crypto";
import path from "node:path";
import { parseArgs } from "node:util";
import { background } from "../../src/common/background.ts";
import { AccountServer } from "./server.ts";

const { values } = parseArgs({
  options: {
    data: { type: "string", default: path.resolve("out/account-server") },
    published: { type: "string", default: path.join(import.meta.dirname, "published") },
    port: { type: "string", default: "0" },
    /** The address of a test account that gets a new password at every start. */
    seed: { type: "string" },
  },
});

const server = await AccountServer.open({
  data: path.resolve(values.data),
  published: path.resolve(values.published),
  port: Number(values.port),
  print: (line) => console.log(line),
});
const account = values.seed ? { email: values.seed, password: randomBytes(9).toString("base64url") } : null;
if (account) await server.services.accounts.seed(account.email, account.password);
console.log(JSON.stringify({ origin: server.origin, outbox: server.services.outbox.file, account }));
for (const signal of ["SIGINT", "SIGTERM"] as const)
  process.once(signal, () =>
    background(
      "Closing",
      server.close().then(() => process.exit()),
    ),
  );
