// Brings the program and its package into the page. Until the game's first picture is there, the player sees how
// much of them has come, or what is wrong. Old browsers have to understand this, since it tells them what they lack.
const start = {
  WORDS: {  // in Chinese and in English
    title: ['维尔莫王子', 'Prince of Velmor'],
    preparing: ['正在准备旅程……', 'Preparing your journey…'],
    noProgram: [
      '这个浏览器开不了这个游戏：它没有 WebAssembly，或者把它关掉了。请换一个新一点的浏览器。',
      'This browser can\'t run the game: WebAssembly is missing or switched off. Please try a newer browser.',
    ],
    noGraphics: [
      '这个浏览器画不出这个游戏：它没有 WebGL 2，或者把它关掉了。请换一个新一点的浏览器。',
      'This browser can\'t draw the game: WebGL 2 is missing or switched off. Please try a newer browser.',
    ],
    standsStill: [
      '下载停住了。可以再等等，也可以看看网络，再重试。',
      'The download has stopped. Wait a little, or check your connection and retry.',
    ],
    incomplete: ['游戏没有下载完整。请看看网络，再重试。', 'The game did not arrive whole. Check your connection, then retry.'],
    lateSaves: [
      '浏览器还在找存好的旅程。可以再等等，也可以重试。',
      'Your browser is still looking for your saved journey. Wait a little, or retry.',
    ],
    broken: ['游戏没能开始。请重试。', 'The game could not begin. Please retry.'],
    ended: [
      '游戏停住了。存好的进度都在，重试就能接着玩。',
      'The game has stopped. Whatever it had saved is safe: retry, and you can play on.',
    ],
    retry: ['重试', 'Retry'],
  },
  PATIENCE: 15000,       // milliseconds without anything new
  SAVES_PATIENCE: 5000,  // milliseconds without the player's folder

  files: {},       // where the build has put them, and their sizes: {'game.wasm': ['game.12ab.wasm', 5000]}
  awaited: [],     // the names of those that are still on their way
  expected: 0,     // bytes
  arrived: 0,
  lastNews: 0,
  letters: null,   // the promise of those that come last
  hasEnded: false,  // the game is there, or it never comes
  hasBegun: false,  // the player has seen the game

  // The language is chosen as the game does it.
  isEnglish() {
    const host = window.VelmorPlatform;
    const asked = new URLSearchParams(location.search).get('lang') || (host && host.language);
    if (asked === 'en' || asked === 'zh') return asked === 'en';
    return /(^|,)(english|crazygames)(,|$)/.test(document.documentElement.dataset.tags);
  },

  word(name) {
    return this.WORDS[name][this.isEnglish() ? 1 : 0];
  },

  find(part) {
    return document.querySelector('#start ' + part);
  },

  tell(name, canRetry) {
    if (this.told === name) return;
    this.told = name;
    this.find('[role=status]').textContent = this.word(name);
    this.find('button').hidden = !canRetry;
  },

  // Tells why the game doesn't come.
  fail(name, error) {
    if (this.hasEnded) return;
    this.end();
    this.find('progress').hidden = true;
    this.tell(name, name !== 'noProgram' && name !== 'noGraphics');
    if (name === 'incomplete') this.distrustCache();
    if (error) console.error(error);
  },

  // Tells that the program has ended, on its way or in the middle of the game.
  breakOff(error) {
    if (document.getElementById('start').hidden) this.cover();
    this.fail(this.hasBegun ? 'ended' : 'broken', error);
    if (Module.SDL2.audioContext) Module.SDL2.audioContext.close().catch(() => {});
  },

  // The browser may have kept a file that isn't whole, so the next try in this tab asks the server for all of them.
  distrustCache() {
    try {
      sessionStorage.setItem('velmor-prince.retries', 'yes');
    } catch (error) {
    }
  },

  // How the files are to be fetched.
  cacheMode() {
    try {
      const retries = sessionStorage.getItem('velmor-prince.retries');
      sessionStorage.removeItem('velmor-prince.retries');
      return retries ? 'reload' : 'default';
    } catch (error) {
      return 'default';
    }
  },

  // Looks from now on whether something comes.
  begin() {
    this.end();
    this.hasEnded = false;
    this.count(0);
    this.watch = setInterval(() => this.lookAfter(), 1000);
  },

  end() {
    this.hasEnded = true;
    clearInterval(this.watch);
  },

  // The game calls this when its first picture stands, and whenever it shows itself again.
  showGame() {
    this.end();
    this.hasBegun = true;
    Module.canvas.style.opacity = 1;
    document.getElementById('start').hidden = true;
  },

  // Brings the letters that the first pages don't need. The game calls this once nothing else is on its way.
  fetchLetters() {
    if (this.letters) return;
    this.letters = this.fetchPackage('letters.data').then((bytes) => this.unpack(bytes));
    this.letters.catch(() => this.letters = null);  // whoever needs them tries again
  },

  // Stands before the game until that shows itself again.
  cover() {
    Module.canvas.style.opacity = 0;
    document.getElementById('start').hidden = false;
    this.begin();
  },

  // Covers the game, which stands still: it has something to show whose letters are not there yet.
  awaitLetters() {
    this.cover();
    this.fetchLetters();
    this.letters.catch((error) => this.fail('incomplete', error));
  },

  // Notes that something has come, and shows how much of everything that is.
  count(bytes) {
    this.arrived += bytes;
    this.lastNews = Date.now();
    if (this.hasEnded) return;
    const bar = this.find('progress');
    bar.hidden = !this.expected;
    if (this.expected) bar.value = this.arrived / this.expected;
    this.tell('preparing', false);
  },

  lookAfter() {
    if (this.awaited.length && Date.now() - this.lastNews > this.PATIENCE) this.tell('standsStill', true);
  },

  // Fetches a file, as a response that can be read on while it comes.
  async fetch(name) {
    const [address, size] = this.files[name] || [name, 0];
    this.expected += size;
    this.awaited.push(name);
    const response = await fetch(address, {cache: this.cache});
    if (!response.ok) throw new Error(name + ': HTTP ' + response.status);
    const reader = response.body.getReader();
    let arrived = 0;
    const pull = async (target) => {
      const {done, value} = await reader.read();
      if (!done) {
        arrived += value.length;
        this.count(value.length);
        target.enqueue(value);
      } else if (size && arrived !== size) {
        throw new Error(name + ' is not whole');
      } else {
        this.awaited.splice(this.awaited.indexOf(name), 1);
        target.close();
      }
    };
    return new Response(new ReadableStream({pull}), {headers: {'Content-Type': 'application/wasm'}});
  },

  fetchPackage(name) {
    return this.fetch(name).then((response) => response.arrayBuffer());
  },

  // Puts the files of a package into the program's folder. The length of their list stands first, then the list of
  // their paths and sizes, and then they themselves.
  unpack(bytes) {
    const begin = 4 + new DataView(bytes).getUint32(0, true);
    let place = begin;
    for (const [path, size] of JSON.parse(new TextDecoder().decode(new Uint8Array(bytes, 4, begin - 4)))) {
      FS.mkdirTree(path.replace(/[/][^/]*$/, ''));
      FS.writeFile(path, new Uint8Array(bytes, place, size), {canOwn: true});
      place += size;
    }
  },

  // Keeps the picture that the page shows for the game's first one, unless it comes too late.
  async fetchGround() {
    const picture = document.getElementById('ground');
    await picture.decode();  // it has no address before it is there
    const response = await fetch(picture.currentSrc);
    const [path] = picture.currentSrc.match(/[/]resources[/]assets[/][^?]*/);
    if (response.ok) this.ground = {path, bytes: await response.arrayBuffer()};
  },

  // The game goes on without the player's folder once that has taken much too long, and says so.
  async openUserFolder() {
    const late = setTimeout(() => this.hasEnded || this.tell('lateSaves', true), this.SAVES_PATIENCE);
    await userFolder.open().catch(() => {});
    clearTimeout(late);
    this.count(0);
  },

  // Gives the way to the loudspeaker, if there is one. Sounds come at the mixer's own rate. What the loudspeaker wants
  // instead, the browser makes of it without a buzz.
  openSound() {
    try {
      return new AudioContext({sampleRate: 48000});
    } catch (error) {
      // The program's own library would ask again, and end with the next refusal.
      delete window.AudioContext;
      delete window.webkitAudioContext;
    }
  },

  // Begins a program of the build as soon as it is there, with all that it finds in its folders.
  open(program, files) {
    this.files = files;
    this.cache = this.cacheMode();
    document.documentElement.lang = this.isEnglish() ? 'en' : 'zh';
    document.title = this.find('h1').textContent = this.word('title');
    Module.canvas.setAttribute('aria-label', this.word('title'));
    this.find('button').textContent = this.word('retry');
    this.find('button').onclick = () => location.reload();
    this.begin();
    if (!window.WebAssembly) return this.fail('noProgram');
    if (!document.createElement('canvas').getContext('webgl2')) return this.fail('noGraphics');

    const script = this.fetch(program + '.js').then((response) => response.text());
    const compiled = WebAssembly.compileStreaming(this.fetch(program + '.wasm'));
    const packages = ['resources.data', this.isEnglish() ? 'english.data' : 'chinese.data']
        .map((name) => this.fetchPackage(name));
    this.fetchGround().catch(() => {});
    const fill = async () => {
      (await Promise.all(packages)).forEach((bytes) => this.unpack(bytes));
      if (this.ground) FS.writeFile(this.ground.path, new Uint8Array(this.ground.bytes));
      await this.openUserFolder();
      removeRunDependency('folders');
    };
    const broken = (error) => this.breakOff(error);
    Module.instantiateWasm = (imports, done) => {
      compiled.then(async (module) => done(await WebAssembly.instantiate(module, imports), module)).catch(broken);
      return {};
    };
    Module.preRun = () => {
      addRunDependency('folders');
      fill().catch(broken);
    };
    addEventListener('error', ({error}) => error instanceof WebAssembly.RuntimeError && broken());
    Module.quit = (status, thrown) => {
      if (status) broken();  // such as without a window
      throw thrown;
    };
    Promise.all([script, compiled].concat(packages)).catch((error) => this.fail('incomplete', error));
    script.then((text) => document.body.append(Object.assign(document.createElement('script'), {text})), () => {});
  },
};

var Module = {
  canvas: document.getElementById('canvas'),
  arguments: ['--tags=asset_streaming,' + document.documentElement.dataset.tags],
  SDL2: {audioContext: start.openSound()},
};
