/*
 * Makes prompts by looking for known words in a reference's own texts and in the notes of the
 * user. For sounds, the type of the reference chooses a set of ideas, and
 * buildRuleBasedSfxSuggestions turns each idea into a full item with name, tags and a limited
 * prompt. For music, the first matching row of a table gives category and style. It all runs on
 * plain text without state or waiting, and each list has a last resort, so a reference with
 * nothing but a name still gets a result. Where several words match, the order of the rows and
 * tests decides.
 */
import { listOf, textOf, type Fields } from "../../common/fields.ts";
import { cut } from "../../common/model/cut.ts";

/** Prompts for the cloud, made by rule from what a work of another workshop says about itself. */

/** One sound to generate. */
export interface SfxPlanItem {
  /**
   * Shown to the user; made of the reference's title and what the sound is for.
   */
  readonly name: string;
  readonly category: string;
  readonly type: "one-shot" | "loop";
  readonly tags: readonly string[];
  /** When it sounds in a game. */
  readonly purpose: string;
  readonly prompt: string;
}

export interface MusicSuggestion {
  readonly title: string;
  readonly category: string;
  readonly instrumental: boolean;
  readonly style: string;
  readonly negative_tags: string;
  readonly prompt: string;
  readonly summary: string;
}

/** A chosen reference: its entry in the catalogue, or only a type and a name. */
export type ReferenceContext = Fields;

/** Whether any of the words occurs in the text, also inside a longer one. */
export const mentions = (text: string, words: string): boolean =>
  words.split(" ").some((word) => text.includes(word));

/**
 * The first row with a matching word wins, so moving a row changes results. Words are separated by
 * spaces, which means that a word cannot contain one, and they must be lower case.
 */
const STYLES: readonly (readonly [words: string, phrase: string])[] = [
  [
    "guofeng xianxia wuxia ink 国风 仙侠 武侠 水墨 古风",
    "chinese xianxia fantasy, jade and bronze resonance, refined silk and bamboo texture",
  ],
  [
    "cyber scifi sci-fi neon mecha 赛博 科幻 机甲 霓虹",
    "sleek sci-fi cyberpunk, holographic synth pulse, crisp metallic tech",
  ],
  [
    "pixel retro 8bit 16bit 像素 复古",
    "modern indie pixel-art game style, crisp punchy tactile retro-modern",
  ],
  [
    "dark gothic horror abyss 暗黑 哥特 深渊 魔幻",
    "dark fantasy gothic, heavy iron and ominous stone resonance",
  ],
  [
    "cute cartoon cozy anime q版 治愈 卡通 二次元",
    "bright stylized anime RPG, warm playful crisp wooden and chime tone",
  ],
];

/**
 * Searches all three texts as one, so their order has no weight against the order of the rows.
 * "Pixel" with the extra text "dark" gives the pixel style, because that row stands before the
 * dark one. Without a match a general fantasy style is used.
 */
export function styleHintEn(artStyle: string, styleLabel = "", extra = ""): string {
  const text = [artStyle, styleLabel, extra].join(" ").toLowerCase();
  return (
    STYLES.find(([words]) => mentions(text, words))?.[1] ??
    "modern high-budget fantasy RPG game audio, clean studio foley"
  );
}

/**
 * Gives one text per name, in the order asked for, which the destructuring in
 * buildRuleBasedSfxSuggestions relies on.
 */
const textsOf = (context: ReferenceContext, ...names: readonly string[]) =>
  names.map((name) => textOf(context[name]));

/**
 * A sound before it gets its title and limits. `tags` is one space-separated text and `phrases`
 * are the parts of the prompt in their order.
 */
interface Idea {
  readonly suffix: string;
  readonly category: string;
  /**
   * Left out for a one-shot, which is what the missing value becomes.
   */
  readonly type?: "loop";
  readonly tags: string;
  readonly purpose: string;
  readonly phrases: readonly string[];
}

/**
 * Takes the phrases as rest arguments and does not set a type; a loop adds it by spreading the
 * result.
 */
const idea = (
  suffix: string,
  category: string,
  tags: string,
  purpose: string,
  ...phrases: readonly string[]
): Idea => ({ suffix, category, tags, purpose, phrases });

/**
 * The shared end for all kinds of references: each idea gets the title in front, one more tag, and
 * a prompt that closes with the ban on speech and music and the user's own notes.
 */
