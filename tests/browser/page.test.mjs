import assert from 'node:assert/strict';
import {test} from 'node:test';
import {setTimeout} from 'node:timers/promises';

import {eventually} from './browser.mjs';
import {showPage} from './show_page.mjs';

const {browser} = await showPage('page_checks.html');

// Waits until the program has told all results, and gives them.
function results() {
  return eventually(async () => {
    const told = await browser.run(`return {...document.documentElement.dataset}`);
    return told.visits && told;
  }, 'saw the program end its checks');
}

test('the program reads answers of scripts and of a server, and offers files', async () => {
  const told = await results();
  assert.equal(told.offered, '战果.csv: 王子,"1"\n</script>');
  assert.equal(told.lessMotion, 'no');
  assert.equal(told.script, '[2][][][][“王子”][5][true]');
  assert.equal(told.http, '200/0 page;0/3;404/0;0/1;');
});

test('the folder outlasts a reload; its promise is replaced when a synchronisation starts', async () => {
  const first = await results();
  assert.equal(first.visits, 'I');
  assert.equal(first.promiseBefore, 'function');
  assert.equal(first.replacedAtOnce, 'false');
  const after = await browser.run(`
    while (before === userFolder.synced) await new Promise(requestAnimationFrame);
    return {error: await userFolder.synced || null, persistent: userFolder.persistent};
  `);
  assert.deepEqual(after, {error: null, persistent: true});
  await browser.run(`location.reload()`);
  await setTimeout(200);
  assert.equal((await results()).visits, 'II');
  assert.equal(await browser.run(`return userFolder.persistent`), true);
});

test('a second tab reads the folder, and keeps its changes to itself', async () => {
  await results();
  const told = await browser.run(`
    await userFolder.synced;
    const frame = document.createElement('iframe');
    frame.src = location.href;
    document.body.append(frame);
    while (!frame.contentDocument?.documentElement?.dataset.visits) {
      await new Promise((next) => setTimeout(next, 50));
    }
    await new Promise((next) => setTimeout(next, 300));
    const second = frame.contentWindow;
    return {visits: second.document.documentElement.dataset.visits,
            persistent: second.eval('userFolder.persistent')};
  `);
  assert.deepEqual(told, {visits: 'III', persistent: false});
  await browser.run(`location.reload()`);
  await setTimeout(200);
  assert.equal((await results()).visits, 'III');
});

test('sound goes on unheard until the first touch, and is heard from then on', async () => {
  await results();
  const listen = () => browser.run(`
    const place = () => Number(document.documentElement.dataset.sound);
    const before = place();
    for (const end = Date.now() + 10_000; place() < before + 0.5 && Date.now() < end;) {
      await new Promise(requestAnimationFrame);
    }
    return {state: Module.SDL2.audioContext.state, before, after: place()};
  `);
  const silent = await listen();
  assert.equal(silent.state, 'suspended');
  assert.ok(silent.after >= silent.before + 0.5);
  const touch = {type: 'touchStart', touchPoints: [{x: 100, y: 100}]};
  await browser.devtools('Input.dispatchTouchEvent', touch);
  await browser.devtools('Input.dispatchTouchEvent', {type: 'touchEnd', touchPoints: []});
  const heard = await listen();
  assert.equal(heard.state, 'running');
  assert.ok(heard.before >= silent.after && heard.after >= heard.before + 0.5);
});
