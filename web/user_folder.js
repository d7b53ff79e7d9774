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

  synchronize() {
    this.wanted = true;
    requestAnimationFrame(() => this.start());
  },

  start() {
    if (!this.wanted || this.running || !this.persistent) return;
    this.wanted = false;
    this.running = true;
    this.synced = new Promise((done) => FS.syncfs(false, done));
    this.synced.then(() => {
      this.running = false;
      if (this.wanted) this.synchronize();
    });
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
  },
};

// A page that is about to go has no later frame.
document.addEventListener('visibilitychange', () => {
  if (document.visibilityState === 'hidden') userFolder.start();
});

Module.preRun = [() => {
  addRunDependency('user folder');
  userFolder.open().finally(() => removeRunDependency('user folder'));
}];
