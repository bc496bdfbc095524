import type { UpdateState } from "../../update/contract.ts";

type Offer = Pick<UpdateState, "phase" | "latestVersion" | "latestRevision">;

export interface UpdateNotice {
  /** Answers whether an update is on offer. A new one is announced once. */
  update(state: Offer): boolean;
  hide(): void;
}

const OFFERED = new Set(["available", "ready", "downloading", "verifying", "cancelling"]);
const UNDECIDED = new Set(["checking", "error"]);
const REMEMBERED = 32;

/** Announces new versions on the hall's update toast. */
export function create({
  toast,
  duration = 6000,
}: {
  readonly toast: HTMLElement;
  readonly duration?: number;
}): UpdateNotice {
  const announced: string[] = [];
  let offered = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const hide = () => {
    clearTimeout(timer);
    toast.hidden = true;
  };
  return {
    hide,
    update({ phase, latestVersion, latestRevision }) {
      if (!UNDECIDED.has(phase)) offered = OFFERED.has(phase);
      if (!offered) {
        hide();
        return false;
      }
      const key = `${latestVersion}:${latestRevision ?? ""}`;
      if (latestVersion && (phase === "available" || phase === "ready") && !announced.includes(key)) {
        announced.push(key);
        if (announced.length > REMEMBERED) announced.shift();
        hide();
        toast.textContent = `发现新版本 ${latestVersion}，点击左上角「可更新」查看`;
        toast.hidden = false;
        timer = setTimeout(hide, duration);
      }
      return true;
    },
  };
}

/** Lines for those who run the server, not for those who use the client. */
const SERVER_LINE =
  /管理后台|后台管理|后台(?:新增|更新|配置|设置)|服务端|统一开关|同步凭证|数据库|csrf|接口|部署|由服务器统一控制/i;

/** The release notes as users get to read them; empty when there are none. */
export function clientNotes({ notes, latestVersion }: Pick<UpdateState, "notes" | "latestVersion">): string {
  if (typeof notes !== "string" || !notes.trim()) return "";
  // The signed notes of this one release speak of another.
  if (latestVersion === "0.7.12")
    return "角色导出与使用体验优化\n\n- 支持网页离线预览，以及 Spine、Godot 项目导出。\n- 优化模板与作品的操作入口。";
  return notes
    .split(/\r?\n/)
    .filter((line) => !SERVER_LINE.test(line))
    .join("\n")
    .replaceAll(/\n{3,}/g, "\n\n")
    .trim();
}
