/*
 * Turns a plain-text table into typed records, one per built-in layout, that state what the layout
 * should offer: its kind, shape, control mode, widget counts, way out and modules. The table is
 * the single place where the data is kept; the interface gives the shape of a parsed row, and the
 * exported array is the parsed result. Parsing runs once, when the module is first loaded, so
 * importers share the same array and the same record objects. Columns are matched by position
 * alone, so the row text, the destructuring that reads it and the interface have to change
 * together. Nothing here compares the records with real layouts; the module only supplies the
 * expected values.
 */
import type { ControlMode } from "../model/screens.ts";

/** What every built-in layout promises its users, in the order of the library. */
export interface PromisedLayout {
  /**
   * The group a layout belongs to, such as "main-hud", "shop" or "mail". It is a plain string, so
   * the compiler accepts any spelling, and a mistyped kind would simply form a group of its own.
   * It can't be worked out from the id: "layout-inv-skill-tree" is filed under "skills" and
   * "layout-inv-character-ascend" under "character", although both ids start like the inventory
   * ones. Rows of one kind are not all next to each other either. Inventory rows, for example,
   * turn up in several separate stretches, so code that groups by kind has to go through the whole
   * array and not stop at the first change.
   */
  readonly kind: string;
  /**
   * Names one layout, and is the natural key for looking up a record. The parser does not check
   * for duplicates: a row pasted twice gives two records with the same id, and a lookup with
   * find() would return just the earlier one. The words inside an id are no substitute for the
   * other columns. "layout-builtin-cyber-mobile" is a 9:16 layout without "portrait" in its id,
   * while many other 9:16 rows do carry that word, so read the shape from aspectRatio. Ids contain
   * hyphens but must contain no spaces, because a space would end the column.
   */
  readonly id: string;
  /**
   * Width to height, kept as the text from the table and never turned into a number. Either side
   * may have a fraction, as in "19.5:9" and "9:19.5", so code that needs a number has to split at
   * the colon and read both parts as decimals; parseInt would turn 19.5 into 19. For "9:16" that
   * gives 9 / 16 = 0.5625, below 1 and so upright, while "16:9" gives about 1.78 and is wide.
   * Comparing the strings directly works only for exact matches: "9:16" and "9:19.5" are both
   * upright, yet they are different values.
   */
  readonly aspectRatio: string;
  /**
   * How the layout is meant to be operated. The value comes from table text through a type
   * assertion, so the compiler does not compare the column with the ControlMode union: if a mode
   * is renamed there, the rows using it have to be changed by hand. The mode is independent of the
   * shape. Among the 9:16 rows, "layout-title-portrait-casual" uses "one-hand-portrait",
   * "layout-title-portrait-save-cards" uses "point-click" and "layout-turn-portrait-autobattler"
   * uses "drag-drop". It also varies within one kind, so neither the ratio nor the kind can stand
   * in for this column.
   */
  readonly controlMode: ControlMode;
  /**
   * The number of widgets in the layout, as a count and not a list. It is not the length of
   * modules and can't be checked against it: "layout-builtin-guofeng-hud" has 14 widgets but 11
   * modules, "layout-settings-sidebar-list" has 15 widgets and no modules, and in
   * "layout-main-ultrawide-side-rail" both happen to be 14. When a widget is added to a layout or
   * removed from it, this number has to be edited in the row by hand, and the module list as well
   * if that widget is one of the modules named there.
   */
  readonly widgets: number;
  /** Main actions and selected entries. */
  readonly primary: number;
  /** "-" where the kind leaves it open. */
  readonly wayOut: "-" | "none" | "close" | "back" | "close+back";
  /** In order of appearance. Kinds filed under "social-quest" name all of them, others those with a sub-page. */
  readonly modules: readonly string[];
}

