// Stands for the page of the games portal: the part of its script that keeps saves. What it keeps
// lies in the browser's local storage, so that other pages see it as they would on the portal.
window.portal = {
  user: {username: 'prince', __dangerousUserId: 'user-1'},
  listeners: [],
  writes: 0,

  signIn(id) {
    this.user = {username: id, __dangerousUserId: id};
    for (const listener of this.listeners) listener(this.user);
  },
};

window.CrazyGames = {
  SDK: {
    async init() {},
    data: {
      getItem: (key) => localStorage.getItem(key),
      setItem(key, value) {
        ++portal.writes;
        localStorage.setItem(key, value);
      },
    },
    user: {
      isUserAccountAvailable: true,
      getUser: async () => portal.user,
      addAuthListener: (listener) => portal.listeners.push(listener),
    },
  },
};
