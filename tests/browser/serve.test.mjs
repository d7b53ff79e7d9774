import assert from 'node:assert/strict';
import {createServer} from 'node:http';
import {after, test} from 'node:test';

import {serve, serveAtHome} from '../../web/serve.mjs';

// Somebody else at a port of his own.
async function listening(server) {
  if (!server.listening) await new Promise((resolve) => server.listen(0, '127.0.0.1', resolve));
  after(() => server.close());
  return server.address().port;
}

test('the game has one address, where it is found again or says who is in the way', async () => {
  const game = await listening(await serve('web', 'debug'));
  const found = await serveAtHome('web', 'debug', game);
  assert.deepEqual(found, {isThere: true, message: `The game runs already, at http://127.0.0.1:${game}/`});
  const other = await serveAtHome('web', '', game);
  assert.equal(other.isThere, false);
  assert.match(other.message, /with the tags "debug"/);

  const stranger = await listening(createServer((request, response) => response.end('hello')));
  const refused = await serveAtHome('web', '', stranger);
  assert.equal(refused.isThere, false);
  assert.match(refused.message, new RegExp(`Port ${stranger} is taken by .+ \\(process ${process.pid}\\)`));
});
