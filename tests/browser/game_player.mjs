import {eventually} from './browser.mjs';

// Plays as somebody in front of the page, who reads the buttons and presses them.
export class GamePlayer {
  #browser;

  // Sits down in front of a page that is as small as a phone's, since that is drawn faster.
  static async at(browser) {
    const player = new GamePlayer();
    player.#browser = browser;
    await browser.devtools('Emulation.setDeviceMetricsOverride',
        {width: 360, height: 640, deviceScaleFactor: 1, mobile: false});
    return player;
  }

  // What the page tells of the game, and the buttons that are shown.
  async look() {
    const data = await this.#browser.run('return {...document.documentElement.dataset, ...document.body.dataset}');
    return {...data, map: JSON.parse(data.controlMap ?? '{"controls": []}')};
  }

  // Waits until something is shown, and gives what the page tells then.
  sees(what, holds) {
    return eventually(async () => {
      const shown = await this.look();
      return holds(shown) && shown;
    }, `saw ${what}`);
  }

  // Presses a button, the topmost of its text, until other buttons are shown: while a text is still being
  // written, a press only completes it.
  async press(text) {
    const captions = ({controls}) => controls.map((one) => one.text).join('\n');
    let before;
    await eventually(async () => {
      const {map} = await this.look();
      if (before !== undefined && captions(map) !== before) return true;
      const button = map.controls.findLast((one) => one.text.startsWith(text) && !one.disabled);
      if (!button) return false;
      before = captions(map);
      await this.#browser.press(await this.#onPage(map, button.x + button.w / 2, button.y + button.h / 2));
      await this.#rest();
      return false;
    }, `got past ${text}`);
  }

  // Gives the game the frames that it takes to tell of other buttons, however slow they are.
  #rest() {
    return this.#browser.run(`
      const {dataset} = document.documentElement;
      const {controlMap} = dataset;
      for (let frame = 0; frame < 60 && dataset.controlMap === controlMap; ++frame) {
        await new Promise(requestAnimationFrame);
      }
    `);
  }

  // The place of the page where the game shows one of its own.
  #onPage({logicalWidth, logicalHeight}, x, y) {
    return this.#browser.run(`
      const [width, height, x, y] = arguments;
      const canvas = document.querySelector('canvas').getBoundingClientRect();
      const scale = Math.min(canvas.width / width, canvas.height / height);
      return {
        x: Math.round(canvas.x + (canvas.width - width * scale) / 2 + x * scale),
        y: Math.round(canvas.y + (canvas.height - height * scale) / 2 + y * scale),
      };
    `, logicalWidth, logicalHeight, x, y);
  }
}
