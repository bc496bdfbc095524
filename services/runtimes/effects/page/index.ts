import { render } from "lit-html";
import { attempt } from "../../page/attempt.ts";
import { followJobs } from "../../page/follow-jobs.ts";
import { removeForGood } from "../../page/remove-for-good.ts";
import { toast } from "../../../../src/common/page/toast.ts";
import { hideMissingTutorial } from "../../../../src/common/page/tutorial.ts";
import type { OwnEffect } from "../model/studio-record.ts";
import { openMakeDialog } from "./make-dialog.ts";
import { EffectPlayer, loadEffect } from "./preview.ts";
import { Store, type SharedEffect } from "./store.ts";
import { openSharedDialog } from "./shared-dialog.ts";
import { openTuneDialog } from "./tune-dialog.ts";
import { page, type Actions } from "./view.ts";

const root = document.createElement("div");
root.style.display = "contents";
document.body.append(root);

const store = new Store(() => draw());

/** The effect that plays on the card under the pointer. */
let playing: { readonly player: EffectPlayer; readonly canvas: HTMLCanvasElement } | undefined;

async function play(cover: HTMLElement, effect: SharedEffect | OwnEffect): Promise<void> {
  if ("runtimeType" in effect && effect.runtimeType === "realtime-shader-v1") return;
  const isOwn = "createdAt" in effect && "favourite" in effect;
  const base = isOwn ? `/effects/${effect.id}` : `/shared/${effect.id}`;
  const revision = isOwn ? effect.createdAt : ((effect as SharedEffect).catalogPreview?.key ?? "1");
  const loaded = await loadEffect(base, revision);
  if (!cover.matches(":hover, :focus-visible")) return; // the pointer has gone on
  // A canvas that is replaced between press and release takes the click with it.
  if (playing?.canvas.parentElement === cover) return;
  rest();
  const canvas = document.createElement("canvas");
  canvas.width = cover.clientWidth * 2;
  canvas.height = cover.clientHeight * 2;
  cover.append(canvas);
  const player = new EffectPlayer(canvas);
  player.show(loaded, effect.parameters);
  player.play();
  cover.querySelector("img")?.style.setProperty("visibility", "hidden");
  playing = { player, canvas };
}

function rest(): void {
  playing?.player.stop();
  playing?.canvas.parentElement?.querySelector("img")?.style.removeProperty("visibility");
  playing?.canvas.remove();
  playing = undefined;
}

const actions: Actions = {
  make() {
    const connection = store.bootstrap?.connection;
    openMakeDialog({
      categories: store.bootstrap?.settings.categories ?? [],
      missing: connection?.connected && connection.model ? "" : "请先在客户端底部连接本机 AI 并选择模型。",
      async make(wish) {
        await store.send("POST", "/api/jobs", wish);
        store.show({ view: "tasks" });
      },
    });
  },
  preview: (effect) => attempt(openSharedDialog(effect, () => actions.copy(effect))),
  copy: (effect) =>
    attempt(
      store.send("POST", `/api/shared/${effect.id}/copy`).then(() => store.show({ view: "mine" })),
      `已加入我的特效：${effect.name}`,
    ),
  tune: (effect) =>
    attempt(
      openTuneDialog(effect, async (parameters) => {
        await store.send("POST", `/api/effects/${effect.id}`, { parameters });
        toast("已保存调整", { tone: "good" });
      }),
    ),
  change: (effect, change) =>
    attempt(
      store.send("POST", `/api/effects/${effect.id}`, change),
      "deleted" in change && change.deleted ? `已移到回收站：${effect.name}` : undefined,
    ),
  remove: (effect) =>
    removeForGood("特效", `「${effect.name}」的图集与预览图`, () =>
      store.send("DELETE", `/api/effects/${effect.id}`),
    ),
  job: (job, action) =>
    attempt(action === "remove" ? store.removeJob(job) : store.send("POST", `/api/jobs/${job.id}/${action}`)),
  play: (event, effect) => void play(event.currentTarget as HTMLElement, effect).catch(() => undefined),
  rest,
};

function draw(): void {
  render(page(store, actions), root);
}

hideMissingTutorial();
draw();
attempt(Promise.all([store.load(), store.loadShared()]));
followJobs(store);
