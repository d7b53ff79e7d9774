import {spawn} from 'node:child_process';
import {writeFile} from 'node:fs/promises';
import {createInterface} from 'node:readline';
import {setTimeout} from 'node:timers/promises';

const OPTIONS = {
  args: [
    '--headless=new', '--no-sandbox', '--use-angle=swiftshader', '--enable-unsafe-swiftshader',
    '--host-resolver-rules=MAP *.test 127.0.0.1',  // names that are not this machine's own
  ],
};
const SCREEN = {width: 1280, height: 720, deviceScaleFactor: 1, mobile: false};

// A script by which a page waits only a tenth of the time that it would.
export const HURRY = `{
  const wait = window.setTimeout;
  window.setTimeout = (call, time, ...more) => wait(call, time / 10, ...more);
}`;

// Waits until something holds, and gives it.
export async function eventually(ask, what) {
  for (const end = Date.now() + 40_000; Date.now() < end; await setTimeout(100)) {
    const answer = await ask();
    if (answer) return answer;
  }
  throw new Error(`never ${what}`);
}

// A browser without a window that shows one page.
export class Browser {
  #driver;
  #session;

  // Starts the browser and opens a page.
  static async open(url) {
    const browser = new Browser();
    try {
      await browser.#connect(await browser.#startDriver());
      await browser.devtools('Emulation.setDeviceMetricsOverride', SCREEN);
      await browser.visit(url);
    } catch (error) {
      browser.#driver.kill();
      throw error;
    }
    return browser;
  }

  // Starts the driver and gives its port. It takes one port for two kinds of address and ends when
  // somebody has one of them already, so it gets more than one chance.
  async #startDriver() {
    for (let chance = 0; chance < 5; ++chance) {
      this.#driver = spawn('chromedriver', ['--port=0'], {stdio: ['ignore', 'pipe', 'inherit']});
      for await (const line of createInterface({input: this.#driver.stdout})) {
        const port = line.match(/started successfully on port (\d+)/)?.[1];
        if (port) return port;
      }
    }
    throw new Error('chromedriver finds no free port');
  }

  async #connect(port) {
    this.#session = `http://127.0.0.1:${port}/session`;
    const {sessionId} = await this.#call('', {
      capabilities: {
        alwaysMatch: {'goog:chromeOptions': OPTIONS, 'goog:loggingPrefs': {browser: 'ALL'}},
      },
    });
    this.#session += `/${sessionId}`;
  }

  // Sends one command to the browser; without a body it only asks.
  async #call(command, body) {
    const response = await fetch(this.#session + command, {
      method: body ? 'POST' : 'GET',
      body: body && JSON.stringify(body),
      signal: AbortSignal.timeout(60_000),
    });
    const {value} = await response.json();
    if (!response.ok) throw new Error(`${command}: ${value.message}`);
    return value;
  }

  // Goes to a page and waits until it is loaded. A script can run before all others of the page.
  async visit(url, script = '') {
    const {identifier} = await this.devtools('Page.addScriptToEvaluateOnNewDocument', {source: script});
    await this.#call('/url', {url});
    await this.devtools('Page.removeScriptToEvaluateOnNewDocument', {identifier});
  }

  // Opens a page in a tab of its own, in front of the others, and gives the tab.
  async openTab(url) {
    const {handle} = await this.#call('/window/new', {type: 'tab'});
    await this.showTab(handle);
    await this.devtools('Emulation.setDeviceMetricsOverride', SCREEN);
    await this.visit(url);
    return handle;
  }

  // The tab in front, to which all else here goes.
  tab() {
    return this.#call('/window');
  }

  async showTab(handle) {
    await this.#call('/window', {handle});
    await this.devtools('Page.bringToFront');
  }

  // Closes the tab in front and shows another one.
  async closeTab(next) {
    await fetch(`${this.#session}/window`, {method: 'DELETE'});
    await this.showTab(next);
  }

  // Gives the browser a command of its developer tools.
  devtools(cmd, params = {}) {
    return this.#call('/goog/cdp/execute', {cmd, params});
  }

  // Presses a place of the page.
  async press({x, y}) {
    for (const type of ['mouseMoved', 'mousePressed', 'mouseReleased']) {
      await this.devtools('Input.dispatchMouseEvent', {type, x, y, button: 'left', clickCount: 1});
      await setTimeout(100);
    }
  }

  // Runs the body of an asynchronous function in the page and gives what it returns.
  run(script, ...args) {
    const wrapped = `return (async function() { ${script} }).apply(null, arguments)`;
    return this.#call('/execute/sync', {script: wrapped, args});
  }

  // The page's console messages since the last call.
  messages() {
    return this.#call('/se/log', {type: 'browser'});
  }

  // A picture of the page, as PNG in base64.
  picture() {
    return this.#call('/screenshot');
  }

  // Saves a picture of the page.
  async screenshot(file) {
    await writeFile(file, await this.picture(), 'base64');
  }

  // The colour at a place of a picture, by default of the page: [red, green, blue].
  async colour(x, y, picture) {
    return this.run(`
      const [picture, x, y] = arguments;
      const image = new Image();
      image.src = 'data:image/png;base64,' + picture;
      await image.decode();
      const context = document.createElement('canvas').getContext('2d');
      context.drawImage(image, -x, -y);
      return [...context.getImageData(0, 0, 1, 1).data].slice(0, 3);
    `, picture ?? await this.picture(), x, y);
  }

  // Ends the browser.
  async close() {
    await fetch(this.#session, {method: 'DELETE'});
    this.#driver.kill();
  }
}