export function buildRuleBasedSfxSuggestions(context: ReferenceContext, notes = ""): SfxPlanItem[] {
  const [name = "", description = "", artStyle = "", label = ""] = textsOf(
    context,
    "name",
    "description",
    "artStyle",
    "artStyleLabel",
  );
  // The notes are searched as well, so a user can set the style for a reference that says nothing
  // about its look.
  const style = styleHintEn(artStyle, label, [name, description, notes].join(" "));
  const title = name || "当前素材";
  // Only "ui" and "map" have ideas of their own. Actions, characters, custom contexts and unknown
  // types go to actionIdeas.
  const { refType } = context;
  const ideas =
    refType === "ui"
      ? uiIdeas(context, title, style)
      : refType === "map"
        ? mapIdeas(context, title, notes, style)
        : actionIdeas(context, title, notes, style);
  // Blank notes add nothing to the prompt. Others are cut to 120 characters, so that they take at
  // most a quarter of the 480 the whole prompt may have.
  const wish = cut(notes.trim(), 120);
  return ideas.map(({ suffix, category, type, tags, purpose, phrases }) => ({
    name: `${title} · ${suffix}`,
    category,
    type: type ?? "one-shot",
    tags: [...tags.split(" "), "APIMart"],
    purpose,
    prompt: cut([...phrases, "no speech, no music", ...(wish ? [wish] : [])].join(", "), 480),
  }));
}

/**
 * Four cues that fit any interface, and a fifth that depends on the screen.
 */
function uiIdeas(context: ReferenceContext, title: string, style: string): readonly Idea[] {
  const screen = `${textOf(context.screenType).toLowerCase()} ${title}`;
  // The first match decides, with trade before equipment and equipment before battle. The type
  // "battle-hud" gives the skill-ready cue, and a screen with none of the words gets the general
  // notification.
  const last = mentions(screen, "shop mall trade 商城 坊市")
    ? idea(
        "交易购买成功",
        "equipment",
        "UI 商城 金币",
        "购买成功 / 货币结算奖励音",
        "shop purchase coin jingle with a bright confirmation chime",
        style,
      )
    : mentions(screen, "inventory bag equip 背包 装备")
      ? idea(
          "装备穿戴切换",
          "equipment",
          "UI 装备 背包",
          "穿戴武器/防具/道具放入背包",
          "item equip sound, leather clasp and light steel clink",
          style,
        )
      : mentions(screen, "battle combat 战斗")
        ? idea(
            "技能冷却就绪",
            "ui",
            "UI 战斗 就绪",
            "战斗技能就绪 / 大招充能提示",
            "heroic skill-ready chime with a metallic energy pulse",
            style,
          )
        : idea(
            "强化成就提示",
            "ui",
            "UI 提示",
            "任务完成 / 解锁奖励提示音",
            "uplifting notification chime",
            style,
            "resonant bell sparkle",
          );
  // The order counts: buildHqRulePlan keeps the first four ideas of a single reference and the
  // first two when there are several.
  return [
    idea(
      "按钮点击确认",
      "ui",
      "UI 点击",
      "主按钮 / 功能按钮点击确认反馈",
      "short crisp UI button click confirmation sound",
      style,
      "clean transient tap with subtle harmonic shimmer",
      "dry studio mix",
    ),
    idea(
      "悬停微交互",
      "ui",
      "UI 悬停",
      "鼠标悬停 / 焦点切换轻提示",
      "ultra-short delicate UI hover tick",
      style,
      "soft airy and non-fatiguing",
    ),
    idea(
      "面板展开弹窗",
      "ui",
      "UI 弹窗",
      "界面打开 / 弹窗滑入过渡",
      "smooth panel open whoosh with a gentle tonal chime",
      style,
      "short transition cue",
    ),
    idea(
      "关闭取消返回",
      "ui",
      "UI 返回",
      "关闭弹窗 / 取消操作反馈",
      "soft downward close and cancel cue",
      style,
      "muted wooden or glass tap",
    ),
    last,
  ];
}

/**
 * Derives ground and air from words for water, fire, forest and snow. The map's title, texts,
 * props and the notes are searched together, so a single prop such as a lamp (灯) can count as
 * fire.
 */
