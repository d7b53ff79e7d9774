import assert from 'node:assert/strict';
import {test} from 'node:test';

import {eventually} from './browser.mjs';
import {showPage} from './show_page.mjs';

// Plays as somebody in front of the page, who reads the buttons and presses them.
const {server, browser} = await showPage('', 'debug');

const look = () => browser.run(`
  const {controlMap, day, timeCurrent, locationId, entryIds} = document.documentElement.dataset;
  const {lifecycle, menuPage} = document.body.dataset;
  const world = {day, timeCurrent, locationId, entryIds};
  return {map: JSON.parse(controlMap ?? '{"controls": []}'), day, world, lifecycle, menuPage};
`);

// The place of the page where the game shows one of its own.
const onPage = ({logicalWidth, logicalHeight}, x, y) => browser.run(`
  const [width, height, x, y] = arguments;
  const canvas = document.querySelector('canvas').getBoundingClientRect();
  const scale = Math.min(canvas.width / width, canvas.height / height);
  return {
    x: Math.round(canvas.x + (canvas.width - width * scale) / 2 + x * scale),
    y: Math.round(canvas.y + (canvas.height - height * scale) / 2 + y * scale),
  };
`, logicalWidth, logicalHeight, x, y);

// Presses a button, the topmost of its text, until other buttons are shown: while a text is still being
// written, a press only completes it.
async function press(text) {
  const captions = ({controls}) => controls.map((one) => one.text).join('\n');
  let before;
  let pressed = 0;
  await eventually(async () => {
    const {map} = await look();
    if (pressed && captions(map) !== before) return true;
    const button = map.controls.findLast((one) => one.text.startsWith(text) && !one.disabled);
    if (!button || Date.now() - pressed < 3000) return false;
    before = captions(map);
    await browser.press(await onPage(map, button.x + button.w / 2, button.y + button.h / 2));
    pressed = Date.now();
    return false;
  }, `got past ${text}`);
}

const comes = (what, holds) => eventually(async () => holds(await look()), what);

// What the draft has on its table, once it is shown.
async function thingsOffered() {
  const things = (await look()).map.controls.map(({text}) => text).filter((text) => text.startsWith('['));
  return things.length && things;
}

test('a player goes from the title to the second morning, and finds all as it was after a reload', async () => {
  await comes('saw the title', ({menuPage, lifecycle}) => menuPage === 'main' && lifecycle === 'meta_ready');
  await press('动身');
  await comes('saw the draft', ({lifecycle}) => lifecycle === 'start_draft');
  const offered = await eventually(thingsOffered, 'saw things to take along');
  await browser.run('await userFolder.synced');

  await browser.visit(server.address_text);
  await press('继续游戏');
  assert.deepEqual(await eventually(thingsOffered, 'saw the draft again'), offered);
  await press(offered[0]);
  await press('带上它');
  await comes('woke up', ({lifecycle, day}) => lifecycle === 'active_run' && day === '1');
  await press('跳过');
  await press('睡觉');
  await press('睡吧');
  await comes('saw the second morning', ({day}) => day === '2');
  const {world} = await look();
  await browser.run('await userFolder.synced');

  await browser.visit(server.address_text);
  await press('继续游戏');
  await comes('saw the second morning again', ({day, menuPage}) => day === '2' && menuPage === '');
  assert.deepEqual((await look()).world, world);
});
