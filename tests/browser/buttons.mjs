import {readFileSync} from 'node:fs';

const [strings, english] = ['text/code_zh_cn', 'localization/en']
    .map((catalog) => JSON.parse(readFileSync(`content/${catalog}.json`, 'utf8')).strings);
const header = readFileSync('src/ui_dev/game_screen/button_texts.h', 'utf8');

// What stands on the game's buttons, by the names that the game has for them, such as `kSleep`.
export const buttons = Object.fromEntries(
    [...header.matchAll(/constexpr char (\w+)\[\] =\s*"(\w+)"/g)].map(([, name, key]) => [name, strings[key]]));
export const englishButtons = Object.fromEntries(Object.entries(buttons).map(([name, text]) => [name, english[text]]));
