import {after} from 'node:test';

import {serve} from '../../web/serve.mjs';
import {Browser} from './browser.mjs';

// Has a server keep its answers back, of all whose address has a part, until what this gives is called.
export function holdBack(server, part) {
  const [answer] = server.listeners('request');
  let release;
  const isReleased = new Promise((done) => release = done);
  server.removeAllListeners('request').on('request', async (request, response) => {
    if (request.url.includes(part)) await isReleased;
    return answer(request, response);
  });
  return release;
}

// Serves the browser version, made for something by its tags, until the tests of a file have ended. Shows it, or one of
// the test pages that are built beside it.
export async function showPage(page = '', tags = '', folder = page.endsWith('.html') ? 'build/web' : 'build/web/page') {
  const server = await serve(folder, tags);
  const browser = await Browser.open(server.address_text + page);
  after(async () => {
    await browser.close();
    server.close();
  });
  return {server, browser};
}
