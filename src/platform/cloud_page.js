// Keeps the player's saves in the portal's own storage, which follows the account from one machine
// to the next. The game evaluates this text in its page and talks to VelmorSaveData. Whenever the
// storage may hold somebody else's progress, every write stops until the page is loaded anew.
window.VelmorSaveData || (() => {
  const KEY = 'velmor-prince.checkpoints.v1';
  const MOST_BYTES = 950000;
  const saves = window.VelmorSaveData = {
    state: 'idle',  // then loading, ready, failed, account_changed or conflict
    error: '',
    value: null,
    expected: null,  // what the storage holds unless another page has written
    owner: null,
    ownerId: null,
    accountAvailable: false,
    attempt: 0,  // a load that finds another number here has been overtaken
  };

  const sdk = () => window.CrazyGames?.SDK;
  const reason = (fault) => fault?.message || fault?.code || String(fault || 'Cloud save unavailable');
  const idOf = (user) => user?.__dangerousUserId ?? null;
  // The portal tells this by a value or by a function.
  const hasAccounts = () => {
    const told = sdk().user?.isUserAccountAvailable;
    return Boolean(typeof told === 'function' ? sdk().user.isUserAccountAvailable() : told);
  };
  const refuse = (state, error) => {
    saves.state = state;
    saves.error = error;
    saves.block();
    return {ok: false, error};
  };

  // Shares the start of the portal's script with whoever else needs it.
  async function ready() {
    const started = window.VelmorSDKReady ??= sdk().init();
    try {
      await started;
    } catch (fault) {
      if (window.VelmorSDKReady === started) window.VelmorSDKReady = null;
      throw fault;
    }
  }

  // A sign-in to another account replaces the guest's progress, so the old page must not write.
  function watchAccount() {
    if (!saves.accountAvailable || saves.watching) return;
    saves.watching = true;
    sdk().user.addAuthListener((user) => {
      if (idOf(user) === saves.ownerId) return;
      ++saves.attempt;
      refuse('account_changed', 'Your CrazyGames account changed. Reload to load its progress.');
    });
  }

  // Takes up what the portal keeps for this player.
  saves.start = async () => {
    if (saves.state === 'ready' || saves.state === 'loading') return;
    const attempt = ++saves.attempt;
    const overtaken = () => attempt !== saves.attempt;
    saves.state = 'loading';
    saves.error = '';
    try {
      if (!sdk()) throw new Error('CrazyGames SDK is unavailable.');
      await ready();
      if (overtaken()) return;
      if (!sdk().data?.getItem || !sdk().data.setItem) {
        throw new Error('Enable Data progress save in the developer portal.');
      }
      saves.accountAvailable = hasAccounts();
      const owner = saves.accountAvailable ? await sdk().user.getUser() : null;
      if (overtaken()) return;
      saves.owner = owner;
      saves.ownerId = idOf(owner);
      watchAccount();
      if (overtaken()) return;
      const value = sdk().data.getItem(KEY) ?? null;
      if (value !== null && typeof value !== 'string') {
        throw new Error('Invalid saved progress format.');
      }
      saves.value = saves.expected = value;
      saves.state = 'ready';
    } catch (fault) {
      if (overtaken()) return;
      saves.state = 'failed';
      saves.error = reason(fault);
    }
  };

  // Tells whether the storage is still this player's, as this page knows it.
  saves.check = () => {
    try {
      if (saves.state !== 'ready') {
        return {ok: false, error: saves.error || 'Saved progress is not ready.'};
      }
      if (hasAccounts() !== saves.accountAvailable) {
        return refuse(
            'account_changed', 'Your CrazyGames session changed. Reload to load its progress.');
      }
      if ((sdk().data.getItem(KEY) ?? null) !== saves.expected) {
        return refuse(
            'conflict', 'Saved progress changed in another session. Reload before continuing.');
      }
      return {ok: true};
    } catch (fault) {
      return {ok: false, error: reason(fault)};
    }
  };

  // Takes the place of a value that the portal has kept only a part of. Any other one would be somebody else's.
  const putBack = (before) => {
    if (before !== null) {
      sdk().data.setItem(KEY, before);
    } else if (sdk().data.removeItem) {
      sdk().data.removeItem(KEY);
    }
  };

  // Hands a value to the portal, which sends it to its servers some time later.
  saves.write = (value) => {
    try {
      const checked = saves.check();
      if (!checked.ok) return JSON.stringify(checked);
      const bytes = new TextEncoder().encode(JSON.stringify({[KEY]: value})).length;
      if (bytes > MOST_BYTES) {
        throw new Error(
            'Saved progress exceeds the cloud storage budget. Your previous save is preserved.');
      }
      sdk().data.setItem(KEY, value);
      const kept = sdk().data.getItem(KEY);
      if (kept !== value) {
        saves.state = 'conflict';
        if (value.startsWith(kept ?? '')) putBack(saves.expected);
        throw new Error('Saved progress could not be verified. Reload before continuing.');
      }
      saves.value = saves.expected = value;
      return JSON.stringify({ok: true, status: 'sdk_accepted', cloud_confirmed: false});
    } catch (fault) {
      return JSON.stringify({ok: false, error: reason(fault)});
    }
  };

  // Covers the game, so that nobody plays on what cannot be saved.
  saves.block = () => {
    if (document.getElementById('velmor-account-change')) return;
    const cover = document.createElement('div');
    cover.id = 'velmor-account-change';
    cover.style.cssText = 'position:fixed;inset:0;z-index:2147483647;display:flex;gap:24px;' +
        'flex-direction:column;align-items:center;justify-content:center;padding:24px;' +
        'background:#3b3029;color:#f3e9d2;font:20px sans-serif;text-align:center';
    const message = document.createElement('p');
    message.textContent = saves.error;
    const button = document.createElement('button');
    button.textContent = 'Reload saved progress';
    button.style.cssText = 'padding:12px 24px;font:inherit;border:0;border-radius:6px;' +
        'background:#d8b46a;color:#2b211a';
    button.onclick = () => location.reload();
    cover.append(message, button);
    document.body.append(cover);
    button.focus();
  };

  saves.start();
})();
