import assert from 'node:assert/strict';
import {readFile} from 'node:fs/promises';
import {test} from 'node:test';

import {HURRY, eventually} from './browser.mjs';
import {showPage} from './show_page.mjs';

const KEY = 'velmor-prince.checkpoints.v1';
const {server, browser} = await showPage('licences.txt', '', 'build/web');
const origin = new URL(server.address_text).origin;

// Opens the page anew, with a script that runs before all others.
const open = (query = '', script = '') => browser.visit(server.address_text + 'save_page.html' + query, script);

// Has the page's program do something and gives its answer.
function ask(name, options = {}, place = 'window') {
  return browser.run(`
    const page = ${place};
    while (!page.answers) await new Promise((next) => setTimeout(next, 20));
    page.requests.push(arguments[0]);
    while (!page.answers.length) await new Promise((next) => setTimeout(next, 20));
    return page.answers.shift();
  `, {do: name, ...options});
}

// The browser only looks at the quota when it opens a database for the first time.
test('a full disk refuses a save, but none of those after it', async () => {
  await browser.devtools('Storage.overrideQuotaForOrigin', {origin, quotaSize: 1e5});
  await open();
  assert.equal((await ask('load')).status, 'missing');
  const refused = await ask('save', {gold: 70, size: 3e6});
  assert.match(JSON.stringify(refused), /"ok":false.*QuotaExceeded/);
  await ask('save', {gold: 70, size: 3e6});
  await browser.devtools('Storage.overrideQuotaForOrigin', {origin});
  assert.equal((await ask('save', {gold: 70})).ok, true);
});

test('a run saved in one page load is there in the next', async () => {
  await open();
  assert.equal((await ask('load')).document.chapter1.gold, 70);
  assert.equal((await ask('prepare')).persistent, true);
  const saved = await ask('save', {gold: 71});
  assert.equal(saved.sync?.status, 'indexed_db_sync_confirmed', JSON.stringify(saved));
  const markers = await browser.run(`return Object.keys(window).filter((name) => name.includes('_fs_sync_'))`);
  assert.deepEqual(markers, []);
  await open();
  const loaded = await ask('load');
  assert.equal(loaded.document.chapter1.gold, 71);
  assert.equal(loaded.document.checksum, saved.checksum);
});

// There is room for the run then, but not for its backup too.
test('a run is kept even if the tab closes before the database has it', async () => {
  await open();
  assert.equal((await ask('save', {gold: 71, size: 3e6})).ok, true);
  await browser.run(`
    userFolder.store = () => new Promise(() => {});
    requests.push({do: 'save', gold: 72, size: 3e6});
    while (requests.length) await new Promise((next) => setTimeout(next));
  `);
  await open();
  assert.equal((await ask('load')).document.chapter1.gold, 72);
  // What was left for this visit is not taken up again in a later one.
  assert.equal((await ask('save', {gold: 71})).ok, true);
  await open();
  assert.equal((await ask('load')).document.chapter1.gold, 71);
});

// A frozen clock gives both versions of the run the same time.
test('a run is kept however fast it changes', async () => {
  await open('', `
    const now = Date.now();
    Date = class extends Date {
      constructor(...parts) { super(...(parts.length ? parts : [now])); }
      static now() { return now; }
    };`);
  for (const gold of [73, 74]) assert.equal((await ask('save', {gold})).ok, true);
  await open();
  assert.equal((await ask('load')).document.chapter1.gold, 74);
});

test('saving goes on when the browser has thrown the database away', async () => {
  await open();
  assert.equal((await ask('save', {gold: 75})).ok, true);
  await browser.devtools('Storage.clearDataForOrigin', {origin, storageTypes: 'indexeddb'});
  assert.equal((await ask('save', {gold: 71})).ok, true);
  await open();
  assert.equal((await ask('load')).document.chapter1.gold, 71);
});

// The player is asked, and saves then count for the visit.
async function playForNow(place) {
  const refused = await ask('prepare', {}, place);
  assert.equal(refused.status, 'session_only_confirmation_required');
  assert.equal(refused.confirmation_required, true);
  assert.match(refused.warning, /[一-鿿]/);
  assert.equal((await ask('save', {gold: 5}, place)).step, 'durability_sync_pending');
  assert.equal((await ask('prepare', {confirmed: true}, place)).ok, true);
  const saved = await ask('save', {gold: 6}, place);
  assert.equal(saved.ok, true, JSON.stringify(saved));
  assert.equal((await ask('load', {}, place)).document.chapter1.gold, 6);
  assert.equal((await ask('test', {}, place)).step, 'sync');
}

test('without an answer of the database the player is asked about playing for now', async () => {
  for (const open_database of [`() => { throw new Error('blocked'); }`, '() => ({})']) {
    await open('', `${HURRY} indexedDB.open = ${open_database};`);
    await playForNow('window');
  }
  await open();
  assert.equal((await ask('load')).document.chapter1.gold, 71);
});

test('a second tab is asked likewise, and the first one keeps its saves', async () => {
  await open();
  await ask('load');
  await browser.run(`
    const frame = document.createElement('iframe');
    frame.src = location.href;
    document.body.append(frame);
    while (!frame.contentWindow?.answers) await new Promise((next) => setTimeout(next, 50));
  `);
  await playForNow(`document.querySelector('iframe').contentWindow`);
  await open();
  assert.equal((await ask('load')).document.chapter1.gold, 71);
});

