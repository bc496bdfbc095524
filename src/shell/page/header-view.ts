import { html, nothing, type TemplateResult } from "lit-html";
import { classMap } from "lit-html/directives/class-map.js";
import { repeat } from "lit-html/directives/repeat.js";
import { icon } from "../../common/page/icon.ts";
import { moveInMenu } from "../../common/page/move-in-menu.ts";
import type { HallState, WorkshopEntry } from "../contract.ts";
import type { HallStore } from "./hall-store.ts";
import { resolveLobbySystems } from "./lobby-systems.ts";
import { onPress } from "./press.ts";

export interface HeaderActions {
  readonly openSettings: () => void;
  readonly openUpdate: () => void;
  /** The text of the update badge; undefined while no update is on offer. */
  readonly update: { readonly text: string; readonly title: string } | undefined;
}

export const headerView = (hall: HallStore, on: HeaderActions): TemplateResult => {
  const { current } = hall;
  const selected = current?.systems.find(({ id }) => id === current.selectedSystem);
  return html`
    <header class="hall-header">
      <div
        id="client-return"
        class="hall-brand"
        role="link"
        tabindex=${selected ? 0 : -1}
        title="点击返回系统列表"
        @click=${() => hall.lobby()}
        @keydown=${onPress(() => hall.lobby())}
      >
        <img src="./tovik-logo.svg" alt="Tovik" width="30" height="30" />
        <div>
          <strong>
            Tovik工坊
            <button
              id="update-badge"
              class="badge"
              data-tone="accent"
              title=${on.update?.title ?? ""}
              ?hidden=${!on.update}
              @click=${(event: Event) => {
                event.stopPropagation();
                on.openUpdate();
              }}
            >
              ${on.update?.text}
            </button>
          </strong>
          <span class="note"
            ><span id="client-system-name">${selected?.name ?? "系统列表"}</span
            >${current ? html` · <span id="client-version">${versionText(current)}</span>` : ""}</span
          >
        </div>
      </div>
      ${tabsView(hall)} ${accountView(hall, on)}
    </header>
  `;
};

function versionText({ version, development, profile }: HallState): string {
  if (development) return `v${version} · 本地开发`;
  return profile === "local" ? `v${version} · 本地测试` : `v${version}`;
}

function tabsView(hall: HallStore): TemplateResult {
  const { current } = hall;
  const tabs = current?.user
    ? resolveLobbySystems(current.systems).filter(({ enabled }) => enabled === true)
    : [];
  return html`
    <nav class="hall-tabs" aria-label="已开通系统选项卡" ?hidden=${tabs.length === 0}>
      ${repeat(
        tabs,
        ({ id }) => id,
        (system) => tabView(hall, system),
      )}
    </nav>
  `;
}

function tabView(hall: HallStore, { id, name }: WorkshopEntry): TemplateResult {
  const { openSystems = [], selectedSystem } = hall.current ?? {};
  const open = openSystems.includes(id);
  const selected = id === selectedSystem;
  const look = hall.systemIconFor({ id, name });
  const reload = (event: Event) => {
    event.stopPropagation();
    (event.currentTarget as HTMLElement).firstElementChild?.animate([{ rotate: "1turn" }], {
      duration: matchMedia("(prefers-reduced-motion: reduce)").matches ? 0 : 550,
      easing: "ease-out",
    });
    hall.reload(id);
  };
  return html`
    <div
      class=${classMap({ "hall-tab": true, "is-open": open, active: selected })}
      data-system=${id}
      data-tone=${look.tone}
    >
      <button
        title=${open ? `${name}（已打开，点击秒切）` : `打开 ${name}`}
        aria-current=${selected ? "page" : nothing}
        @click=${() => (selected ? undefined : hall.enter(id))}
      >
        ${icon(look.icon)}<span>${name}</span>${open ? html`<i class="dot"></i>` : ""}
      </button>
      ${
        open
          ? html`<button
            class="icon-btn small"
            title=${`刷新 ${name}`}
            aria-label=${`刷新 ${name}`}
            @click=${reload}
          >
            ${icon("refresh", "small")}
          </button>`
          : ""
      }
    </div>
  `;
}

function accountView(hall: HallStore, on: HeaderActions): TemplateResult {
  const { userMenuOpen } = hall.page;
  const { user } = hall.current ?? {};
  return html`
    <div id="client-user-menu" class="account" ?hidden=${!user} @keydown=${moveInMenu}>
      <button
        id="client-user-button"
        class="btn quiet"
        aria-haspopup="menu"
        aria-expanded=${userMenuOpen}
        title=${user?.email || user?.username || ""}
        @click=${() => hall.toggleUserMenu()}
      >
        ${icon("user")}<span id="client-account" class="cut">${user?.email || user?.username || ""}</span
        >${icon("down", "small")}
      </button>
      <div class="account-backdrop" ?hidden=${!userMenuOpen} @click=${() => hall.closeUserMenu()}></div>
      <div class="menu account-menu" role="menu" aria-label="账户与系统菜单" ?hidden=${!userMenuOpen}>
        <button id="client-directory" role="menuitem" @click=${on.openSettings}>
          ${icon("settings")}系统设置
        </button>
        <hr role="separator" />
        <button id="client-logout" role="menuitem" class="danger" @click=${() => hall.signOut()}>
          ${icon("logout")}退出登录
        </button>
      </div>
    </div>
  `;
}
