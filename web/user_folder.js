// The player's own folder, /velmor-prince of the program, which lies in the browser's database between two
// visits. The game and its tests read here how safe it is:
//   userFolder.persistent   whether changes outlast the visit. Only one tab can write; a second one
//                           gets the folder as it is, for this visit only. A tab whose database doesn't
//                           open begins without one.
//   userFolder.hindrance    why changes don't outlast it, if somebody can help that: another tab has the
//                           folder ('elsewhere'), or the database has no room ('full') or didn't answer
//                           ('late').
//   userFolder.takeOver()   loads the page anew, unless another tab still has the folder. As long as that
//                           is not known, userFolder.isTaking holds.
//   userFolder.synced       the promise of the latest synchronisation, from the start on. It is kept
//                           with the error, or with nothing if all went well.
//   userFolder.version      changes with what these words mean, since an old page may outlive an
//                           update of the game.
//   userFolder.synchronize()   asks for one. It starts in a later frame, and only then is the promise
//                           another one.
//   userFolder.change(path)    tells that a file or a folder came, went or became another one, and asks
//                           for a synchronisation.
const userFolder = {
  version: '1.0.0',
  persistent: false,
  hindrance: '',
  isTaking: false,
  synced: Promise.resolve(),
  wanted: false,
  running: false,
  revision: 0,         // how many changes there have been, in all visits together
  known: [0],          // the revision that the database has, and those that this tab has since tried to write
  kept: null,          // what stands where the next visit looks, if it is from here
  changed: new Map(),  // what the database may not have yet, by path, with the revision of its change

  change(path) {
    this.changed.set(path, ++this.revision);
    this.synchronize();
  },

  synchronize() {
    this.wanted = true;
    requestAnimationFrame(() => this.start());
  },

  start() {
    if (!this.wanted || this.running || !this.persistent) return;
    this.wanted = false;
    this.running = true;
    this.synced = this.inTime(this.store(), 5).then(() => {}, (error) => error ?? 'the database failed');
    this.synced.then((error) => {
      this.running = false;
      if (this.wanted) {
        document.hidden ? this.start() : this.synchronize();
      } else if (!error && !this.changed.size) {
        this.keepForNextVisit(null);
      }
    });
  },

  // Gives up on a database that doesn't answer. A phone that slept meanwhile has hardly waited.
  inTime(answer, seconds) {
    const end = async () => {
      for (; seconds > 0; --seconds) await new Promise((next) => setTimeout(next, 1000));
      throw new DOMException('the database does not answer', 'TimeoutError');
    };
    return Promise.race([answer, end()]);
  },

  // Opens the database for one use, since the browser may close it at any time. A new one gets
  // everything.
  connect() {
    return new Promise((done, fail) => {
      const request = indexedDB.open('/velmor-prince', 21);
      request.onupgradeneeded = () => {
        request.result.createObjectStore('FILE_DATA');
        this.changed.set('/velmor-prince', ++this.revision);
      };
      request.onsuccess = () => done(request.result);
      request.onerror = () => fail(request.error);
    });
  },

  // Has the files in the database used in one go, and gives the answer of the last request. A full disk
  // only ends the transaction, without an error of any request.
  async use(mode, ask) {
    const database = await this.connect();
    try {
      return await new Promise((done, fail) => {
        const transaction = database.transaction('FILE_DATA', mode);
        transaction.onabort = () => fail(transaction.error);
        try {
          const request = ask(transaction.objectStore('FILE_DATA'));
          transaction.oncomplete = () => done(request.result);
        } catch (error) {
          transaction.abort();
          fail(error);
        }
      });
    } finally {
      database.close();
    }
  },

  // Brings all that has changed into the database, or nothing. What another tab has written since stays.
  async store() {
    let changed;
    let revision;
    await this.use('readwrite', (files) => {
      const last = files.get('/velmor-prince');
      last.onsuccess = () => {
        if (last.result && !this.known.includes(last.result.revision ?? 0)) {
          this.lose();
          files.transaction.abort();
        } else {
          changed = new Map(this.changed);
          revision = this.revision;
          this.known.push(revision);
          this.write(files, changed.keys());
        }
      };
      return last;
    });
    this.known = [revision];
    for (const [path, change] of changed) {
      if (this.changed.get(path) === change) this.changed.delete(path);
    }
  },

  // Puts everything at some paths into the database, as it is now.
  write(files, paths) {
    for (const path of paths) {
      files.delete(path);
      files.delete(IDBKeyRange.bound(`${path}/`, `${path}0`, false, true));  // "0" comes after "/"
      for (const [place, mode] of this.list(path)) {
        files.put(FS.isDir(mode) ? {mode} : {mode, contents: FS.readFile(place)}, place);
      }
    }
    files.put({mode: FS.stat('/velmor-prince').mode, revision: this.revision}, '/velmor-prince');
  },

  // Another tab has the folder now. This one begins anew and says so. What it has not stored yet never comes back.
  lose() {
    this.persistent = false;
    this.keepForNextVisit(null);
    location.reload();
  },

  // What stands at a path and below it: [path, mode] of each, the folders first.
  list(path) {
    if (!FS.analyzePath(path).exists) return [];
    const {mode} = FS.stat(path);
    const names = FS.isDir(mode) ? FS.readdir(path).filter((name) => !/^[.]+$/.test(name)) : [];
    return [[path, mode], ...names.flatMap((name) => this.list(`${path}/${name}`))];
  },

  // Fills the folder from the database.
  async load() {
    const entries = await this.inTime(this.read(), 20);
    for (const [path, {mode, contents, revision}] of entries) {
      this.revision = Math.max(this.revision, revision ?? 0);
      this.known = [this.revision];
      this.put(path, FS.isDir(mode) ? null : contents);
    }
  },

  // Reads all that the database has: [path, entry] of each, the folders first.
  async read() {
    const entries = [];
    await this.use('readonly', (files) => {
      const request = files.openCursor();
      request.onsuccess = () => {
        const cursor = request.result;
        if (!cursor) return;
        entries.push([cursor.key, cursor.value]);
        cursor.continue();
      };
      return request;
    });
    return entries;
  },

  // Writes a file with the folders around it, or makes a folder.
  put(path, contents) {
    FS.mkdirTree(contents === null ? path : path.replace(/[/][^/]*$/, ''));
    if (contents !== null) FS.writeFile(path, contents);
  },

  // Puts what the database may not have where the next visit looks for it. This storage is small and may
  // be blocked, but it is written at once. Backups are older than what they stand beside, and would take
  // the room that it needs.
  keepForNextVisit(paths) {
    try {
      const files = {};
      for (const path of paths ?? []) {
        if (!FS.analyzePath(path).exists) files[path] = null;
        for (const [place, mode] of this.list(path)) {
          if (FS.isFile(mode) && !place.endsWith('.bak')) files[place] = FS.readFile(place, {encoding: 'utf8'});
        }
      }
      if (paths) {
        this.kept = JSON.stringify({revision: this.revision, after: this.known, files});
        localStorage.setItem('velmor-prince.changes', this.kept);
      } else if (localStorage.getItem('velmor-prince.changes') === this.kept) {
        localStorage.removeItem('velmor-prince.changes');
      }
    } catch {
    }
  },

  // Takes up what the last visit has left there, unless the database has got it after all, or something else since.
  takeFromLastVisit() {
    try {
      this.kept = localStorage.getItem('velmor-prince.changes');
      const {revision, after, files} = JSON.parse(this.kept) ?? {};
      if (!(revision > this.revision) || after?.includes(this.revision) === false) return;
      this.revision = revision;
      for (const [path, text] of Object.entries(files)) {
        if (text !== null) {
          this.put(path, text);
        } else if (FS.analyzePath(path).exists) {
          FS.isDir(FS.stat(path).mode) ? FS.rmdir(path) : FS.unlink(path);
        }
        this.change(path);
      }
    } catch {
    }
  },

  // The page may be about to go. It has no later frame then, and the database answers too late.
  leave() {
    if (!this.persistent || !this.changed.size) return;
    this.keepForNextVisit([...this.changed.keys()]);
    this.start();
  },

  // Asks for the right to write, which one tab has at a time. Old browsers let no tab know of another one, so each
  // of theirs has it.
  async take() {
    if (navigator.locks) return this.takeLock();
    return window.BroadcastChannel ? this.takeByWord() : true;
  },

  // Tries for a moment, since the page before a reload may still hold the lock. However busy the page is, it never
  // gives up a lock that is on its way. Who may keep nothing here gets no lock either, but no other tab has it: then
  // the database says what is wrong.
  async takeLock() {
    const ask = () => new Promise((answer) => {
      const hold = (lock) => {
        answer(Boolean(lock));
        return lock && new Promise(() => {});  // until the page goes
      };
      navigator.locks.request('velmor-prince', {ifAvailable: true}, hold)
          .catch(({name}) => answer(name === 'SecurityError'));
    });
    for (let tries = 0; tries < 10; ++tries) {
      if (await ask()) return true;
      await new Promise((next) => setTimeout(next, 300));
    }
    return false;
  },

  // Browsers have locks over https only. Elsewhere whoever comes asks the other tabs, and the one that has the folder
  // answers. Of two that ask at once the earlier one gets it.
  takeByWord() {
    return new Promise((answer) => {
      const others = new BroadcastChannel('velmor-prince');
      const since = Date.now() + Math.random();
      let has = false;
      others.onmessage = ({data}) => {
        const yields = has ? data.has && data.since > since : data.has || data.since < since;
        if (!yields) return others.postMessage({since, has});
        others.close();
        has ? this.lose() : answer(false);  // whoever had it slept too deeply to answer
      };
      others.postMessage({since, has});
      setTimeout(() => answer(has = true), 1000);
      addEventListener('pagehide', () => others.close());
      // A page that the browser has kept for the way back no longer hears the others.
      addEventListener('pageshow', ({persisted}) => persisted && location.reload());
    });
  },

  async takeOver() {
    this.isTaking = true;
    if (this.hindrance !== 'elsewhere' || await this.take()) return location.reload();
    this.isTaking = false;
  },

  // Brings the folder back before the program begins.
  async open() {
    FS.mkdir('/velmor-prince');
    const taken = await this.taken;
    if (!taken) this.hindrance = 'elsewhere';
    await this.load().catch((error) => {
      if (taken) this.hindrance = {QuotaExceededError: 'full', TimeoutError: 'late'}[error?.name] ?? '';
      throw error;
    });
    this.persistent = taken;
    if (taken) this.takeFromLastVisit();
  },
};

document.addEventListener('visibilitychange', () => {
  if (document.visibilityState === 'hidden') userFolder.leave();
});
addEventListener('pagehide', () => userFolder.leave());
userFolder.taken = userFolder.take();