// kind, id, ratio, control mode, widgets, primary ones, way out, modules
const table = `
main-hud      layout-builtin-guofeng-hud                        16:9    kb-mouse           14  0  -          player-avatar,currency-bar,mail-notice,btn-settings,minimap-widget,btn-character,btn-inventory,btn-skills,btn-quest,btn-dungeon,btn-shop
main-hud      layout-main-anime-showcase                        16:9    touch-landscape    12  1  -          player-avatar,currency-bar,btn-settings,mail-notice,btn-dungeon,btn-gacha,btn-character,btn-quest,btn-inventory,btn-shop,btn-social,btn-rank
main-hud      layout-builtin-cartoon-mobile                     19.5:9  touch-landscape    10  0  -          player-avatar,currency-bar,mail-notice,btn-settings,btn-character,btn-inventory,btn-gacha,btn-shop,btn-social,btn-rank
main-hud      layout-main-portrait-idle                         9:16    one-hand-portrait  12  1  -          player-avatar,currency-bar,mail-notice,btn-quest,btn-rank,btn-settings,btn-dungeon,btn-character,btn-skills,btn-inventory,btn-shop
main-hud      layout-main-console-immersive                     16:9    gamepad             7  0  -          minimap-widget,btn-character,btn-inventory,btn-settings
battle-action layout-battle-arpg-dualstick                      16:9    dual-stick          8  1  -          player-avatar,btn-inventory,btn-settings
battle-action layout-battle-pc-hotbar                           16:9    kb-mouse            7  0  -          player-avatar,minimap-widget,btn-inventory,btn-settings
battle-action layout-battle-moba-arena                          19.5:9  dual-stick          8  1  -          minimap-widget,btn-shop,btn-settings
battle-action layout-battle-fps-tactical                        16:9    kb-mouse            6  0  -          minimap-widget,btn-inventory
battle-action layout-builtin-cyber-mobile                       9:16    one-hand-portrait   8  0  -          player-avatar,btn-inventory,btn-settings,btn-gacha
battle-turn   layout-turn-classic-rpg                           16:9    point-click         9  1  -          btn-settings,btn-skills,btn-inventory
battle-turn   layout-turn-ccg-deckbuilder                       16:9    drag-drop          12  2  -          player-avatar,btn-settings,btn-inventory
battle-turn   layout-turn-srpg-tactics                          16:9    point-click         8  1  -          minimap-widget,btn-character,btn-skills,btn-inventory
battle-turn   layout-turn-autobattler                           16:9    drag-drop           7  1  -          currency-bar,btn-rank,btn-shop
battle-turn   layout-turn-portrait-card                         9:16    one-hand-portrait   8  1  -          btn-settings
slg-sim-hud   layout-slg-world-sandbox                          16:9    point-click        11  0  -          player-avatar,currency-bar,minimap-widget,btn-character,btn-skills,btn-social,btn-gacha,btn-quest
slg-sim-hud   layout-sim-city-builder                           16:9    kb-mouse           10  0  -          currency-bar,btn-settings,mail-notice,btn-forge,btn-inventory,btn-shop,btn-character,btn-rank
slg-sim-hud   layout-rts-command-deck                           16:9    kb-mouse            5  0  -          currency-bar,btn-settings,minimap-widget,btn-character,btn-forge
slg-sim-hud   layout-roguelike-nodemap                          16:9    point-click         7  1  -          btn-inventory,btn-settings,btn-dungeon,btn-shop
slg-sim-hud   layout-sim-portrait-shopkeep                      9:16    one-hand-portrait   8  1  -          currency-bar,btn-settings,btn-forge,btn-inventory,btn-character,btn-skills,btn-shop
login         layout-builtin-dark-title                         16:9    point-click         6  1  -          mail-notice,btn-settings
login         layout-title-left-menu-console                    16:9    gamepad             7  1  -          btn-inventory,btn-settings,mail-notice
login         layout-title-mobile-server-login                  19.5:9  touch-landscape     7  1  -          player-avatar,mail-notice,btn-settings
login         layout-title-portrait-casual                      9:16    one-hand-portrait   7  1  -          btn-character,btn-rank,mail-notice,btn-shop,btn-settings
login         layout-title-save-slots                           16:9    kb-mouse            6  1  -          btn-character,btn-settings
inventory     layout-inv-paperdoll-split                        16:9    drag-drop          13  1  none       currency-bar,btn-character,btn-forge
inventory     layout-inv-three-column-detail                    16:9    kb-mouse            9  1  none       currency-bar,btn-inventory,btn-forge,btn-skills,btn-shop
character     layout-inv-character-ascend                       16:9    touch-landscape    11  1  none       btn-character,btn-skills,btn-forge,btn-gacha,currency-bar,btn-inventory
skills        layout-inv-skill-tree                             16:9    point-click         7  1  none       currency-bar
inventory     layout-inv-portrait-stacked                       9:16    one-hand-portrait  12  1  none       btn-character,btn-forge
gacha         layout-shop-gacha-stage                           16:9    touch-landscape     9  1  none       btn-gacha,btn-forge,btn-character,btn-shop,currency-bar,mail-notice
shop          layout-shop-featured-grid                         16:9    point-click         8  0  none       currency-bar,btn-gacha
shop          layout-shop-battle-pass                           16:9    touch-landscape     7  2  none       btn-quest,btn-character
shop          layout-shop-npc-bazaar                            16:9    kb-mouse            6  1  none       currency-bar,btn-inventory
shop          layout-shop-portrait-mall                         9:16    one-hand-portrait   8  1  none       currency-bar,btn-gacha
quest         layout-quest-journal-split                        16:9    point-click         9  1  none       btn-inventory,btn-worldmap
dungeon       layout-dungeon-chapter-select                     16:9    touch-landscape     9  1  none       currency-bar,btn-inventory,btn-social
rank          layout-social-podium-leaderboard                  16:9    point-click        11  0  none       btn-rank,btn-dungeon,btn-social,btn-gacha,player-avatar,btn-character
social        layout-social-guild-hall                          16:9    kb-mouse           12  1  none       currency-bar,mail-notice,btn-skills,btn-shop,btn-dungeon
quest         layout-quest-portrait-daily                       9:16    one-hand-portrait  13  1  none       hp-mp-bar
inventory     layout-inv-wide-grid-warehouse                    16:9    touch-landscape     8  1  none       currency-bar
settings      layout-settings-sidebar-list                      16:9    kb-mouse           15  2  close      -
settings      layout-settings-top-tabs-cards                    16:9    point-click        10  1  close      -
settings      layout-settings-mobile-toggles                    16:9    touch-landscape    13  1  close      -
settings      layout-settings-portrait-grouped                  9:16    one-hand-portrait  13  1  close      -
shop          layout-shop-sidebar-catalog                       16:9    touch-landscape    12  2  none       currency-bar
character     layout-char-equip-ring-stats                      16:9    kb-mouse           15  1  none       currency-bar
character     layout-char-roster-cards                          16:9    point-click         7  1  none       currency-bar
character     layout-char-portrait-hero                         9:16    one-hand-portrait   8  1  back       -
skills        layout-skills-slot-loadout                        16:9    touch-landscape    11  1  none       currency-bar
skills        layout-skills-cultivation-slots                   16:9    point-click        12  1  none       currency-bar
skills        layout-skills-portrait-upgrade                    9:16    one-hand-portrait   9  1  none       -
quest         layout-quest-bounty-board                         16:9    touch-landscape     8  1  none       currency-bar
quest         layout-quest-daily-chests-landscape               16:9    touch-landscape    15  1  none       -
gacha         layout-gacha-multi-banner-cards                   16:9    point-click        12  2  none       currency-bar,btn-shop
gacha         layout-gacha-portrait-summon                      9:16    one-hand-portrait   8  1  none       currency-bar
dungeon       layout-dungeon-stage-nodes                        16:9    point-click        12  2  none       currency-bar
dungeon       layout-dungeon-endless-tower                      16:9    touch-landscape    12  1  none       currency-bar,btn-rank
forge         layout-forge-anvil-enhance                        16:9    point-click        13  1  none       currency-bar
forge         layout-forge-gem-refine-tabs                      16:9    touch-landscape    13  1  none       currency-bar
forge         layout-forge-recipe-craft                         16:9    kb-mouse           11  1  none       -
worldmap      layout-worldmap-viewport-detail                   16:9    touch-landscape     8  1  close      -
worldmap      layout-worldmap-region-nodes                      16:9    point-click         9  2  none       currency-bar
worldmap      layout-worldmap-expedition-dispatch               16:9    touch-landscape     8  1  none       currency-bar
profile       layout-profile-card-stats                         16:9    point-click         9  1  close      -
profile       layout-profile-achievement-wall                   16:9    touch-landscape    10  1  none       -
profile       layout-profile-portrait-card                      9:16    one-hand-portrait   8  1  close      -
mail          layout-mail-split-inbox                           16:9    point-click        13  1  close      -
mail          layout-mail-tabbed-list                           16:9    touch-landscape    10  2  close      -
mail          layout-mail-portrait-inbox                        9:16    one-hand-portrait  10  1  close      -
social        layout-social-friends-chat                        16:9    kb-mouse           12  2  none       -
social        layout-social-team-lobby                          16:9    touch-landscape    11  1  none       -
rank          layout-rank-dual-season-ladder                    16:9    kb-mouse           12  1  none       -
rank          layout-rank-portrait-ladder                       9:16    one-hand-portrait  12  0  close      -
login         layout-title-split-account-box                    16:9    kb-mouse            6  1  -          mail-notice,btn-settings
login         layout-title-portrait-server-mmorpg               9:16    one-hand-portrait   8  1  -          player-avatar,mail-notice,btn-settings
login         layout-title-portrait-anime-kv                    9:19.5  one-hand-portrait   5  1  -          mail-notice,btn-settings,player-avatar
login         layout-title-portrait-save-cards                  9:16    point-click         6  1  -          btn-character,btn-settings
login         layout-title-portrait-faction-create              9:16    one-hand-portrait   6  1  -          btn-settings,btn-character
main-hud      layout-main-ultrawide-side-rail                   21:9    touch-landscape    14  1  -          player-avatar,currency-bar,minimap-widget,btn-dungeon,btn-gacha,btn-quest,btn-character,btn-inventory,btn-skills,btn-forge,btn-shop,btn-social,mail-notice,btn-settings
main-hud      layout-main-portrait-card-kanban                  9:16    one-hand-portrait  14  1  -          player-avatar,currency-bar,mail-notice,btn-quest,btn-rank,btn-settings,btn-social,btn-dungeon,btn-gacha,btn-character,btn-inventory,btn-forge,btn-shop
main-hud      layout-main-portrait-mmorpg-town                  9:19.5  one-hand-portrait  13  0  -          player-avatar,currency-bar,minimap-widget,mail-notice,btn-rank,btn-settings,btn-character,btn-skills,btn-dungeon,btn-inventory,btn-shop
main-hud      layout-main-portrait-chest-opener                 9:16    one-hand-portrait  15  1  -          player-avatar,currency-bar,btn-character,btn-quest,mail-notice,btn-rank,btn-dungeon,btn-social,btn-settings,btn-forge,btn-skills,btn-inventory,btn-shop
main-hud      layout-main-portrait-minimal-hub                  9:16    point-click         8  1  -          currency-bar,btn-settings,btn-dungeon,btn-shop,btn-quest,btn-social,btn-rank
slg-sim-hud   layout-sim-farm-cozy-hud                          16:9    kb-mouse            8  0  -          currency-bar,btn-inventory,btn-character,btn-forge,btn-settings
slg-sim-hud   layout-slg-portrait-castle-hub                    9:16    one-hand-portrait  10  0  -          player-avatar,minimap-widget,currency-bar,btn-character,btn-skills,btn-gacha,btn-social,btn-shop
slg-sim-hud   layout-sim-portrait-farm-ranch                    9:16    one-hand-portrait   8  1  -          player-avatar,currency-bar,btn-quest,btn-forge,btn-inventory,btn-shop,btn-social
slg-sim-hud   layout-roguelike-portrait-nodemap                 9:16    point-click         6  1  -          btn-inventory,btn-settings,btn-dungeon
slg-sim-hud   layout-sim-portrait-tycoon-tower                  9:19.5  one-hand-portrait  12  1  -          currency-bar,btn-settings,btn-forge,btn-skills,btn-inventory,btn-character,btn-quest,btn-shop
battle-action layout-battle-sidescroll-brawler                  16:9    dual-stick          8  1  -          btn-settings
battle-action layout-battle-portrait-bullet-shooter             9:16    one-hand-portrait   7  1  -          btn-settings
battle-action layout-battle-portrait-tower-defense              9:16    drag-drop           6  1  -          btn-settings
battle-action layout-battle-portrait-arpg-boss                  9:19.5  one-hand-portrait   9  1  -          btn-settings,btn-character,btn-skills,btn-inventory
battle-action layout-battle-portrait-parkour-action             9:16    one-hand-portrait   6  2  -          currency-bar,btn-settings,btn-skills
battle-turn   layout-turn-squad-6v6-idle                        16:9    touch-landscape    11  1  -          btn-settings
battle-turn   layout-turn-portrait-srpg-grid                    9:16    point-click         8  0  -          btn-settings,btn-character,btn-skills,btn-inventory,btn-dungeon
battle-turn   layout-turn-portrait-autobattler                  9:16    drag-drop           7  1  -          currency-bar,btn-rank
battle-turn   layout-turn-portrait-5hero-ult                    9:19.5  one-hand-portrait   7  0  -          btn-settings
battle-turn   layout-turn-portrait-rpg-command                  9:16    point-click         8  2  -          btn-skills,btn-inventory,btn-settings
inventory     layout-inv-diablo-slot-stash                      16:9    drag-drop           9  1  close      currency-bar
inventory     layout-inv-card-relic-binder                      16:9    point-click         6  1  close      btn-forge
inventory     layout-inv-portrait-fullgrid-tabs                 9:16    one-hand-portrait   7  1  close      -
inventory     layout-inv-portrait-grid-bottom-sheet             9:16    point-click         7  1  close      -
inventory     layout-inv-portrait-relic-cards                   9:19.5  one-hand-portrait  11  1  close      -
inventory     layout-inv-portrait-quick-decompose               9:16    one-hand-portrait   6  1  close      -
settings      layout-settings-keybind-gamepad                   16:9    kb-mouse           12  1  close      -
settings      layout-settings-account-redeem-center             16:9    point-click         9  1  close      -
settings      layout-settings-portrait-modal-compact            9:16    one-hand-portrait  10  1  close      -
settings      layout-settings-portrait-graphics-fps             9:16    one-hand-portrait  11  1  close      -
settings      layout-settings-portrait-account-service          9:19.5  one-hand-portrait   9  1  close      -
settings      layout-settings-portrait-battle-assist            9:16    one-hand-portrait   9  1  close      -
shop          layout-shop-skin-boutique                         16:9    touch-landscape    11  2  close      currency-bar
shop          layout-shop-portrait-battle-pass                  9:16    one-hand-portrait   6  1  close      -
shop          layout-shop-portrait-npc-blackmarket              9:16    one-hand-portrait   6  1  close      currency-bar
shop          layout-shop-portrait-vip-gem-topup                9:19.5  one-hand-portrait  11  1  close      -
shop          layout-shop-portrait-token-exchange               9:16    one-hand-portrait  10  1  close      currency-bar
character     layout-char-constellation-awaken                  16:9    point-click        12  2  close      -
character     layout-char-team-formation-5                      16:9    drag-drop          11  1  close      -
character     layout-char-portrait-paperdoll-6slot              9:16    one-hand-portrait  13  1  close      -
character     layout-char-portrait-roster-grid                  9:16    one-hand-portrait  14  1  close      -
character     layout-char-portrait-ascend-break                 9:19.5  one-hand-portrait   6  1  close      -
character     layout-char-portrait-star-awaken                  9:16    point-click         6  1  close      currency-bar
skills        layout-skills-card-combo-deck                     16:9    drag-drop          11  1  close      -
skills        layout-skills-ultimate-awakening                  16:9    touch-landscape    12  2  close      btn-skills
skills        layout-skills-portrait-branch-tree                9:16    point-click         7  1  close      -
skills        layout-skills-portrait-wheel-loadout              9:16    drag-drop           7  1  close      -
skills        layout-skills-portrait-scroll-tomes               9:19.5  one-hand-portrait  11  1  close      currency-bar
skills        layout-skills-portrait-combo-chain                9:16    one-hand-portrait   9  1  close      -
quest         layout-quest-chapter-story-scroll                 16:9    point-click         9  1  close      -
quest         layout-quest-achievement-trophies                 16:9    kb-mouse           14  2  close      -
quest         layout-quest-portrait-story-chapter               9:16    one-hand-portrait   8  1  close      -
quest         layout-quest-portrait-bounty-board                9:16    point-click         9  1  close      -
quest         layout-quest-portrait-seven-day                   9:19.5  one-hand-portrait  10  1  close      -
quest         layout-quest-portrait-achievement-list            9:16    one-hand-portrait  10  1  close      -
gacha         layout-gacha-weapon-epitomized-path               16:9    touch-landscape     8  1  close      currency-bar
gacha         layout-gacha-ten-pull-result-10                   16:9    point-click        14  1  none       -
gacha         layout-gacha-faction-wishlist-pool                16:9    point-click         9  1  close      currency-bar
gacha         layout-gacha-portrait-wishlist-up                 9:16    one-hand-portrait   7  1  close      currency-bar
gacha         layout-gacha-portrait-10pull-reveal               9:16    one-hand-portrait  13  1  none       -
gacha         layout-gacha-portrait-banner-stack                9:19.5  one-hand-portrait   7  1  close      currency-bar
gacha         layout-gacha-portrait-chest-altar                 9:16    one-hand-portrait   7  1  close      -
dungeon       layout-dungeon-world-boss-raid                    16:9    touch-landscape     8  1  close      currency-bar
dungeon       layout-dungeon-daily-resource-trials              16:9    point-click        10  1  close      currency-bar
dungeon       layout-dungeon-portrait-scroll-path               9:16    one-hand-portrait   7  1  close      -
dungeon       layout-dungeon-portrait-endless-tower             9:16    one-hand-portrait   9  1  close      -
dungeon       layout-dungeon-portrait-daily-4cards              9:19.5  one-hand-portrait   8  1  close      currency-bar
dungeon       layout-dungeon-portrait-boss-hunt                 9:16    one-hand-portrait   7  1  close      -
dungeon       layout-dungeon-portrait-abyss-roguelite           9:16    point-click        10  1  close      -
forge         layout-forge-set-synthesis-altar                  16:9    drag-drop           7  1  close      -
forge         layout-forge-affix-reroll-lock                    16:9    kb-mouse            8  1  close      currency-bar
forge         layout-forge-portrait-enhance-compare             9:16    one-hand-portrait   8  1  close      currency-bar
forge         layout-forge-portrait-gem-socket                  9:16    one-hand-portrait  12  1  close      -
forge         layout-forge-portrait-recipe-blueprint            9:19.5  one-hand-portrait  10  1  close      -
forge         layout-forge-portrait-affix-refine                9:16    point-click         9  1  close      -
forge         layout-forge-portrait-merge-3to1                  9:16    drag-drop           9  2  close      -
worldmap      layout-worldmap-multilayer-underground            16:9    touch-landscape    11  2  close      currency-bar
worldmap      layout-worldmap-faction-territory-fog             16:9    point-click         7  1  close      -
worldmap      layout-worldmap-portrait-waypoint-sheet           9:16    one-hand-portrait   7  1  close      -
worldmap      layout-worldmap-portrait-chapter-continents       9:16    one-hand-portrait   9  1  close      -
worldmap      layout-worldmap-portrait-dispatch-bounty          9:19.5  one-hand-portrait   9  1  close      -
worldmap      layout-worldmap-portrait-multifloor-dungeon       9:16    point-click         7  1  close      -
worldmap      layout-worldmap-portrait-radar-pin-filter         9:16    one-hand-portrait   9  1  close      -
profile       layout-profile-showcase-8heroes                   16:9    touch-landscape     7  0  close      -
profile       layout-profile-frame-title-customizer             16:9    touch-landscape     7  1  close      -
profile       layout-profile-combat-career-radar                16:9    kb-mouse            9  0  close      -
profile       layout-profile-portrait-terminal-phone            9:16    one-hand-portrait   7  1  close      -
profile       layout-profile-portrait-medal-dossier             9:16    one-hand-portrait   6  1  close      -
profile       layout-profile-portrait-avatar-frame-wardrobe     9:19.5  one-hand-portrait   6  1  close      -
profile       layout-profile-portrait-battle-record-history     9:16    one-hand-portrait  10  1  close      -
mail          layout-mail-event-poster-hub                      16:9    touch-landscape    11  2  close      -
mail          layout-mail-battle-report-archive                 16:9    point-click        11  1  close      -
mail          layout-mail-giftcode-survey-center                16:9    kb-mouse           11  2  close      -
mail          layout-mail-portrait-letter-detail                9:16    one-hand-portrait   7  1  close+back -
mail          layout-mail-portrait-event-banner-feed            9:19.5  one-hand-portrait   7  1  close      -
mail          layout-mail-portrait-reward-claim-center          9:16    one-hand-portrait  10  1  close      -
mail          layout-mail-portrait-battle-log-inbox             9:16    one-hand-portrait   9  1  close      -
social        layout-social-guild-scene-hub                     16:9    touch-landscape    11  1  close      currency-bar,chat-box
social        layout-social-support-mercenary-grid              16:9    point-click        13  1  close      currency-bar
social        layout-social-portrait-guild-palace               9:16    one-hand-portrait  12  1  close      chat-box
social        layout-social-portrait-friends-gift               9:16    one-hand-portrait  11  1  close      -
social        layout-social-portrait-chat-channel               9:19.5  one-hand-portrait  10  1  close      -
social        layout-social-portrait-guild-boss-war             9:16    point-click         9  1  close      -
social        layout-social-portrait-coop-room                  9:16    one-hand-portrait   9  1  close      -
rank          layout-rank-list-player-preview                   16:9    kb-mouse           14  2  close      -
rank          layout-rank-boss-damage-milestone                 16:9    point-click        10  1  close      -
rank          layout-rank-guild-prestige-hall                   16:9    point-click        10  1  close      -
rank          layout-rank-portrait-king-statue-worship          9:16    one-hand-portrait   9  1  close      -
rank          layout-rank-portrait-multi-tab-tower              9:19.5  one-hand-portrait  11  0  close      -
rank          layout-rank-portrait-arena-tier-rewards           9:16    one-hand-portrait  11  1  close      -
rank          layout-rank-portrait-guild-war-standings          9:16    point-click         9  0  close      -
`;

