import assert from 'node:assert/strict';
import {execFileSync} from 'node:child_process';
import {readFile} from 'node:fs/promises';
import {after, before, test} from 'node:test';
import {setTimeout} from 'node:timers/promises';

import {serve} from '../../web/serve.mjs';
import {Browser} from './browser.mjs';

const PAPER = [0xf3, 0xe9, 0xd2];
let server;
let browser;

before(async () => {
  server = await serve('build/web');
  browser = await Browser.open(server.address_text);
});

after(async () => {
  await browser?.close();
  server.close();
});

test('the game draws its page without a complaint', async () => {
  // Behind the canvas it is black, so that the colour can only come from the game.
  await browser.run(`document.querySelector('canvas').style.background = 'black'`);
  const end = Date.now() + 30_000;
  let colour;
  do {
    await setTimeout(100);
    colour = await browser.colour(640, 360);
  } while (String(colour) !== String(PAPER) && Date.now() < end);
  assert.deepEqual(colour, PAPER);
  // The sound's way into the page works everywhere, but newer browsers advise another one.
  const messages = (await browser.messages()).map(({message}) => message);
  assert.deepEqual(messages.filter((message) => !message.includes('ScriptProcessorNode')), []);
});

test('the native program draws the same', async () => {
  const file = 'build/native/start.png';
  execFileSync('tools/virtual_screen', ['--png', file, 'build/native/game']);
  assert.deepEqual(await browser.colour(640, 360, await readFile(file, 'base64')), PAPER);
});
