import {after} from 'node:test';

import {serve} from '../../web/serve.mjs';
import {Browser} from './browser.mjs';

// Serves the web build, made for something by its tags, and shows one of its pages until the tests of a file
// have ended.
export async function showPage(page = '', tags = '') {
  const server = await serve('build/web', tags);
  const browser = await Browser.open(server.address_text + page);
  after(async () => {
    await browser.close();
    server.close();
  });
  return {server, browser};
}
