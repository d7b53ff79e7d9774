import assert from 'node:assert/strict';
import {execFileSync} from 'node:child_process';
import {readFile} from 'node:fs/promises';
import {after, before, test} from 'node:test';
import {setTimeout} from 'node:timers/promises';
import {gzipSync} from 'node:zlib';

import {serve} from '../../web/serve.mjs';
import {Browser} from './browser.mjs';

const GROUND = [0x3b, 0x30, 0x29];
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

test('the first picture stands before the game has loaded', async () => {
  const width = await browser.run(`
    const picture = document.querySelector('#ground');
    await picture.decode();
    return picture.naturalWidth;
  `);
  assert.equal(width, 1080);
});

test('the game draws its page without a complaint', async () => {
  // Behind the canvas it is black, so that the colour can only come from the game.
  await browser.run(`document.querySelector('canvas').style.background = 'black'`);
  const end = Date.now() + 30_000;
  let colour;
  do {
    await setTimeout(100);
    colour = await browser.colour(640, 360);
  } while (String(colour) !== String(GROUND) && Date.now() < end);
  assert.deepEqual(colour, GROUND);
  // The sound's way into the page works everywhere, but newer browsers advise another one.
  const messages = (await browser.messages()).map(({message}) => message);
  assert.deepEqual(messages.filter((message) => !message.includes('ScriptProcessorNode')), []);
});

test('the download stays under 8 MB', async () => {
  const files = ['index.html', 'user_folder.js', 'resources.js', 'resources.data', 'game.js', 'game.wasm'];
  let size = 0;
  for (const file of files) size += gzipSync(await readFile('build/web/' + file)).length;
  assert.ok(size < 8e6, `${size} bytes`);
});

test('the native program draws the same', async () => {
  const file = 'build/native/start.png';
  execFileSync('tools/virtual_screen', ['--png', file, 'build/native/game']);
  assert.deepEqual(await browser.colour(640, 360, await readFile(file, 'base64')), GROUND);
});
