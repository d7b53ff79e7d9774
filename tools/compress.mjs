// Compresses a file as well as it gets, which takes a while: node tools/compress.mjs FILE TARGET
import {mkdirSync, readFileSync, writeFileSync} from 'node:fs';
import {dirname} from 'node:path';
import {brotliCompressSync} from 'node:zlib';

const [file, target] = process.argv.slice(2);
mkdirSync(dirname(target), {recursive: true});
writeFileSync(target, brotliCompressSync(readFileSync(file)));
