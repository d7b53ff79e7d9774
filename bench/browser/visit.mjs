// Tells how long a player on a slow phone waits for the browser version, on his first visit and on his second:
// node bench/browser/visit.mjs [KILOBITS_A_SECOND [FOLDER [LANGUAGE]]]
import {setTimeout} from 'node:timers/promises';

import {Browser} from '../../tests/browser/browser.mjs';
import {buttons, englishButtons} from '../../tests/browser/buttons.mjs';
import {GamePlayer} from '../../tests/browser/game_player.mjs';
import {serve} from '../../web/serve.mjs';

const [kilobits = 1600, folder = 'build/web/page', language = 'zh'] = process.argv.slice(2);
const {kStart, kTakeAlong, kSkipIntro, kPlayOn} = language === 'en' ? englishButtons : buttons;
const PHONE = {latency: 150, downloadThroughput: kilobits * 125, uploadThroughput: kilobits * 125, offline: false};

// Notes in the page when something is seen for the first time, and when pictures are missing.
const WATCH = `
  window.seen = {};
  window.missing = [];
  const note = (what, holds) => { if (holds) seen[what] ??= Math.round(performance.now()) / 1000; };
  const look = () => {
    const {menuPage, artPending} = {...document.documentElement.dataset, ...document.body?.dataset};
    const start = document.querySelector('#start');
    note('name', start?.querySelector('h1')?.textContent);
    note('progress', start?.querySelector('progress')?.value > 0);
    note('game', document.querySelector('canvas')?.style.opacity === '1');
    note('title', menuPage === 'main');
    if (artPending !== undefined && missing.at(-1)?.[1] !== artPending) {
      missing.push([Math.round(performance.now()) / 1000, artPending]);
    }
    requestAnimationFrame(look);
  };
  requestAnimationFrame(look);
`;

const server = await serve(folder, 'debug');
const browser = await Browser.open('about:blank');
await browser.devtools('Emulation.setCPUThrottlingRate', {rate: 4});
await browser.devtools('Network.enable');
await browser.devtools('Network.emulateNetworkConditions', PHONE);
await browser.devtools('Page.addScriptToEvaluateOnNewDocument', {source: WATCH});

// Waits for something for as long as a patient player does.
async function until(holds) {
  for (const end = Date.now() + 150_000; Date.now() < end; await setTimeout(200)) {
    if (await holds()) return;
  }
  throw new Error('it takes too long');
}

// What came over the line since the page was opened.
const megabytes = () => browser.run(`
  performance.setResourceTimingBufferSize(1000);
  const files = [...performance.getEntriesByType('navigation'), ...performance.getEntriesByType('resource')];
  return files.reduce((sum, {transferSize}) => sum + transferSize, 0) / 1e6;
`);
const report = async (what, facts) => console.log(what, JSON.stringify({...facts, megabytes: await megabytes()}));

try {
  for (const visit of ['first visit', 'second visit']) {
    const player = await GamePlayer.at(browser);
    await browser.visit(`${server.address_text}?lang=${language}`);
    await until(() => browser.run('return seen.title'));
    await report(`${visit}, title:`, await browser.run('return seen'));
    if (visit === 'first visit') {
      await player.press(kStart);
      const {map} = await player.sees('the draft', ({map}) => map.controls.some(({text}) => text.startsWith('[')));
      await player.press(map.controls.find(({text}) => text.startsWith('[')).text);
      await player.press(kTakeAlong);
      await player.press(kSkipIntro);
    } else {
      await player.press(kPlayOn);
    }
    const opened = await browser.run('return performance.now() / 1000');
    await until(async () => (await player.look()).artPending === '0');
    const missing = await browser.run('return missing');
    await report(`${visit}, map:`, {opened, complete: missing.at(-1)[0], missing: missing.slice(-12)});
  }
} finally {
  await browser.close();
  server.close();
}
