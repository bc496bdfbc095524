export interface Mood {
  readonly words: string;
  readonly category: string;
  readonly name: string;
  readonly bpm: number;
  /** The root as a MIDI note, and the scale that the mood sings in. */
  readonly root: number;
  readonly scale: keyof typeof SCALES;
  /** Chords as steps of the scale, one a bar. */
  readonly chords: readonly number[];
  /** How the tune moves: the lengths of its notes, of which each bar takes as many as it has room for. */
  readonly rhythms: readonly (readonly number[])[];
  readonly lead: string;
  readonly figure: string;
  /** How many beats lie between the notes of the figure. */
  readonly flow: number;
  readonly bed: string;
  readonly low: string;
  readonly beat?: "light" | "war" | "club";
  readonly style: string;
  /** How a cloud service is told of it. */
  readonly english: string;
}

/** Steps over the root, and what the scale is called. */
export const SCALES = {
  major: { steps: [0, 2, 4, 5, 7, 9, 11], name: "大调" },
  minor: { steps: [0, 2, 3, 5, 7, 8, 10], name: "小调" },
  dorian: { steps: [0, 2, 3, 5, 7, 9, 10], name: "多利亚" },
  phrygian: { steps: [0, 1, 3, 5, 7, 8, 10], name: "弗里几亚" },
  pentatonic: { steps: [0, 2, 4, 5, 7, 9, 11], name: "大调五声" },
} as const;

const CALM = [[2, 2], [3, 1], [4]];
const SONG = [
  [1.5, 0.5, 1, 1],
  [1, 1, 1.5, 0.5],
];
const DRIVEN = [
  [0.5, 0.5, 1, 0.5, 0.5, 1],
  [0.75, 0.75, 0.5, 1, 1],
];

export const MOODS: readonly Mood[] = [
  {
    words: "战斗 激战 大战 战场 决战 对决 boss 首领 厮杀 热血 燃 紧张 急促 battle fight combat war epic",
    category: "史诗战斗",
    name: "战火",
    bpm: 140,
    root: 62,
    scale: "minor",
    chords: [0, 5, 2, 6, 0, 3, 4, 4],
    rhythms: DRIVEN,
    lead: "brass_section",
    figure: "strings",
    flow: 0.5,
    bed: "choir",
    low: "bass",
    beat: "war",
    style: "game_battle",
    english: "epic battle orchestra, driving strings, brass fanfare, pounding war drums",
  },
  {
    words: "仙侠 武侠 国风 古风 江湖 竹林 仙山 云雾 水墨 青山 竹径 宫廷 五声 guofeng xianxia wuxia chinese",
    category: "主城国风",
    name: "云水",
    bpm: 86,
    root: 67,
    scale: "pentatonic",
    chords: [0, 5, 3, 4, 0, 2, 1, 4],
    rhythms: SONG,
    lead: "xiao",
    figure: "guzheng",
    flow: 0.5,
    bed: "slow_strings",
    low: "cello",
    style: "clear",
    english: "serene chinese pentatonic theme, guzheng arpeggios, expressive bamboo flute, warm strings",
  },
  {
    words: "恐怖 惊悚 诡异 阴森 地牢 鬼 幽灵 噩梦 黑暗 暗黑 深渊 邪恶 horror dungeon dark scary creepy abyss",
    category: "秘境探索",
    name: "暗涌",
    bpm: 56,
    root: 57,
    scale: "phrygian",
    chords: [0, 1, 0, 5, 0, 1, 3, 1],
    rhythms: [[4], [3, 1]],
    lead: "cello",
    figure: "chime",
    flow: 2,
    bed: "choir",
    low: "sub_bass",
    style: "cinematic",
    english:
      "dark horror dungeon ambient, low cello, dissonant choir pads, sparse metallic chimes, slow dread",
  },
  {
    words: "悲伤 伤感 哀伤 忧伤 悲凉 悲壮 离别 思念 孤独 凄美 落泪 sad sorrow melancholy lonely",
    category: "剧情氛围",
    name: "别离",
    bpm: 62,
    root: 62,
    scale: "minor",
    chords: [0, 5, 3, 4, 0, 2, 5, 4],
    rhythms: [
      [2, 1, 1],
      [3, 1],
      [1.5, 0.5, 2],
    ],
    lead: "erhu",
    figure: "harp",
    flow: 1,
    bed: "slow_strings",
    low: "cello",
    style: "cinematic",
    english: "slow sorrowful theme in minor, expressive solo string melody, sparse harp, soft strings",
  },
  {
    words: "秘境 神秘 遗迹 洞穴 冰渊 深夜 探索 幽暗 空灵 冷冽 mystery cave ruins exploration mystical",
    category: "秘境探索",
    name: "幽光",
    bpm: 72,
    root: 69,
    scale: "dorian",
    chords: [0, 3, 0, 5, 2, 6, 3, 4],
    rhythms: CALM,
    lead: "flute",
    figure: "harp",
    flow: 1,
    bed: "warm_pad",
    low: "sub_bass",
    style: "warm",
    english: "mysterious exploration ambience, airy flute, flowing harp, warm pads, wide space",
  },
  {
    words:
      "平静 宁静 安静 舒缓 柔和 温柔 缓慢 慢 慢速 慢板 放松 治愈 摇篮曲 睡前 calm peaceful gentle relaxing slow soft",
    category: "剧情氛围",
    name: "静夜",
    bpm: 66,
    root: 65,
    scale: "major",
    chords: [0, 4, 5, 3, 0, 2, 3, 4],
    rhythms: CALM,
    lead: "piano",
    figure: "harp",
    flow: 1,
    bed: "slow_strings",
    low: "cello",
    style: "warm",
    english: "calm gentle theme, soft piano melody, flowing harp, slow warm strings",
  },
  {
    words:
      "电子 赛博 赛博朋克 科幻 未来 霓虹 机甲 合成器 电音 太空 cyber cyberpunk scifi neon synthwave electronic techno",
    category: "游戏配乐",
    name: "霓虹",
    bpm: 122,
    root: 69,
    scale: "minor",
    chords: [0, 0, 5, 6, 0, 0, 3, 4],
    rhythms: DRIVEN,
    lead: "synth_lead",
    figure: "epiano",
    flow: 0.5,
    bed: "pad",
    low: "sub_bass",
    beat: "club",
    style: "clear",
    english: "synthwave, pulsing analog bass, neon arpeggios, four-on-the-floor drums",
  },
  {
    words: "像素 8位 16位 复古游戏 红白机 街机 芯片 chiptune pixel retro 8bit arcade",
    category: "游戏配乐",
    name: "像素",
    bpm: 150,
    root: 72,
    scale: "major",
    chords: [0, 3, 4, 0, 5, 3, 4, 4],
    rhythms: DRIVEN,
    lead: "synth_lead",
    figure: "synth_lead",
    flow: 0.25,
    bed: "pad",
    low: "synth_lead",
    beat: "light",
    style: "clear",
    english: "chiptune, catchy square-wave melody, fast arpeggios, retro drums",
  },
  {
    words: "城镇 小镇 酒馆 日常 集市 街市 村庄 欢快 轻快 轻松 惬意 温馨 tavern town village cheerful happy",
    category: "城镇日常",
    name: "晴日",
    bpm: 108,
    root: 72,
    scale: "major",
    chords: [0, 5, 3, 4, 0, 2, 3, 4],
    rhythms: SONG,
    lead: "flute",
    figure: "acoustic_guitar",
    flow: 0.5,
    bed: "strings",
    low: "bass",
    beat: "light",
    style: "clear",
    english: "cheerful town theme, light flute melody, acoustic guitar, soft percussion",
  },
];

