import { html, nothing } from "lit-html";
import { api } from "../../common/page/host.ts";
import type { AudioJobStep, AudioJobView } from "../contract.ts";

const READS = 400;
const PAUSE = 450;

/** Waits until a job has ended, and tells of it meanwhile. */
export async function pollAiJob(id: string, onUpdate: (job: AudioJobView) => void): Promise<AudioJobView> {
  for (let read = 0; read < READS; read++) {
    await new Promise((resolve) => setTimeout(resolve, PAUSE));
    const job = await api<AudioJobView>(`/api/ai/jobs/${id}`);
    onUpdate(job);
    if (job.status === "completed" || job.status === "failed" || job.status === "cancelled") return job;
  }
  throw new Error("AI 编排等待超时");
}

export const renderInlineSteps = (steps: readonly AudioJobStep[] | undefined) =>
  steps?.length
    ? html`
        <ol class="inline-steps">
          ${steps.map(
            ({ title, state }, index) => html`
              <li data-state=${state || "pending"}>${state === "done" ? "✓" : index + 1}. ${title}</li>
            `,
          )}
        </ol>
      `
    : nothing;
