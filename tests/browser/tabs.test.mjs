import assert from 'node:assert/strict';
import {test} from 'node:test';

import {buttons} from './buttons.mjs';
import {GamePlayer} from './game_player.mjs';
import {showPage} from './show_page.mjs';

const {server, browser} = await showPage('', 'debug');
const first = await browser.tab();

test('a second tab says that the game is open elsewhere, and takes over once that one is gone', async () => {
  const player = await GamePlayer.at(browser);
  await player.press(buttons.kStart);
  await player.sees('the draft', ({map}) => map.controls.some(({text}) => text.startsWith('[')));
  await browser.run('await userFolder.synced');

  const second = await browser.openTab(server.address_text);
  await player.press(buttons.kBack);
  await player.press(buttons.kTryAgain);
  await player.press(buttons.kBack);
  assert.equal(await browser.run('return userFolder.isElsewhere'), true);
  await browser.showTab(first);
  await browser.closeTab(second);
  await player.press(buttons.kTryAgain);
  await player.press(buttons.kPlayOn);
  assert.equal(await browser.run('return userFolder.persistent'), true);
});
