import assert from 'node:assert/strict';
import {readFile} from 'node:fs/promises';
import {test} from 'node:test';
import {createContext, runInContext} from 'node:vm';

const script = await readFile('src/platform/ads_page.js', 'utf8');

// Stands for the portal's page and plays whatever the portal can do. Its time moves on by wait().
async function openPortal({flag = true, init = async () => {}} = {}) {
  const portal = {calls: [], timers: [], now: 0, settings: {muteAudio: true}, starts: 0};
  const game = {
    settings: portal.settings,
    addSettingsChangeListener: (listener) => portal.tell = listener,
    gameplayStart: () => portal.calls.push('start'),
    gameplayStop: () => portal.calls.push('stop'),
  };
  const ad = {
    requestAd(kind, callbacks) {
      portal.calls.push(kind);
      if (portal.refuses) throw new Error('no');
      portal.ad = callbacks;
    },
  };
  const window = {
    VELMOR_REWARDED_ADS: flag,
    CrazyGames: {SDK: {init: () => (++portal.starts, init()), game, ad}},
  };
  portal.window = window;
  portal.wait = (milliseconds) => {
    portal.now += milliseconds;
    for (const timer of portal.timers.splice(0)) {
      if (timer.at <= portal.now) timer.call();
      else portal.timers.push(timer);
    }
  };
  const setTimeout = (call, delay) => portal.timers.push({call, at: portal.now + delay});
  portal.run = async () => {
    runInContext(script, createContext({window, setTimeout, console: {warn() {}}}));
    await new Promise(setImmediate);
    return window.VelmorPlatform;
  };
  portal.platform = await portal.run();
  return portal;
}

test('an advertisement of the portal ends in one way, and late news change nothing', async () => {
  const portal = await openPortal();
  const {platform} = portal;
  const cases = [
    [(ad) => (ad.adStarted(), ad.adFinished()), 'success'],
    [(ad) => ad.adError(), 'failed'],
    [(ad) => (portal.wait(45000), ad.adFinished()), 'failed'],
    [(ad) => (ad.adStarted(), portal.wait(179999), ad.adFinished()), 'success'],
    [(ad) => (ad.adStarted(), portal.wait(180000), ad.adFinished()), 'failed'],
  ];
  for (const [play, outcome] of cases) {
    platform.gameplay(true);
    assert.ok(platform.request());
    assert.equal(platform.playing, false);
    assert.equal(platform.request(), false);
    const late = portal.ad;
    play(portal.ad);
    assert.deepEqual([platform.outcome, platform.busy, platform.started], [outcome, false, false]);
    assert.ok(platform.request());
    late.adStarted();
    late.adFinished();
    assert.deepEqual([platform.busy, platform.started], [true, false]);
    portal.ad.adError();
    portal.wait(200000);
  }
  portal.refuses = true;
  assert.ok(platform.request());
  assert.deepEqual([platform.outcome, platform.busy], ['failed', false]);
});

test('the portal follows the game, and the game the portal', async () => {
  let started;
  const portal = await openPortal({init: () => new Promise((resolve) => started = resolve)});
  const {platform} = portal;
  platform.gameplay(true);
  assert.deepEqual([platform.ready, platform.request(), portal.calls.length], [false, false, 0]);
  started();
  await new Promise(setImmediate);
  platform.gameplay(true);
  platform.gameplay(false);
  assert.deepEqual(portal.calls, ['start', 'stop']);
  assert.equal(platform.mute, true);
  portal.tell({muteAudio: false});
  assert.equal(platform.mute, false);
  assert.equal(await portal.run(), platform);
  assert.equal(portal.starts, 1);
});

test('without the page\'s consent or the portal there are no advertisements', async () => {
  const silent = await openPortal({flag: 'true'});
  assert.deepEqual([silent.platform.ready, silent.platform.request()], [true, false]);
  const broken = await openPortal({init: async () => {throw new Error('offline');}});
  assert.equal(broken.platform.ready, false);
  assert.equal(broken.window.VelmorSDKReady, null);
});
