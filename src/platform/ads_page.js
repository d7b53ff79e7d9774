// Shows the portal's rewarded advertisements and tells the portal whether the player is playing. The
// game evaluates this text in its page and talks to VelmorPlatform.
window.VelmorPlatform || (() => {
  const MOST_UNTIL_START = 45000;  // milliseconds
  const MOST_UNTIL_END = 180000;
  const platform = window.VelmorPlatform = {
    ready: false,
    adsEnabled: false,
    busy: false,     // with an advertisement …
    started: false,  // … that plays
    outcome: '',     // of the last one: success or failed
    token: 0,        // counts the requests: what comes late for an earlier one changes nothing
    mute: false,
    playing: false,  // as the portal knows it
    desired: false,  // as the game told it last
    language: 'en',
  };

  // Shares the start of the portal's script with whoever else needs it.
  platform.init = async () => {
    const sdk = window.CrazyGames?.SDK;
    if (!sdk) return;
    let started;
    try {
      started = window.VelmorSDKReady ??= sdk.init();
      await started;
    } catch {
      if (window.VelmorSDKReady === started) window.VelmorSDKReady = null;
      return;
    }
    platform.sdk = sdk;
    platform.ready = true;
    platform.adsEnabled = window.VELMOR_REWARDED_ADS === true;
    const follow = (settings) => platform.mute = Boolean(settings?.muteAudio);
    follow(sdk.game.settings);
    sdk.game.addSettingsChangeListener(follow);
    platform.gameplay(platform.desired);
  };

  platform.gameplay = (active) => {
    platform.desired = active;
    if (!platform.ready || platform.playing === active) return;
    try {
      if (active) {
        platform.sdk.game.gameplayStart();
      } else {
        platform.sdk.game.gameplayStop();
      }
      platform.playing = active;
    } catch (fault) {
      console.warn('Gameplay state was not acknowledged:', fault);
    }
  };

  // Asks for an advertisement, and tells whether the portal was asked. It ends when `busy` does.
  platform.request = () => {
    if (!platform.ready || !platform.adsEnabled || platform.busy) return false;
    platform.busy = true;
    platform.started = false;
    platform.outcome = '';
    const token = ++platform.token;
    const isCurrent = () => platform.busy && platform.token === token;
    const finish = (outcome) => {
      if (!isCurrent()) return;
      platform.busy = platform.started = false;
      platform.outcome = outcome;
    };
    platform.gameplay(false);
    setTimeout(() => platform.started || finish('failed'), MOST_UNTIL_START);
    setTimeout(() => finish('failed'), MOST_UNTIL_END);
    try {
      platform.sdk.ad.requestAd('rewarded', {
        adStarted: () => platform.started ||= isCurrent(),
        adFinished: () => finish('success'),
        adError: () => finish('failed'),
      });
    } catch {
      finish('failed');
    }
    return true;
  };

  platform.init();
})();
