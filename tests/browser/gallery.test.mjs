import assert from 'node:assert/strict';
import {execFileSync} from 'node:child_process';
import {readFile} from 'node:fs/promises';
import {test} from 'node:test';
import {setTimeout} from 'node:timers/promises';

import {eventually} from './browser.mjs';
import {showPage} from './show_page.mjs';

const WIDTH = 1080;
const HEIGHT = 1920;
// The share of pixels that may differ. On the pages of the game the browser's letters stand on whole pixels.
const tolerance = (page) => page >= 7 ? 0.005 : 0.001;
// The pages that stand still. The tabs that open them share the width above them.
const PAGES = [0, 1, 2, 3, 4, 6, 7, 8, 9, 10];
const FIELD = {x: 540, y: 1225};  // of the second page
const tab = (page) => ({x: WIDTH * (page + 0.5) / 11, y: 70});

const {server, browser} = await showPage('gallery.html');
await browser.devtools('Emulation.setDeviceMetricsOverride',
    {width: WIDTH, height: HEIGHT, deviceScaleFactor: 1, mobile: false});

// Presses a place of the page and moves the mouse out of the way.
async function click(place) {
  const send = (type, {x, y}) =>
    browser.devtools('Input.dispatchMouseEvent', {type, x, y, button: 'left', clickCount: 1});
  await send('mouseMoved', place);
  await send('mousePressed', place);
  await setTimeout(100);
  await send('mouseReleased', place);
  await send('mouseMoved', {x: 5, y: HEIGHT - 5});
}

// Gives the page some frames, however long they take, and all pictures that it waits for.
const letDraw = () => browser.run(`
  const {dataset} = document.documentElement;
  for (let frame = 0; frame < 20 || dataset.artPending > 0; ++frame) await new Promise(requestAnimationFrame);
`);

// Tells which share of two pictures' pixels differs clearly, from a row on.
function difference(first, second, top = 0) {
  return browser.run(`
    const top = arguments[2];
    const read = async (picture) => {
      const image = new Image();
      image.src = 'data:image/png;base64,' + picture;
      await image.decode();
      const context = new OffscreenCanvas(image.width, image.height).getContext('2d');
      context.drawImage(image, 0, 0);
      return context.getImageData(0, top, image.width, image.height - top).data;
    };
    const [first, second] = await Promise.all([arguments[0], arguments[1]].map(read));
    let different = Math.abs(first.length - second.length);
    for (let i = 0; i < first.length; i += 4) {
      const parts = [0, 1, 2].map((part) => Math.abs(first[i + part] - second[i + part]));
      if (Math.max(...parts) > 24) ++different;
    }
    return different / (first.length / 4);
  `, first, second, top);
}

test('the gallery looks the same natively and in the browser', async () => {
  await eventually(() => browser.run(`return document.querySelector('#start').hidden`), 'saw the gallery');
  for (const page of PAGES) {
    const file = `build/native/gallery-${page}.png`;
    execFileSync('tools/virtual_screen', ['--size', `${WIDTH}x${HEIGHT}`, '--still', '--png', file,
        'build/native/gallery', `${page}`]);
    const wanted = await readFile(file, 'base64');
    await click(tab(page));
    let share = 1;
    for (let look = 0; look < 20 && share > tolerance(page); ++look) {
      await letDraw();
      share = await difference(await browser.picture(), wanted);
    }
    assert.ok(share <= tolerance(page), `page ${page}: ${share * 100}% of the pixels differ`);
  }
});

test('a field takes the words of input methods, and the backspace key of phones', async () => {
  await click(tab(1));
  await click(FIELD);
  await browser.run(`
    navigator.clipboard.writeText = (text) => window.copied = text;
    while (document.activeElement.id !== 'text-input') await new Promise(requestAnimationFrame);
  `);
  await browser.devtools('Input.imeSetComposition', {text: 'wang zi', selectionStart: 7, selectionEnd: 7});
  assert.equal(await browser.run(`return getComputedStyle(document.activeElement).opacity`), '1');
  await browser.devtools('Input.insertText', {text: '王子们'});
  assert.equal(await browser.run(`return getComputedStyle(document.activeElement).opacity`), '0');
  await browser.run(`document.execCommand('delete')`);
  const press = (type, key, code, number) =>
    browser.devtools('Input.dispatchKeyEvent', {type, key, code, windowsVirtualKeyCode: number, modifiers: 2});
  await press('rawKeyDown', 'Control', 'ControlLeft', 17);
  await press('rawKeyDown', 'a', 'KeyA', 65);
  await press('rawKeyDown', 'c', 'KeyC', 67);
  const copied = await browser.run(`
    for (const end = Date.now() + 10_000; !window.copied && Date.now() < end;) {
      await new Promise(requestAnimationFrame);
    }
    return window.copied;
  `);
  assert.equal(copied, '王子');
});

test('a page stands without pictures that came broken, and stays as it is when they have come anew', async () => {
  const OPTIONS = 1080;  // the row beneath the pictures
  const RETRY = {x: 656, y: 130};
  const [answer] = server.listeners('request');
  const pending = () => browser.run(`return Number(document.documentElement.dataset.artPending ?? -1)`);
  server.removeAllListeners('request').on('request', (request, response) => {
    if (!/[/](sheets|phase8)[/]/.test(request.url)) return answer(request, response);
    response.writeHead(200, {'Cache-Control': 'max-age=31536000, immutable'}).end('broken');
  });
  await browser.devtools('Network.clearBrowserCache');
  await browser.run(`location.reload()`);
  await eventually(async () => {
    await click(tab(8));
    return await pending() > 3;
  }, 'saw the page miss its pictures');
  await setTimeout(1000);
  const before = await browser.picture();
  server.removeAllListeners('request').on('request', answer);
  await click(RETRY);
  await eventually(async () => await pending() === 0, 'saw the pictures come');
  await setTimeout(1000);
  const after = await browser.picture();
  assert.ok(await difference(before, after) > 0.05);
  assert.ok(await difference(before, after, OPTIONS) < 0.001);
});

test('the game goes on when the browser takes its graphics away and gives them back', async () => {
  await click(tab(8));
  await setTimeout(1000);
  const before = await browser.picture();
  await browser.run(`
    window.isSamePage = true;
    const graphics = Module.canvas.getContext('webgl2').getExtension('WEBGL_lose_context');
    graphics.loseContext();
    await new Promise((next) => setTimeout(next, 500));
    graphics.restoreContext();
  `);
  let share = 1;
  for (let look = 0; look < 20 && share > 0.0001; ++look) share = await difference(await browser.picture(), before);
  assert.ok(share <= 0.0001, `${share * 100}% of the pixels differ`);
  assert.ok(await browser.run('return isSamePage'));
});
