import assert from 'node:assert/strict';
import {readFile} from 'node:fs/promises';
import {test} from 'node:test';
import {createContext, runInContext} from 'node:vm';

const script = await readFile('src/platform/metrics_page.js', 'utf8');

// Stands for the page. Its time moves on by wait(), and draw() lets the browser draw a frame.
function openPage() {
  const page = {now: 0, listeners: {}, frames: [], data: {}};
  const window = {};
  const document = {
    visibilityState: 'visible',
    hasFocus: () => true,
    documentElement: {dataset: page.data},
    addEventListener: (event, call) => page.listeners[event] = call,
  };
  const context = {
    window,
    document,
    performance: {now: () => page.now},
    navigator: {userAgent: 'test', hardwareConcurrency: 4},
    location: {origin: 'http://test'},
    requestAnimationFrame: (call) => page.frames.push(call),
    innerWidth: 1080,
    innerHeight: 1920,
    devicePixelRatio: 1,
  };
  runInContext(script, createContext(context));
  page.metrics = window.__phase6Metrics;
  page.touch = () => page.listeners.pointerdown();
  page.release = () => page.listeners.pointerup();
  page.wait = (milliseconds) => page.now += milliseconds;
  page.draw = () => {
    page.metrics.frame();
    for (const call of page.frames.splice(0)) call();
  };
  page.run = (label, milliseconds) => {
    page.metrics.mark('command', label);
    page.wait(milliseconds);
    page.metrics.mark('ui_input_unblocked');
    page.metrics.mark('context', {day: 3, depth: 1});
    page.metrics.mark('command_end');
  };
  return page;
}

test('a touch is measured until its command is over and drawn', () => {
  const page = openPage();
  page.touch();
  page.wait(5);
  page.draw();
  page.release();
  page.metrics.mark('command', 'move');
  page.metrics.mark('save', {ms: 7, ok: false});
  page.wait(10);
  page.metrics.mark('save', {ms: 9, ok: true});
  page.touch();  // does nothing while the command is at work
  page.metrics.mark('command_end');
  page.wait(16);
  page.draw();
  page.draw();
  const {rows, service_totals} = JSON.parse(page.data.phase6Metrics);
  assert.equal(rows.length, 1);
  const [row] = rows;
  assert.deepEqual([row.label, row.feedback_ms, row.command_start_ms, row.persistence_confirmed_ms,
                    row.command_end_ms, row.post_command_two_raf_ms],
                   ['move', 5, 5, 15, 15, 31]);
  assert.deepEqual(service_totals.save, {count: 2, total_ms: 16, max_ms: 9, failures: 1});
});

test('a touch without a command was a look, and a late command nobody\'s', () => {
  const page = openPage();
  page.metrics.mark('load', {ok: true});
  page.touch();
  page.release();
  page.draw();
  page.draw();
  page.wait(1001);
  page.run('settle', 3);
  const {rows, service_events} = JSON.parse(page.metrics.export());
  assert.deepEqual(rows.map((row) => row.label), ['view_or_drag', 'settle']);
  assert.equal(rows[0].post_command_two_raf_ms, 0);
  assert.equal(rows[1].automatic, true);
  assert.equal(rows[1].day, 3);
  assert.equal(service_events[0].row_id, null);
});

test('old rows make room, and totals keep counting', () => {
  const page = openPage();
  for (let i = 0; i < 601; ++i) page.touch();
  for (let i = 0; i < 4001; ++i) page.metrics.mark('load', {ms: 1, ok: true});
  assert.equal(page.metrics.dropped_rows, 1);
  assert.equal(page.metrics.rows[0].id, 2);
  assert.equal(page.metrics.dropped_service_events, 1);
  assert.equal(page.metrics.service_totals.load.count, 4001);
});
