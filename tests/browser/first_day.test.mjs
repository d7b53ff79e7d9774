import assert from 'node:assert/strict';
import {test} from 'node:test';

import {buttons} from './buttons.mjs';
import {GamePlayer} from './game_player.mjs';
import {showPage} from './show_page.mjs';

const {server, browser} = await showPage('', 'debug');
const player = await GamePlayer.at(browser);

// What the draft has on its table, once it is shown.
async function thingsOffered() {
  const isThing = ({text}) => text.startsWith('[');
  const {map} = await player.sees('things to take along', ({map}) => map.controls.some(isThing));
  return map.controls.filter(isThing).map(({text}) => text);
}

// Where and when the prince is.
async function world() {
  const {day, timeCurrent, locationId, entryIds} = await player.look();
  return {day, timeCurrent, locationId, entryIds};
}

test('a player goes from the title to the second morning, and finds all as it was after a reload', async () => {
  await player.sees('the title', ({menuPage, lifecycle}) => menuPage === 'main' && lifecycle === 'meta_ready');
  await player.press(buttons.kStart);
  const offered = await thingsOffered();
  await browser.run('await userFolder.synced');

  await browser.visit(server.address_text);
  await player.press(buttons.kPlayOn);
  assert.deepEqual(await thingsOffered(), offered);
  await player.press(offered[0]);
  await player.press(buttons.kTakeAlong);
  await player.sees('the first morning', ({lifecycle, day}) => lifecycle === 'active_run' && day === '1');
  await player.press(buttons.kSkipIntro);
  await player.press(buttons.kNextDay);
  await player.press(buttons.kSleep);
  await player.sees('the second morning', ({day}) => day === '2');
  const morning = await world();
  await browser.run('await userFolder.synced');

  await browser.visit(server.address_text);
  await player.press(buttons.kPlayOn);
  await player.sees('the second morning again', ({day, menuPage}) => day === '2' && menuPage === '');
  assert.deepEqual(await world(), morning);
});
