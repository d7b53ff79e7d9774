import assert from 'node:assert/strict';
import {readFile, readdir} from 'node:fs/promises';
import {test} from 'node:test';

import {buttons} from './buttons.mjs';
import {GamePlayer} from './game_player.mjs';
import {showPage} from './show_page.mjs';

const CONTENT = 'tests/fixtures/campaign/';
const CAMP = {day: '1', locationId: 'map_ch1_temporary_base'};

// What a reviewer can ask the page for, a button that he finds there, and what else the page tells. Its surface
// is the dialog that was opened last: "main" is the title, so after that there was none.
const MOMENTS = [
  ['', buttons.kLeave, {uiSurface: '艾萨克', day: '15', locationId: 'map_ch3_hideout'}],
  ['demon', '恶魔的握手', {uiSurface: '恶魔的契约房间', floor: '6', dungeonId: 'dungeon_ch3_forge'}],
  ['guild', '地下协会', {uiSurface: 'main', day: '15', locationId: 'map_ch3_guild'}],
  ['settlement', buttons.kGoOn, {uiSurface: '这段旅程留下的', lifecycle: 'settlement'}],
  ['stamina-exhaust', '干粮 1', {dungeonId: 'dungeon_ch1_goblin_camp', pendingGold: '30', pendingEquipmentCount: '2'}],
  ['stamina-', '干粮 1', {dungeonId: 'dungeon_ch1_goblin_camp', pendingGold: '0', pendingEquipmentCount: '0'}],
  ['seven-map2', buttons.kLeave, {uiSurface: 'person/speaker_ch2_karl', day: '8', locationId: 'map_ch2_relay'}],
  ['seven-map3', buttons.kLeave, {uiSurface: '艾萨克', day: '15', locationId: 'map_ch3_hideout'}],
  ['seven-intro', buttons.kSkipIntro, {uiSurface: 'person/speaker_shadow_guard', ...CAMP}],
  ['seven-revive7', buttons.kLetItFall, {uiSurface: '沙子停住了', lifecycle: 'terminal_choices'}],
  ['seven-guild', '冒险者协会', {uiSurface: 'main', day: '1', locationId: 'map_ch1_adventurer_guild'}],
  ['seven-event-ailin_d1', '进去，举灯。', {uiSurface: '灯往左', locationId: 'map_ch1_refugee_settlement'}],
  ['seven-event-nobody', buttons.kNextDay, {uiSurface: 'main', ...CAMP}],
  ['seven-search', '边走边摘点浆果。', {uiSurface: '鹿走的路', dungeonId: 'dungeon_ch1_wilderness_depths'}],
  ['seven-wild', '下去。', {uiSurface: '石头台阶', dungeonId: 'dungeon_ch1_wilderness_depths'}],
  ['seven-goblin', '下楼。', {uiSurface: '员工楼梯', dungeonId: 'dungeon_ch1_goblin_camp'}],
  ['seven-bone', '下楼。', {uiSurface: '员工楼梯', dungeonId: 'dungeon_ch1_bone_catacomb'}],
];

const {server, browser} = await showPage('licences.txt', 'debug');
const player = await GamePlayer.at(browser);

// Has the game find a small content that has all three chapters, in place of its own.
async function bringContent() {
  const files = {};
  for (const name of await readdir(CONTENT, {recursive: true})) {
    if (name.endsWith('.json')) files[name] = await readFile(CONTENT + name, 'utf8');
  }
  await browser.devtools('Page.addScriptToEvaluateOnNewDocument', {source: `
    let program;
    Object.defineProperty(window, 'Module', {
      get: () => program,
      set: (value) => {
        program = value;
        program.onRuntimeInitialized = () => {
          for (const [name, text] of Object.entries(${JSON.stringify(files)})) {
            const file = '/resources/content/' + name;
            FS.mkdirTree(file.slice(0, file.lastIndexOf('/')));
            FS.writeFile(file, text);
          }
        };
      },
    });
  `});
}

// Opens the game at a moment, each at a host of its own, where nobody has played.
async function open(moment, number) {
  const address = server.address_text.replace('127.0.0.1', `moment-${number}.localhost`);
  await browser.visit(`${address}?chapter3-test=1&feature-ui-test=${moment}`);
  await player.sees('the title', ({menuPage}) => menuPage === 'main');
  await player.press(buttons.kPlayOn);
}

await bringContent();
for (const [number, [moment, button, facts]] of MOMENTS.entries()) {
  test(`the moment "${moment}" shows what it is for`, async () => {
    await open(moment, number);
    // In a dungeon the word on stamina comes first.
    if (facts.dungeonId && !facts.dungeonId.includes('wilderness')) await player.press(buttons.kUnderstood);
    const shown = await player.sees(button, ({map}) => map.controls.some(({text}) => text === button));
    assert.deepEqual({...shown, ...facts}, shown);
  });
}
