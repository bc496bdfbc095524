import { html } from "lit-html";

/** Tags to choose from: the vocabulary, then what is chosen beyond it. */
export function renderTagPickerChips(
  id: string,
  vocabulary: readonly string[],
  chosen: ReadonlySet<string>,
  onChange: (tags: ReadonlySet<string>) => void,
) {
  const tags = [...new Set([...vocabulary, ...chosen])];
  const toggle = (tag: string) => {
    const next = new Set(chosen);
    if (!next.delete(tag)) next.add(tag);
    onChange(next);
  };
  return html`
    <div id=${id} class="chips">
      ${
        tags.length === 0
          ? html`<span class="note">暂无预设标签，可直接在下方输入</span>`
          : tags.map(
              (tag) => html`
              <button type="button" class="chip" aria-pressed=${chosen.has(tag)} @click=${() => toggle(tag)}>
                #${tag}
              </button>
            `,
            )
      }
    </div>
  `;
}