function mapIdeas(context: ReferenceContext, title: string, notes: string, style: string): readonly Idea[] {
  const props = listOf(context.props).map(textOf);
  const text = [title, ...textsOf(context, "stylePrompt", "description"), ...props, notes]
    .join(" ")
    .toLowerCase();
  const water = mentions(text, "水 河 溪 湖 海 雨 泉 瀑布 water river lake rain ocean");
  const fire = mentions(text, "火 熔岩 火山 炎 灯 炉 fire lava torch flame");
  const forest = mentions(text, "竹 林 森 树 草 风 山 bamboo forest wind mountain garden");
  const snow = mentions(text, "冰 雪 寒 霜 ice snow frost winter");
  // Ground and air test the same facts in a different order, and fire has no say in the ground.
  // "雪山火山" matches snow, forest and fire: the steps sound of crunchy snow, while the air crackles
  // with embers.
  const ground = snow
    ? "crunchy snow and frost"
    : water
      ? "wet stone and shallow water splash"
      : forest
        ? "gravel path and dry leaves"
        : "ancient cobblestone and earth";
  const air = fire
    ? "crackling magma embers and a deep cavern rumble"
    : water
      ? "gentle flowing stream, distant soft wind and subtle water ripples"
      : snow
        ? "cold winter wind over icy cliffs"
        : forest
          ? "soft mountain breeze through bamboo leaves"
          : "light outdoor fantasy breeze with natural room tone";
  // The ambience is the one loop here, which is why it is spread with a type. The footstep leaves
  // out the style, so its prompt is about the ground alone.
  return [
    {
      ...idea(
        "场景环境氛围循环",
        "water",
        "地图 环境音 循环",
        "挂在地图全局播放的无缝循环环境底噪",
        "seamless looping game environment ambience",
        air,
        style,
        "immersive natural field recording",
      ),
      type: "loop",
    },
    idea(
      "地图地表脚步声",
      "footstep",
      "地图 脚步",
      "角色在当前地图地形移动时的单步拟音",
      `single crisp character footstep on ${ground}`,
      "close dry foley recording",
    ),
    idea(
      "地图机关/门扉开启",
      "mechanism",
      "地图 机关 交互",
      "场景石门、传送阵、开关或交互物件触发音",
      "ancient stone door and mechanism grinding open with a heavy latch click",
      style,
    ),
    idea(
      "宝箱/拾取交互",
      "equipment",
      "地图 宝箱 拾取",
      "地图收集物、宝箱开启或道具拾取反馈",
      "treasure chest creaking open with a magical loot chime",
      style,
    ),
  ];
}

/**
 * Chooses between three sets: being hit, moving, and attacking or casting. The first two return
 * early with three and two ideas; the last is the general case with four.
 */
function actionIdeas(
  context: ReferenceContext,
  title: string,
  notes: string,
  style: string,
): readonly Idea[] {
  // A work without an action, such as a custom context, is judged by its title.
  const action = textOf(context.actionName) || title;
  const effects = listOf(context.effects).map(textOf);
  const text = [title, action, textOf(context.weaponName), ...effects, notes].join(" ").toLowerCase();
  // Comes before the test for movement, so an action with both 受击 and 跑 gets the hurt sounds.
  if (mentions(text, "hit hurt 受击 death die 死亡 倒地"))
    return [
      idea(
        "受击护甲碰撞",
        "hurt",
        "动作 受击",
        "角色受击瞬间打击与护甲震动",
        "character hit on armor and body, heavy thud with a metallic clank",
      ),
      idea(
        "击飞倒地尘响",
        "impact",
        "动作 倒地",
        "角色击退落地或倒地碰撞地面",
        "body falling on stone and dirt with armor rattle",
      ),
      idea(
        "破防能量震荡",
        "impact",
        "动作 破防",
        "重击破防 / 暴击反馈冲击",
        "shield break shatter with a sub-bass shockwave",
        style,
      ),
    ];
  if (mentions(text, "walk run dash jump 移动 走 跑 跳 闪避 轻功"))
    return [
      idea(
        "疾行冲刺破风",
        "footstep",
        "动作 冲刺",
        "轻功闪避、冲刺起跳瞬间衣袂与气浪",
        "fast martial-arts dash whoosh with cloth snap",
      ),
      idea(
        "起跳落地脚步",
        "footstep",
        "动作 脚步",
        "起跳蹬地 / 落地缓冲脚步",
        "jump landing footstep thud on stone",
      ),
    ];
  // These facts do not exclude each other, since a name may hold several elements. The choices
  // below each set their own order.
  const fire = mentions(text, "火 炎 焰 爆 burn fire flame meteor");
  const ice = mentions(text, "冰 霜 雪 寒 ice frost crystal");
  const thunder = mentions(text, "雷 电 闪 thunder lightning electric arc");
  const magic = mentions(text, "法 术 灵 阵 咒 光 heal magic spell aura buff");
  const bow = mentions(text, "弓 箭 射 bow arrow shoot");
  // Lightning goes first, then fire, ice, magic and bow; a plain sword slash is left for actions
  // that name none of them.
  const element = thunder
    ? "crackling high-voltage lightning arc and thunderclap"
    : fire
      ? "roaring fire burst and blazing flame embers"
      : ice
        ? "sharp ice freeze and crystalline shatter"
        : magic
          ? "arcane energy surge with mystical resonance"
          : bow
            ? "bowstring twang with a whistling arrow"
            : "razor-sharp steel sword slash and crisp metallic blade ring";
  // Ice goes first here, unlike above. For "冰雷" the cast is lightning, while the hit has the
  // texture of cracking ice.
  const texture = ice
    ? "ice crack"
    : thunder
      ? "electric snap"
      : fire
        ? "fiery burst"
        : "sharp metallic slash crunch";
  // Follows an action in time, from wind-up through release and hit to the end. The categories of
  // the first two depend on the element: "火刀" matches fire alone, so its wind-up is "slash" and
  // its release "explosion". Hit and ending keep fixed categories.
  return [
    idea(
      "起手蓄力前摇",
      magic || ice || thunder ? "magic" : "slash",
      "动作 起手",
      "动作起手 / 武器挥动蓄势阶段",
      "short tight action wind-up and weapon draw whoosh",
      element,
      "building tension",
    ),
    idea(
      "核心技能释放",
      thunder || fire ? "explosion" : ice || magic ? "magic" : "slash",
      "动作 释放 技能",
      "动作爆发帧 / 技能主特效同步音",
      "powerful cinematic game skill cast impact",
      element,
      style,
      "punchy transient",
    ),
    idea(
      "命中打击反馈",
      "impact",
      "动作 命中 打击感",
      "动作工坊伤害判定帧命中反馈音",
      "heavy hit confirmation",
      `tight sub-bass punch with ${texture}`,
    ),
    idea(
      "收招余韵尾音",
      "equipment",
      "动作 收招",
      "收招归鞘 / 能量消散自然收尾",
      "weapon sheathe click with a dissipating energy tail",
      style,
    ),
  ];
}

