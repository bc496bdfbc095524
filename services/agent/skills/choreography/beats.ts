// What a body can be asked to do, pose by pose.

/** How the figure stands at a moment. What is left out is as in its ready stance. */
export interface Pose {
  /** Where the hips are, from their place. */
  readonly hips?: readonly [x: number, y: number];
  readonly torso?: number;
  readonly head?: number;
  /** Upper arm and forearm, 0 hanging, 90 forward. */
  readonly near?: readonly [number, number];
  readonly far?: readonly [number, number];
  /** Where the weapon points: 0 up, -90 forward. */
  readonly tip?: number;
  readonly feet?: readonly [near: number, far: number];
  /** How high both feet are, or each. */
  readonly lift?: number | readonly [near: number, far: number];
  /** How far the whole body has turned, backwards. */
  readonly turn?: number;
}

export interface Beat {
  /** Parted by blanks; "_" stands for a blank in them. Latin ones also mean what begins with them. */
  readonly words: string;
  readonly loop?: true;
  /** Each with the seconds that it takes to come there. */
  readonly poses: readonly (readonly [seconds: number, pose: Pose])[];
}

const CROUCH: Pose = { hips: [-4, -24], torso: -14 };
const THRUST: Pose = { hips: [20, -12], torso: -16, near: [80, 8], tip: -92, feet: [-14, 52] };
const BOW: Pose = { torso: -44, head: -8, near: [58, 56], far: [60, 58] };
const SIT: Pose = { hips: [-4, -50], torso: -4, feet: [34, 44] };
const KICK: Pose = { hips: [2, 4], torso: 18, near: [10, 60], far: [50, 80], feet: [74, -6], lift: [62, 0] };
const PUSH: Pose = { hips: [12, -14], torso: -24, near: [78, 8], far: [104, 4], tip: -20, feet: [-40, 16] };
const PULL: Pose = { hips: [-16, -14], torso: 20, near: [58, 8], far: [66, 10], tip: -20, feet: [-20, 24] };
const PRONE: Pose = { hips: [0, -62], lift: -62, turn: -82, near: [150, 10], far: [160, 14], head: 24 };
const PUSH_UP: Pose = { ...PRONE, hips: [0, -46], turn: -72, near: [78, 4], far: [84, 4], tip: 0 };
const HELD: Pose = { hips: [-4, -4], torso: 8, near: [52, 52], far: [58, 46], tip: 20 };
const DRAW: Pose = { near: [88, 2], tip: 0, far: [66, 96], torso: 4 };

const beats = (rows: Readonly<Record<string, Beat["poses"]>>, more: Pick<Beat, "loop"> = {}): Beat[] =>
  Object.entries(rows).map(([words, poses]) => ({ words, poses, ...more }));

