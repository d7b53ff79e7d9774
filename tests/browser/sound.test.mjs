import assert from 'node:assert/strict';
import {test} from 'node:test';

import {eventually} from './browser.mjs';
import {holdBack, showPage} from './show_page.mjs';

const WIDTH = 1080;
// Places of the gallery: the tab of its page of sounds, and there the button of the camp fire.
const SOUNDS = {x: WIDTH * 10.5 / 11, y: 70};
const CAMP_FIRE = {x: 392, y: 257};

const {server, browser} = await showPage('gallery.html');
await browser.devtools('Emulation.setDeviceMetricsOverride',
    {width: WIDTH, height: 1920, deviceScaleFactor: 1, mobile: false});

// The sounds that the page has fetched, in their order.
const fetched = () => browser.run(`
  return performance.getEntriesByType('resource').map(({name}) => name.split('/assets/audio/')[1]).filter(Boolean);
`);

// The loudest sample that reaches the loudspeaker in a while, or nothing if there is no way to it yet.
const loudest = () => browser.run(`
  const {audioContext, audio} = Module.SDL2;
  if (audioContext.state !== 'running') return 0;
  const meter = new AnalyserNode(audioContext);
  audio.scriptProcessorNode.connect(meter);
  const samples = new Float32Array(meter.fftSize);
  let loudest = 0;
  for (const end = Date.now() + 500; Date.now() < end; await new Promise((done) => setTimeout(done, 20))) {
    meter.getFloatTimeDomainData(samples);
    loudest = Math.max(loudest, ...samples);
  }
  audio.scriptProcessorNode.disconnect(meter);
  return loudest;
`);

const state = () => browser.run('return Module.SDL2?.audio && Module.SDL2.audioContext.state');

test('a place is heard from the first touch on, as soon as its sound has come', async () => {
  holdBack(server, 'journey.ogg');  // for good, and nobody waits for it
  const release = holdBack(server, 'amb_fire.ogg');
  await eventually(async () => await state() === 'suspended', 'waited for a touch');
  assert.deepEqual(await fetched(), []);
  await eventually(async () => {
    await browser.press(SOUNDS);
    return (await fetched()).length > 0;
  }, 'fetched a sound');
  await browser.press(CAMP_FIRE);
  assert.equal(await state(), 'running');
  await eventually(async () => await loudest() < 0.001, 'heard the end of the click');
  release();
  await eventually(async () => await loudest() > 0.01, 'heard the camp fire');
});

test('the sound rests while the page is hidden, and then goes on', async () => {
  const hide = (hidden) => browser.run(`
    Object.defineProperty(document, 'hidden', {value: arguments[0], configurable: true});
    document.dispatchEvent(new Event('visibilitychange'));
  `, hidden);
  await hide(true);
  await eventually(async () => await state() === 'suspended', 'fell silent');
  await hide(false);
  await eventually(async () => await loudest() > 0.01, 'heard the fire again');
});
