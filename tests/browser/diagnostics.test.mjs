import assert from 'node:assert/strict';
import {test} from 'node:test';

import {eventually} from './browser.mjs';
import {showPage} from './show_page.mjs';

const {server, browser} = await showPage('', 'debug,diagnostics');

// Loads the game anew, opens the diagnostics of a phase from the list, and gives what they tell to
// the page and to the console.
async function open(phase) {
  await browser.visit(server.address_text);
  await browser.messages();
  const facts = await eventually(async () => {
    await browser.press({x: 640, y: 64 + 54 * phase});  // the boot screen keeps it until it has gone
    const told = await browser.run('return {...document.documentElement.dataset}');
    return told[`phase${phase}Status`] && told;
  }, `saw the diagnostics of phase ${phase}`);
  const lines = (await browser.messages()).map(({message}) => message);
  return {facts, line: lines.find((line) => line.includes(`PHASE${phase}_DIAGNOSTICS=`))};
}

test('a run and a profile are there after a reload of the page', async () => {
  for (const generation of ['1', '2']) {
    const {facts, line} = await open(1);
    assert.equal(facts.phase1Status, 'pass', line);
    assert.equal(facts.runGeneration, generation);
    assert.equal(facts.metaGeneration, generation);
  }
});

test('a battle is the same whenever it is fought', async () => {
  const first = await open(2);
  assert.equal(first.facts.phase2Status, 'pass', first.line);
  assert.match(first.facts.eventHash, /^[0-9a-f]{64}$/);
  assert.equal((await open(2)).line, first.line);
});

test('the last run of the balance suite has passed', async () => {
  const {facts, line} = await open(3);
  assert.equal(facts.phase3Status, 'pass', line);
  assert.equal(facts.totalSamples, '1200');
});
