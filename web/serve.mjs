// Serves a folder to this machine only: node web/serve.mjs FOLDER [TAGS]
import {readFile} from 'node:fs/promises';
import {createServer} from 'node:http';
import {extname, join, normalize} from 'node:path';
import {fileURLToPath} from 'node:url';

const TYPES = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.png': 'image/webp',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
};

// Serves `folder` with the feature tags written into its page, and gives the server.
export async function serve(folder, tags = '', port = 0) {
  const server = createServer(async (request, response) => {
    try {
      const path = normalize(decodeURIComponent(new URL(request.url, 'http://localhost').pathname));
      const file = path === '/' ? '/index.html' : path;
      let content = await readFile(join(folder, file));
      if (file === '/index.html') {
        content = content.toString().replace('data-tags=""', `data-tags="${tags}"`);
      }
      const type = TYPES[extname(file)] ?? 'application/octet-stream';
      response.writeHead(200, {'Content-Type': type, 'Cache-Control': 'no-cache'}).end(content);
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

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const [folder, tags] = process.argv.slice(2);
  const server = await serve(folder, tags, 8000).catch(() => serve(folder, tags));
  console.log(`The game is at ${server.address_text}`);
}
