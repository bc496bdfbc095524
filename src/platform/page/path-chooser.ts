import { html, nothing, render } from "lit-html";
import { icon } from "../../common/page/icon.ts";
import type { FolderList, PathQuestion } from "../frame-calls.ts";

interface Disk {
  list(folder: string, extensions: readonly string[]): Promise<FolderList>;
  /** Answers the new folder's path. */
  make(parent: string, name: string): Promise<string>;
}

/** The client's own dialog for a folder or a file, where the system's can't be had. */
export async function choosePath(wanted: PathQuestion, disk: Disk): Promise<string | null> {
  const { title, start, extensions } = wanted;
  const dialog = document.createElement("dialog");
  dialog.className = "dialog path-chooser";
  dialog.ariaLabel = title;
  let shown: FolderList = { path: start, parent: null, folders: [], files: [] };
  let file = "";
  let problem = "";

  const join = (name: string) =>
    shown.path === "" ? name : `${shown.path.replace(/[\\/]$/, "")}${separator(shown.path)}${name}`;
  const attempt = async (work: () => Promise<FolderList>) => {
    try {
      shown = await work();
      file = problem = "";
    } catch (error) {
      problem = error instanceof Error ? error.message : String(error);
    }
    draw();
  };
  const open = (folder: string) => attempt(() => disk.list(folder, extensions ?? []));
  const make = (event: SubmitEvent) => {
    event.preventDefault();
    const form = event.target as HTMLFormElement;
    const name = (form.elements.namedItem("name") as HTMLInputElement).value.trim();
    form.reset();
    if (name) return attempt(async () => disk.list(await disk.make(shown.path, name), []));
  };

  const draw = () =>
    render(
      html`<header class="dialog-heading">
          <h2>${title}</h2>
          <button class="icon-btn" aria-label="关闭" @click=${() => dialog.close()}>${icon("close")}</button>
        </header>
        <div class="dialog-body">
          <div class="btn-row">
            <button
              class="icon-btn"
              title="上一级"
              aria-label="上一级"
              ?disabled=${shown.parent === null}
              @click=${() => open(shown.parent ?? "")}
            >
              ${icon("up")}
            </button>
            <input
              class="input"
              aria-label="位置"
              .value=${shown.path}
              @change=${(event: Event) => open((event.target as HTMLInputElement).value)}
            />
          </div>
          ${problem ? html`<p class="field-error">${icon("warn", "small")}${problem}</p>` : nothing}
          <ul class="list">
            ${shown.folders.map(
              (name) =>
                html`<li><button class="row" @click=${() => open(join(name))}>${icon("folder")}${name}</button></li>`,
            )}
            ${shown.files.map(
              (name) =>
                html`<li>
                  <button class="row" aria-pressed=${name === file} @click=${() => ((file = name), draw())}>
                    ${icon("page")}${name}
                  </button>
                </li>`,
            )}
            ${shown.folders.length + shown.files.length === 0 ? html`<li class="note">这里没有可选的内容</li>` : nothing}
          </ul>
          ${
            extensions
              ? nothing
              : html`<form class="btn-row" @submit=${make}>
                <input class="input" name="name" placeholder="新文件夹名称" aria-label="新文件夹名称" />
                <button class="btn">${icon("plus")}新建文件夹</button>
              </form>`
          }
        </div>
        <footer class="dialog-foot">
          <button class="btn quiet" @click=${() => dialog.close()}>取消</button>
          <button
            class="btn primary"
            autofocus
            ?disabled=${extensions ? !file : !shown.path}
            @click=${() => dialog.close(extensions ? join(file) : shown.path)}
          >
            ${extensions ? "打开" : "选择此文件夹"}
          </button>
        </footer>`,
      dialog,
    );

  document.body.append(dialog);
  await open(start);
  if (problem) await open("");
  dialog.showModal();
  return new Promise((resolve) =>
    dialog.addEventListener("close", () => {
      dialog.remove();
      resolve(dialog.returnValue || null);
    }),
  );
}

const separator = (folder: string) => (/^[a-z]:|^\\/i.test(folder) ? "\\" : "/");
