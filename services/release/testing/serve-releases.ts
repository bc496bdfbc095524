import { onTestFinished, vi } from "vitest";
import { openCertificate } from "../certificate.ts";
import { ReleaseServer, type Trouble } from "../release-server.ts";
import { temporaryFolder } from "../../../src/common/testing/temporary-folder.ts";

/** Serves a folder over HTTPS to this test. Node learns only at its start whom to trust, so meanwhile it trusts all. */
export async function serveReleases(published: string, troubles: readonly Trouble[] = []) {
  vi.stubEnv("NODE_TLS_REJECT_UNAUTHORIZED", "0");
  const warn = vi.spyOn(process, "emitWarning").mockImplementation(() => {}); // of just that
  const certificate = await openCertificate(await temporaryFolder());
  const server = await ReleaseServer.open({ published, certificate, troubles });
  onTestFinished(async () => {
    await server.close();
    warn.mockRestore();
    vi.unstubAllEnvs();
  });
  return server;
}
