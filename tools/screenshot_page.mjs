// Saves a picture of a page, by default of the browser version:
// node tools/screenshot_page.mjs FILE.png [SECONDS] [URL]
import {setTimeout} from 'node:timers/promises';

import {Browser} from '../tests/browser/browser.mjs';
import {serve} from '../web/serve.mjs';

const [file, seconds = 3, url] = process.argv.slice(2);
if (!file) {
  console.error('usage: node tools/screenshot_page.mjs FILE.png [SECONDS] [URL]');
  process.exit(2);
}
const server = await serve('build/web/page');
const browser = await Browser.open(url ?? server.address_text);
await setTimeout(seconds * 1000);
await browser.screenshot(file);
for (const {level, message} of await browser.messages()) console.log(level, message);
await browser.close();
server.close();
