import { html, nothing, type TemplateResult } from "lit-html";
import { glyph, icon } from "../../../common/page/icon.ts";
import type { Page } from "../page.ts";
import type { PageState } from "../state.ts";
import { navCounts } from "./lists.ts";
import type { Nav } from "./state.ts";

interface Place {
  readonly nav: Nav;
  readonly sign: string;
  readonly icon: string;
  readonly label: string;
  readonly tip?: string;
}

const INTERFACES: readonly Place[] = [
  { nav: "projects", sign: "◈", icon: "ws-ui", label: "我的 UI 工程" },
  {
    nav: "layouts",
    sign: "⊞",
    icon: "grid",
    label: "UI 布局库",
    tip: "纯结构与交互热区骨架（不含画风），配合风格或参考地图即可生成界面",
  },
  {
    nav: "templates",
    sign: "★",
    icon: "star",
    label: "UI 工程库",
    tip: "通过布局与风格图生成沉淀的成品界面模板，可直接复制修改成自己的工程",
  },
];
const PERSONAL: readonly Place[] = [
  { nav: "favorites", sign: "♥", icon: "heart", label: "我的收藏" },
  { nav: "tasks", sign: "⟳", icon: "queue", label: "制作任务" },
  { nav: "archived", sign: "▤", icon: "archive", label: "已归档" },
  { nav: "trash", sign: "✕", icon: "trash", label: "回收站" },
];

/** The client finds the tasks by the first button here that says "制作任务": no other one may. */
export function sidebarView(state: PageState, { library, create }: Page): TemplateResult {
  const counts = navCounts(state);
  const place = ({ nav, sign, icon: name, label, tip }: Place) => {
    const selected = state.nav === nav;
    return html`<button
      class=${`nav-item ${selected ? "selected" : ""}`}
      data-nav=${nav}
      title=${tip ?? (state.editing ? label : nothing)}
      aria-current=${selected ? "page" : nothing}
      @click=${() => library.switchNav(nav)}
    >
      ${glyph(sign, name, "")}${label}<span class="count" data-count=${nav}>${counts[nav]}</span>
    </button>`;
  };
  return html`<aside class=${`sidebar ${state.editing ? "rail" : ""}`} aria-label="UI工坊菜单">
    <div class="sidebar-brand" ?hidden=${state.editing}>
      <span class="icon-box">${glyph("▣", "ws-ui", "")}</span>
      <div>UI工坊<span class="note">UI STUDIO</span></div>
    </div>
    <button
      id="sidebar-create-btn"
      class=${`btn ${state.editing ? "" : "primary wide"}`}
      title=${state.editing ? "新建 UI 界面" : nothing}
      @click=${() => create.openCreateWizard()}
    >
      ${glyph("✦", "plus", "")} 新建 UI 界面<span class="kbd">N</span>
    </button>
    <h3 class="nav-group">界面空间</h3>
    ${INTERFACES.map(place)}
    <h3 class="nav-group">个人管理</h3>
    ${PERSONAL.map(place)}
    <div class="foot">
      <button
        class="nav-item tovik-sidebar-tutorial-btn"
        data-tovik-tutorial="ui"
        title="打开 UI工坊 图文与动画使用教程"
      >
        ${glyph("📖", "book", "")}使用教程
      </button>
      ${state.editing ? nothing : sourcesView(state)}
    </div>
  </aside>`;
}

function sourcesView({ loaded, sources: { maps, effects, audio } }: PageState): TemplateResult {
  return html`<section class="sources">
    <h3>跨工坊联机状态</h3>
    ${
      loaded
        ? html`<p id="sources-status">
            ${maps.connected ? html`<span class="glyph">🗺 </span>我的地图工程：<b>${maps.maps.length}</b> 张<br />` : nothing}
            <span class="glyph">✨ </span>特效工坊/共享库：<b>${effects.personal.length + effects.shared.length}</b> 个<br />
            <span class="glyph">🔊 </span>音频工坊/模板库：<b>${audio.personal.length + audio.library.length}</b> 个
          </p>`
        : html`<p id="sources-status">正在同步地图 / 特效 / 音频源…</p>`
    }
  </section>`;
}

export function topBarView(state: PageState, { store, library, create }: Page): TemplateResult {
  const { search, mapsUnmentioned, busy } = state;
  return html`<div class="library-top">
    <div class="search">
      ${icon("search")}<input
        id="search-input"
        class="input"
        type="search"
        autocomplete="off"
        placeholder=${
          mapsUnmentioned
            ? "搜索界面名称、风格、分辨率或子页面…"
            : "搜索界面名称、风格、分辨率、参考地图或子页面…"
        }
        aria-label="搜索"
        .value=${search}
        @input=${(event: Event) => store.set({ search: (event.target as HTMLInputElement).value })}
      />
    </div>
    ${aiStatusView(state)}
    <button
      id="top-refresh-sources-btn"
      class="btn quiet fold"
      title=${mapsUnmentioned ? "重新扫描特效工坊与音频工坊素材" : "重新扫描地图工坊、特效工坊与音频工坊素材"}
      aria-busy=${busy.has("top-refresh-sources-btn")}
      @click=${() => store.during("top-refresh-sources-btn", () => library.refreshSources())}
    >
      ${glyph("↻", "refresh", "")} 同步工坊源
    </button>
    <button id="top-create-btn" class="btn" @click=${() => create.openCreateWizard()}>
      ${glyph("✦", "plus", "")} 新建 UI 界面
    </button>
  </div>`;
}

function aiStatusView({ ai, loaded }: PageState): TemplateResult {
  if (!loaded) return html`<span id="ai-status-pill" class="badge" data-tone="slate">本机 AI 检测中…</span>`;
  if (ai.connected)
    return html`<span id="ai-status-pill" class="badge online" data-tone="good"
      ><span class="glyph">● <i class="dot"></i></span>${ai.providerName} · ${ai.model || "已就绪"}</span
    >`;
  return html`<span id="ai-status-pill" class="badge" data-tone="warn"
    ><span class="glyph">○ <i class="dot"></i></span>${
      ai.available ? "本机 AI 未连接（可编辑/上传）" : "本地独立预览模式"
    }</span
  >`;
}
