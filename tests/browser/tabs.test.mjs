import assert from 'node:assert/strict';
import {test} from 'node:test';

import {HURRY, eventually} from './browser.mjs';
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
  assert.equal(await browser.run('return userFolder.hindrance'), 'elsewhere');
  await browser.showTab(first);
  await browser.closeTab(second);
  await player.press(buttons.kTryAgain);
  await player.press(buttons.kPlayOn);
  assert.equal(await browser.run('return userFolder.persistent'), true);
});

// Has the database refuse to open, as on a full disk, or open later.
const FULL = `IDBFactory.prototype.open = () => {
  const request = {error: new DOMException('the disk is full', 'QuotaExceededError')};
  setTimeout(() => request.onerror());
  return request;
};`;
const late = (seconds) => `{
  const {open} = IDBFactory.prototype;
  IDBFactory.prototype.open = function(...names) {
    const request = {};
    setTimeout(() => {
      const real = open.apply(this, names);
      real.onsuccess = () => request.onsuccess(request.result = real.result);
    }, ${seconds} * 1000);
    return request;
  };
}`;

test('a journey that the browser holds back is there as soon as it gives it out', async () => {
  const player = await GamePlayer.at(browser);
  for (const [script, hindrance] of [[FULL, 'full'], [HURRY + late(1000), 'late']]) {
    await browser.visit(server.address_text, script);
    await player.press(buttons.kBack);
    assert.equal(await browser.run('return userFolder.hindrance'), hindrance);
    await player.press(buttons.kTryAgain);
    await player.sees('the journey', ({map}) => map.controls.some(({text}) => text === buttons.kPlayOn));
  }

  await browser.visit(server.address_text, late(7));
  await eventually(() => browser.run(`
    return /还在找存好的旅程/.test(document.querySelector('#start').innerText);
  `), 'was told to wait');
  await player.press(buttons.kPlayOn);
  assert.equal(await browser.run('return userFolder.persistent'), true);
});

test('whoever can\'t wait for his journey plays without it', async () => {
  const player = await GamePlayer.at(browser);
  await browser.visit(server.address_text, FULL);
  await player.press(buttons.kPlayAnyway);
  await player.press(buttons.kStart);
});
