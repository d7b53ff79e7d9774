import assert from 'node:assert/strict';
import {test} from 'node:test';
import {setTimeout} from 'node:timers/promises';

import {eventually} from './browser.mjs';
import {buttons, englishButtons} from './buttons.mjs';
import {GamePlayer} from './game_player.mjs';
import {holdBack, showPage} from './show_page.mjs';

const {server, browser} = await showPage('licences.txt', 'debug');
const player = await GamePlayer.at(browser);
const release = holdBack(server, '/letters');

// Whether the player sees the game, or else what the page tells him.
const seen = () => browser.run(`
  const start = document.querySelector('#start');
  return start.hidden && getComputedStyle(Module.canvas).opacity === '1' ? 'the game' : start.innerText;
`);

test('the English game needs no letter that comes last', async () => {
  await browser.visit(`${server.address_text}?lang=en`);
  await player.press(englishButtons.kStart);
  const isThing = ({text}) => text.startsWith('[');
  const {map} = await player.sees('things to take along', ({map}) => map.controls.some(isThing));
  await player.press(map.controls.find(isThing).text);
  for (const name of ['kTakeAlong', 'kSkipIntro', 'kNextDay', 'kSleep']) await player.press(englishButtons[name]);
  await player.sees('the second morning', ({day}) => day === '2');
  assert.equal(await seen(), 'the game');
});

test('nobody sees a page before its letters are there', async () => {
  await browser.visit(server.address_text);
  await player.sees('the title', ({menuPage}) => menuPage === 'main');
  assert.equal(await seen(), 'the game');
  const pressed = player.press(buttons.kPlayOn);
  await eventually(async () => /维尔莫王子\s+正在准备旅程/.test(await seen()), 'was told to wait');
  await setTimeout(1000);
  assert.notEqual(await seen(), 'the game');
  release();
  await pressed;
  await player.sees('the second morning', ({day, menuPage}) => day === '2' && menuPage === '');
  assert.equal(await seen(), 'the game');
});