/** For a wish that names no mood. */
export const TOWN = MOODS[MOODS.length - 1]!;

export interface Instrument {
  readonly id: string;
  /** Where its tune begins, as a MIDI note. */
  readonly lowest: number;
  readonly words: string;
  /** The parts that it plays, the best first; one that plays chords can carry a piece alone. */
  readonly parts: readonly ("lead" | "figure" | "bed" | "low" | "drum")[];
}

const instrument = (
  id: string,
  lowest: number,
  words: string,
  ...parts: Instrument["parts"]
): Instrument => ({
  id,
  lowest,
  words,
  parts,
});

export const INSTRUMENTS: readonly Instrument[] = [
  instrument("epiano", 48, "电钢琴 电钢 epiano rhodes", "figure", "lead"),
  instrument("piano", 60, "钢琴 piano", "lead", "figure", "low"),
  instrument("guzheng", 62, "古筝 古琴 guzheng", "figure", "lead", "low"),
  instrument("pipa", 57, "琵琶 pipa", "lead", "figure"),
  instrument("harp", 60, "竖琴 harp", "figure", "lead", "low"),
  instrument("acoustic_guitar", 55, "吉他 guitar", "figure", "lead", "low"),
  instrument("kalimba", 62, "拇指琴 卡林巴 kalimba", "lead", "figure"),
  instrument("dizi", 67, "竹笛 笛子 笛声 dizi", "lead"),
  instrument("xiao", 62, "洞箫 箫 xiao", "lead"),
  instrument("flute", 72, "长笛 flute", "lead"),
  instrument("erhu", 62, "二胡 erhu", "lead"),
  instrument("fiddle", 60, "小提琴 violin fiddle", "lead"),
  instrument("cello", 45, "大提琴 cello", "low", "lead"),
  instrument("brass_section", 55, "铜管 圆号 brass horn", "lead"),
  instrument("brass", 57, "小号 号角 trumpet", "lead"),
  instrument("synth_lead", 62, "合成器 synth synthesizer", "lead", "figure"),
  instrument("strings", 57, "弦乐 提琴组 strings", "figure", "bed"),
  instrument("choir", 57, "合唱 人声合唱 choir", "bed"),
  instrument("chime", 72, "钟琴 风铃 编钟 铃 chime glockenspiel", "figure", "lead"),
  instrument("bell", 60, "管钟 钟声 bell", "figure"),
  instrument("bass", 33, "贝斯 bass", "low"),
  instrument("taiko", 48, "太鼓 战鼓 大鼓 taiko", "drum"),
  instrument("timpani", 38, "定音鼓 timpani", "drum"),
  instrument("drums", 36, "架子鼓 爵士鼓 drums", "drum"),
  instrument("woodblock", 72, "木鱼 woodblock", "drum"),
];
