import {after} from 'node:test';

import {serve} from '../../web/serve.mjs';
import {Browser} from './browser.mjs';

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
