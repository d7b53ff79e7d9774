import assert from 'node:assert/strict';
import {readFile} from 'node:fs/promises';
import {test} from 'node:test';
import {setTimeout} from 'node:timers/promises';

import {eventually} from './browser.mjs';
import {showPage} from './show_page.mjs';

const {server, browser} = await showPage('page_checks.html');
const first = await browser.tab();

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

test('the English texts are whole, though their Chinese comes from the catalogs', async () => {
  await browser.openTab(`${server.address_text}page_checks.html?lang=en`);
  const told = await eventually(() => browser.run('return document.documentElement.dataset.english'), 'read them');
  const {strings} = JSON.parse(await readFile('content/localization/en.json', 'utf8'));
  assert.deepEqual(Object.entries(JSON.parse(told)), Object.entries(strings));
  await browser.closeTab(first);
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

// The last test has made the sound heard. While the machine is busy nothing helps, so one quiet moment is enough, and
// only those count in which the page had the time that it wanted.
test('sound doesn\'t break off when frames are late', async () => {
  await browser.run(`
    const {audio, audioContext} = Module.SDL2;
    const source = \`registerProcessor('leaps', class extends AudioWorkletProcessor {
      process([[samples]]) {
        for (const sample of samples ?? []) {
          if (Math.abs(sample - this.before) > 0.001) this.port.postMessage('leap');
          this.before = sample;
        }
        return true;
      }
    })\`;
    await audioContext.audioWorklet.addModule(URL.createObjectURL(new Blob([source], {type: 'text/javascript'})));
    const listener = new AudioWorkletNode(audioContext, 'leaps');
    audio.scriptProcessorNode.connect(listener).connect(audioContext.destination);
    listener.port.onmessage = () => ++window.leaps;
  `);
  const listen = () => browser.run(`
    window.leaps = 0;
    let longest = 0;
    for (const end = Date.now() + 1000; Date.now() < end;) {
      const begin = performance.now();
      while (performance.now() < begin + 30) {}
      await new Promise((next) => setTimeout(next, 60));
      longest = Math.max(longest, performance.now() - begin);
    }
    return {leaps, hadTime: longest < 110};
  `);
  let counted = 0;
  for (const end = Date.now() + 200_000; Date.now() < end;) {
    const {leaps, hadTime} = await listen();
    if (!leaps) return;
    counted += hadTime;
    assert.ok(counted < 5, `the sound broke off ${leaps} times in a second`);
  }
  assert.fail('the machine never had the time');
});
