// Serves a folder to this machine only, always at the same address: node web/serve.mjs FOLDER [TAGS]
import {readFile, readdir, readlink} from 'node:fs/promises';
import {createServer} from 'node:http';
import {extname, join, normalize} from 'node:path';
import {fileURLToPath} from 'node:url';
import {promisify} from 'node:util';
import {brotliCompress, constants, gzip} from 'node:zlib';

// The browser keeps the player's saves by the address, so another one would begin an empty game.
const HOME = 8000;

const TYPES = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.png': 'image/webp',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
};

// What gets much smaller on its way. Pictures and sounds don't.
const COMPRESSED = ['.data', '.html', '.js', '.json', '.txt', '.wasm'];
const COMPRESSIONS = {
  br: (content) => promisify(brotliCompress)(content, {params: {[constants.BROTLI_PARAM_QUALITY]: 5}}),
  gzip: promisify(gzip),
};

// Whether a file has its version in its name or address. Then it never changes.
const hasVersion = (address) => /[.?][0-9a-f]{8}([.]|$)/.test(address);

// Serves `folder` with the feature tags written into its page, and gives the server.
export async function serve(folder, tags = '', port = 0) {
  const compressed = new Map();  // the latest of each file and way
  const compress = async (file, way, content) => {
    const before = compressed.get(file + way);
    if (before?.content.equals(content)) return before.small;
    const small = await COMPRESSIONS[way](content);
    compressed.set(file + way, {content, small});
    return small;
  };
  const server = createServer(async (request, response) => {
    try {
      const path = normalize(decodeURIComponent(new URL(request.url, 'http://localhost').pathname));
      const file = path === '/' ? '/index.html' : path;
      let content = await readFile(join(folder, file));
      if (extname(file) === '.html') {
        content = Buffer.from(content.toString().replace('data-tags=""', `data-tags="${tags}"`));
      }
      const headers = {
        'Content-Type': TYPES[extname(file)] ?? 'application/octet-stream',
        'Cache-Control': hasVersion(request.url) ? 'max-age=31536000, immutable' : 'no-cache',
        'Game-Tags': tags,
      };
      const accepted = request.headers['accept-encoding'] ?? '';
      const way = Object.keys(COMPRESSIONS).find((name) => accepted.includes(name));
      if (way && COMPRESSED.includes(extname(file))) {
        headers['Content-Encoding'] = way;
        const small = way === 'br' && await readFile(join(folder, `${file}.br`)).catch(() => null);
        content = small || await compress(file, way, content);
      }
      response.writeHead(200, {...headers, 'Content-Length': content.length}).end(content);
    } catch {
      response.writeHead(404).end();
    }
  });
  await new Promise((resolve, reject) => {
    server.on('error', reject).listen(port, '127.0.0.1', resolve);
  });
  server.address_text = `http://127.0.0.1:${server.address().port}/`;
  return server;
}

// The program that listens at a port, as far as the system tells.
async function holderOf(port) {
  const place = `:${port.toString(16).toUpperCase().padStart(4, '0')}`;
  const connections = (await readFile('/proc/net/tcp', 'utf8').catch(() => '')).split('\n');
  const sockets = connections.map((line) => line.trim().split(/ +/))
      .filter(([, local, , state]) => local?.endsWith(place) && state === '0A')
      .map((columns) => `socket:[${columns[9]}]`);
  for (const process of await readdir('/proc').catch(() => [])) {
    for (const file of await readdir(`/proc/${process}/fd`).catch(() => [])) {
      const target = await readlink(`/proc/${process}/fd/${file}`).catch(() => '');
      if (sockets.includes(target)) {
        return `${(await readFile(`/proc/${process}/comm`, 'utf8')).trim()} (process ${process})`;
      }
    }
  }
  return 'another program';
}

// Serves the game at its one address, or finds it running there. Gives what to tell the player, and whether he
// can play.
export async function serveAtHome(folder, tags = '', port = HOME) {
  const address = `http://127.0.0.1:${port}/`;
  try {
    const server = await serve(folder, tags, port);
    return {isThere: true, message: `The game is at ${address}`, server};
  } catch (error) {
    if (error.code !== 'EADDRINUSE') throw error;
  }
  const running = await fetch(address, {signal: AbortSignal.timeout(2000)}).catch(() => null);
  const runningTags = running?.headers.get('Game-Tags');
  if (runningTags === tags) return {isThere: true, message: `The game runs already, at ${address}`};
  const holder = await holderOf(port);
  return {
    isThere: false,
    message: typeof runningTags === 'string'
        ? `The game runs already at ${address}, but with the tags "${runningTags}". End ${holder} first.`
        : `Port ${port} is taken by ${holder}. The browser keeps your saves by the address ${address}, so the game ` +
          'is served nowhere else. End that program and start the game again.',
  };
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const {isThere, message} = await serveAtHome(...process.argv.slice(2));
  console.log(message);
  if (!isThere) process.exitCode = 1;
}
