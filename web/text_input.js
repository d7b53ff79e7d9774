// Takes what the player writes while a field of the game has the keyboard. That one is only drawn, but
// input methods, as for Chinese, and the keyboards of phones need a real one. It lies over the game's
// and shows itself only while a word is being put together. Finished words go to the game as if they
// came from the keys.
const textInput = {
  field: document.createElement('input'),
  kept: '\u200b',  // always stands in the field: without a character, phones don't tell of their backspace

  // Begins at a place, in pixels of the page.
  take(left, top, width, height) {
    const fontSize = Math.max(16, height * 0.8);  // phones would zoom in on smaller letters
    const style = {left, top, width, height, fontSize};
    for (const name in style) this.field.style[name] = `${style[name]}px`;
    this.field.focus({preventScroll: true});
  },

  end() {
    this.field.blur();
  },

  // Hands on what stands in the field, and empties it.
  handOn(deleted) {
    for (const character of this.field.value.replaceAll(this.kept, '')) {
      dispatchEvent(new KeyboardEvent('keypress', {charCode: character.codePointAt(0)}));
    }
    for (const kind of deleted ? ['keydown', 'keyup'] : []) {
      dispatchEvent(new KeyboardEvent(kind, {key: 'Backspace', code: 'Backspace', keyCode: 8}));
    }
    this.field.value = this.kept;
  },

  // Stands in the page from the start, unseen.
  open() {
    const {field} = this;
    Object.assign(field, {id: 'text-input', value: this.kept, tabIndex: -1});
    Object.assign(field, {autocomplete: 'off', autocapitalize: 'off', spellcheck: false});
    field.addEventListener('compositionstart', () => field.className = 'composing');
    field.addEventListener('compositionend', () => {
      field.className = '';
      this.handOn(false);
    });
    field.addEventListener('input', (event) => {
      if (!field.className) this.handOn(event.inputType.startsWith('delete'));
    });
    // The keys that put a word together or paste one are not the game's. What they write comes from above.
    addEventListener('keydown', (event) => {
      const pastes = (event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 'v';
      if (pastes || event.isComposing || event.keyCode === 229) event.stopImmediatePropagation();
    }, true);
    addEventListener('keypress', (event) => {
      if (event.target === field) event.stopImmediatePropagation();
    }, true);
    // A word that was begun belongs to the field, not to what is pressed next.
    addEventListener('pointerdown', () => {
      if (field.className) field.blur();
    }, true);
    document.body.append(field);
  },
};

textInput.open();
