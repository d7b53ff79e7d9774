import assert from 'node:assert/strict';
import {execFileSync} from 'node:child_process';
import {mkdtemp, readFile, readdir, rm, stat} from 'node:fs/promises';
import {tmpdir} from 'node:os';
import {test} from 'node:test';
import {gzipSync} from 'node:zlib';

import {serve} from '../../web/serve.mjs';
import {eventually} from './browser.mjs';
import {holdBack, showPage} from './show_page.mjs';

// Places of the page. At the first one the boot screen has a valley, and the list only its paper.
const EMPTY = {x: 640, y: 600};
const FIRST_BUTTON = {x: 640, y: 67};
const RETRY = {x: 640, y: 474};
const PAPER = [0xee, 0xe5, 0xd4];
const near = (colour) => colour.every((part, i) => Math.abs(part - PAPER[i]) < 12);

const {server, browser} = await showPage('', 'debug,diagnostics');

const bootScreenGoes = () =>
  eventually(async () => near(await browser.colour(EMPTY.x, EMPTY.y)), 'saw the boot screen go');

// From afar the picture comes when the page's script has long begun, and before the game.
test('the first picture stands before the game has loaded, which then draws it too', async () => {
  const [showPicture, showGame] = ['/parchment-journey', '/resources.'].map((part) => holdBack(server, part));
  server.on('request', ({url}) => url.startsWith('/resources.') && showPicture());
  await browser.devtools('Network.clearBrowserCache');
  await browser.visit(server.address_text);
  assert.equal(await browser.run(`return document.querySelector('#ground').naturalWidth`), 1600);  // the wide one
  const path = await eventually(() => browser.run('return start.ground?.path'), 'kept it for the game');
  showGame();
  await eventually(() => browser.run(`return document.querySelector('#start').hidden`), 'saw the game');
  assert.ok(await browser.run('return FS.analyzePath(arguments[0]).exists', path));
});

test('the game starts without a complaint, and counts its starts', async () => {
  const starts = () => browser.run(`
    const file = '/velmor-prince/phase0_storage_probe.json';
    if (!FS.analyzePath(file).exists) return 0;
    return JSON.parse(FS.readFile(file, {encoding: 'utf8'})).boot_count;
  `);
  for (const count of [1, 2]) {
    await bootScreenGoes();
    assert.equal(await starts(), count - 1);
    await browser.press(FIRST_BUTTON);
    await eventually(async () => await starts() === count, `counted ${count} starts`);
    await browser.run('await new Promise(requestAnimationFrame); await userFolder.synced');
    if (count === 1) await browser.visit(server.address_text);
  }
  assert.equal(await browser.run('return document.title'), '维尔莫王子');
  // The sound's way into the page works everywhere, but newer browsers advise another one.
  const messages = (await browser.messages()).map(({message}) => message);
  assert.deepEqual(messages.filter((message) => !message.includes('ScriptProcessorNode')), []);
});

test('in a frame, a press into the game brings it the keyboard', async () => {
  await browser.visit(`${server.address_text}licences.txt`);
  await browser.run(`
    const frame = document.createElement('iframe');
    frame.src = '/';
    frame.style = 'position: fixed; inset: 0; width: 400px; height: 600px';
    document.body.append(frame);
    while (!frame.contentDocument.querySelector('#start')?.hidden) await new Promise((next) => setTimeout(next, 50));
    focus();
  `);
  const hasKeyboard = () => browser.run(`return document.querySelector('iframe').contentDocument.hasFocus()`);
  assert.equal(await hasKeyboard(), false);
  await browser.press({x: 200, y: 580});
  assert.equal(await hasKeyboard(), true);
});

test('without the saves of the portal the player can only try again, until they are there', async () => {
  const portal = await serve('build/web/page', 'debug,diagnostics,crazygames');
  try {
    await browser.visit(portal.address_text);
    await browser.run('window.isOldPage = true');
    const source = await readFile('tests/browser/portal.js', 'utf8');
    await browser.devtools('Page.addScriptToEvaluateOnNewDocument', {source});
    await eventually(async () => {
      await browser.press(RETRY);
      return !await browser.run('return window.isOldPage');
    }, 'loaded the page anew');
    await bootScreenGoes();
  } finally {
    portal.close();
  }
});

test('the download stays under 8 MB', async () => {
  const files = (await readdir('build/web/page')).filter((file) => /[.](html|js|wasm|data)$/.test(file));
  files.push('resources/assets/art/loading-v2/parchment-journey.png');
  let size = 0;
  for (const file of files) size += gzipSync(await readFile('build/web/page/' + file)).length;
  assert.ok(size < 8e6, `${size} bytes`);
});

test('what the player waits for comes whole, as it was compressed in advance', async () => {
  const files = (await readdir('build/web/page')).filter((file) => /[.](js|wasm|data)$/.test(file));
  assert.ok(files.length);
  for (const file of files) {
    const response = await fetch(server.address_text + file, {headers: {'Accept-Encoding': 'br'}});
    const {size} = await stat(`build/web/page/${file}.br`);
    assert.equal(response.headers.get('Content-Length'), String(size));
    assert.ok((await readFile(`build/web/page/${file}`)).equals(Buffer.from(await response.arrayBuffer())), file);
  }
});

test('the native program draws the same, and makes the folder of a new player', async () => {
  const home = await mkdtemp(`${tmpdir()}/player-`);
  try {
    const file = `${home}/start.png`;
    execFileSync('tools/virtual_screen', ['--after', '6', '--png', file, 'build/native/game', '--tags=debug,diagnostics'],
        {env: {...process.env, XDG_DATA_HOME: `${home}/data`}});
    assert.ok(near(await browser.colour(EMPTY.x, EMPTY.y, await readFile(file, 'base64'))));
    assert.deepEqual(await readdir(`${home}/data/velmor-prince`), []);
  } finally {
    await rm(home, {recursive: true});
  }
});