/** What a wish may ask for, in the words that it uses. Longer words win over shorter ones at the same place. */
export const BEATS: readonly Beat[] = [
  ...beats({
    "蹲 躲 闪 闪避 低头 下蹲 侧身 闪身 crouch duck dodge": [
      [0.2, { ...CROUCH, hips: [-6, -34], near: [30, 80], far: [40, 80] }],
      [0.4, { ...CROUCH, hips: [-6, -35], near: [32, 80], far: [42, 80] }],
    ],
    "跳 跃 腾空 起跳 跳起 跃起 jump leap hop": [
      [0.16, CROUCH],
      [0.26, { hips: [6, 74], lift: 82, far: [90, 20] }],
      [0.26, CROUCH],
    ],
    "翻滚 空翻 翻 滚 旋转 转圈 转一圈 转了一圈 转两圈 roll flip spin": [
      [0.16, CROUCH],
      [0.2, { hips: [0, 78], lift: 112, turn: 130 }],
      [0.2, { hips: [0, 84], lift: 118, turn: 270 }],
      [0.16, { hips: [0, -22], torso: -12, turn: 360 }],
    ],
    "举 高举 指天 欢呼 庆祝 胜利 cheer raise victory": [
      [0.22, { near: [82, 36], tip: -4, torso: 4, head: 6 }],
      [0.5, { near: [90, 30], tip: -2, torso: 5, head: 8 }],
    ],
    "刺 突刺 揍 巴掌 耳光 slap 捅 戳 直刺 拳 出拳 冲刺 thrust stab punch": [
      [0.16, { hips: [-8, -5], torso: 10, near: [-56, 118], tip: -90 }],
      [0.1, THRUST],
      [0.16, THRUST],
    ],
    "三连刺 连刺 连击 连续出拳 三连": [1, 2, 3].flatMap(
      () =>
        [
          [0.1, { hips: [2, -8], near: [-40, 110], tip: -90, feet: [-14, 44] }],
          [0.08, THRUST],
        ] as const,
    ),
    "劈 砍 斩 下劈 横斩 反击 挥砍 挥剑 攻击 挥刀 横扫 挥舞 乱舞 砍树 挖 挖矿 slash swing chop attack": [
      [0.2, { hips: [-8, -4], torso: 10, near: [116, 40], tip: 50 }],
      [0.1, { ...THRUST, near: [34, 14], tip: -112 }],
      [0.2, { ...THRUST, near: [26, 16], tip: -118 }],
    ],
    "投 掷 抛 扔 甩 撒 洒 throw toss": [
      [0.24, { hips: [-10, -5], torso: 14, near: [-96, 40], tip: -70 }],
      [0.12, { ...THRUST, near: [92, 6], tip: -96 }],
      [0.2, { ...THRUST, near: [84, 8], tip: -98 }],
    ],
    "拉弓 瞄准 放箭 射箭 射 连射 开枪 draw draw_the_bow the_bow his_bow her_bow shoot aim fire": [
      [0.26, DRAW],
      [0.34, DRAW],
      [0.07, { ...DRAW, far: [-20, 50], torso: -2 }],
      [0.2, { ...DRAW, far: [-24, 50] }],
    ],
    "挥手 招手 招呼 再见 打招呼 wave hello": [
      [0.22, { far: [100, 20] }],
      [0.16, { far: [100, 62] }],
      [0.16, { far: [100, 16] }],
      [0.16, { far: [100, 62] }],
    ],
    "鞠躬 行礼 抱拳 敬礼 弯腰 捡 拾 谢幕 bow pick": [
      [0.32, BOW],
      [0.4, BOW],
    ],
    "坐 打坐 盘腿 坐下 休息 钓鱼 睡觉 sit sleep rest fish": [
      [0.4, SIT],
      [0.8, { ...SIT, torso: -1 }],
      [0.8, SIT],
    ],
    "跪 单膝 跪地 kneel": [
      [0.3, { hips: [-4, -34], feet: [-34, 26] }],
      [0.6, { hips: [-4, -35], feet: [-34, 26] }],
    ],
    "蓄力 聚气 运气 发力 施法 施放 念咒 吟唱 释放 cast charge": [
      [0.3, { hips: [-10, -18], torso: 8, near: [-50, 84], far: [24, 92] }],
      [0.3, { hips: [-11, -19], torso: 10, near: [-56, 88], far: [26, 96] }],
    ],
    "格挡 防御 招架 挡 防守 举盾 block guard defend": [
      [0.12, { hips: [-6, -8], near: [62, 66], tip: 8, far: [56, 80] }],
      [0.5, { hips: [-7, -9], near: [62, 68], tip: 8, far: [56, 82] }],
    ],
    "喝 吃 饮 喝药 drink eat": [
      [0.3, { far: [56, 112], head: 4 }],
      [0.3, { far: [64, 118], head: 14 }],
      [0.4, { far: [64, 120], head: 16 }],
    ],
    "笑 大笑 哭 喘气 laugh cry": [1, 2, 3].flatMap(
      () =>
        [
          [0.13, { torso: 9, head: 12, near: [34, 84], hips: [0, -3] }],
          [0.13, { torso: 3, head: 4, near: [34, 88], hips: [0, -7] }],
        ] as const,
    ),
    "倒 倒地 摔 摔倒 击飞 晕倒 躺 fall die": [
      [0.3, { hips: [-10, 10], lift: 12, turn: 40, far: [90, 20] }],
      [0.25, { hips: [-16, -64], lift: -62, turn: 80, near: [20, 10] }],
      [0.5, { hips: [-16, -64], lift: -62, turn: 80, near: [16, 8] }],
      [0.4, CROUCH],
    ],
    "踢 飞踢 侧踢 踹 回旋踢 踢腿 kick": [
      [0.18, { hips: [-6, -8], torso: 4, near: [30, 70], far: [40, 90], feet: [10, -10], lift: [26, 0] }],
      [0.1, KICK],
      [0.18, KICK],
      [0.14, { hips: [-2, -6], feet: [20, -8], lift: [24, 0] }],
    ],
    "后退 后撤 撤步 退后 退 撤退 step_back backstep retreat": [
      [0.14, { hips: [-14, -10], torso: -6, feet: [-14, -34], lift: [0, 8] }],
      [0.14, { hips: [-38, -8], torso: 4, feet: [-62, -30], lift: [6, 0] }],
      [0.3, { hips: [-44, -8], torso: 2, feet: [-62, -30] }],
    ],
    "拔剑 拔刀 拔出 出鞘 抽刀 抽剑 亮剑 unsheathe draw_the_sword draw_his_sword draw_her_sword draw_a_sword draw_sword":
      [
        [0.26, { hips: [-4, -8], torso: -10, near: [-24, 62], tip: 150, head: -6 }],
        [0.14, { hips: [4, -6], torso: -2, near: [60, 30], tip: -60 }],
        [0.14, { hips: [6, -4], torso: 2, near: [112, 14], tip: 4 }],
        [0.4, { hips: [6, -5], torso: 2, near: [110, 14], tip: 2 }],
      ],
    "收剑 收刀 入鞘 归鞘 收起 收剑入鞘 收刀入鞘 sheathe put_away": [
      [0.2, { torso: 2, near: [84, 40], tip: 10 }],
      [0.24, { torso: -8, near: [20, 90], tip: 100, head: -10 }],
      [0.2, { hips: [-3, -6], torso: -10, near: [-24, 62], tip: 152, head: -10 }],
      [0.36, { hips: [-3, -6], torso: -8, near: [-22, 60], tip: 152 }],
    ],
    "转身 回身 回头 转头 回头看 turn turn_around look_back": [
      [0.18, { hips: [-4, -12], torso: 6, head: 16, feet: [22, -22], near: [-40, 50], far: [44, 40] }],
      [0.4, { hips: [-8, -6], torso: 10, head: 22, feet: [26, -26], near: [-46, 40], far: [50, 36] }],
    ],
    "点头 同意 答应 nod agree": [1, 2].flatMap(
      () =>
        [
          [0.16, { head: -22, torso: -4 }],
          [0.16, { head: 4 }],
        ] as const,
    ),
    "摇头 拒绝 否认 shake_head shake refuse": [1, 2].flatMap(
      () =>
        [
          [0.14, { head: 14, torso: 2, far: [30, 70] }],
          [0.14, { head: -12, torso: -1, far: [44, 70] }],
        ] as const,
    ),
    "推 推开 推门 push shove": [
      [0.24, { ...PUSH, hips: [-2, -12], near: [50, 70], far: [62, 66] }],
      [0.3, PUSH],
      [0.3, { ...PUSH, hips: [30, -14], feet: [-10, 50] }],
    ],
    "拉 拽 拖 拔河 拉绳 划船 划桨 pull drag tug": [
      [0.24, { ...PULL, hips: [0, -10], torso: -6 }],
      [0.26, PULL],
      [0.26, { ...PULL, hips: [-24, -16], near: [26, 74], far: [34, 70] }],
    ],
    "滑行 滑铲 滑步 滑 slide skate": [
      [0.16, CROUCH],
      [0.16, { hips: [16, -52], torso: 26, near: [-30, 40], far: [40, 50], feet: [74, 34] }],
      [0.36, { hips: [40, -53], torso: 28, near: [-34, 40], far: [44, 50], feet: [98, 58] }],
    ],
    "鼓掌 拍手 喝彩 clap applaud": [1, 2, 3].flatMap(
      () =>
        [
          [0.12, { near: [64, 40], far: [64, 44], tip: 30 }],
          [0.12, { near: [40, 40], far: [92, 30], tip: 30 }],
        ] as const,
    ),
    "伸懒腰 伸展 打哈欠 哈欠 热身 stretch yawn": [
      [0.4, { torso: 8, head: 14, near: [150, 24], far: [156, 20], tip: 10, hips: [0, 2] }],
      [0.7, { torso: 14, head: 20, near: [168, 8], far: [172, 6], tip: 20, hips: [-2, 3] }],
    ],
    "思考 沉思 疑惑 摸下巴 犹豫 发呆 think ponder": [
      [0.3, { far: [42, 122], head: -8, torso: -2 }],
      [0.6, { far: [44, 124], head: 6, torso: 2 }],
      [0.4, { far: [42, 122], head: -6 }],
    ],
    "害羞 捂脸 羞涩 害怕 发抖 抖掉 哆嗦 取暖 shiver shy scared tremble": [
      [0.26, { hips: [-6, -10], torso: -14, head: -18, far: [66, 118], near: [30, 100] }],
      [0.1, { hips: [-4, -12], torso: -15, head: -20, far: [66, 120], near: [30, 102] }],
      [0.1, { hips: [-7, -10], torso: -14, head: -18, far: [66, 118], near: [30, 100] }],
      [0.4, { hips: [-5, -11], torso: -15, head: -20, far: [66, 120], near: [30, 102] }],
    ],
    "跺脚 生气 发怒 愤怒 踩 stomp angry": [1, 2].flatMap(
      () =>
        [
          [0.16, { torso: 4, near: [-10, 80], far: [10, 90], lift: [34, 0], feet: [4, 10] }],
          [0.08, { hips: [0, -8], torso: -12, head: -6, near: [-20, 60], far: [0, 70] }],
        ] as const,
    ),
    "指 指向 指着 指挥 下令 point command": [
      [0.2, { far: [60, 60], torso: 4 }],
      [0.12, { hips: [6, -5], far: [96, 2], torso: -6 }],
      [0.5, { hips: [6, -5], far: [95, 2], torso: -6 }],
    ],
    "看向 看着 眺望 张望 远望 观察 环顾 瞭望 look_around look_at look_out watch search": [
      [0.28, { hips: [4, -4], torso: -8, far: [98, 106], head: 4 }],
      [0.5, { hips: [5, -5], torso: -10, far: [98, 106], head: 10 }],
      [0.4, { hips: [0, -4], torso: 2, far: [98, 106], head: -6 }],
    ],
    "受击 被打 被击 被打中 被击中 挨打 后仰 受伤 中箭 踉跄 stumble get_hit gets_hit is_hit hurt injured": [
      [0.07, { hips: [-18, -4], torso: 26, head: 18, near: [50, 20], far: [64, 20] }],
      [0.2, { hips: [-22, -12], torso: 8, head: -14, near: [10, 60], far: [24, 96], feet: [-34, 6] }],
    ],
    "捂 肚子 咳嗽 虚弱 疼 中毒 cough weak": [
      [0.26, { hips: [-4, -16], torso: -26, head: -14, far: [18, 100], near: [16, 90] }],
      [0.3, { hips: [-4, -20], torso: -32, head: -20, far: [20, 102], near: [18, 92] }],
      [0.3, { hips: [-4, -16], torso: -26, head: -14, far: [18, 100], near: [16, 90] }],
    ],
    "趴 趴下 卧倒 匍匐 匍匐前进 爬行 crawl prone": [
      [0.2, CROUCH],
      [0.26, PRONE],
      [0.4, { ...PRONE, near: [120, 40], far: [172, 4] }],
      [0.4, { ...PRONE, near: [172, 4], far: [120, 40] }],
      [0.3, CROUCH],
    ],
    "俯卧撑 做俯卧撑 push_up push-up pushup": [
      [0.3, CROUCH],
      [0.3, PUSH_UP],
      ...[1, 2].flatMap(
        () =>
          [
            [0.4, { ...PUSH_UP, hips: [0, -60], lift: -62, near: [40, 90], far: [44, 90] }],
            [0.35, PUSH_UP],
          ] as const,
      ),
      [0.3, CROUCH],
    ],
    "站起 起身 站起来 爬起 爬起来 stand_up stands_up get_up gets_up": [
      [0.01, SIT],
      [0.3, SIT],
      [0.3, { hips: [6, -26], torso: -24, near: [30, 40], far: [40, 40], feet: [-4, 24] }],
    ],
    "搬 抬 扛 抱 抱起 举重 搬起 lift carry": [
      [0.28, { hips: [-6, -38], torso: -34, near: [54, 10], far: [60, 8], tip: -60 }],
      [0.34, HELD],
      [0.5, { ...HELD, hips: [-4, -6] }],
    ],
    "敲 砸 敲门 敲打 打铁 锤 捶 拍打 knock hammer": [1, 2, 3].flatMap(
      () =>
        [
          [0.12, { torso: -2, far: [88, 62] }],
          [0.07, { torso: -8, far: [90, 18], hips: [4, -3] }],
        ] as const,
    ),
    "写字 写 画画 看书 读书 翻书 看地图 write reads reading paint": [1, 2, 3].flatMap(
      () =>
        [
          [0.22, { head: -16, torso: -6, near: [36, 78], far: [52, 62], tip: 40 }],
          [0.22, { head: -14, torso: -6, near: [36, 78], far: [46, 80], tip: 40 }],
        ] as const,
    ),
    "打电话 电话 偷听 倾听 耳语 phone call listen whisper": [
      [0.3, { far: [72, 132], head: -4, torso: -2 }],
      [0.6, { far: [72, 132], head: 6, torso: 2 }],
      [0.4, { far: [72, 132], head: -4 }],
    ],
    "拍照 照相 自拍 望远镜 photo picture": [
      [0.26, { near: [72, 70], far: [76, 68], tip: 20, torso: -4 }],
      [0.5, { near: [74, 70], far: [78, 68], tip: 20, torso: -6, hips: [2, -8] }],
    ],
    "喊 大喊 呐喊 怒吼 咆哮 大叫 吼 战吼 shout roar scream yell": [
      [0.2, { hips: [-4, -12], torso: -10, head: -10, near: [10, 80], far: [16, 84] }],
      [0.12, { hips: [2, -2], torso: 12, head: 20, near: [-40, 40], far: [-34, 40] }],
      [0.12, { hips: [0, -3], torso: 14, head: 24, near: [-46, 40], far: [-40, 40] }],
      [0.4, { hips: [2, -2], torso: 12, head: 20, near: [-42, 40], far: [-36, 40] }],
    ],
    "祈祷 合十 许愿 双手合十 祈求 拜 pray": [
      [0.34, { head: -16, torso: -8, near: [38, 92], far: [44, 88], tip: 20 }],
      [0.8, { head: -20, torso: -10, near: [38, 92], far: [44, 88], tip: 20 }],
    ],
    "太极 打拳 练武 练功 tai_chi": [
      [0.8, { hips: [-10, -22], torso: 4, near: [40, 70], far: [70, 60], feet: [-34, 34] }],
      [0.9, { hips: [16, -24], torso: -8, near: [84, 10], far: [60, 70], feet: [-34, 34] }],
      [0.9, { hips: [-12, -20], torso: 8, near: [30, 100], far: [100, 14], feet: [-34, 34] }],
    ],
    "挠头 摸头 擦汗 戴上 戴正 扶正 戴帽 摘下 脱帽 打喷嚏 口哨 捂嘴 scratch sneeze whistle hat": [
      [0.26, { far: [80, 96], head: -6, torso: -3 }],
      [0.2, { far: [90, 78], head: -2, torso: -2 }],
      [0.2, { far: [80, 96], head: -8, torso: -4 }],
      [0.2, { far: [90, 78], head: -2, torso: -2 }],
    ],
    "伸手 接住 接球 递给 递 交给 打开 撑伞 撑开 掏出 拿出 放风筝 catch reach open give": [
      [0.24, { far: [40, 84], torso: 2 }],
      [0.18, { hips: [6, -6], far: [92, 12], torso: -10, head: 4 }],
      [0.5, { hips: [6, -6], far: [94, 10], torso: -10, head: 4 }],
    ],
    "叉腰 得意 神气 proud": [
      [0.26, { near: [-44, 104], far: [-40, 104], torso: 5, head: 6, tip: -60 }],
      [0.7, { near: [-44, 104], far: [-40, 104], torso: 7, head: 10, tip: -60 }],
    ],
    "着地 落地 降落 从天而降 空降 落下来 land": [
      [0.08, { hips: [0, 120], lift: 124, near: [110, 20], far: [120, 20] }],
      [0.24, { hips: [-4, -36], torso: -22, near: [-40, 40], far: [50, 60], feet: [-26, 26] }],
      [0.4, { hips: [-4, -34], torso: -20, near: [-40, 40], far: [50, 60], feet: [-26, 26] }],
    ],
    "装弹 换弹 上膛 修理 做饭 切菜 洗手 织布 杂耍 忙活 reload juggle craft repair cook": [1, 2, 3].flatMap(
      () =>
        [
          [0.18, { head: -12, torso: -6, near: [36, 84], far: [66, 50], tip: 30 }],
          [0.18, { head: -10, torso: -6, near: [52, 66], far: [44, 76], tip: 30 }],
        ] as const,
    ),
    "耸肩 摊手 无奈 叹气 shrug sigh": [
      [0.22, { hips: [0, 2], torso: 4, head: 8, near: [24, 76], far: [30, 78], tip: -60 }],
      [0.4, { hips: [0, 1], torso: 4, head: 10, near: [28, 70], far: [36, 72], tip: -60 }],
    ],
    "冲撞 撞 肩撞 盾击 撞击 猛冲 突进 bash tackle dash rush": [
      [0.2, { hips: [-14, -18], torso: -10, far: [40, 96] }],
      [0.1, { hips: [44, -16], torso: -34, head: 16, far: [52, 90], near: [-30, 40], feet: [4, 76] }],
      [0.2, { hips: [46, -16], torso: -32, head: 16, far: [52, 90], near: [-30, 40], feet: [4, 76] }],
    ],
    "投降 举手 举双手 surrender hands_up": [
      [0.26, { near: [128, 46], far: [134, 44], tip: 10, torso: 4 }],
      [0.7, { near: [130, 46], far: [136, 44], tip: 10, torso: 5, hips: [0, -4] }],
    ],
    "上勾拳 勾拳 升龙 uppercut": [
      [0.18, { hips: [-4, -32], torso: -18, far: [-20, 84] }],
      [0.1, { hips: [12, 18], torso: 10, far: [136, 24], lift: [14, 20], head: 12 }],
      [0.18, { hips: [12, 24], torso: 12, far: [142, 18], lift: [20, 26], head: 14 }],
    ],
  }),
  ...beats(
    {
      "走 走路 散步 巡逻 前进 walk": [
        [0.3, { feet: [-30, 30], near: [20, 40], far: [-20, 30], hips: [0, -6] }],
        [0.3, { feet: [30, -30], near: [-36, 50], far: [34, 40], hips: [0, -6] }],
      ],
      "跑 逃 逃跑 奔跑 run": [
        [0.16, { feet: [-44, 40], torso: -14, near: [34, 60], far: [-40, 60], hips: [0, -10] }],
        [0.16, { feet: [44, -44], torso: -14, near: [-46, 60], far: [56, 60], hips: [0, -10] }],
      ],
      "舞 跳舞 扭 摇摆 dance": [
        [0.35, { hips: [10, -10], torso: 6, near: [92, 40], far: [-30, 70], tip: -10 }],
        [0.35, { hips: [-10, -10], torso: -6, near: [-20, 70], far: [96, 40], tip: -50 }],
      ],
      "爬 攀爬 攀 爬梯 登山 climb": [
        [0.32, { hips: [8, 26], torso: -6, near: [158, 8], far: [96, 60], feet: [18, 12], lift: [16, 52] }],
        [0.32, { hips: [8, 32], torso: -6, near: [96, 60], far: [158, 8], feet: [18, 12], lift: [52, 16] }],
      ],
      "游泳 游动 潜水 划水 swim dive": [
        [
          0.4,
          { hips: [0, -6], lift: -4, turn: -72, near: [168, 6], far: [20, 30], head: 26, feet: [-22, 10] },
        ],
        [
          0.4,
          { hips: [0, -2], lift: -4, turn: -72, near: [20, 30], far: [168, 6], head: 26, feet: [10, -22] },
        ],
      ],
      "弹琴 弹吉他 弹奏 演奏 吉他 吹笛 吹笛子 吹奏 拉琴 唱歌 唱 play sings singing guitar flute": [
        [0.3, { hips: [3, -4], torso: 2, head: 6, near: [16, 92], far: [56, 62], tip: 60 }],
        [0.3, { hips: [-3, -7], torso: -4, head: -6, near: [24, 84], far: [54, 70], tip: 60 }],
      ],
      "骑马 骑车 骑 ride riding": [
        [0.22, { hips: [0, -14], torso: -12, near: [52, 40], far: [56, 36], feet: [26, 34], tip: -40 }],
        [0.22, { hips: [0, -4], torso: -6, near: [46, 50], far: [50, 46], feet: [26, 34], tip: -40 }],
      ],
      "潜行 偷偷 蹑手蹑脚 悄悄 sneak creep": [
        [0.44, { feet: [-26, 30], near: [20, 80], far: [40, 90], hips: [0, -26], torso: -24, head: 10 }],
        [0.44, { feet: [30, -26], near: [10, 84], far: [50, 80], hips: [0, -30], torso: -26, head: 10 }],
      ],
      "飞 飞翔 飞行 漂浮 悬浮 浮空 升空 fly float hover": [
        [
          0.5,
          { hips: [0, 58], lift: 52, feet: [-26, -10], torso: -12, near: [-30, 30], far: [70, 20], head: 8 },
        ],
        [
          0.5,
          { hips: [0, 70], lift: 60, feet: [-30, -14], torso: -16, near: [-40, 24], far: [80, 14], head: 10 },
        ],
      ],
    },
    { loop: true },
  ),
];