/**
 * Section marks without lyrics. They are the whole prompt of a rule-made piece; sound and mood go
 * into `style`.
 */
const MUSIC_STRUCTURE = ["[Intro]", "[Main Theme]", "[Development]", "[Climax]", "[Loop Outro]"].join("\n");

/**
 * Describes an instrumental piece. The caller musicByRule sets the flag from the wish instead and
 * drops the negative tags for a sung piece.
 */
export function buildRuleBasedMusicSuggestion(context: ReferenceContext, notes = ""): MusicSuggestion {
  const name = textOf(context.name) || "游戏原创主题曲";
  const text = [name, ...textsOf(context, "artStyle", "artStyleLabel", "stylePrompt", "description"), notes]
    .join(" ")
    .toLowerCase();
  // Some words stand in both this list and the next. A lone 剑 sets both facts and so leads to the
  // row for epic xianxia battles.
  const battle = mentions(text, "战 boss 斗 杀 剑 攻 battle combat fight raid arena");
  const guofeng = mentions(text, "国风 仙侠 武侠 竹 云 剑 墨 宫 山 guofeng xianxia wuxia");
  // Sorted from special to general. The row for both facts must come before the one for guofeng
  // alone, or it would never be reached. Battle alone comes last, so a fight in a dungeon gets the
  // dark style and one in a neon city the synth style.
  const rows: readonly (readonly [matches: boolean, category: string, style: string])[] = [
    [
      guofeng && battle,
      "史诗战斗",
      "epic chinese xianxia battle orchestral, taiko war drums, aggressive erhu and guzheng riffs, soaring brass, high energy, 136 bpm",
    ],
    [
      guofeng,
      "主城国风",
      "serene chinese xianxia main theme, pentatonic guzheng arpeggios, expressive dizi flute, warm strings, 92 bpm",
    ],
    [
      mentions(text, "赛博 科幻 霓虹 机甲 未来 cyber scifi neon"),
      battle ? "史诗战斗" : "秘境探索",
      "cinematic synthwave, pulsing analog bass, neon arpeggiated synths, driving synthetic percussion",
    ],
    [
      mentions(text, "暗黑 地牢 深渊 寒 魔 雪 洞 dark dungeon abyss gothic"),
      "秘境探索",
      "dark dungeon ambient orchestral, low cello ostinato, choir pads, metallic chimes, slow tension",
    ],
    [
      mentions(text, "像素 复古 8bit pixel retro"),
      "城镇日常",
      "16-bit chiptune hybrid RPG music, catchy lead melody, retro drums, nostalgic harmony",
    ],
    [
      battle,
      "史诗战斗",
      "epic fantasy boss battle orchestra, driving strings, brass fanfare, pounding percussion",
    ],
  ];
  // The first true row decides. With none, a neutral orchestral style is used, so category and
  // style are set in either case.
  const [, category, style] = rows.find(([matches]) => matches) ?? [
    true,
    "游戏配乐",
    "cinematic game orchestral soundtrack, expressive melody, atmospheric depth, seamless loop-friendly arrangement",
  ];
  // The notes have already helped to choose the row. They are also added to the style in the
  // user's own words, unless they are blank.
  const wish = notes.trim();
  return {
    title: cut(`${name} · 主题配乐`, 60),
    category,
    instrumental: true,
    style: cut(wish ? `${style}, ${wish}` : style, 900),
    negative_tags: "vocals, singing, speech, talking, crowd noise",
    prompt: MUSIC_STRUCTURE,
    summary: `基于「${name}」画风与场景氛围生成的 Suno V6 作曲提示`,
  };
}
