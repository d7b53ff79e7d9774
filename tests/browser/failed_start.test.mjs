import assert from 'node:assert/strict';
import {readFile, readdir} from 'node:fs/promises';
import {test} from 'node:test';

import {eventually} from './browser.mjs';
import {showPage} from './show_page.mjs';

const PAGE = 'build/web/page/';
const {server, browser} = await showPage('licences.txt');
const [answer] = server.listeners('request');

// Answers a request for a file of the page in a way that no server should.
const FAULTS = {
  async 'is missing'(response) {
    response.writeHead(404).end();
  },
  async 'breaks off'(response, content) {
    response.writeHead(200, {'Content-Length': content.length});
    response.write(content.subarray(0, content.length / 2), () => response.destroy());
  },
  async 'ends too early'(response, content) {
    response.writeHead(200, {'Cache-Control': 'max-age=1000'}).end(content.subarray(0, content.length / 2));
  },
  async 'stands still'(response, content) {
    response.writeHead(200, {'Content-Length': content.length});
    response.write(content.subarray(0, content.length / 2));
  },
};

// Has the server spoil one file of the page, or none.
function spoil(file, fault) {
  server.removeAllListeners('request').on('request', async (request, response) => {
    if (!file || !request.url.startsWith(`/${file}`)) return answer(request, response);
    await FAULTS[fault](response, await readFile(PAGE + request.url.split('?')[0]));
  });
}

// Opens the page as on a first visit, with a script that runs before all others.
async function open({query = '', script = ''}) {
  await browser.devtools('Network.clearBrowserCache');
  await browser.visit(server.address_text + query, script);
}

const seeGame = () => eventually(() => browser.run(`return document.querySelector('#start').hidden`), 'saw the game');

const pressRetry = () => browser.run(`document.querySelector('#start button').click()`);

// Waits until the page tells something, and gives that and whether there is a button to try again.
async function assertTold(words, canRetry) {
  const shown = await eventually(async () => {
    const page = await browser.run(`
      const button = document.querySelector('#start button');
      return {text: document.querySelector('#start').innerText, canRetry: Boolean(button.offsetWidth)};
    `);
    return words.test(page.text) && page;
  }, `read ${words}`);
  assert.equal(shown.canRetry, canRetry, shown.text);
}

test('a browser that lacks what the game needs is told so', async () => {
  const noGraphics = 'HTMLCanvasElement.prototype.getContext = () => null';
  await open({script: 'delete window.WebAssembly'});
  await assertTold(/维尔莫王子\s+这个浏览器.*WebAssembly/, false);
  await open({script: noGraphics});
  await assertTold(/这个浏览器.*WebGL 2/, false);
  await open({query: '?lang=en', script: noGraphics});
  await assertTold(/Prince of Velmor\s+This browser.*WebGL 2/, false);
  await browser.devtools('Emulation.setScriptExecutionDisabled', {value: true});
  await open({});
  await assertTold(/JavaScript.*重试[^]*JavaScript.*retry/, false);
  await browser.devtools('Emulation.setScriptExecutionDisabled', {value: false});
});

test('whatever does not arrive is told, and the player can try again', async () => {
  const files = (await readdir(PAGE)).filter((file) => /^[a-z]+[.].*(js|wasm|data)$/.test(file));
  assert.equal(files.length, 6);
  for (const file of files) {
    for (const fault of Object.keys(FAULTS)) {
      spoil(file, fault);
      await open({query: file.startsWith('english') ? '?lang=en' : ''});
      await browser.run('start.PATIENCE = 300');
      if (file.startsWith('letters')) {
        await seeGame();
        await browser.run('start.awaitLetters()');  // as the game does
      }
      const words = fault === 'stands still' ? /下载停住了|download has stopped/ : /没有下载完整|did not arrive whole/;
      await assertTold(words, true);
    }
  }
  spoil('game.', 'ends too early');  // which the browser takes for the whole file, and keeps
  await open({});
  await assertTold(/没有下载完整/, true);
  spoil();
  await pressRetry();
  await seeGame();
});

test('what the game can do without is no failure', async () => {
  spoil('resources/assets', 'is missing');
  for (const script of [
    'delete window.AudioContext; delete window.indexedDB',
    `window.AudioContext = class { constructor() { throw new DOMException('too many', 'NotSupportedError'); } }`,
  ]) {
    await open({script});
    await seeGame();
  }
  spoil();
});

test('a program that ends is told, whether the player has seen the game or not', async () => {
  await open({script: `WebAssembly.instantiate = () => Promise.reject(new Error('no memory'))`});
  await assertTold(/游戏没能开始/, true);
  await pressRetry();
  const inAFrame = `
    Module.ctx.bufferData = () => { throw new WebAssembly.RuntimeError('unreachable'); };
    dispatchEvent(new Event('resize'));`;
  for (const end of ['setTimeout(abort)', inAFrame]) {
    await seeGame();
    await browser.run(end);
    await assertTold(/游戏停住了/, true);
    assert.equal(await browser.run('return Module.SDL2.audioContext.state'), 'closed');
    await pressRetry();
  }
  await seeGame();
});