// Browsers have no locks for a page that came over plain http from another machine.
test('without locks one tab writes too, and one that slept meanwhile changes nothing', async () => {
  const address = `http://saves.test:${new URL(server.address_text).port}/save_page.html`;
  const other = await browser.tab();
  const first = await browser.openTab('about:blank');
  await browser.devtools('Page.addScriptToEvaluateOnNewDocument', {source: `
    const now = Date.now;
    Date.now = () => now() + 60000;  // the clock is set back before the next tab opens
    const listen = Object.getOwnPropertyDescriptor(BroadcastChannel.prototype, 'onmessage').set;
    Object.defineProperty(BroadcastChannel.prototype, 'onmessage', {
      set(hear) { listen.call(this, (event) => window.isAsleep || hear(event)); },
    });`});
  await browser.visit(address);
  assert.equal((await ask('save', {gold: 80})).ok, true);
  assert.equal(await browser.run('return navigator.locks'), null);
  await browser.openTab(address);
  await playForNow('window');
  await browser.closeTab(first);
  assert.equal((await ask('save', {gold: 81})).ok, true);

  await browser.run('window.isAsleep = true');
  const second = await browser.openTab(address);
  assert.equal((await ask('load')).document.chapter1.gold, 81);
  assert.equal((await ask('save', {gold: 82})).ok, true);
  await browser.showTab(first);
  await ask('save', {gold: 83}).catch(() => {});  // the page begins anew
  await playForNow('window');
  await browser.closeTab(second);
  await browser.visit(address);
  assert.equal((await ask('load')).document.chapter1.gold, 82);

  await browser.run(`setTimeout(() => location = 'licences.txt')`);  // and back again
  await eventually(() => browser.run(`return location.pathname === '/licences.txt'`), 'left the page');
  await browser.run('setTimeout(() => history.back())');
  await eventually(() => browser.run(`return typeof userFolder === 'object' && userFolder.persistent`), 'went back');
  await browser.openTab(address);
  await playForNow('window');
  await browser.closeTab(other);
});

test('where tabs can\'t know of each other, saves are there in the next visit too', async () => {
  const old = 'delete Navigator.prototype.locks; delete window.BroadcastChannel;';
  await open('', old);
  assert.equal((await ask('load')).document.chapter1.gold, 71);
  assert.equal((await ask('save', {gold: 76})).ok, true);
  await open('', old);
  assert.equal((await ask('load')).document.chapter1.gold, 76);
  assert.equal((await ask('save', {gold: 71})).ok, true);
});

// Such a page has no site data, whatever the browser's settings are.
test('blocked site data is not taken for a second tab', async () => {
  const block = (request, response) => {
    response.setHeader('Content-Security-Policy', 'sandbox allow-scripts');
    response.setHeader('Access-Control-Allow-Origin', '*');  // its files come from elsewhere then
  };
  server.prependListener('request', block);
  try {
    await open();
    await playForNow('window');
    assert.equal(await browser.run('return userFolder.hindrance'), '');
  } finally {
    server.off('request', block);
  }
});

test('on the portal all saves go into its storage, and unchanged ones are not sent again', async () => {
  const portal = await readFile('tests/browser/portal.js', 'utf8');
  await open('?portal=1', portal);
  assert.deepEqual(await ask('open cloud'), {ok: true});
  assert.equal((await ask('load')).status, 'missing');
  const saved = await ask('save', {gold: 72});
  assert.equal(saved.sync?.status, 'sdk_accepted', JSON.stringify(saved));
  assert.equal(saved.sync.mode, 'crazygames_data');
  assert.equal((await ask('sync cloud')).ok, true);
  assert.equal(await browser.run('return portal.writes'), 1);

  await open('?portal=1', portal);
  await ask('open cloud');
  assert.equal((await ask('load')).document.chapter1.gold, 72);
});

test('where the portal keeps only a part of a save, the one before is put back', async () => {
  const portal = await readFile('tests/browser/portal.js', 'utf8');
  const stored = () => browser.run('return localStorage.getItem(arguments[0])', KEY);
  const before = await stored();
  for (const [kept, left] of [['value.slice(0, 99)', before], [`'another save'`, 'another save']]) {
    await open('?portal=1', portal);
    await ask('open cloud');
    await browser.run(`
      const {data} = CrazyGames.SDK;
      const {setItem} = data;
      data.setItem = (key, value) => {
        data.setItem = setItem;
        setItem(key, ${kept});
      };
    `);
    assert.equal((await ask('save', {gold: 73})).ok, false);
    assert.equal(await stored(), left);
  }
  await browser.run('localStorage.setItem(...arguments)', KEY, before);
});

// Once the storage may be another one's, nothing is written, and the player is told.
async function assertStopped(message) {
  const before = await browser.run('return localStorage.getItem(arguments[0])', KEY);
  const refused = await ask('save', {gold: 73});
  assert.equal(refused.step, 'cloud_unavailable');
  assert.equal(refused.error, message);
  assert.equal(await browser.run('return localStorage.getItem(arguments[0])', KEY), before);
  const cover = await browser.run(`
    const cover = document.getElementById('velmor-account-change');
    return [cover.innerText, document.activeElement.innerText];
  `);
  assert.ok(cover[0].includes(message));
  assert.equal(cover[1], 'Reload saved progress');
}

test('a change of the account, or another page that writes, stops all saving', async () => {
  const portal = await readFile('tests/browser/portal.js', 'utf8');
  await open('?portal=1', portal);
  await ask('open cloud');
  await browser.run(`portal.signIn('user-1')`);
  assert.equal((await ask('sync cloud')).ok, true);
  await browser.run(`portal.signIn('user-2')`);
  await assertStopped('Your CrazyGames account changed. Reload to load its progress.');

  await open('?portal=1', portal);
  await ask('open cloud');
  await browser.run(`localStorage.setItem(arguments[0], 'of another page')`, KEY);
  await assertStopped('Saved progress changed in another session. Reload before continuing.');

  await open('?portal=1', portal);
  assert.equal((await ask('open cloud')).error,
      'This save format is unsupported. Your saved progress has been preserved.');
});
