// Tells how fast the game is in the browser: ninja -C build/web bench && node bench/browser/measure.mjs
import {Browser, eventually} from '../../tests/browser/browser.mjs';
import {serve} from '../../web/serve.mjs';

const server = await serve('build/web');
const browser = await Browser.open(server.address_text + 'bench.html');
await eventually(async () => {
  const lines = (await browser.messages()).map(({message}) => message.match(/"(.*)"$/)?.[1] ?? message);
  for (const line of lines) console.log(line);
  return lines.some((line) => line.startsWith('That is all'));
}, 'measured everything');
await browser.close();
server.close();