/**
 * Built by a chain that depends on its order. trim() has to come first because the template text
 * starts and ends with a line break; without it, split("\n") would give an empty line at each end
 * and map() would make a bogus record from both. An empty line between rows is not removed, so the
 * table must have none: it would parse to an empty kind and id, NaN for both counts, an undefined
 * way out and modules of [""]. map() keeps the row order, so moving a row moves its record. The
 * readonly types hold at compile time only, since nothing is frozen at run time.
 */
export const PROMISED_LAYOUTS: readonly PromisedLayout[] = table
  .trim()
  .split("\n")
  .map((line) => {
    // Splitting on runs of spaces lets the columns be padded to line up, but it also makes a space
    // the only separator, so no cell may contain one. A list written "btn-rank, btn-shop" would be
    // cut after the comma and parse to ["btn-rank", ""]. An empty cell can't be left blank either,
    // because the cells after it would move one place to the left; that is why "-" is written
    // instead. Rows must start in the first column, since leading spaces would produce an empty
    // first cell and shift the rest to the right. The "" defaults satisfy the string types when a
    // cell is absent.
    const [kind = "", id = "", aspectRatio = "", mode, widgets, primary, wayOut, modules = ""] =
      line.split(/ +/);
    // Converts the cells to their field types. Number() yields NaN for an absent or non-numeric
    // cell and does not throw, so a broken row shows up only when its counts are used. The "-"
    // mark is treated differently in two columns: as a way out it is kept as a value of its own,
    // distinct from "none", while as modules it becomes an empty list; without that test the list
    // would be ["-"]. The "layout-battle-portrait-parkour-action" row gives widgets 6, primary 2,
    // wayOut "-" and modules ["currency-bar", "btn-settings", "btn-skills"], in the order written.
    // The way out is asserted, not checked, so its spelling must match the union.
    return {
      kind,
      id,
      aspectRatio,
      controlMode: mode as ControlMode,
      widgets: Number(widgets),
      primary: Number(primary),
      wayOut: wayOut as PromisedLayout["wayOut"],
      modules: modules === "-" ? [] : modules.split(","),
    };
  });
