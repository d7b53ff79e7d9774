// The player's own folder, /velmor-prince of the program, which lies in the browser's database between two
// visits. The game and its tests read here how safe it is:
//   userFolder.persistent   whether changes outlast the visit. Only one tab can write; a second one
//                           gets the folder as it is, for this visit only.
//   userFolder.synced       the promise of the latest synchronisation, from the start on. It is kept
//                           with the error, or with nothing if all went well.
//   userFolder.version      changes with what these words mean, since an old page may outlive an
//                           update of the game.
//   userFolder.synchronize()   asks for one. It starts in a later frame, and only then is the promise
//                           another one. Each change of a file asks for it.
const userFolder = {
  version: '1.0.0',
  persistent: false,
  synced: Promise.resolve(),
  wanted: false,
  running: false,
  stored: true,  // the database has everything
  storedAt: 0,   // and in any case all changes from before that time

  synchronize() {
    this.wanted = true;
    this.stored = false;
    requestAnimationFrame(() => this.start());
  },

  start() {
    if (!this.wanted || this.running || !this.persistent) return;
    this.wanted = false;
    this.running = true;
    const now = Date.now();
    this.synced = new Promise((done) => FS.syncfs(false, done));
    this.synced.then((error) => {
      this.running = false;
      if (!error) this.storedAt = now;
      if (this.wanted) {
        document.hidden ? this.start() : this.synchronize();
      } else if (!error) {
        this.stored = true;
        this.keepForNextVisit(null);
      }
    });
  },

  // The changed files in a folder that the database may not have, by path. Backups are older than
  // what they stand beside, and would take the room that it needs.
  changes(folder = '/velmor-prince') {
    const files = {};
    for (const name of FS.readdir(folder).filter((name) => !/^[.]+$|[.]bak$/.test(name))) {
      const path = `${folder}/${name}`;
      const {mode, mtime} = FS.stat(path);
      if (FS.isDir(mode)) {
        Object.assign(files, this.changes(path));
      } else if (mtime >= this.storedAt) {
        files[path] = {text: FS.readFile(path, {encoding: 'utf8'}), time: mtime.getTime()};
      }
    }
    return files;
  },

  // Puts files, or null for none, where the next visit looks for them. This storage is small and may
  // be blocked, but it is written at once.
  keepForNextVisit(files) {
    try {
      localStorage.setItem('velmor-prince.changes', JSON.stringify(files));
    } catch {
    }
  },

  // Takes up what the last visit has left there, unless the database has got it after all.
  takeFromLastVisit() {
    try {
      const files = JSON.parse(localStorage.getItem('velmor-prince.changes')) ?? {};
      for (const [path, {text, time}] of Object.entries(files)) {
        if (FS.analyzePath(path).exists && FS.stat(path).mtime >= time) continue;
        FS.mkdirTree(path.replace(/[/][^/]*$/, ''));
        FS.writeFile(path, text);
        this.synchronize();
      }
    } catch {
    }
  },

  // The page may be about to go. It has no later frame then, and the database answers too late.
  leave() {
    if (!this.persistent || this.stored) return;
    this.keepForNextVisit(this.changes());
    this.start();
  },

  // Waits a moment for the right to write, since the page before a reload may still hold it.
  async take() {
    if (!navigator.locks) return true;
    return new Promise((answer) => {
      const holding = () => {
        answer(true);
        return new Promise(() => {});  // until the page goes
      };
      const patience = new AbortController();
      setTimeout(() => patience.abort(), 1000);
      navigator.locks.request('velmor-prince', {signal: patience.signal}, holding)
          .catch(() => answer(false));
    });
  },

  // Brings the folder back before the program begins.
  async open() {
    FS.mkdir('/velmor-prince');
    FS.mount(IDBFS, {}, '/velmor-prince');
    const taken = await this.take();
    const error = await new Promise((done) => FS.syncfs(true, done));
    this.persistent = taken && !error;
    this.storedAt = Date.now();
    if (this.persistent) this.takeFromLastVisit();
  },
};

document.addEventListener('visibilitychange', () => {
  if (document.visibilityState === 'hidden') userFolder.leave();
});
addEventListener('pagehide', () => userFolder.leave());

Module.preRun = [() => {
  addRunDependency('user folder');
  userFolder.open().finally(() => removeRunDependency('user folder'));
}];
